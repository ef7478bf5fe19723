using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The bag, and the dialogs in which the player uses boxes and hero shards.</summary>
public sealed class BagTests : PlayerTest
{
    // The items of the tests: a box with gold, a box from which the player chooses a hero, a talent book, and the shards of the cook.
    private const int Hourglass = 411, HeroChoice = 421, TalentBook = 305, WokShards = 650;
    private const int SmallStone = E_ITEM_EASY.equipExp1, LargeStone = E_ITEM_EASY.equipExp2;

    /// <summary>The hero that 20 of his shards become.</summary>
    private const int Cook = 30402;

    private static NetworkMgr Net => NetworkMgr.inst;
    private static InventoryUI Bag => UIMgr.Ins.getView<InventoryUI>()!;
    private static ItemBatchUI Batch => UIMgr.Ins.getView<ItemBatchUI>()!;

    [Fact]
    public void Each_tab_lists_its_kind_of_items_and_the_red_dots_disappear_with_the_last_box()
    {
        var hub = OpenHub();
        // The large stone is used up again, so it must not be listed. 19 shards are one too few for a hero.
        Player.Item(Hourglass, 1).Item(WokShards, 19).Item(TalentBook, 1).Item(SmallStone, 1).Item(LargeStone, 1).Item(LargeStone, 0);
        Wait(1000);
        Assert.Equal(1, hub.m_bagBtn.m_rednewState.selectedIndex);
        Tap(hub.m_bagBtn);

        Assert.Equal([Hourglass], ItemsOn(E_Inventory_Tag.Box));
        Assert.Equal([WokShards], ItemsOn(E_Inventory_Tag.Puzzle));
        Assert.Equal([SmallStone], ItemsOn(E_Inventory_Tag.Other).Intersect([SmallStone, LargeStone, TalentBook, Hourglass]));
        // Items with a lower id belong to every new player.
        Assert.Equal([SmallStone, Hourglass, TalentBook, WokShards], ItemsOn(E_Inventory_Tag.All).Where(static id => id >= SmallStone));
        // On the tabs for all items and for boxes.
        Assert.Equal("110000", Dots());

        Use(Hourglass);
        Tap("ItemManualUI.m_okBtn");
        Assert.Equal("000000", Dots());
        Assert.Equal(0, hub.m_bagBtn.m_rednewState.selectedIndex);
    }

    [Theory]
    [InlineData(Hourglass, 1, false)]
    [InlineData(Hourglass, 2, true)]
    [InlineData(WokShards, 39, false)]
    [InlineData(WokShards, 40, true)]
    [InlineData(TalentBook, 9, false)]
    public void Items_that_can_be_used_more_than_once_open_the_dialog_for_several_uses(int item, int count, bool isBatch)
    {
        Player.Item(item, count);
        Use(item);
        Assert.Equal((isBatch, !isBatch), (UIMgr.Ins.isOpen<ItemBatchUI>(), UIMgr.Ins.isOpen<ItemManualUI>()));
    }

    [Theory]
    [InlineData(19, 0)]
    [InlineData(20, 1)]
    public void Twenty_shards_become_a_hero(int shards, int heroes)
    {
        int before = Owned(Cook);
        Player.Item(WokShards, shards);
        Use(WokShards);
        Tap("ItemManualUI.m_okBtn");
        Assert.Equal((before + heroes, shards % 20L), (Owned(Cook), Net.getItemCount(WokShards)));
        if (heroes == 0) ExpectText("碎片不足");
    }

    [Fact]
    public void The_slider_sets_how_many_boxes_are_opened()
    {
        // An hourglass gives this much gold at the player's stage.
        const int goldOfHourglass = 20_000;
        Player.Item(Hourglass, 10).Item(E_ITEM_EASY.gold, 0);
        Use(Hourglass);
        // About a third of the slider stands for three of the ten boxes.
        var track = Batch.m_batchSlider.CanvasBox;
        Finger.Tap(new System.Numerics.Vector2(track.Left + track.Width * .32f, track.MidY));
        Tap(Batch.m_okBtn);
        Assert.Equal((10 - 3, 3 * goldOfHourglass), (Net.getItemCount(Hourglass), Net.getItemCount(E_ITEM_EASY.gold)));
        Assert.True(UIMgr.Ins.isOpen<RewardUI>());
    }

