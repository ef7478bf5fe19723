using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

public sealed class BagTests : PlayerTest
{
    private const int Hourglass = 411, HeroChoice = 421, TalentBook = 305, WokShards = 650, Cook = 30402;

    private static NetworkMgr Net => NetworkMgr.inst;
    private static InventoryUI Bag => UIMgr.Ins.getView<InventoryUI>()!;
    private static ItemBatchUI Batch => UIMgr.Ins.getView<ItemBatchUI>()!;

    [Fact]
    public void Tabs_list_their_kinds_and_the_dots_go_with_the_last_box()
    {
        var hub = OpenHub();
        Player.Item(Hourglass, 1).Item(WokShards, 19).Item(TalentBook, 1).Item(217, 1).Item(218, 1).Item(218, 0);
        Wait(1000);
        Assert.Equal(1, hub.m_bagBtn.m_rednewState.selectedIndex);
        Tap(hub.m_bagBtn);

        Assert.Equal([Hourglass], Listed(E_Inventory_Tag.Box));
        Assert.Equal([WokShards], Listed(E_Inventory_Tag.Puzzle));
        Assert.Equal([217], Listed(E_Inventory_Tag.Other).Intersect([217, 218, TalentBook, Hourglass]));
        Assert.Equal([217, Hourglass, TalentBook, WokShards], Listed(E_Inventory_Tag.All).Where(id => id > 216));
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
    public void What_can_be_used_twice_opens_the_batch_dialog(int item, int count, bool isBatch)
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
    public void Three_of_ten_boxes_are_opened_by_the_slider()
    {
        Player.Item(Hourglass, 10).Item(E_ITEM_EASY.gold, 0);
        Use(Hourglass);
        var track = Batch.m_batchSlider.CanvasBox;
        Finger.Tap(new System.Numerics.Vector2(track.Left + track.Width * .32f, track.MidY));
        Tap(Batch.m_okBtn);
        Assert.Equal((7, 60_000), (Net.getItemCount(Hourglass), Net.getItemCount(E_ITEM_EASY.gold)));
        Assert.True(UIMgr.Ins.isOpen<RewardUI>());
    }

    [Fact]
    public void A_choice_box_gives_what_was_chosen_and_no_more_than_is_held()
    {
        Player.Item(HeroChoice, 3);
        Use(HeroChoice);
        // There are only three boxes, so the fourth tap must have no effect.
        foreach (int hero in (int[])[0, 1, 1, 2]) Tap($"ItemBatchUI.m_itemChooseList[{hero}].m_addBtn", 500);
        Assert.Equal(["1", "2", "0"], Chosen());
        Tap("ItemBatchUI.m_itemChooseList[0].m_reduceBtn", 500);
        Assert.Equal(["0", "2", "0"], Chosen());
        Tap(Batch.m_okBtn);
        Assert.Equal((0, 2, 0, 1L), (Owned(10401), Owned(10402), Owned(10403), Net.getItemCount(HeroChoice)));

        static IEnumerable<string> Chosen() =>
            Enumerable.Range(0, 3).Select(static hero => UiReader.TextOf(UiPath.Find($"ItemBatchUI.m_itemChooseList[{hero}].m_chooseValue")));
    }

    [Theory]
    [InlineData(1055)]
    [InlineData(1085)]
    [InlineData(1125)]
    public void The_highest_dialog_steps_aside_and_stays_whole(float y)
    {
        System.Numerics.Vector2 finger = new(500, y);
        Finger.Tap(finger);
        UIMgr.Ins.openDialog<ItemBatchUI>(static view => view.onOpened(new() { id = HeroChoice, count = 3 }));
        Wait(600);
        Assert.False(Batch.m_okBtn.CanvasBox.Contains(finger.X, finger.Y));
        Assert.All(Batch.m_closeBtn.Parent!._children.Prepend(Batch.m_closeBtn.Parent).Where(static part => part.IsShown),
            static part => Assert.True(part.CanvasBox is { Top: >= 0, Bottom: <= 1280 }, $"{part.Path} lies at {part.CanvasBox}."));
    }

    [Fact]
    public void A_full_house_offers_more_room_and_keeps_the_shards()
    {
        Player.Item(WokShards, 45).Item(E_ITEM_EASY.gem, 500).Change(static account =>
        {
            while (account.Heroes.Count < 99) account.AddHero(10001);
        });
        Use(WokShards);
        Tap(Batch.m_okBtn);
        ExpectText("英雄槽位不足");
        Assert.Equal(45, Net.getItemCount(WokShards));

        Tap("ttWindow.m_confirmBtn");
        Tap("bbWindow.m_confirmBtn");
        Use(WokShards);
        Tap(Batch.m_okBtn);
        Assert.Equal((101, 5L), (Net.m_httpRoleInfo!.Count, Net.getItemCount(WokShards)));
    }

    private static int Owned(int heroId) => Net.m_httpRoleInfo!.Count(hero => hero.heroId == heroId);

    private static string Dots() =>
        string.Concat(Enumerable.Range(0, 6).Select(static tab => ((lButton)Bag.m_tagList.ChildAt(tab)).m_rednewState.selectedIndex));

    private List<int> Listed(E_Inventory_Tag tab)
    {
        Tap(Bag.m_tagList.ChildAt((int)tab));
        return Bag.filterDatas.ConvertAll(static item => item.id);
    }

    private void Use(int item)
    {
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Inventory);
        Wait(600);
        Tap($"InventoryUI.m_itemList[{Bag.filterDatas.FindIndex(stack => stack.id == item)}]");
    }
}
