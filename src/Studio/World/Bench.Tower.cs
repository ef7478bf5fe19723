using Main;
using Toybox.Client;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.Server;
using Toybox.Tests;

namespace Toybox.Studio;

// ./dev bench: the tower (爬塔), in which the player rides up from floor to floor.
internal static partial class Bench
{
    private static IEnumerable<Measurement> TowerMeasurements =>
    [
        new("a frame of the tower, 720 x 1280", "ms", Goal: 16, static () => TowerFrame(isRiding: false)),
        new("a frame of the tower while riding", "ms", Goal: 16, static () => TowerFrame(isRiding: true)),
        new("meshes that fifty floors of the tower leave behind", "", Goal: 0, TowerMeshesLeft),
    ];

    /// <summary>The median time of a frame in milliseconds.</summary>
    private static double TowerFrame(bool isRiding)
    {
        using var host = new HeadlessHost();
        using var window = GameWindow.Offscreen();
        var player = EnterTower(host, window);
        ShowFloor(host, player, floor: 24, isRiding);
        for (int i = 0; i < 60; i++) window.Frame(host, FrameSeconds);
        return Median(rounds: 120, () =>
        {
            window.Frame(host, FrameSeconds);
            window.WaitForDrawing();
        });
    }

    /// <summary>How many more meshes are on the graphics card after a ride over fifty floors. Their number shows a leak.</summary>
    private static double TowerMeshesLeft()
    {
        using var host = new HeadlessHost();
        // Small, because only meshes are counted.
        using var window = GameWindow.Offscreen(width: 90, height: 160);
        var player = EnterTower(host, window);
        // Always ends on floor 2, so that the same guards stand there.
        int MeshesAfterRide(int fromFloor)
        {
            for (int floor = fromFloor; floor >= 2; floor--)
            {
                ShowFloor(host, player, floor, isRiding: true);
                for (int frame = 0; frame < 3; frame++) window.Frame(host, FrameSeconds);
            }
            // Meshes stay on the graphics card for some seconds, in case they are needed again.
            for (int frame = 0; frame < 1200; frame++) window.Frame(host, FrameSeconds);
            return window.MeshCount;
        }
        int before = MeshesAfterRide(fromFloor: 2);
        return MeshesAfterRide(fromFloor: 51) - before;
    }

    private static PlayerSetup EnterTower(HeadlessHost host, GameWindow window)
    {
        using var entered = host.Enter();
        var player = new GameWithServer(ms => host.Advance(ms)).Player.Stage(20); // unlocks the tower
        window.Layer = new StageLayer();
        StartMgr.inst.LoadTower();
        host.Until(static () => UIMgr.Ins.isOpen<TowerUI>(), limitMs: 20_000, "the tower");
        return player;
    }

    private static void ShowFloor(HeadlessHost host, PlayerSetup player, int floor, bool isRiding)
    {
        using var entered = host.Enter();
        player.Change(account => account.Part<TowerState>().passed = floor - 1);
        // The tower rides to a floor that is marked as the next one, and otherwise shows it at once.
        NetworkTower.inst.isNext = isRiding;
        player.Await(NetworkTower.inst.OnGetTowerStatus);
    }
}
