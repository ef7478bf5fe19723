using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

public sealed class InventoryScene : PlayerScene<InventoryUI>
{
    protected override void Steps()
    {
        Step("a full bag", () =>
        {
            Player.Change(static account =>
            {
                foreach (int item in (int[])[1, 2, 201, 202, 203, 204, 217, 218, 222, 228, 305, 403, 406, 411, 421, 423, 504, 541, 650, 804])
                    account.SetItem(item, item < 3 ? 12_345_678_900 : item % 40 + 3);
                for (int row = 1; row <= 24; row++) account.AddGear(row, row < 17 ? 3 : 1);
            });
            UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Inventory);
        });
        Step("gear", () => Tab(E_Inventory_Tag.Equip));
        Step("a material", () => Use(E_Inventory_Tag.Other, 217));
        Step("shards", () => Use(E_Inventory_Tag.Puzzle, 541));
        Step("boxes by slider", () => Use(E_Inventory_Tag.Box, 411));
        Step("a choice of heroes", () =>
        {
            Use(E_Inventory_Tag.Box, 421);
            Tap("ItemBatchUI.m_itemChooseList[1].m_addBtn");
        });
        Step("a choice of books", () => Use(E_Inventory_Tag.Box, 423));
        Step("the last box", () =>
        {
            Player.Item(403, 1);
            Use(E_Inventory_Tag.Box, 403);
        });
        Step("an empty tab", () =>
        {
            Player.Item(504, 0).Item(541, 0).Item(650, 0);
            Tab(E_Inventory_Tag.Puzzle);
            Assert.True(Screen.m_empty.visible);
        });
    }

    private void Tab(E_Inventory_Tag tab)
    {
        UIMgr.Ins.CloseView<ItemManualUI>();
        UIMgr.Ins.CloseView<ItemBatchUI>();
        Wait(400);
        Tap(Screen.m_tagList.ChildAt((int)tab));
    }

    private void Use(E_Inventory_Tag tab, int item)
    {
        Tab(tab);
        Wait(400);
        Tap($"InventoryUI.m_itemList[{Screen.filterDatas.FindIndex(stack => stack.id == item)}]");
        Wait(400);
    }
}

public sealed class EquipGrowthScene : PlayerScene<EquipGrowthUI>
{
    private const int PhoenixCrown = 18;

    protected override void Steps()
    {
        Step("a new piece, and things to feed it", () =>
        {
            Player.Stage(50).Item(1, 1_286_000).Item(217, 3).Item(218, 40).Item(219, 9).Item(222, 1).Item(228, 7)
                .Item(231, 1).Gear(PhoenixCrown).Gear(6, 4);
            Grow(PhoenixCrown);
            Wait(400);
            Tap(Screen.m_okSelectBtn);
        });
        Step("all stars of its rank", () =>
        {
            for (int i = 0; i < 6; i++) Tap("EquipGrowthUI.m_equipList[2].m_addBtn");
            Tap(Screen.m_upstarBtn);
            Wait(100);
            Assert.True(Screen.m_maxStarText.visible);
        });
        Step("the next rank", () =>
        {
            Tap(Screen.m_uprankTagBtn);
            Wait(300);
            Tap(Screen.m_rankNikeBtn2);
        });
        Step("remake", () => Tap(Screen.m_remakeTagBtn));
        Step("a hero is chosen", () =>
        {
            Tap(Screen.m_chooseCoinCell);
            Tap(Screen.m_remakeBtn);
            Wait(600);
            Tap("SelectHeroCfgUI.m_heroList[5]");
        });
        Step("he waits", () =>
        {
            Tap("SelectHeroCfgUI.m_okBtn");
            Wait(300);
        });
        Step("a piece that favours nobody", () =>
        {
            Player.Gear(9);
            Grow(9);
        });
        Step("what the copy was fed comes back", () =>
        {
            Player.Change(static account => account.AddFedPiece(9));
            Tap(Screen.m_uprankTagBtn);
            Tap(Screen.m_rankEquipCell);
            Wait(600);
            Tap("SelectEquipUI.m_equipList[0].m_equipBtn");
            Tap(Screen.m_uprankBtn);
            Wait(1200);
        });
        Step("go on", static () => UIMgr.Ins.CloseView<RewardUI>());
        Step("the last rank", () =>
        {
            Player.Change(static account => account.Gear.Add("best",
                new() { id = "best", equipmentId = 21, position = 1, count = 1, star = 14, advance = 3, exclusive = 20602 }));
            Grow(21);
            Wait(400);
            Tap(Screen.m_uprankTagBtn);
        });
    }

    private static void Grow(int row) =>
        UIMgr.Ins.OpenView<EquipGrowthUI>(view => view.onOpened(new EquipInfo(NetworkMgr.inst.m_httpEquipInfo!.Find(piece => piece.equipmentId == row)!)));
}

public sealed class RuneGrowthScene : PlayerScene<RuneGrowthUI>
{
    protected override void Steps()
    {
        Step("three of five are chosen", () =>
        {
            Player.Stage(50).Item(1, 12_860_000).Item(210, 300).Item(211, 45).Item(212, 3);
            for (int i = 0; i < 11; i++) Player.Rune(4);
            Grow(Player.Rune(4));
            Wait(600);
            for (int i = 0; i < 3; i++) Tap($"RuneGrowthUI.m_runeList[{i * 2}]");
        });
        Step("merged", () =>
        {
            Tap(Screen.m_okSelectBtn);
            Tap(Screen.m_mergeBtn);
        });
        Step("tempering", () => Tap(Screen.m_uprankTagBtn));
        Step("tempered once", () => Tap(Screen.m_uprankBtn));
        Step("remake", () => Tap(Screen.m_remakeTagBtn));
        Step("a result waits", () => Tap(Screen.m_remakeBtn));
        Step("another one would take its place", () => Tap(Screen.m_remakeBtn));
        Step("the other runes", () =>
        {
            Tap("ShopCheckUI.m_cancel");
            Wait(400);
            Tap(Screen.m_exchangeBtn);
        });
        Step("back", () => Tap("SelectEquipUI.m_closeBtn"));
        Step("the best quality", () => Grow(Player.Rune(6)));
        Step("the plainest can't be tempered", () =>
        {
            Grow(Player.Rune(1));
            Wait(400);
            Tap(Screen.m_uprankTagBtn);
        });
    }

    private static void Grow(string uid) => UIMgr.Ins.OpenView<RuneGrowthUI>(view => view.onOpened(NetworkMgr.inst.m_httpRuneInfoDic![uid]));
}
