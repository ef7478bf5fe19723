/*
 * Plays the bag and the growth screens for equipment and runes by tapping through them on a
 * prepared account. Each scene's Steps only registers named steps. Their actions run later, one
 * after another, and each continues with the account, the screen and the dialogs that the one
 * before it left, so moving or dropping a step can break those after it. Where a step needs items,
 * gear or runes, it adds them through Player first and only then opens or taps the screen.
 */
using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The bag with many kinds of items, and the dialogs in which they are used.</summary>
public sealed class InventoryScene : PlayerScene<InventoryUI>
{
    /// <summary>Boxes: with gear, with gold, and with a choice of heroes or of books.</summary>
    private const int GearChest = 403, Hourglass = 411, HeroChoice = 421, BookChoice = 423;

    /// <summary>Shards of two heroes, and shards for a random epic hero.</summary>
    private const int ChangEShards = 504, EpicShards = 541, CookShards = 650;

    /// <summary>Items for every tab and of every quality.</summary>
    private static readonly int[] Items =
    [
        1, 2, 201, 202, 203, 204, 217, 218, 222, 228, 305, GearChest, 406, Hourglass, HeroChoice, BookChoice, ChangEShards, EpicShards,
        CookShards, 804,
    ];

    protected override void Steps()
    {
        Step("a full bag", () =>
        {
            // For ids above gem, the count follows from the id and lies between 3 and 42.
            // Hourglass, 411, gets 411 % 40 + 3 = 14, enough for the dialog with a slider, and
            // GearChest, 403, gets 6.
            Player.Change(static account =>
            {
                // Very much gold and diamonds, and a different count of each other item.
                foreach (int item in Items) account.SetItem(item, item <= E_ITEM_EASY.gem ? 12_345_678_900 : item % 40 + 3);
                for (int row = 1; row <= 24; row++) account.AddGear(row, row < 17 ? 3 : 1);
            });
            UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Inventory);
        });
        Step("gear", () => OpenTab(E_Inventory_Tag.Equip));
        Step("an item that can't be used here", () => Use(E_Inventory_Tag.Other, E_ITEM_EASY.equipExp1));
        Step("hero shards", () => Use(E_Inventory_Tag.Puzzle, EpicShards));
        Step("several boxes, with a slider", () => Use(E_Inventory_Tag.Box, Hourglass));
        Step("a choice of heroes", () =>
        {
            Use(E_Inventory_Tag.Box, HeroChoice);
            Tap("ItemBatchUI.m_itemChooseList[1].m_addBtn");
        });
        Step("a choice of books", () => Use(E_Inventory_Tag.Box, BookChoice));
        Step("a single box", () =>
        {
            // Item sets the count instead of adding to it, so the six boxes from the first step
            // become one.
            Player.Item(GearChest, 1);
            Use(E_Inventory_Tag.Box, GearChest);
        });
        Step("an empty tab", () =>
        {
            // Stacks with a count of 0 aren't listed, and these three are all that the tab for
            // shards had.
            Player.Item(ChangEShards, 0).Item(EpicShards, 0).Item(CookShards, 0);
            OpenTab(E_Inventory_Tag.Puzzle);
            Assert.True(Screen.m_empty.visible);
        });
    }

    /// <summary>
    /// Closes the item dialogs first, because the steps leave them open over the bag. The enum's
    /// value serves as the child index, so E_Inventory_Tag must keep the order of the tabs in
    /// m_tagList.
    /// </summary>
    private void OpenTab(E_Inventory_Tag tab)
    {
        UIMgr.Ins.CloseView<ItemManualUI>();
        UIMgr.Ins.CloseView<ItemBatchUI>();
        Wait(400);
        Tap(Screen.m_tagList.ChildAt((int)tab));
    }

    /// <summary>Taps an item, which opens its dialog.</summary>
    private void Use(E_Inventory_Tag tab, int item)
    {
        OpenTab(tab);
        Wait(400);
        // The index is looked up only now, because filterDatas depends on the open tab. The item
        // must be on that tab: for a missing one, FindIndex returns -1, which is no entry of the
        // list.
        Tap($"InventoryUI.m_itemList[{Screen.filterDatas.FindIndex(stack => stack.id == item)}]");
        Wait(400);
    }
}

/// <summary>The growth screen for a piece of equipment, with its three pages: stars, rank and remaking.</summary>
public sealed class EquipGrowthScene : PlayerScene<EquipGrowthUI>
{
    /// <summary>Equipment, by the id of its rows.</summary>
    private const int TinHelmet = 6, DaggerAxe = 9, PhoenixCrown = 18, WorldAxe = 21;

