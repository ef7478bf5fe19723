using Main;
using Toybox.Client;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.Server;
using Toybox.Tests;

namespace Toybox.Studio;

internal static partial class Bench
{
    private const double FrameSeconds = 1 / 60.0;

    private static IEnumerable<Figure> TowerFigures =>
    [
        new("a frame of the tower, 720 x 1280", "ms", 16, static () => TowerFrame(isRiding: false)),
        new("a frame of the tower while riding", "ms", 16, static () => TowerFrame(isRiding: true)),
        new("meshes that fifty floors of the tower leave behind", "", 0, TowerMeshesLeft),
    ];

    private static double TowerFrame(bool isRiding)
    {
        using var host = new HeadlessHost();
        using var window = GameWindow.Offscreen();
        var player = EnterTower(host, window);
        ShowFloor(host, player, 24, isRiding);
        for (int i = 0; i < 60; i++) window.Frame(host, FrameSeconds);
        return Median(120, () =>
        {
            window.Frame(host, FrameSeconds);
            window.WaitForDrawing();
        });
    }

    /// <summary>Ends on the floor where it began, so that the same guards stand there.</summary>
    private static double TowerMeshesLeft()
    {
        using var host = new HeadlessHost();
        using var window = GameWindow.Offscreen(90, 160);
        var player = EnterTower(host, window);
        int Held(int fromFloor)
        {
            for (int floor = fromFloor; floor >= 2; floor--)
            {
                ShowFloor(host, player, floor, isRiding: true);
                for (int frame = 0; frame < 3; frame++) window.Frame(host, FrameSeconds);
            }
            for (int frame = 0; frame < 1200; frame++) window.Frame(host, FrameSeconds);
            return window.MeshCount;
        }
        int first = Held(2);
        return Held(51) - first;
    }

    private static PlayerSetup EnterTower(HeadlessHost host, GameWindow window)
    {
        using var entered = host.Enter();
        var player = new GameWithServer(ms => host.Advance(ms)).Player.Stage(20);
        window.Layer = new StageLayer();
        StartMgr.inst.LoadTower();
        host.Until(static () => UIMgr.Ins.isOpen<TowerUI>(), 20_000, "the tower");
        return player;
    }

    private static void ShowFloor(HeadlessHost host, PlayerSetup player, int floor, bool isRiding)
    {
        using var entered = host.Enter();
        player.Change(account => account.Part<TowerState>().passed = floor - 1);
        NetworkTower.inst.isNext = isRiding;
        player.Await(NetworkTower.inst.OnGetTowerStatus);
    }
}
