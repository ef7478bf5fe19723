using Toybox.Config;

namespace Toybox.Tests;

public sealed class ShopTests : IDisposable
{
    private const int Gem = E_ITEM_EASY.gem, Exp = E_ITEM_EASY.heroExp;
    private const int Mystery = 11, Store = 12, LockedShop = 13;
    private const int Daily = 1, Weekly = 2, Monthly = 3, Once = 4, Endless = 5, FromLevel30 = 6, Maps = 7, FreeMaps = 8;

    private readonly ServerFixture server = new(tables: TestTables.With(set =>
    {
        set.Store(new List<ShopInfo>
        {
            new() { id = Mystery, shopType = Mystery, shopGroupId = "2|3", refreshTime = 1, freeCD = 7200, freeMax = 2, paidMax = 2,
                costId = Gem, costAdd = "20:10" },
            new() { id = Store, shopType = Store, shopGroupId = "1", refreshTime = 2 },
            new() { id = LockedShop, shopType = LockedShop, shopGroupId = "1" },
        });
        int[] ids = [1, 2, 3, 4, 5, 6, 7, 8, 21, 22, 23, 31, 32];
        set.Store(ids.Select(id => new ShopGroupInfo
        {
            id = id, goodsId = id, groupId = Math.Max(1, id / 10),
            limitType = id <= Monthly ? (ShopLimitType)id : id > 10 ? ShopLimitType.DayLimit : ShopLimitType.NoLimit,
            limitCount = id is Endless or Maps ? 0 : id == Daily ? 5 : 1,
        }).ToList());
        set.Store(ids.Select(id => new GoodsInfo
        {
            id = id, item = id is Maps or FreeMaps ? new(1, E_ITEM_EASY.explorePoint, 1000, 0) : new(1, Exp, 100, 0),
            exchangeId = Gem, exchangeCount = id == FreeMaps ? 0 : 50, offValue = "80", unlock = id == FromLevel30 ? 1 : 0, unlockpre = 30,
        }).ToList());
        // The idle reward for each half hour.
        set.Rows<RewardBoxCfg>().Find(static box => box.id == 2)!.reward = "1:3:400";
        set.Store(new List<SystemCfg> { new() { id = (int)E_SYSTEM_TYPE.Shop3, openType = 1, openValue = 120, openDesc = "通关后开启" } });
    }));

    private Caller player;

    public ShopTests()
    {
        player = server.Login();
        server.SetItem(player.Uid, Gem, 1000);
        server.SetItem(player.Uid, Exp, 0);
    }

    public void Dispose()
    {
        player.Dispose();
        server.Dispose();
    }

    [Fact]
    public void A_purchase_costs_the_discounted_price_and_outlives_the_server()
    {
        Assert.Equal(3, player.Call<ShopGoodsInfo>("shop.Buy", new { shopId = Store, goodsId = Daily, count = 3 }).buyCount);
        server.Stop();
        server.StartAgain();
        Later(TimeSpan.Zero);
        Assert.Equal((880, 300, 3), (player.Items(Gem), player.Items(Exp), Shop(Store).goods[0].buyCount));
        Assert.Equal(["已到达购买上限", ""], [Buy(Daily, 3), Buy(Daily, 2)]);
    }

    [Theory]
    [InlineData(Store, Daily, 0, "数量不正确")]
    [InlineData(Store, Daily, -1, "数量不正确")]
    [InlineData(Store, Endless, int.MaxValue, "数量不正确")]
    [InlineData(Store, Endless, 26, "钻石不足")]
    [InlineData(Store, Once, 2, "已到达购买上限")]
    [InlineData(Store, FromLevel30, 1, "商品尚未解锁")]
    [InlineData(Store, 21, 1, "这件商品已经下架")]
    [InlineData(99, Daily, 1, "没有这个商店")]
    [InlineData(LockedShop, Daily, 1, "通关后开启")]
    public void A_wrong_order_changes_nothing(int shop, int goods, int count, string reason)
    {
        Assert.Equal(reason, Buy(goods, count, shop));
        Assert.Equal((1000, 0), (player.Items(Gem), player.Items(Exp)));
    }

