using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The shop window, with the dialogs that ask for the quantity and for the last confirmation.</summary>
public sealed class ShopWindowTests : PlayerTest
{
    /// <summary>Item ids: diamonds, and the ticket for a summon, which costs 100 diamonds.</summary>
    private const int Gem = E_ITEM_EASY.gem, Ticket = 204;

    private static ShopUI Screen => UIMgr.Ins.getView<ShopUI>()!;
    private static ShopBuyUI QuantityDialog => UIMgr.Ins.getView<ShopBuyUI>()!;
    private static ShopCheckUI ConfirmDialog => UIMgr.Ins.getView<ShopCheckUI>()!;
    private static ShopGoodsNode2 FirstGoods => (ShopGoodsNode2)Screen.m_shopList.ChildAt(0);

    private static long CountOf(int item) => NetworkMgr.inst.getItemCount(item);

    [Fact]
    public void Every_shop_opens_from_the_overview_and_from_other_screens()
    {
        Player.Stage(40);
        for (var feature = E_SYSTEM_TYPE.Shop1; feature <= E_SYSTEM_TYPE.Shop8; feature++)
        {
            int shop = (int)ShopRules.PageOf(feature);
            Jump(feature);
            Assert.Equal(shop, FirstGoods.shopType);
            Tap(Screen.m_back, thenMs: 1000);
            // The free gifts, at the top of the overview.
            Assert.Equal(4, Screen.m_gifts.m_list.numItems);
            Tap(Screen.m_pages.m_list.ChildAt(feature - E_SYSTEM_TYPE.Shop1));
            Assert.Equal(shop, FirstGoods.shopType);
            // Back to the overview, and out of the shop.
            Tap(Screen.m_back);
            Tap(Screen.m_back);
            // The shop wasn't opened from the hub.
            Assert.False(UIMgr.Ins.isOpen<ShopUI>() || UIMgr.Ins.isOpen<StartUI>());
        }
    }

    [Fact]
    public void The_picture_of_the_house_is_shown_only_when_the_goods_leave_space_for_it()
    {
        Player.Stage(40);
        Jump(E_SYSTEM_TYPE.Shop7);
        var pane = Screen.m_shopList.scrollPane!;
        Assert.True(Screen.m_house.m_icon.visible);
        // The list is only as high as its goods.
        Assert.InRange(pane.ViewHeight - pane.ContentHeight, 0, 1);

        Tap(Screen.m_back, thenMs: 1000);
        Assert.False(Screen.m_house.m_icon.visible);
        Assert.True(Screen.m_paper.y < Screen.m_pageList.y);
    }

    [Fact]
    public void A_shop_that_was_opened_from_the_hub_returns_there_also_after_a_jump_to_another_shop()
    {
        var hub = OpenHub();
        Player.Stage(8);
        Wait(2000);
        Assert.True(hub.m_sd.m_red.visible);
        hub.Visit(E_SYSTEM_TYPE.Shop);
        Wait(2000);
        Assert.False(UIMgr.Ins.isOpen<StartUI>());
        // The last shop is still locked, so its button opens nothing.
        Tap(Screen.m_pages.m_list.ChildAt(7));
        Assert.Equal(ShopType.Base, Screen.curShop);

        UIMgr.Ins.openFromWindow(Ticket);
        Jump(E_SYSTEM_TYPE.Shop2);
        Tap(Screen.m_back);
        Tap(Screen.m_back);
        Assert.True(UIMgr.Ins.isOpen<StartUI>());
        Assert.False(UIMgr.Ins.isOpen<itemFromWindow>());
        Assert.False(hub.m_sd.m_red.visible);
    }

