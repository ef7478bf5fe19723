using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Tests;

namespace Toybox.Studio;

// ./dev bench: how fast the map of the expedition (探索) is drawn.
internal static partial class Bench
{
    private static IEnumerable<Measurement> ExpeditionMeasurements =>
    [
        new("a frame of the expedition's map with its figures, scrolling", "ms", Goal: 16, static () => ExpeditionMap(scrolls: true)),
        new("a frame of the expedition's map at rest", "ms", Goal: 16, static () => ExpeditionMap(scrolls: false)),
    ];

    /// <summary>The median time of a frame in milliseconds.</summary>
    private static double ExpeditionMap(bool scrolls) => Median(MeasureInFeature<ExploreUI>(E_SYSTEM_TYPE.Explore,
        static account => ExpeditionSetup.StandBefore(account, ExploreMapType.Elite),
        (host, drawFrame) =>
        {
            host.Wait(static () => NetworkExplore.inst.OnChooseMap(NetworkExplore.MapId, isRefresh: true));
            // The first frames are slower.
            for (int i = 0; i < 60; i++) drawFrame();
            var times = new double[240];
            for (int i = 0; i < times.Length; i++)
            {
                // Half a second up, half a second down.
                bool isUp = i / 30 % 2 == 0;
                if (scrolls) host.Run(() => ExploreUI.inst!.m_list.scrollPane!.ScrollY += isUp ? -12 : 12);
                times[i] = drawFrame();
            }
            return times;
        }));
}
