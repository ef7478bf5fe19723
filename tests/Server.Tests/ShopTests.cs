using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>
/// Purchases, their limits, and refreshes of the mystery shop, with tables of their own. All goods cost 40 diamonds, a fifth less than the full
/// price of 50. Most of them are 100 hero experience.
/// </summary>
public sealed class ShopTests : IDisposable
{
    private const int Gem = E_ITEM_EASY.gem, Exp = E_ITEM_EASY.heroExp, Points = E_ITEM_EASY.explorePoint;

    /// <summary>
    /// Shops. The store always sells all its goods. The mystery shop sells one from each of two groups, until it is refreshed.
    /// </summary>
    private const int MysteryShop = 11, Store = 12, LockedShop = 13;

    /// <summary>
    /// Goods of the store: those that can be bought 5 times a day, once a week, once a month and once for ever, those without a limit, those
    /// for players from level 30, and 1000 explore points, with and without a price.
    /// </summary>
    private const int Daily = 1, Weekly = 2, Monthly = 3, Once = 4, Unlimited = 5, FromLevel30 = 6, PointPack = 7, FreePointPack = 8;

    private static readonly int[] StoreGoods = [Daily, Weekly, Monthly, Once, Unlimited, FromLevel30, PointPack, FreePointPack];

    /// <summary>The two groups of the mystery shop.</summary>
    private static readonly int[] FirstMysteryGoods = [21, 22, 23], SecondMysteryGoods = [31, 32];

    private readonly ServerFixture server = new(tables: TestTables.With(set =>
    {
        set.Store(new List<ShopInfo>
        {
            // A free refresh comes back after two hours. Paid ones cost 20 diamonds, and 10 more each time.
            new() { id = MysteryShop, shopType = MysteryShop, shopGroupId = "2|3", refreshTime = (int)ShopRefreshType.DayRefresh, freeCD = 7200,
                freeMax = 2, paidMax = 2, costId = Gem, costAdd = "20:10" },
            new() { id = Store, shopType = Store, shopGroupId = "1", refreshTime = (int)ShopRefreshType.WeekRefresh },
            new() { id = LockedShop, shopType = LockedShop, shopGroupId = "1" },
        });
        List<ShopGroupInfo> entries =
        [
            .. StoreGoods.Select(goods => Entry(group: 1, goods)), .. FirstMysteryGoods.Select(goods => Entry(group: 2, goods)),
            .. SecondMysteryGoods.Select(goods => Entry(group: 3, goods)),
        ];
        set.Store(entries);
        set.Store(entries.ConvertAll(entry => Goods(entry.goodsId)));
        // The reward for each idle half hour.
        set.Rows<RewardBoxCfg>().Find(static box => box.id == 2)!.reward = $"1:{Points}:400";
        set.Store(new List<SystemCfg> { new() { id = (int)E_SYSTEM_TYPE.Shop3, openType = 1, openValue = 120, openDesc = "通关后开启" } });
    }));

    /// <summary>A new one after each longer pause, because sessions expire.</summary>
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
    public void A_purchase_costs_the_reduced_price_and_is_kept_after_a_restart()
    {
        Assert.Equal(3, player.Call<ShopGoodsInfo>("shop.Buy", new { shopId = Store, goodsId = Daily, count = 3 }).buyCount);
        server.Stop();
        server.StartAgain();
        AdvanceAndLogin(TimeSpan.Zero);
        Assert.Equal((1000 - 3 * 40, 3 * 100), (player.Items(Gem), player.Items(Exp)));
        Assert.Equal(3, Shop(Store).goods[0].buyCount);
        Assert.Equal("已到达购买上限", Buy(Daily, 3));
        Assert.Equal("", Buy(Daily, 2));
    }

    [Theory]
    [InlineData(Store, Daily, 0, "数量不正确")]
    [InlineData(Store, Daily, -1, "数量不正确")]
    [InlineData(Store, Unlimited, int.MaxValue, "数量不正确")]
    [InlineData(Store, Unlimited, 26, "钻石不足")]
    [InlineData(Store, Once, 2, "已到达购买上限")]
    [InlineData(Store, FromLevel30, 1, "商品尚未解锁")]
    [InlineData(Store, 21, 1, "这件商品已经下架")]
    [InlineData(99, Daily, 1, "没有这个商店")]
    [InlineData(LockedShop, Daily, 1, "通关后开启")]
    public void An_invalid_purchase_is_refused_and_changes_nothing(int shop, int goods, int count, string refusal)
    {
        Assert.Equal(refusal, Buy(goods, count, shop));
        Assert.Equal((1000, 0), (player.Items(Gem), player.Items(Exp)));
    }

    /// <summary>A player can have 20,000 explore points.</summary>
    [Fact]
    public void Only_gifts_and_quick_idle_rewards_can_exceed_the_cap_of_an_item()
    {
        server.SetItem(player.Uid, Points, 18_500);
        Assert.NotEqual("", Buy(PointPack, 2));
        Assert.Equal((1000, 18_500), (player.Items(Gem), player.Items(Points)));
        Assert.Equal("", Buy(PointPack));

        server.Advance(TimeSpan.FromHours(2));
        Assert.Equal(500, ClaimPoints("hangon.WithdrawReward"));
        Assert.Equal(20_000, player.Items(Points));
        // Before a quick claim the player isn't warned about the cap, so nothing may be lost. It gives the rewards of four half hours.
        Assert.Equal(4 * 400, ClaimPoints("hangon.QuickWithdrawReward"));
        Assert.Equal(21_600, player.Items(Points));
        server.Change(player.Uid, static account => account.SendMail("礼物", "", Player.ItemReward(Points, 9000)));
        player.Call("mail.ReceiveAllRewards");
        Assert.Equal(30_600, player.Items(Points));
        Assert.NotEqual("", Buy(PointPack));
        Assert.Equal("", Buy(FreePointPack));
        Assert.Equal(31_600, player.Items(Points));

        long ClaimPoints(string call) => player.Call<HttpQuickReward>(call).rewards.Where(line => line.itemTypeId == Points).Sum(line => line.count);
    }

