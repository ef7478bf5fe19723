using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>The real tables with the real rules: everything on sale can be bought, and no exchange gives back more than it cost.</summary>
public sealed class EconomyTests
{
    private const long Plenty = 500_000_000;
    private static readonly TableSet Tables = TableSet.Load(GameTables.Text);

    private static Sandbox RichPlayer(ulong seed = 1)
    {
        var server = new Sandbox(Tables, seed, new(2025, 3, 3, 9, 0, 0, TimeSpan.Zero), inhabitants: 0);
        var cfg = server.World.Tables;
        server.Change(account =>
        {
            account.SetStage(cfg.mapCfg.cfgData.Count);
            account.Profile.level = cfg.playerLevelCfg.cfgData.Count;
            foreach (var item in cfg.itemCfg.cfgData.Where(item => item.id != E_ITEM_EASY.playerExp)) account.AddItem(item.id, Plenty);
        });
        return server;
    }

    [Fact]
    public void All_goods_of_all_shops_can_be_bought_within_a_week()
    {
        using var server = RichPlayer();
        var cfg = server.World.Tables;
        // The player can only hold a limited number of these, and what doesn't fit isn't sold.
        server.Change(static account => account.SetItem(E_ITEM_EASY.explorePoint, 0));
        server.Call("task.SevenDayActivity");
        var left = (from shop in cfg.Shops.cfgData
                    from entry in cfg.shopGroupCfg.cfgData
                    where shop.shopGroupId.Split('|').Contains($"{entry.groupId}")
                    select (shopId: shop.id, entry.goodsId)).ToList();
        Assert.NotEmpty(left);

        for (int day = 0; day < SevenDayActivity.Days; day++)
        {
            do left.RemoveAll(offer => Succeeds("shop.Buy", new { offer.shopId, offer.goodsId, count = 1 }));
            while (Succeeds("shop.RefreshShopById", new { id = new[] { (int)ShopType.Mysterious } }));
            server.AdvanceOffline(TimeSpan.FromDays(1));
        }
        Assert.Empty(left);

        bool Succeeds(string call, object request)
        {
            try
            {
                server.Call(call, request);
                return true;
            }
            catch (Refusal)
            {
                return false;
            }
        }
    }

    [Theory]
    [InlineData("hero.RebornHero")]
    [InlineData("hero.ForgetHeroTalent")]
    [InlineData("hero.RollbackAwakeLevel")]
    [InlineData("hero.RollbackHeroTo6Star")]
    public void There_and_back_leaves_no_more_of_anything(string wayBack)
    {
        using var server = RichPlayer();
        string id = "", copy = "";
        server.Change(account =>
        {
            account.SetTeam(100);
            id = account.AddGrownHero(10601, star: 6).id;
            copy = account.AddHero(10601).id;
        });
        var before = new Dictionary<int, long>(server.Player.Items);
        int heroes = server.Player.Heroes.Count;
        var hero = server.Player.Heroes.ReadOnly(id)!;
        string[] none = [];

        switch (wayBack)
        {
            case "hero.RebornHero":
                while (hero.level < 45)
                    server.Call(server.World.Tables.NeedsRank(hero.level, hero.advance) ? "hero.UpgradeAdvance" : "hero.LevelUp",
                        new { id, level = 1 });
                break;
            case "hero.ForgetHeroTalent":
                server.Call("hero.StudyHeroTalent", new { uid = id, pos = 1, tid = 1 });
                for (int i = 0; i < 2; i++) server.Call("hero.UpgradeHeroTalent", new { uid = id, pos = 1 });
                break;
            case "hero.RollbackAwakeLevel":
                server.Call("hero.UpgradeAwakeLevel", new { uid = id, pos = 1, heros = none, items = Cards(E_ITEM_EASY.all5, 1) });
                break;
            default:
                server.Call("hero.UpgradeStar", new { id, heros = none, items = Cards(E_ITEM_EASY.shen5, 2) });
                server.Call("hero.UpgradeStar", new { id, heros = new[] { copy }, items = Cards(E_ITEM_EASY.shen6, 1) });
                break;
        }
        server.Call(wayBack, new { id, uid = id, pos = 1 });

        Assert.DoesNotContain(server.Player.Items, item => item.Value > before.GetValueOrDefault(item.Key));
        Assert.Equal(heroes, server.Player.Heroes.Count);

        static Dictionary<int, int> Cards(int card, int count) => new() { [card] = count };
    }

    [Fact]
    public void A_box_draws_as_its_weights_say()
    {
        using var server = RichPlayer();
        var visitors = server.Call<List<HttpResultItem>>("item.OpenRandGift", new Dictionary<string, int> { ["401"] = 400 });
        // Four of the thirty-two possible visitors are rare heroes, and two of three visits are by them.
        Assert.InRange(visitors.Count(hero => server.World.Tables.roleCfg[hero.itemTypeId].Quality == RoleQuality.稀有) / 400.0, .6, .74);
    }

    [Fact]
    public void A_sandbox_repeats_itself_with_its_seed()
    {
        static string Day(ulong seed)
        {
            using var server = RichPlayer(seed);
            server.AdvanceOffline(TimeSpan.FromHours(10));
            return Json.Write(new[] { server.Call("hangon.WithdrawReward"),
                server.Call("lottery.start", new { sceneId = SummonPools.Normal, count = 10 }) });
        }

        Assert.Equal(Day(1), Day(1));
        Assert.NotEqual(Day(1), Day(2));
    }
}