    [Fact]
    public void A_double_tap_on_confirm_buys_once_and_a_refused_purchase_says_why()
    {
        Player.Stage(8).Item(Gem, 1000).Item(Ticket, 0);
        Jump(E_SYSTEM_TYPE.Shop2);
        Tap(FirstGoods.m_button);
        Tap(QuantityDialog.m_add);
        Tap(QuantityDialog.m_add);
        Tap(QuantityDialog.m_define);
        var confirm = ConfirmDialog.m_define;
        Tap(confirm, thenMs: 50);
        confirm.onClick.Raise();
        Wait(600);
        // Three tickets for 100 diamonds each.
        Assert.Equal(700, CountOf(Gem));
        Assert.Equal(3, CountOf(Ticket));
        Assert.Equal("3/10", FirstGoods.m_limit.text);

        Tap(FirstGoods.m_button);
        Tap(QuantityDialog.m_define);
        Player.Item(Gem, 0);
        Tap(ConfirmDialog.m_define, thenMs: 300);
        ExpectText("钻石不足");
        Assert.Equal("3/10", FirstGoods.m_limit.text);
    }

    [Fact]
    public void For_sold_out_goods_the_player_is_first_told_if_he_can_not_pay_and_otherwise_that_they_are_sold_out()
    {
        Player.Stage(8).Item(Gem, 1000);
        Jump(E_SYSTEM_TYPE.Shop2);
        Player.Await(() => NetworkShop.inst.OnBuy(FirstGoods.shopType, FirstGoods.netGoodsInfo.goodsId, count: 10));
        // The price is 100.
        Player.Item(Gem, 99);
        FirstGoods.DoBuy();
        Assert.True(UIMgr.Ins.isOpen<itemFromWindow>());
        UIMgr.Ins.CloseView<itemFromWindow>();
        Player.Item(Gem, 100);
        FirstGoods.DoBuy();
        Wait(100);
        ExpectText("已到达购买上限,无法购买。");
        Assert.False(UIMgr.Ins.isOpen<itemFromWindow>());
    }

    // With a limit of 0, only the highest count for one purchase applies, which is 999. For a single piece the slider begins at 0, because its knob
    // couldn't move otherwise.
    [Theory]
    [InlineData(250, 100, 0, 0, 1, 2)]
    [InlineData(100, 100, 0, 0, 0, 1)]
    [InlineData(10_000, 10, 5, 2, 1, 3)]
    [InlineData(10_000, 10, 3, 3, 1, 0)]
    [InlineData(0, 0, 0, 7, 1, 999)]
    public void The_slider_ends_at_what_the_player_can_pay_or_at_the_purchase_limit(
        int gems, int price, int limit, int bought, int sliderMin, int sliderMax)
    {
        Player.Item(Gem, gems);
        var goods = new ShopGoodsInfo
        {
            goodsId = ShopRules.SummonTicket, limitCount = limit, buyCount = bought,
            price = [new() { coinId = Gem, price = price }]
        };
        UIMgr.Ins.OpenView<ShopBuyUI>().Init((int)ShopType.department, goods, onCancel: null);
        Wait(500);
        Assert.Equal(sliderMin, QuantityDialog.m_slider.min);
        Assert.Equal(sliderMax, QuantityDialog.m_slider.max);
        // The slider starts at one piece.
        Assert.Equal($"{price}", QuantityDialog.m_allCount.text);
        Tap(QuantityDialog.m_reduce);
        Tap(QuantityDialog.m_define);
        ExpectText("购买数量不能为0,请添加购买数量。");
    }

    [Theory]
    [InlineData(17_500, 20, 2)]
    [InlineData(19_500, 20, 0)]
    [InlineData(19_500, 0, 999)]
    public void The_slider_ends_where_the_player_would_own_too_many_of_the_item_except_for_free_goods(int points, int price, int sliderMax)
    {
        // These goods are 1000 exploration points, of which the player can own 20,000.
        const int explorePointsGoods = 120107;
        Player.Item(Gem, 1000).Item(E_ITEM_EASY.explorePoint, points);
        var goods = new ShopGoodsInfo { goodsId = explorePointsGoods, price = [new() { coinId = Gem, price = price }] };
        UIMgr.Ins.OpenView<ShopBuyUI>().Init((int)ShopType.department, goods, onCancel: null);
        Assert.Equal(sliderMax, QuantityDialog.m_slider.max);
    }