    [Fact]
    public void Daily_weekly_and_monthly_limits_start_again_with_a_new_day_week_and_month()
    {
        // Advances to the first Monday of a month.
        while (server.World.Clock.UtcNow is not { DayOfWeek: DayOfWeek.Monday, Day: <= 7 }) server.World.Clock.Advance(TimeSpan.FromDays(1));
        AdvanceAndLogin(TimeSpan.Zero);
        foreach (int goods in (int[])[Daily, Weekly, Monthly, Once]) Assert.Equal("", Buy(goods));
        Assert.Equal(server.World.Clock.NextDay, Shop(Store).expireAt);

        AdvanceAndLogin(TimeSpan.FromDays(1));
        Assert.Equal([Weekly, Monthly, Once], StillBought());
        AdvanceAndLogin(TimeSpan.FromDays(6));
        Assert.Equal([Monthly, Once], StillBought());
        AdvanceAndLogin(TimeSpan.FromDays(31));
        Assert.Equal([Once], StillBought());

        // The goods whose earlier purchase still counts for the limit.
        IEnumerable<int> StillBought() => Shop(Store).goods.Where(goods => goods.buyCount > 0).Select(goods => goods.goodsId);
    }

    [Fact]
    public void The_mystery_shop_keeps_one_of_each_group_in_stock_until_it_is_refreshed()
    {
        int[] stock = Stock();
        Assert.Equal(2, stock.Length);
        Assert.Contains(stock[0], FirstMysteryGoods);
        Assert.Contains(stock[1], SecondMysteryGoods);
        for (int i = 0; i < 10; i++) Assert.Equal(stock, Stock());
        int notInStock = FirstMysteryGoods.First(goods => goods != stock[0]);
        Assert.Equal("这件商品已经下架", Buy(notInStock, 1, MysteryShop));
        Assert.Equal("", Buy(stock[0], 1, MysteryShop));
        Assert.Equal("已到达购买上限", Buy(stock[0], 1, MysteryShop));
        Assert.Equal("", Refresh(MysteryShop));
        Assert.All(Shop(MysteryShop).goods, goods => Assert.Equal(0, goods.buyCount));

        int[] Stock() => [.. Shop(MysteryShop).goods.Select(goods => goods.goodsId)];
    }

    [Fact]
    public void Two_refreshes_are_free_and_two_more_cost_diamonds()
    {
        // Early on a day, so that no new day begins during the test.
        AdvanceAndLogin(TimeSpan.FromMilliseconds(server.World.Clock.NextDay - server.World.Clock.Now + 1000));
        Assert.Equal(0, Counters().nextFreeRefreshTime);
        foreach (int gemsLeft in (int[])[1000, 1000, 980, 950])
        {
            Assert.Equal("", Refresh(MysteryShop));
            Assert.Equal(gemsLeft, player.Items(Gem));
        }
        Assert.Equal("您今日的刷新次数已到达上限", Refresh(MysteryShop));
        Assert.Equal("这家商店不能刷新", Refresh(Store));

        AdvanceAndLogin(TimeSpan.FromHours(2));
        Assert.Equal(1, Counters().freeRefreshCountLeft);
        Assert.True(Counters().nextFreeRefreshTime > server.World.Clock.Now);
        Assert.Equal("", Refresh(MysteryShop));
        Assert.Equal(950, player.Items(Gem));
        AdvanceAndLogin(TimeSpan.FromDays(1));
        Assert.Equal((2, 0, 20), (Counters().freeRefreshCountLeft, Counters().refreshCount, Counters().nextRefreshCost));

        ShopPlayerInfo Counters() => player.Call<ShopPlayerInfo>("shop.PlayerInfo", new { id = MysteryShop });
    }

    private static ShopGroupInfo Entry(int group, int goods) => new()
    {
        id = goods, goodsId = goods, groupId = group,
        limitType = goods switch
        {
            Weekly => ShopLimitType.WeekLimit,
            Monthly => ShopLimitType.MonthLimit,
            Once or Unlimited or FromLevel30 or PointPack or FreePointPack => ShopLimitType.NoLimit,
            _ => ShopLimitType.DayLimit,
        },
        // 0 is no limit.
        limitCount = goods switch { Daily => 5, Unlimited or PointPack => 0, _ => 1 },
    };

    private static GoodsInfo Goods(int id) => new()
    {
        id = id, item = id is PointPack or FreePointPack ? Player.ItemReward(Points, 1000) : Player.ItemReward(Exp, 100),
        exchangeId = Gem, exchangeCount = id == FreePointPack ? 0 : 50, offValue = "80", unlock = id == FromLevel30 ? 1 : 0, unlockpre = 30,
    };

    private ShopInfo Shop(int id) => player.Call<List<ShopInfo>>("shop.ShopById", new { id = new[] { id } })[0];

    /// <summary>Returns why the server refuses; empty if it doesn't.</summary>
    private string Buy(int goodsId, int count = 1, int shopId = Store) => player.Refusal("shop.Buy", new { shopId, goodsId, count });

    private string Refresh(int shop) => player.Refusal("shop.RefreshShopById", new { id = new[] { shop } });

    private void AdvanceAndLogin(TimeSpan time)
    {
        server.Advance(time);
        player.Dispose();
        player = server.Login();
    }
}