    protected override void Steps()
    {
        Step("a new piece, and material for it", () =>
        {
            Player.Stage(50).Item(E_ITEM_EASY.gold, 1_286_000)
                .Item(E_ITEM_EASY.equipExp1, 3).Item(E_ITEM_EASY.equipExp2, 40).Item(E_ITEM_EASY.equipExp3, 9)
                .Item(E_ITEM_EASY.equipRank1, 1).Item(E_ITEM_EASY.equipRemakeRnd, 7).Item(E_ITEM_EASY.equipRemakeChoose, 1)
                .Gear(PhoenixCrown).Gear(TinHelmet, 4);
            OpenGrowth(PhoenixCrown);
            Wait(400);
            Tap(Screen.m_okSelectBtn);
        });
        Step("the piece with all stars of its rank", () =>
        {
            // These taps only select material, which m_upstarBtn then spends. It has to suffice
            // for the last star of this rank, because the next step raises the rank.
            for (int i = 0; i < 6; i++) Tap("EquipGrowthUI.m_equipList[2].m_addBtn"); // the largest stones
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
        Step("the page for remaking", () => Tap(Screen.m_remakeTagBtn));
        Step("the selection of a hero", () =>
        {
            // The coin has to be chosen before m_remakeBtn is tapped, so that the hero can be
            // picked in SelectHeroCfgUI. The first step gave a single equipRemakeChoose.
            Tap(Screen.m_chooseCoinCell);
            Tap(Screen.m_remakeBtn);
            Wait(600);
            Tap("SelectHeroCfgUI.m_heroList[5]");
        });
        Step("the new hero, not saved yet", () =>
        {
            Tap("SelectHeroCfgUI.m_okBtn");
            Wait(300);
        });
        Step("a piece that isn't exclusive to a hero", () =>
        {
            Player.Gear(DaggerAxe);
            OpenGrowth(DaggerAxe);
        });
        Step("a new rank gives back what the spent copy was fed", () =>
        {
            // This second DaggerAxe is the copy to be spent. The growth screen isn't opened again,
            // so it still shows the first one, and the new copy is what SelectEquipUI offers at
            // index 0.
            Player.Change(static account => account.AddUpgradedGear(DaggerAxe));
            Tap(Screen.m_uprankTagBtn);
            Tap(Screen.m_rankEquipCell);
            Wait(600);
            Tap("SelectEquipUI.m_equipList[0].m_equipBtn");
            Tap(Screen.m_uprankBtn);
            // Leaves time for RewardUI to appear, which the next step closes.
            Wait(1200);
        });
        Step("the piece after that", static () => UIMgr.Ins.CloseView<RewardUI>());
        Step("a piece with the last rank", () =>
        {
            const int monkeyKing = 20602;
            // Written straight into the account, so that the piece starts at its last rank without
            // being raised step by step. The key in Gear and the id are the same.
            Player.Change(static account => account.Gear.Add("best",
                new() { id = "best", equipmentId = WorldAxe, position = 1, count = 1, star = 14, advance = 3, exclusive = monkeyKing }));
            OpenGrowth(WorldAxe);
            Wait(400);
            Tap(Screen.m_uprankTagBtn);
        });
    }

    /// <summary>
    /// Finds the piece by its configuration row, not by its own id, so with several copies the
    /// first one is opened. The client must already have such a piece, because the "!" doesn't
    /// check anything.
    /// </summary>
    private static void OpenGrowth(int row)
    {
        var piece = NetworkMgr.inst.m_httpEquipInfo!.Find(piece => piece.equipmentId == row)!;
        UIMgr.Ins.OpenView<EquipGrowthUI>(view => view.onOpened(new EquipInfo(piece)));
    }
}

/// <summary>The growth screen for a rune, with its three pages: merging, tempering and remaking.</summary>
public sealed class RuneGrowthScene : PlayerScene<RuneGrowthUI>
{
    /// <summary>The stones that tempering costs, depending on the rune's quality.</summary>
    private const int FirstStone = 210, SecondStone = 211, ThirdStone = 212;

    protected override void Steps()
    {
        Step("three of five runes are selected for a merge", () =>
        {
            Player.Stage(50).Item(E_ITEM_EASY.gold, 12_860_000).Item(FirstStone, 300).Item(SecondStone, 45).Item(ThirdStone, 3);
            // With the one opened below, there are twelve equal runes, so eleven are left as
            // material for the merge.
            for (int i = 0; i < 11; i++) Player.Rune(4);
            OpenGrowth(Player.Rune(4));
            Wait(600);
            // Taps the entries 0, 2 and 4, so that selected and unselected runes alternate in the
            // picture.
            for (int i = 0; i < 3; i++) Tap($"RuneGrowthUI.m_runeList[{i * 2}]");
        });
        Step("the rune after the merge", () =>
        {
            // Only three of the five runes are selected so far, so m_okSelectBtn has to complete
            // the selection before the merge.
            Tap(Screen.m_okSelectBtn);
            Tap(Screen.m_mergeBtn);
        });
        Step("the page for tempering", () => Tap(Screen.m_uprankTagBtn));
        Step("the rune tempered once", () => Tap(Screen.m_uprankBtn));
        Step("the page for remaking", () => Tap(Screen.m_remakeTagBtn));
        Step("a result that isn't saved yet", () => Tap(Screen.m_remakeBtn));
        // The same button as in the step before, but now an unsaved result exists, so ShopCheckUI
        // asks first. The step after this one cancels that question, which must be gone before
        // m_exchangeBtn is tapped.
        Step("the question before another remake replaces the result", () => Tap(Screen.m_remakeBtn));
        Step("the selection of another rune", () =>
        {
            Tap("ShopCheckUI.m_cancel");
            Wait(400);
            Tap(Screen.m_exchangeBtn);
        });
        Step("back on the growth screen", () => Tap("SelectEquipUI.m_closeBtn"));
        // Player.Rune is evaluated first, so the new rune exists before OpenGrowth looks it up.
        Step("a rune of the highest quality can't be merged", () => OpenGrowth(Player.Rune(6)));
        Step("a rune of the lowest quality can't be tempered", () =>
        {
            OpenGrowth(Player.Rune(1));
            Wait(400);
            Tap(Screen.m_uprankTagBtn);
        });
    }

    /// <summary>
    /// The uid picks exactly one rune, even among equal ones. The lookup runs inside the callback,
    /// when the view is opened.
    /// </summary>
    private static void OpenGrowth(string uid) => UIMgr.Ins.OpenView<RuneGrowthUI>(view => view.onOpened(NetworkMgr.inst.m_httpRuneInfoDic![uid]));
}
