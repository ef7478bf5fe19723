using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.Server;
using Toybox.Tests;
using Toybox.UiKit;

namespace Toybox.Studio;

internal static partial class Bench
{
    private static readonly Lazy<double[]> RevealFrames = new(MeasureReveal);

    private static IEnumerable<Figure> SummonFigures =>
    [
        new("a frame of a summon of five stars", "ms", 16, static () => Median(RevealFrames.Value)),
        new("the slowest frame of that summon", "ms", 50, static () => RevealFrames.Value.Max()),
        new("a frame of the list after a summon of ten rare heroes", "ms", 16, SummonList),
        new("a frame of the hero hall, 200 heroes scrolling", "ms", 16, HeroHallScroll),
    ];

    private static double[] MeasureReveal() => InHouse<SummonUI>(E_SYSTEM_TYPE.Summon,
        static account => account.Part<SummonState>().pools[SummonPools.High] = new() { begun = true, withoutLuck = 99 },
        static (host, frame) =>
        {
            host.Wait(static () => StartMgr.inst.startSummon(1, isFree: true, SummonPools.High));
            host.Run(static () => UIMgr.Ins.getView<SummonUI>()!.m_inState.SelectedPage = "summoning");
            return [.. Enumerable.Range(0, 8 * 60).Select(_ => frame())];
        });

    private static double SummonList() => Median(InHouse<SummonUI>(E_SYSTEM_TYPE.Summon,
        static account => account.SetItem(206, 10),
        static (host, frame) =>
        {
            host.Wait(static () => StartMgr.inst.startSummon(10, isFree: false, SummonPools.OfCamp(1)));
            host.Run(static () => UIMgr.Ins.getView<SummonUI>()!.m_inState.SelectedPage = "summoning");
            host.Run(static () => StartMgr.inst.skipSummon());
            host.Advance(4000);
            return [.. Enumerable.Range(0, 60).Select(_ => frame())];
        }));

    private static double HeroHallScroll() => Median(InHouse<HeroMgrUI>(E_SYSTEM_TYPE.HeroDelete,
        static account =>
        {
            var rows = account.World.Tables.roleCfg.cfgData.FindAll(static row => row.IsHero);
            for (int i = 0; i < 200; i++) account.AddHero(rows[i % rows.Count].id);
        },
        static (host, frame) =>
        [
            .. Enumerable.Range(0, 240).Select(_ =>
            {
                host.Run(static () => UIMgr.Ins.getView<HeroMgrUI>()!.m_heroList1.scrollPane!.ScrollX += 30);
                return frame();
            }),
        ]));

    /// <summary>
    /// Opens a building in the real game. The measuring function gets a function that draws one frame and returns its milliseconds.
    /// </summary>
    private static double[] InHouse<T>(E_SYSTEM_TYPE house, Action<Player> prepare,
        Func<HeadlessHost, Func<double>, double[]> measure) where T : UiComponent
    {
        using var host = new HeadlessHost();
        using var window = GameWindow.Offscreen();
        host.Run(() =>
        {
            var game = new GameWithServer(ms => host.Advance(ms));
            game.Player.Stage(40).Change(prepare);
            game.OpenHub();
        });
        window.Layer = host.Run(static () => new StageLayer());
        host.Run(() => UIMgr.Ins.jumpSystem((int)house));
        host.Until(static () => UIMgr.Ins.isOpen<T>(), 20_000, "the house");
        for (int i = 0; i < 90; i++) Frame();
        return measure(host, Frame);

        double Frame() => Time(() =>
        {
            window.Frame(host, 1 / 60.0);
            window.WaitForDrawing();
        });
    }
}
