using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>
/// A scene of the expedition ("explore"): the player has unlocked it, and the helpers move his party to any place on the map. A node is one of the
/// map's islands.
/// </summary>
public abstract class ExpeditionScene : PlayerScene<ExploreUI>
{
    protected static NetworkExplore Service => NetworkExplore.inst;

    /// <summary>The open dialog of a node.</summary>
    protected static T Dialog<T>() where T : UiComponent => (T)Screen.m_dialogBox.ChildAt(0);

    protected void OpenMap()
    {
        Player.Stage(40).Team(40);
        UIMgr.Ins.OpenView<ExploreUI>();
        Wait(600);
    }

    /// <summary>Moves the party below a node of this kind, and opens the node's dialog.</summary>
    protected void Visit(ExploreMapType kind)
    {
        if (Screen.m_dialogBox.ChildCount > 0) Dialog<UiComponent>().onClosed();
        Tap(ExpeditionSetup.CellOf(Player.StandBefore(kind)));
    }

    /// <summary>Kills the strongest hero, and leaves the next two 30% and 70% of their health.</summary>
    protected void Wound() => Player.ChangeRun(static (state, account) =>
    {
        var strongestFirst = account.Heroes.OrderByDescending(hero => hero.CE);
        foreach (var (hero, health) in strongestFirst.Zip([0, .3, .7])) state.health[hero.id] = health;
    });

    /// <summary>Whether the dialog has closed and its node is passed.</summary>
    protected static bool IsBackOnMap() => Screen.m_dialogBox.ChildCount == 0 && Service.CurrentNode?.nodeInfo is { passed: true };
}

/// <summary>The map, its guards, and the choice of a buff after a fight.</summary>
public sealed class ExpeditionMapScene : ExpeditionScene
{
    protected override void Steps()
    {
        Step("a new run", OpenMap);
        Step("the first guards", () => Tap(ExpeditionSetup.CellOf(Service.exploreInfo!.map[0][0].id)));
        Step("the map's close button closes the dialog", () => Tap(Screen.m_closeButton));
        Step("after a victory, the player must choose a buff", () =>
        {
            Player.Report(Service.exploreInfo!.map[0][0]);
            Screen.RefreshList();
        });
        Step("select a buff", () => Tap("ExploreBuffSelect.m_list[1]"));
        Step("confirm the choice", () => Tap("ExploreBuffSelect.m_comfirm"));
        Until("the party can move on", IsBackOnMap);
        Step("the list of buffs", () => Tap(Screen.m_buff));
        Step("the description of a buff", () => Tap(Dialog<ExploreBuffs>().m_list.ChildAt(0)));
        Step("the dialog of an elite", () => Visit(ExploreMapType.Elite));
        Step("the map below the elite", () => Tap(Screen.m_closeButton));
        Step("the dialog of the boss", () => Visit(ExploreMapType.Boss));
        Step("the map below the boss", () => Tap(Screen.m_closeButton));
    }
}

/// <summary>The three ways to heal and revive heroes: the hospital, the cemetery, and the revival item, which looks like a bell.</summary>
public sealed class ExpeditionCareScene : ExpeditionScene
{
    protected override void Steps()
    {
        Step("a wounded party", () =>
        {
            OpenMap();
            Wound();
            Tap(Screen.m_partner);
        });
        Step("the hospital", () => Visit(ExploreMapType.Hospital));
        Step("heal the party", () => Tap(Dialog<ExploreHospital>().m_blessing));
        Until("only the dead hero isn't healed", () => IsBackOnMap() && CountOfWounded() == 1);
        Step("the cemetery", () => Visit(ExploreMapType.Cemetery));
        Step("select the dead hero", () =>
        {
            var heroes = Dialog<ExploreRevive>().m_herolist.m_herolist1._children.Cast<heroSelectButton>();
            Tap(heroes.First(static hero => hero.m_isAlive.SelectedPage == "NO"));
        });
        Step("revive the hero", () => Tap(Dialog<ExploreRevive>().m_revive));
        Until("all heroes have full health", () => IsBackOnMap() && CountOfWounded() == 0);
        Step("a wounded party with a revival item", () =>
        {
            Wound();
            Player.Item(ExpeditionRules.ReviveItem, 1);
            Tap(Screen.m_partner);
        });
        Step("revive the party", () => Tap(Dialog<ExplorePartner>().m_revive));
        Until("the item is used up", () => CountOfWounded() == 0 && Dialog<ExplorePartner>().m_revive.greyed);
    }

    /// <summary>The number of heroes who are wounded or dead.</summary>
    private static int CountOfWounded() => Service.statusInfosDictionary.Values.Count(static status => status.curHp < status.hp);
}

/// <summary>What the party finds on its way: a hero to rescue, two kinds of chests, and a merchant.</summary>
public sealed class ExpeditionFindsScene : ExpeditionScene
{
    /// <summary>The item id of the merchant's own currency.</summary>
    private const int Keys = 15;

    protected override void Steps()
    {
        Step("heroes in cages", () =>
        {
            OpenMap();
            Visit(ExploreMapType.Camo);
        });
        Step("select a hero", () => Tap(Dialog<ExploreSurvivor>().m_list.ChildAt(2)));
        Step("rescue the hero", () => Tap(Dialog<ExploreSurvivor>().m_rescue));
        Until("the hero has joined the party", () =>
            IsBackOnMap() && Service.httpRoleInfos.Count == NetworkMgr.inst.m_httpRoleInfo!.Count + 1);
        foreach (var kind in new[] { ExploreMapType.Treasure, ExploreMapType.Treasure1 })
        {
            Step($"a chest ({kind})", () => Visit(kind));
            Step("open the chest", () => Tap(Dialog<ExploreTreasure>().m_open));
            Until("its contents are shown", () => IsBackOnMap() && UIMgr.Ins.isOpen<RewardUI>());
            Step("back on the map", static () => UIMgr.Ins.CloseView<RewardUI>());
        }
        Step("the merchant", () =>
        {
            Player.Item(E_ITEM_EASY.gold, 1_280_000).Item(E_ITEM_EASY.gem, 500).Item(Keys, 64);
            Visit(ExploreMapType.Shop);
        });
        Step("buy the first item", () => Tap(FirstGoods().m_button));
        Step("close the reward window", static () => UIMgr.Ins.CloseView<RewardUI>());
        Until("the item is sold out", () => FirstGoods().m_IsEmpty.SelectedPage == "YES");
        Step("leave the merchant", () => Tap(Dialog<ExploreMerchant>().m_complete));
        Until("the party can move on", IsBackOnMap);
    }

    private static ExploreMerchantItem FirstGoods() => (ExploreMerchantItem)Dialog<ExploreMerchant>().m_goodsList.ChildAt(0);
}

/// <summary>A fight in which both sides are already wounded.</summary>
public sealed class ExpeditionWoundsScene : ExpeditionScene
{
    protected override void Steps()
    {
        Step("an elite with 40% of its health", () =>
        {
            OpenMap();
            Wound();
            int elite = Player.StandBefore(ExploreMapType.Elite);
            Player.Report(Service.mapDictionary[elite], enemiesLeft: .4);
            Tap(ExpeditionSetup.CellOf(elite));
        });
        Step("the formation screen", () =>
        {
            Tap(Dialog<ExploreMonster>().m_open);
            Wait(3000);
        });
        Step("back on the map", () => Tap("ReadyUI.m_returnBtn"));
        Until("the elite is still not beaten", () => Service.CurrentNode is { type: (int)ExploreMapType.Elite, nodeInfo.passed: false });
    }
}