    [Fact]
    public void Summon_tickets_are_offered_while_the_shops_are_locked_but_only_as_many_as_the_player_can_pay()
    {
        Player.Item(Gem, 350).Item(Ticket, 0);
        bool Offer(int count) => Player.Await(() => UIMgr.Ins.showShopItem(ShopType.department, ShopRules.SummonTicket, count));
        Assert.False(Offer(4));
        Assert.False(UIMgr.Ins.isOpen<ShopBuyUI>());
        Assert.True(Offer(3));
        Wait(500);
        Tap(QuantityDialog.m_define);
        Tap(ConfirmDialog.m_define);
        Assert.Equal(50, CountOf(Gem));
        Assert.Equal(3, CountOf(Ticket));
    }

    [Fact]
    public void The_confirmation_dialog_first_reports_its_checkbox_and_runs_the_action_when_it_has_closed()
    {
        List<string> calls = [];
        Ask();
        // If the player doesn't confirm, the checkbox has no effect.
        Tap(ConfirmDialog.m_isCheck);
        Tap(ConfirmDialog.m_cancel);
        Ask();
        Tap(ConfirmDialog.m_isCheck);
        Tap(ConfirmDialog.m_define);
        Assert.Equal(["asks again: False", "confirmed, dialog open: False"], calls);

        void Ask()
        {
            UIMgr.Ins.OpenView<ShopCheckUI>().Init("是否刷新",
                onConfirm: () => calls.Add($"confirmed, dialog open: {UIMgr.Ins.isOpen<ShopCheckUI>()}"),
                recordCheck: asks => calls.Add($"asks again: {asks}"));
            ConfirmDialog.m_isCheckShow.SelectedPage = "YES";
            Wait(500);
        }
    }

    [Fact]
    public void While_the_mystery_shop_is_open_it_gets_a_free_refresh_after_two_hours_and_new_goods_at_midnight()
    {
        // The first paid refresh costs 20 diamonds.
        Player.Stage(8).Item(Gem, 25).Item(E_ITEM_EASY.gold, 1_000_000);
        Jump(E_SYSTEM_TYPE.Shop1);
        Assert.Equal(8, Screen.m_shopList.numItems);
        // There are four free refreshes. A double tap uses only one.
        Tap(Screen.m_refreshBtn, thenMs: 100);
        Tap(Screen.m_refreshBtn);
        Assert.Equal("3", Screen.m_refreshBtn.title);
        for (int i = 0; i < 3; i++) Tap(Screen.m_refreshBtn);
        // The free refreshes are used up, so the next one costs diamonds.
        Wait(1200);
        Tap(Screen.m_refreshBtn);
        Tap("ShopCheckUI.m_define");
        Tap(Screen.m_refreshBtn);
        ExpectText("不足无法刷新");
        Assert.Equal(5, CountOf(Gem));
        Assert.Equal("30", Screen.m_refreshBtn.m_pay.text);
        Assert.Equal("1/10", Screen.m_refreshCount.text);

        Player.PassTime(TimeSpan.FromHours(2));
        Host.Until(() => Screen.m_refreshBtn.m_status.SelectedPage == "Free");
        Player.Item(Gem, 1000).Await(() => NetworkShop.inst.OnBuy(FirstGoods.shopType, FirstGoods.netGoodsInfo.goodsId, count: 1));
        Assert.Equal("Empty", FirstGoods.m_status.SelectedPage);
        // The test starts at ten, so it is now one in the morning.
        Player.PassTime(TimeSpan.FromHours(13));
        Host.Until(() => FirstGoods.m_status.SelectedPage == "None" && Screen.m_refreshCount.text == "0/10");
    }

    [Fact]
    public void A_level_up_unlocks_growth_gifts_and_shows_their_red_dot()
    {
        var shops = NetworkShop.inst;
        shops.HasSeenGrowthGifts = true;
        Assert.False(shops.IsLevelGoodsRed());
        Player.Stage(40);
        Host.Until(shops.IsLevelGoodsRed);
    }

    private void Jump(E_SYSTEM_TYPE feature)
    {
        UIMgr.Ins.jumpSystem((int)feature);
        Wait(800);
    }
}
