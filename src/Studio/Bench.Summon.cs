using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.Server;
using Toybox.Tests;
using Toybox.UiKit;

namespace Toybox.Studio;

// ./dev bench: summoning heroes (召唤), and the list of all heroes.
internal static partial class Bench
{
    private const int SummonsWithoutLuck = 99, CampTicket = 206;

    /// <summary>The milliseconds of each frame while a summoned hero is shown.</summary>
    private static readonly Lazy<double[]> RevealFrames = new(MeasureReveal);

    private static IEnumerable<Measurement> SummonMeasurements =>
    [
        new("a frame of a summon of five stars", "ms", Goal: 16, static () => Median(RevealFrames.Value)),
        new("the slowest frame of that summon", "ms", Goal: 50, static () => RevealFrames.Value.Max()),
        new("a frame of the list after a summon of ten rare heroes", "ms", Goal: 16, SummonList),
        new("a frame of the hero hall, 200 heroes scrolling", "ms", Goal: 16, HeroHallScroll),
    ];

    private static double[] MeasureReveal() => MeasureInFeature<SummonUI>(E_SYSTEM_TYPE.Summon,
        // After so many summons without luck, the next hero has five stars for certain.
        static account => account.Part<SummonState>().pools[SummonPools.High] = new() { begun = true, withoutLuck = SummonsWithoutLuck },
        static (host, drawFrame) =>
        {
            // What the screen's button does: starts the summon, and then changes the page.
            host.Wait(static () => StartMgr.inst.startSummon(sCount: 1, isFree: true, SummonPools.High));
            host.Run(static () => UIMgr.Ins.getView<SummonUI>()!.m_inState.SelectedPage = "summoning");
            const int Seconds = 8;
            return Repeat(Seconds * 60, drawFrame);
        });

    private static double SummonList() => Median(MeasureInFeature<SummonUI>(E_SYSTEM_TYPE.Summon,
        static account => account.SetItem(CampTicket, 10),
        static (host, drawFrame) =>
        {
            host.Wait(static () => StartMgr.inst.startSummon(sCount: 10, isFree: false, SummonPools.OfCamp((int)RoleCamp.神仙)));
            host.Run(static () => UIMgr.Ins.getView<SummonUI>()!.m_inState.SelectedPage = "summoning");
            host.Run(static () => StartMgr.inst.skipSummon());
            // By then the list is complete.
            host.Advance(ms: 4000);
            return Repeat(60, drawFrame);
        }));

    // The hero hall belongs to the feature HeroDelete, because heroes are dismissed there.
    private static double HeroHallScroll() => Median(MeasureInFeature<HeroMgrUI>(E_SYSTEM_TYPE.HeroDelete,
        static account =>
        {
            var rows = account.World.Tables.roleCfg.cfgData.FindAll(static row => row.IsHero);
            for (int i = 0; i < 200; i++) account.AddHero(rows[i % rows.Count].id);
        },
        static (host, drawFrame) => Repeat(240, () =>
        {
            host.Run(static () => UIMgr.Ins.getView<HeroMgrUI>()!.m_heroList1.scrollPane!.ScrollX += 30);
            return drawFrame();
        })));

    private static double[] Repeat(int times, Func<double> measure)
    {
        var values = new double[times];
        for (int i = 0; i < times; i++) values[i] = measure();
        return values;
    }

    /// <summary>Opens a feature of the game, with a real server, and measures something there.</summary>
    /// <typeparam name="T">The screen that the feature opens.</typeparam>
    /// <param name="prepare">Changes the player's account before.</param>
    /// <param name="measure">Gets a function that draws one frame and returns its milliseconds.</param>
    private static double[] MeasureInFeature<T>(E_SYSTEM_TYPE feature, Action<Player> prepare,
        Func<HeadlessHost, Func<double>, double[]> measure) where T : UiComponent
    {
        using var host = new HeadlessHost();
        using var window = GameWindow.Offscreen();
        host.Run(() =>
        {
            var game = new GameWithServer(ms => host.Advance(ms));
            // By stage 40, the player has unlocked all features that are measured.
            game.Player.Stage(40).Change(prepare);
            game.OpenHub();
        });
        window.Layer = host.Run(static () => new StageLayer());
        host.Run(() => UIMgr.Ins.jumpSystem((int)feature));
        host.Until(static () => UIMgr.Ins.isOpen<T>(), limitMs: 20_000, typeof(T).Name);
        // The first frames are slower, and the camera is still moving.
        for (int i = 0; i < 90; i++) DrawFrame();
        return measure(host, DrawFrame);

        double DrawFrame() => Time(() =>
        {
            window.Frame(host, FrameSeconds);
            window.WaitForDrawing();
        });
    }
}
