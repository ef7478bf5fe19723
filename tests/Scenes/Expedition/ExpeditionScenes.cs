using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>A player who has unlocked the expedition, with helpers that put his party anywhere on the map.</summary>
public abstract class ExpeditionScene : PlayerScene<ExploreUI>
{
    protected static NetworkExplore Service => NetworkExplore.inst;

    protected static T Dialog<T>() where T : UiComponent => (T)Screen.m_dialogBox.ChildAt(0);

    protected void OpenMap()
    {
        Player.Stage(40).Team(40);
        UIMgr.Ins.OpenView<ExploreUI>();
        Wait(600);
    }

    protected void Visit(ExploreMapType kind)
    {
        if (Screen.m_dialogBox.ChildCount > 0) Dialog<UiComponent>().onClosed();
        Tap(ExpeditionSetup.CellOf(Player.StandBefore(kind)));
    }

    /// <summary>The strongest hero is dead, and the next two are wounded.</summary>
    protected void Wound() => Player.ChangeRun(static (state, account) =>
    {
        foreach (var (hero, left) in account.Heroes.OrderByDescending(hero => hero.CE).Zip([0, .3, .7])) state.health[hero.id] = left;
    });

    protected static bool IsBackOnMap() => Screen.m_dialogBox.ChildCount == 0 && Service.CurrentNode?.nodeInfo is { passed: true };
}

public sealed class ExpeditionMapScene : ExpeditionScene
{
    protected override void Steps()
    {
        Step("a new run", OpenMap);
        Step("the first guards", () => Tap(ExpeditionSetup.CellOf(Service.exploreInfo!.map[0][0].id)));
        Step("closed by the map's own button", () => Tap(Screen.m_closeButton));
        Step("beaten: a blessing is offered", () =>
        {
            Player.Report(Service.exploreInfo!.map[0][0]);
            Screen.RefreshList();
        });
        Step("one is chosen", () => Tap("ExploreBuffSelect.m_list[1]"));
        Step("taken", () => Tap("ExploreBuffSelect.m_comfirm"));
        Until("the way is free", IsBackOnMap);
        Step("the list of blessings", () => Tap(Screen.m_buff));
        Step("one is explained", () => Tap(Dialog<ExploreBuffs>().m_list.ChildAt(0)));
        Step("an elite", () => Visit(ExploreMapType.Elite));
        Step("before it", () => Tap(Screen.m_closeButton));
        Step("the boss", () => Visit(ExploreMapType.Boss));
        Step("before him", () => Tap(Screen.m_closeButton));
    }
}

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
        Step("healed", () => Tap(Dialog<ExploreHospital>().m_blessing));
        Until("only the fallen one is still hurt", () => IsBackOnMap() && Hurt() == 1);
        Step("the cemetery", () => Visit(ExploreMapType.Cemetery));
        Step("the fallen one is chosen", () => Tap(Dialog<ExploreRevive>().m_herolist.m_herolist1._children
            .Cast<heroSelectButton>().First(static cell => cell.m_isAlive.SelectedPage == "NO")));
        Step("revived", () => Tap(Dialog<ExploreRevive>().m_revive));
        Until("nobody is hurt", () => IsBackOnMap() && Hurt() == 0);
        Step("wounded again, with a bell", () =>
        {
            Wound();
            Player.Item(ExpeditionRules.ReviveItem, 1);
            Tap(Screen.m_partner);
        });
        Step("all are revived", () => Tap(Dialog<ExplorePartner>().m_revive));
        Until("the bell is used up", () => Hurt() == 0 && Dialog<ExplorePartner>().m_revive.greyed);
    }

    private static int Hurt() => Service.statusInfosDictionary.Values.Count(static status => status.curHp < status.hp);
}

public sealed class ExpeditionFindsScene : ExpeditionScene
{
    protected override void Steps()
    {
        Step("travellers in a cage", () =>
        {
            OpenMap();
            Visit(ExploreMapType.Camo);
        });
        Step("one is chosen", () => Tap(Dialog<ExploreSurvivor>().m_list.ChildAt(2)));
        Step("rescued", () => Tap(Dialog<ExploreSurvivor>().m_rescue));
        Until("he has joined", () => IsBackOnMap() && Service.httpRoleInfos.Count == NetworkMgr.inst.m_httpRoleInfo!.Count + 1);
        foreach (var kind in new[] { ExploreMapType.Treasure, ExploreMapType.Treasure1 })
        {
            Step($"a chest ({kind})", () => Visit(kind));
            Step("opened", () => Tap(Dialog<ExploreTreasure>().m_open));
            Until("its contents are shown", () => IsBackOnMap() && UIMgr.Ins.isOpen<RewardUI>());
            Step("on the map again", static () => UIMgr.Ins.CloseView<RewardUI>());
        }
        Step("the merchant", () =>
        {
            Player.Item(E_ITEM_EASY.gold, 1_280_000).Item(E_ITEM_EASY.gem, 500).Item(15, 64);
            Visit(ExploreMapType.Shop);
        });
        Step("a purchase", () => Tap(Goods().m_button));
        Step("sold", static () => UIMgr.Ins.CloseView<RewardUI>());
        Until("it is gone", () => Goods().m_IsEmpty.SelectedPage == "YES");
        Step("left", () => Tap(Dialog<ExploreMerchant>().m_complete));
        Until("the way is free", IsBackOnMap);
    }

    private static ExploreMerchantItem Goods() => (ExploreMerchantItem)Dialog<ExploreMerchant>().m_goodsList.ChildAt(0);
}

public sealed class ExpeditionWoundsScene : ExpeditionScene
{
    protected override void Steps()
    {
        Step("wounded on both sides", () =>
        {
            OpenMap();
            Wound();
            int elite = Player.StandBefore(ExploreMapType.Elite);
            Player.Report(Service.mapDictionary[elite], enemiesLeft: .4);
            Tap(ExpeditionSetup.CellOf(elite));
        });
        Step("before the fight", () =>
        {
            Tap(Dialog<ExploreMonster>().m_open);
            Wait(3000);
        });
        Step("back on the map", () => Tap("ReadyUI.m_returnBtn"));
        Until("the party still stands before the elite", () => Service.CurrentNode is { type: (int)ExploreMapType.Elite, nodeInfo.passed: false });
    }
}
