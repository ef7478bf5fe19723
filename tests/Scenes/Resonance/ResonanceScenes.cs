using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

/// <summary>The slots of the resonance hall: a hero enters one and leaves it, and the player buys another slot.</summary>
public sealed class ResonanceSlotsScene : HouseScene<SyncInfoUI>
{
    /// <summary>The hero in the slot.</summary>
    private static HttpRoleInfo HeroInSlot => Net.m_httpRoleInfo!.Find(static hero => hero.sync > 0)!;

    private static syncCell Slot(int index) => (syncCell)Screen.m_syncCellList.ChildAt(index);

    protected override void Steps()
    {
        Step("the five leaders, at level 60", () =>
        {
            // The gems are too few for a slot, so only the stones can pay for it.
            Player.Stage(40).Team(60).Item(E_ITEM_EASY.syncStone, 25).Item(E_ITEM_EASY.gem, 10);
            Enter(E_SYSTEM_TYPE.Sync);
        });
        Step("an empty slot", () => Tap(Slot(0)));
        Step("a hero at level 1 enters the slot", () =>
        {
            Tap("SelectHeroUI.m_heroList[0]");
            Tap("SelectHeroUI.m_okBtn");
        });
        // The first number is that of the filled slots, the second one that of the unlocked slots.
        Until("he has the level of the leaders", () => Screen.m_cellCount.m_count.text == "1/2"
            && HeroInSlot.level == 1 && new RoleInfo(HeroInSlot, Net).m_level == 60);
        Step("the question before he leaves the slot", () => Tap(Slot(0)));
        Step("the slot with its cooldown", () => Tap("SyncUnwieldDLG.m_okBtn"));
        Step("the price of a locked slot", () => Tap(Slot(2)));
        Step("the slot is bought for stones", () => Tap("SyncUnlockDLG.m_okBtn"));
        // The stones were enough for one slot only.
        Until("no red dot is left", () => Screen.m_cellCount.m_count.text == "0/3" && Slot(0).m_cellState.SelectedPage == "cooling"
            && !Slot(3).m_red.visible && Screen.m_syncCellTagBtn.m_rednewState.SelectedPage == "normal");
        Step("a day later", () => Player.PassTime(TimeSpan.FromHours(24)));
        Until("the first slot can be used again", () => Slot(0).m_cellState.SelectedPage == "empty");
    }
}

/// <summary>Super resonance: the player buys levels above the highest level of heroes, which is 255.</summary>
public sealed class ResonanceLevelScene : HouseScene<SyncInfoUI>
{
    protected override void Steps()
    {
        Step("five heroes at the highest level", () =>
        {
            Player.Stage(80).Team(255).Item(E_ITEM_EASY.gold, 900_000).Item(E_ITEM_EASY.heroExp, 9_000_000).Item(E_ITEM_EASY.lvStone, 9000);
            Enter(E_SYSTEM_TYPE.Sync);
        });
        Step("the first level is bought", () => Tap(Screen.m_lvUpgradeBtn));
        Until("the player has super resonance, and the leaders have gone", () =>
            Screen.m_syncLv.text == "Lv.256" && Screen.m_cellCount.m_count.text == "0/7" && !Screen.m_topRoot1.visible);
        Step("there isn't enough gold for the next one", () => Tap(Screen.m_lvUpgradeBtn));
        Until("a window shows where to get gold", IsOpen<itemFromWindow>);
        Step("the highest resonance level", () =>
        {
            const int highestLevel = 300;
            UIMgr.Ins.CloseView<itemFromWindow>();
            Player.Change(static account => account.Part<Server.Resonance>().info.sync_lv = highestLevel);
            Screen.refreshRes();
        });
        Until("the screen says that there is no higher level", () => Screen.m_nextSyncLv.text == "已满级");
    }
}
