using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Game;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>
/// A path from the hub to a screen that the <see cref="RandomPlayer"/> doesn't find by random taps, because it needs won fights or many right
/// choices.
/// </summary>
/// <param name="Prepare">Changes the account, and returns functions that find the elements to tap, one after another.</param>
internal sealed record Shortcut(Type Screen, Func<GameProgram, Func<UiObject?>[]> Prepare)
{
    private const double LongestStepMs = 8000, BetweenTapsMs = 700;

    // A hero whose fifth star costs one copy of himself.
    private const int HeroId = 10502, StarsBefore = 4;

    public static readonly Shortcut[] All =
    [
        new(typeof(ExploreHospital), program => ToNode(program, ExploreMapType.Hospital)),
        new(typeof(ExploreMerchant), program => ToNode(program, ExploreMapType.Shop)),
        new(typeof(HeroUpStarUI), ToNewStar),
        new(typeof(ExploreRevive), program => ToNode(program, ExploreMapType.Cemetery)),
        new(typeof(ExploreBoss), program => ToNode(program, ExploreMapType.Boss)),
        new(typeof(HeroUpRankUI), ToNewRank),
        new(typeof(ExploreSurvivor), program => ToNode(program, ExploreMapType.Camo)),
        new(typeof(ExploreTreasure), program => ToNode(program, ExploreMapType.Treasure1)),
    ];

    /// <summary>
    /// Whether shortcuts can be used now. A new account, which hasn't unlocked the expedition yet, shall be explored without them.
    /// </summary>
    public static bool AreOpen()
    {
        bool hasExpedition = UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.Explore);
        bool isConnected = NetworkMgr.inst.socket is { IsConnected: true };
        return hasExpedition && isConnected && GuideFinger.NextAction() == null;
    }

    /// <exception cref="TimeoutException">An element couldn't be reached.</exception>
    public void Take(GameProgram program)
    {
        var finger = new TouchSimulator(program.Pass);
        foreach (var (step, find) in Prepare(program).Index())
        {
            program.Pass(BetweenTapsMs);
            program.Until(() => TryTap(find()), LongestStepMs, $"step {step + 1}");
        }
        program.Until(() => ContainsScreen(UiRoot.Ins), LongestStepMs, "the screen");

        bool TryTap(UiObject? element)
        {
            var (target, at) = TouchSimulator.Targets().Find(target => target.Element == element);
            if (target != null) finger.Tap(at);
            return target != null;
        }
    }

    /// <summary>Whether the component is the screen, or contains it, and is visible.</summary>
    private bool ContainsScreen(UiComponent component) =>
        component.visible && (component.GetType() == Screen || component._children.OfType<UiComponent>().Any(ContainsScreen));

    /// <summary>To a place on the map of the expedition, in a new run, and with wounded heroes who need healing.</summary>
    private static Func<UiObject?>[] ToNode(GameProgram program, ExploreMapType kind)
    {
        var player = PlayerSetup.Of(program);
        // The current run has now expired, so the client gets a new one.
        player.ChangeRun(static (state, _) => state.run!.expireAt = 0);
        player.ChangeRun(static (state, account) =>
        {
            // A third of the heroes is dead, a third has half of its health, and a third is healthy.
            foreach (var (index, hero) in account.Heroes.Index()) state.health[hero.id] = index % 3 / 2.0;
        });
        int node = player.StandBefore(kind);
        return
        [
            .. Elements("StartUI.m_trailBtn", "StartUI.m_mxtz", "AdventureUI.m_list[1]"),
            () => TouchSimulator.Targets().Select(static target => target.Element).OfType<ExploreAltarNode>()
                .FirstOrDefault(island => island.mapInfo.id == node),
        ];
    }

    private static Func<UiObject?>[] ToNewStar(GameProgram program)
    {
        var player = PlayerSetup.Of(program);
        string uid = player.Hero(HeroId, star: StarsBefore);
        // The copy that pays for the star.
        player.Hero(HeroId, star: StarsBefore);
        OpenHero(program, uid);
        return Elements("HeroGrowthUI.m_upstarTag", "HeroGrowthUI.m_heroNeed1", "SelectHeroUI.m_okSelectBtn",
            "SelectHeroUI.m_okBtn", "HeroGrowthUI.m_upstarBtn");
    }

    private static Func<UiObject?>[] ToNewRank(GameProgram program)
    {
        var player = PlayerSetup.Of(program);
        string uid = player.Hero(HeroId, level: 40);
        player.Change(account =>
        {
            // The hero loses his last rank, and the player gets the items to reach it again.
            var hero = account.Hero(uid);
            foreach (var (item, count) in account.World.Tables.heroAdvanceCfg[hero.advance].Costs) account.AddItem(item, count);
            hero.advance--;
        });
        OpenHero(program, uid);
        return Elements("HeroGrowthUI.m_upgradeBtn", "HeroUpRankPreUI.m_uprankBtn");
    }

    private static void OpenHero(GameProgram program, string uid) =>
        program.Host.Run(() => UIMgr.Ins.OpenView<HeroGrowthUI>(view => view.onOpened([NetworkMgr.inst.getRoleInfo(uid)!], index: 0)));

    /// <summary>For each path, a function that finds the element when it is needed.</summary>
    private static Func<UiObject?>[] Elements(params string[] paths) =>
        [.. paths.Select(static path => (Func<UiObject?>)(() => UiPath.FindOrNull(path)))];
}