    [Fact]
    public void A_cap_refuses_purchases_and_ends_the_idle_chest_but_a_gift_arrives_whole()
    {
        const int Points = E_ITEM_EASY.explorePoint;
        int Claim(string call) => player.Call<HttpQuickReward>(call).rewards.Where(line => line.itemTypeId == Points).Sum(line => (int)line.count);
        server.SetItem(player.Uid, Points, 18_500);
        Assert.NotEqual("", Buy(Maps, 2));
        Assert.Equal((1000, 18_500), (player.Items(Gem), player.Items(Points)));
        Assert.Equal("", Buy(Maps));

        server.Advance(TimeSpan.FromHours(2));
        Assert.Equal((500, 20_000), (Claim("hangon.WithdrawReward"), player.Items(Points)));
        // Before a quick claim the player isn't warned about the cap, so nothing may be lost.
        Assert.Equal((1600, 21_600), (Claim("hangon.QuickWithdrawReward"), player.Items(Points)));
        server.Change(player.Uid, static account => account.SendMail("礼物", "", new rewardItem(1, Points, 9000, 0)));
        player.Call("mail.ReceiveAllRewards");
        Assert.Equal(30_600, player.Items(Points));
        Assert.NotEqual("", Buy(Maps));
        Assert.Equal(("", 31_600), (Buy(FreeMaps), player.Items(Points)));
    }

    [Fact]
    public void Each_limit_begins_anew_with_its_own_period()
    {
        // Advances to the first Monday of a month.
        DateTime Today() => server.World.Clock.UtcNow.Date;
        while (Today() is not { DayOfWeek: DayOfWeek.Monday, Day: <= 7 }) server.World.Clock.Advance(TimeSpan.FromDays(1));
        Later(TimeSpan.Zero);
        foreach (int goods in (int[])[Daily, Weekly, Monthly, Once]) Assert.Equal("", Buy(goods));
        string Bought() => string.Concat(Shop(Store).goods.Take(4).Select(goods => goods.buyCount));
        Assert.Equal(server.World.Clock.NextDay, Shop(Store).expireAt);

        Later(TimeSpan.FromDays(1));
        Assert.Equal("0111", Bought());
        Later(TimeSpan.FromDays(6));
        Assert.Equal("0011", Bought());
        Later(TimeSpan.FromDays(31));
        Assert.Equal("0001", Bought());
    }

    [Fact]
    public void The_mystery_shop_sells_only_what_stands_in_its_places()
    {
        int[] Stock() => [.. Shop(Mystery).goods.Select(goods => goods.goodsId)];
        int[] stock = Stock();
        Assert.Equal([2, 3], stock.Select(id => id / 10));
        Assert.All(Enumerable.Range(0, 10), _ => Assert.Equal(stock, Stock()));
        Assert.Equal("这件商品已经下架", Buy(stock[0] == 21 ? 22 : 21, 1, Mystery));
        Assert.Equal(["", "已到达购买上限"], [Buy(stock[0], 1, Mystery), Buy(stock[0], 1, Mystery)]);
        Assert.Equal("", Refresh());
        Assert.All(Shop(Mystery).goods, goods => Assert.Equal(0, goods.buyCount));
    }

    [Fact]
    public void Refreshes_are_free_then_dearer_then_used_up_and_come_back()
    {
        Later(TimeSpan.FromMilliseconds(server.World.Clock.NextDay - server.World.Clock.Now + 1000));
        ShopPlayerInfo Counters() => player.Call<ShopPlayerInfo>("shop.PlayerInfo", new { id = Mystery });
        long GemsAfterRefresh()
        {
            Assert.Equal("", Refresh());
            return player.Items(Gem);
        }
        Assert.Equal(0, Counters().nextFreeRefreshTime);
        Assert.Equal([1000, 1000, 980, 950], [GemsAfterRefresh(), GemsAfterRefresh(), GemsAfterRefresh(), GemsAfterRefresh()]);
        Assert.Equal(["您今日的刷新次数已到达上限", "这家商店不能刷新"], [Refresh(), Refresh(Store)]);

        Later(TimeSpan.FromHours(2));
        Assert.Equal(1, Counters().freeRefreshCountLeft);
        Assert.True(Counters().nextFreeRefreshTime > server.World.Clock.Now);
        Assert.Equal(950, GemsAfterRefresh());
        Later(TimeSpan.FromDays(1));
        Assert.Equal((2, 0, 20), (Counters().freeRefreshCountLeft, Counters().refreshCount, Counters().nextRefreshCost));
    }

    private ShopInfo Shop(int id) => player.Call<List<ShopInfo>>("shop.ShopById", new { id = new[] { id } })[0];
    private string Buy(int goodsId, int count = 1, int shopId = Store) => player.Refusal("shop.Buy", new { shopId, goodsId, count });
    private string Refresh(int shop = Mystery) => player.Refusal("shop.RefreshShopById", new { id = new[] { shop } });

    private void Later(TimeSpan time)
    {
        server.Advance(time);
        player.Dispose();
        player = server.Login();
    }
}
