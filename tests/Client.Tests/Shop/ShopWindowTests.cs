using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

public sealed class ShopWindowTests : PlayerTest
{
    private const int Gem = E_ITEM_EASY.gem, Ticket = 204;

    private static ShopUI Screen => UIMgr.Ins.getView<ShopUI>()!;
    private static ShopBuyUI Quantity => UIMgr.Ins.getView<ShopBuyUI>()!;
    private static ShopCheckUI Question => UIMgr.Ins.getView<ShopCheckUI>()!;
    private static ShopGoodsNode2 FirstGoods => (ShopGoodsNode2)Screen.m_shopList.ChildAt(0);

    private static long Held(int item) => NetworkMgr.inst.getItemCount(item);

    [Fact]
    public void Every_shop_opens_from_the_overview_and_by_its_jump()
    {
        Player.Stage(40);
        for (var feature = E_SYSTEM_TYPE.Shop1; feature <= E_SYSTEM_TYPE.Shop8; feature++)
        {
            Jump(feature);
            Assert.Equal((int)feature - 20, FirstGoods.shopType);
            Tap(Screen.m_back, 1000);
            Assert.Equal(4, Screen.m_gifts.m_list.numItems);
            Tap(Screen.m_pages.m_list.ChildAt(feature - E_SYSTEM_TYPE.Shop1));
            Assert.Equal((int)feature - 20, FirstGoods.shopType);
            Tap(Screen.m_back);
            Tap(Screen.m_back);
            // The shop wasn't opened from the hub.
            Assert.False(UIMgr.Ins.isOpen<ShopUI>() || UIMgr.Ins.isOpen<StartUI>());
        }
    }

    [Fact]
    public void Few_goods_leave_room_for_the_house_and_the_overview_takes_it_back()
    {
        Player.Stage(40);
        Jump(E_SYSTEM_TYPE.Shop7);
        var pane = Screen.m_shopList.scrollPane!;
        Assert.True(Screen.m_house.m_icon.visible);
        Assert.InRange(pane.ViewHeight - pane.ContentHeight, 0, 1);

        Tap(Screen.m_back, 1000);
        Assert.False(Screen.m_house.m_icon.visible);
        Assert.True(Screen.m_paper.y < Screen.m_pageList.y);
    }

    [Fact]
    public void The_hub_comes_back_after_the_house_also_when_the_shop_has_led_to_itself()
    {
        var hub = OpenHub();
        Player.Stage(8);
        Wait(2000);
        Assert.True(hub.m_sd.m_red.visible);
        hub.Visit(E_SYSTEM_TYPE.Shop);
        Wait(2000);
        Assert.False(UIMgr.Ins.isOpen<StartUI>());
        Tap(Screen.m_pages.m_list.ChildAt(7));
        Assert.Equal(ShopType.Base, Screen.curShop);

        UIMgr.Ins.openFromWindow(Ticket);
        Jump(E_SYSTEM_TYPE.Shop2);
        Tap(Screen.m_back);
        Tap(Screen.m_back);
        Assert.Equal((true, false, false), (UIMgr.Ins.isOpen<StartUI>(), UIMgr.Ins.isOpen<itemFromWindow>(), hub.m_sd.m_red.visible));
    }

    [Fact]
    public void A_second_press_of_confirm_buys_nothing_and_a_refusal_says_why()
    {
        Player.Stage(8).Item(Gem, 1000).Item(Ticket, 0);
        Jump(E_SYSTEM_TYPE.Shop2);
        Tap(FirstGoods.m_button);
        Tap(Quantity.m_add);
        Tap(Quantity.m_add);
        Tap(Quantity.m_define);
        var confirm = Question.m_define;
        Tap(confirm, 50);
        confirm.onClick.Raise();
        Wait(600);
        Assert.Equal((700, 3, "3/10"), (Held(Gem), Held(Ticket), FirstGoods.m_limit.text));

        Tap(FirstGoods.m_button);
        Tap(Quantity.m_define);
        Player.Item(Gem, 0);
        Tap(Question.m_define, 300);
        ExpectText("钻石不足");
        Assert.Equal("3/10", FirstGoods.m_limit.text);
    }