    [Fact]
    public void A_choice_box_gives_the_chosen_heroes_and_no_more_than_there_are_boxes()
    {
        Player.Item(HeroChoice, 3);
        Use(HeroChoice);
        // There are only three boxes, so the fourth tap must have no effect.
        foreach (int hero in (int[])[0, 1, 1, 2]) Tap($"ItemBatchUI.m_itemChooseList[{hero}].m_addBtn", thenMs: 500);
        Assert.Equal(["1", "2", "0"], Chosen());
        Tap("ItemBatchUI.m_itemChooseList[0].m_reduceBtn", thenMs: 500);
        Assert.Equal(["0", "2", "0"], Chosen());
        Tap(Batch.m_okBtn);
        // The heroes in the order of the list, and the box that is left.
        Assert.Equal((0, 2, 0, 1L), (Owned(10401), Owned(10402), Owned(10403), Net.getItemCount(HeroChoice)));

        static IEnumerable<string> Chosen() =>
            Enumerable.Range(0, 3).Select(static hero => UiReader.TextOf(UiPath.Find($"ItemBatchUI.m_itemChooseList[{hero}].m_chooseValue")));
    }

    [Theory]
    [InlineData(1055)]
    [InlineData(1085)]
    [InlineData(1125)]
    public void The_dialog_moves_away_from_the_last_tap_and_stays_on_the_screen(float y)
    {
        // Without moving, the dialog would have its button at these places.
        System.Numerics.Vector2 finger = new(500, y);
        Finger.Tap(finger);
        UIMgr.Ins.openDialog<ItemBatchUI>(static view => view.onOpened(new() { id = HeroChoice, count = 3 }));
        Wait(600);
        Assert.False(Batch.m_okBtn.CanvasBox.Contains(finger.X, finger.Y));
        Assert.All(Batch.m_closeBtn.Parent!._children.Prepend(Batch.m_closeBtn.Parent).Where(static part => part.IsShown),
            static part => Assert.True(part.CanvasBox is { Top: >= 0, Bottom: <= 1280 }, $"{part.Path} lies at {part.CanvasBox}."));
    }

    [Fact]
    public void Without_room_for_the_heroes_more_room_is_offered_and_the_shards_are_kept()
    {
        // 45 shards are enough for two heroes, but there is room for only one: the limit is 100.
        Player.Item(WokShards, 45).Item(E_ITEM_EASY.gem, 500).Change(static account =>
        {
            while (account.Heroes.Count < 99) account.AddHero(10001);
        });
        Use(WokShards);
        Tap(Batch.m_okBtn);
        ExpectText("英雄槽位不足");
        Assert.Equal(45, Net.getItemCount(WokShards));

        // The first dialog offers more room, and the second one names its price.
        Tap("ttWindow.m_confirmBtn");
        Tap("bbWindow.m_confirmBtn");
        Use(WokShards);
        Tap(Batch.m_okBtn);
        Assert.Equal((101, 5L), (Net.m_httpRoleInfo!.Count, Net.getItemCount(WokShards)));
    }

    private static int Owned(int heroId) => Net.m_httpRoleInfo!.Count(hero => hero.heroId == heroId);

    /// <summary>A digit for each tab: 1 for a red dot.</summary>
    private static string Dots() =>
        string.Concat(Enumerable.Range(0, 6).Select(static tab => ((lButton)Bag.m_tagList.ChildAt(tab)).m_rednewState.selectedIndex));

    private List<int> ItemsOn(E_Inventory_Tag tab)
    {
        Tap(Bag.m_tagList.ChildAt((int)tab));
        return Bag.filterDatas.ConvertAll(static item => item.id);
    }

    /// <summary>Opens the bag and taps an item.</summary>
    private void Use(int item)
    {
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Inventory);
        Wait(600);
        Tap($"InventoryUI.m_itemList[{Bag.filterDatas.FindIndex(stack => stack.id == item)}]");
    }
}
