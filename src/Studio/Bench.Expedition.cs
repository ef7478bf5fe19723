using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Tests;

namespace Toybox.Studio;

internal static partial class Bench
{
    private static IEnumerable<Figure> ExpeditionFigures =>
    [
        new("a frame of the expedition's map with its figures, scrolling", "ms", 16, static () => ExpeditionMap(scrolls: true)),
        new("a frame of the expedition's map at rest", "ms", 16, static () => ExpeditionMap(scrolls: false)),
    ];

    private static double ExpeditionMap(bool scrolls) => Median(InHouse<ExploreUI>(E_SYSTEM_TYPE.Explore,
        static account => ExpeditionSetup.StandBefore(account, ExploreMapType.Elite),
        (host, frame) =>
        {
            host.Wait(static () => NetworkExplore.inst.OnChooseMap(NetworkExplore.MapId, true));
            for (int i = 0; i < 60; i++) frame();
            return
            [
                .. Enumerable.Range(0, 240).Select(i =>
                {
                    if (scrolls) host.Run(() => ExploreUI.inst!.m_list.scrollPane!.ScrollY += i / 30 % 2 == 0 ? -12 : 12);
                    return frame();
                }),
            ];
        }));
}
