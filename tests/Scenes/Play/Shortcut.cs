using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Game;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>A path from the hub to a screen that random taps don't find, because it needs won fights or many right choices.</summary>
/// <param name="Prepare">Changes the account, and returns functions that find the elements to tap, one after another.</param>
internal sealed record Shortcut(Type Screen, Func<GameProgram, Func<UiObject?>[]> Prepare)
{
    private const double PatienceMs = 8000, BetweenTapsMs = 700;

    // His next star costs one copy of himself.
    private const int GrowingHero = 10502, GrowingStars = 4;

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

    /// <summary>Shortcuts aren't used for a young account, which should find its own way.</summary>
    public static bool AreOpen() =>
        UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.Explore) && NetworkMgr.inst.socket is { IsConnected: true } && GuideFinger.Due() == null;

    /// <exception cref="TimeoutException">An element couldn't be reached.</exception>
    public void Take(GameProgram program)
    {
        var finger = new TouchSimulator(program.Pass);
        foreach (var (step, find) in Prepare(program).Index())
        {
            program.Pass(BetweenTapsMs);
            program.Until(() => Tap(find()), PatienceMs, $"step {step + 1}");
        }
        program.Until(() => IsShown(UiRoot.Ins), PatienceMs, "the screen");

        bool Tap(UiObject? element)
        {
            var (target, at) = TouchSimulator.Targets().Find(target => target.Element == element);
            if (target != null) finger.Tap(at);
            return target != null;
        }
    }

    private bool IsShown(UiComponent component) =>
        component.visible && (component.GetType() == Screen || component._children.OfType<UiComponent>().Any(IsShown));

    /// <summary>In a new run, with a wounded party that needs healing.</summary>
    private static Func<UiObject?>[] ToNode(GameProgram program, ExploreMapType kind)
    {
        var player = PlayerSetup.Of(program);
        player.ChangeRun(static (state, _) => state.run!.expireAt = 0);
        player.ChangeRun(static (state, account) =>
        {
            foreach (var (index, hero) in account.Heroes.Index()) state.health[hero.id] = index % 3 / 2.0;
        });
        int node = player.StandBefore(kind);
        return
        [
            .. Named("StartUI.m_trailBtn", "StartUI.m_mxtz", "AdventureUI.m_list[1]"),
            () => TouchSimulator.Targets().Select(static target => target.Element).OfType<ExploreAltarNode>()
                .FirstOrDefault(island => island.mapInfo.id == node),
        ];
    }

    private static Func<UiObject?>[] ToNewStar(GameProgram program)
    {
        var player = PlayerSetup.Of(program);
        string uid = player.Hero(GrowingHero, star: GrowingStars);
        player.Hero(GrowingHero, star: GrowingStars);
        OpenHero(program, uid);
        return Named("HeroGrowthUI.m_upstarTag", "HeroGrowthUI.m_heroNeed1", "SelectHeroUI.m_okSelectBtn",
            "SelectHeroUI.m_okBtn", "HeroGrowthUI.m_upstarBtn");
    }

    private static Func<UiObject?>[] ToNewRank(GameProgram program)
    {
        var player = PlayerSetup.Of(program);
        string uid = player.Hero(GrowingHero, level: 40);
        player.Change(account =>
        {
            int rank = account.Hero(uid).advance--;
            foreach (var (item, count) in account.World.Tables.heroAdvanceCfg[rank].Costs) account.AddItem(item, count);
        });
        OpenHero(program, uid);
        return Named("HeroGrowthUI.m_upgradeBtn", "HeroUpRankPreUI.m_uprankBtn");
    }

    private static void OpenHero(GameProgram program, string uid) =>
        program.Host.Run(() => UIMgr.Ins.OpenView<HeroGrowthUI>(view => view.onOpened([NetworkMgr.inst.getRoleInfo(uid)!], 0)));

    private static Func<UiObject?>[] Named(params string[] paths) =>
        [.. paths.Select(static path => (Func<UiObject?>)(() => UiPath.FindOrNull(path)))];
}
