using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

public sealed class ResonanceSlotsScene : HouseScene<SyncInfoUI>
{
    private static HttpRoleInfo Guest => Net.m_httpRoleInfo!.Find(static hero => hero.sync > 0)!;

    private static syncCell Slot(int index) => (syncCell)Screen.m_syncCellList.ChildAt(index);

    protected override void Steps()
    {
        Step("five leaders", () =>
        {
            Player.Stage(40).Team(60).Item(E_ITEM_EASY.syncStone, 25).Item(E_ITEM_EASY.gem, 10);
            Enter(E_SYSTEM_TYPE.Sync);
        });
        Step("an empty slot", () => Tap(Slot(0)));
        Step("a hero of level 1", () =>
        {
            Tap("SelectHeroUI.m_heroList[0]");
            Tap("SelectHeroUI.m_okBtn");
        });
        Until("fights at their level", () => Screen.m_cellCount.m_count.text == "1/2" && Guest.level == 1 && new RoleInfo(Guest, Net).m_level == 60);
        Step("take him out", () => Tap(Slot(0)));
        Step("the slot cools", () => Tap("SyncUnwieldDLG.m_okBtn"));
        Step("a locked slot", () => Tap(Slot(2)));
        Step("bought for stones", () => Tap("SyncUnlockDLG.m_okBtn"));
        Until("no dot is left", () => Screen.m_cellCount.m_count.text == "0/3" && Slot(0).m_cellState.SelectedPage == "cooling"
            && !Slot(3).m_red.visible && Screen.m_syncCellTagBtn.m_rednewState.SelectedPage == "normal");
        Step("a day later", () => Player.PassTime(TimeSpan.FromHours(24)));
        Until("the slot is free", () => Slot(0).m_cellState.SelectedPage == "empty");
    }
}

public sealed class ResonanceLevelScene : HouseScene<SyncInfoUI>
{
    protected override void Steps()
    {
        Step("five heroes at the top level", () =>
        {
            Player.Stage(80).Team(255).Item(E_ITEM_EASY.gold, 900_000).Item(E_ITEM_EASY.heroExp, 9_000_000).Item(E_ITEM_EASY.lvStone, 9000);
            Enter(E_SYSTEM_TYPE.Sync);
        });
        Step("raise it", () => Tap(Screen.m_lvUpgradeBtn));
        Until("super resonance", () => Screen.m_syncLv.text == "Lv.256" && Screen.m_cellCount.m_count.text == "0/7" && !Screen.m_topRoot1.visible);
        Step("too little gold", () => Tap(Screen.m_lvUpgradeBtn));
        Until("where it can be won", IsOpen<itemFromWindow>);
        Step("the last level", () =>
        {
            UIMgr.Ins.CloseView<itemFromWindow>();
            Player.Change(static account => account.Part<Server.Resonance>().info.sync_lv = 300);
            Screen.refreshRes();
        });
        Until("says so", () => Screen.m_nextSyncLv.text == "已满级");
    }
}