    [Fact]
    public void Sold_out_goods_say_so_to_whom_could_pay()
    {
        Player.Stage(8).Item(Gem, 1000);
        Jump(E_SYSTEM_TYPE.Shop2);
        Player.Await(() => NetworkShop.inst.OnBuy(FirstGoods.shopType, FirstGoods.netGoodsInfo.goodsId, 10));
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

    [Theory]
    [InlineData(250, 100, 0, 0, 1, 2)]
    [InlineData(100, 100, 0, 0, 0, 1)]
    [InlineData(10_000, 10, 5, 2, 1, 3)]
    [InlineData(10_000, 10, 3, 3, 1, 0)]
    [InlineData(0, 0, 0, 7, 1, 999)]
    public void The_slider_ends_at_the_purse_or_the_limit(int held, int price, int limit, int bought, int least, int most)
    {
        Player.Item(Gem, held);
        var goods = new ShopGoodsInfo
        {
            goodsId = ShopRules.SummonTicket, limitCount = limit, buyCount = bought,
            price = [new() { coinId = Gem, price = price }]
        };
        UIMgr.Ins.OpenView<ShopBuyUI>().Init(12, goods, null);
        Wait(500);
        Assert.Equal((least, most, $"{price}"), (Quantity.m_slider.min, Quantity.m_slider.max, Quantity.m_allCount.text));
        Tap(Quantity.m_reduce);
        Tap(Quantity.m_define);
        ExpectText("购买数量不能为0,请添加购买数量。");
    }

    [Theory]
    [InlineData(17_500, 20, 2)]
    [InlineData(19_500, 20, 0)]
    [InlineData(19_500, 0, 999)]
    public void No_more_is_offered_than_fits_but_a_gift_is(int held, int price, int most)
    {
        const int Map = 120107;
        Player.Item(Gem, 1000).Item(E_ITEM_EASY.explorePoint, held);
        var goods = new ShopGoodsInfo { goodsId = Map, price = [new() { coinId = Gem, price = price }] };
        UIMgr.Ins.OpenView<ShopBuyUI>().Init(12, goods, null);
        Assert.Equal(most, Quantity.m_slider.max);
    }

    [Fact]
    public void Tickets_are_offered_before_the_shops_open_but_only_to_who_can_pay()
    {
        Player.Item(Gem, 350).Item(Ticket, 0);
        bool Offer(int count) => Player.Await(() => UIMgr.Ins.showShopItem(ShopType.department, ShopRules.SummonTicket, count));
        Assert.False(Offer(4) || UIMgr.Ins.isOpen<ShopBuyUI>());
        Assert.True(Offer(3));
        Wait(500);
        Tap(Quantity.m_define);
        Tap(Question.m_define);
        Assert.Equal((50, 3), (Held(Gem), Held(Ticket)));
    }

    [Fact]
    public void A_question_runs_its_deed_once_after_it_has_gone_and_reports_the_box()
    {
        List<string> heard = [];
        void Ask()
        {
            UIMgr.Ins.OpenView<ShopCheckUI>()
                .Init("是否刷新", () => heard.Add($"open {UIMgr.Ins.isOpen<ShopCheckUI>()}"), true, asks => heard.Add($"ask {asks}"));
            Question.m_isCheckShow.SelectedPage = "YES";
            Wait(500);
        }
        Ask();
        // If the player doesn't confirm, the checkbox has no effect.
        Tap(Question.m_isCheck);
        Tap(Question.m_cancel);
        Ask();
        Tap(Question.m_isCheck);
        Tap(Question.m_define);
        Assert.Equal(["ask False", "open False"], heard);
    }

    [Fact]
    public void The_open_mystery_shop_gets_its_free_refresh_back_and_is_new_at_midnight()
    {
        Player.Stage(8).Item(Gem, 25).Item(E_ITEM_EASY.gold, 1_000_000);
        Jump(E_SYSTEM_TYPE.Shop1);
        Assert.Equal(8, Screen.m_shopList.numItems);
        Tap(Screen.m_refreshBtn, 100);
        Tap(Screen.m_refreshBtn);
        Assert.Equal("3", Screen.m_refreshBtn.title);
        for (int i = 0; i < 3; i++) Tap(Screen.m_refreshBtn);
        // The free refreshes are used up, so the next one costs diamonds.
        Wait(1200);
        Tap(Screen.m_refreshBtn);
        Tap("ShopCheckUI.m_define");
        Tap(Screen.m_refreshBtn);
        ExpectText("不足无法刷新");
        Assert.Equal((5, "30", "1/10"), (Held(Gem), Screen.m_refreshBtn.m_pay.text, Screen.m_refreshCount.text));

        Player.PassTime(TimeSpan.FromHours(2));
        Host.Until(() => Screen.m_refreshBtn.m_status.SelectedPage == "Free");
        Player.Item(Gem, 1000).Await(() => NetworkShop.inst.OnBuy(FirstGoods.shopType, FirstGoods.netGoodsInfo.goodsId, 1));
        Assert.Equal("Empty", FirstGoods.m_status.SelectedPage);
        Player.PassTime(TimeSpan.FromHours(13));
        Host.Until(() => FirstGoods.m_status.SelectedPage == "None" && Screen.m_refreshCount.text == "0/10");
    }

    [Fact]
    public void A_new_player_level_unlocks_the_cached_growth_gifts()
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
