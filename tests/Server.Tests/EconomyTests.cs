using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>The real tables with the real rules: everything on sale can be bought, and no exchange gives back more than it cost.</summary>
public sealed class EconomyTests
{
    private const int Laozi = 10601;

    private static readonly TableSet Tables = TableSet.Load(GameTables.Text);

    /// <summary>A world whose only player has won all stages, and has more of each item than he can spend.</summary>
    private static Sandbox WorldOfRichPlayer(ulong seed = 1)
    {
        var server = new Sandbox(Tables, seed, new(2025, 3, 3, 9, 0, 0, TimeSpan.Zero), inhabitants: 0);
        var cfg = server.World.Tables;
        server.Change(account =>
        {
            account.SetStage(cfg.mapCfg.cfgData.Count);
            account.Profile.level = cfg.playerLevelCfg.cfgData.Count;
            foreach (var item in cfg.itemCfg.cfgData.Where(item => item.id != E_ITEM_EASY.playerExp)) account.AddItem(item.id, 500_000_000);
        });
        return server;
    }

    [Fact]
    public void All_goods_of_all_shops_can_be_bought_within_a_week()
    {
        using var server = WorldOfRichPlayer();
        var cfg = server.World.Tables;
        // The player can only hold a limited number of these, and what doesn't fit isn't sold.
        server.Change(static account => account.SetItem(E_ITEM_EASY.explorePoint, 0));
        // Starts the seven-day event, which has a shop of its own.
        server.Call("task.SevenDayActivity");
        var notYetBought = (from shop in cfg.Shops.cfgData
                            from entry in cfg.shopGroupCfg.cfgData
                            where shop.shopGroupId.Split('|').Contains($"{entry.groupId}")
                            select (shopId: shop.id, entry.goodsId)).ToList();
        Assert.NotEmpty(notYetBought);

        for (int day = 0; day < SevenDayActivity.Days; day++)
        {
            // The mystery shop only sells some of its goods at a time, until it is refreshed.
            do notYetBought.RemoveAll(offer => Succeeds("shop.Buy", new { offer.shopId, offer.goodsId, count = 1 }));
            while (Succeeds("shop.RefreshShopById", new { id = new[] { (int)ShopType.Mysterious } }));
            server.AdvanceOffline(TimeSpan.FromDays(1));
        }
        Assert.Empty(notYetBought);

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

    /// <summary>Levels, talents, awakening and stars can be undone by these calls, which give back what they have cost.</summary>
    [Theory]
    [InlineData("hero.RebornHero")]
    [InlineData("hero.ForgetHeroTalent")]
    [InlineData("hero.RollbackAwakeLevel")]
    [InlineData("hero.RollbackHeroTo6Star")]
    public void Upgrading_a_hero_and_undoing_it_gives_no_profit(string undo)
    {
        using var server = WorldOfRichPlayer();
        string id = "", copy = "";
        server.Change(account =>
        {
            account.SetTeam(100);
            id = account.AddGrownHero(Laozi, star: 6).id;
            copy = account.AddHero(Laozi).id;
        });
        var itemsBefore = new Dictionary<int, long>(server.Player.Items);
        int heroesBefore = server.Player.Heroes.Count;
        var hero = server.Player.Heroes.ReadOnly(id)!;
        string[] noHeroes = [];

        switch (undo)
        {
            case "hero.RebornHero":
                while (hero.level < 45)
                {
                    bool needsRank = server.World.Tables.NeedsRank(hero.level, hero.advance);
                    server.Call(needsRank ? "hero.UpgradeAdvance" : "hero.LevelUp", new { id, level = 1 });
                }
                break;
            case "hero.ForgetHeroTalent":
                server.Call("hero.StudyHeroTalent", new { uid = id, pos = 1, tid = 1 });
                for (int i = 0; i < 2; i++) server.Call("hero.UpgradeHeroTalent", new { uid = id, pos = 1 });
                break;
            case "hero.RollbackAwakeLevel":
                server.Call("hero.UpgradeAwakeLevel", new { uid = id, pos = 1, heros = noHeroes, items = Cards(E_ITEM_EASY.all5, 1) });
                break;
            case "hero.RollbackHeroTo6Star":
                // To seven and eight stars.
                server.Call("hero.UpgradeStar", new { id, heros = noHeroes, items = Cards(E_ITEM_EASY.shen5, 2) });
                server.Call("hero.UpgradeStar", new { id, heros = new[] { copy }, items = Cards(E_ITEM_EASY.shen6, 1) });
                break;
        }
        // Each call reads the members that it needs.
        server.Call(undo, new { id, uid = id, pos = 1 });

        Assert.DoesNotContain(server.Player.Items, item => item.Value > itemsBefore.GetValueOrDefault(item.Key));
        Assert.Equal(heroesBefore, server.Player.Heroes.Count);

        // A card replaces a hero as material.
        static Dictionary<int, int> Cards(int card, int count) => new() { [card] = count };
    }

    [Fact]
    public void A_box_draws_its_contents_as_often_as_their_weights_say()
    {
        const int VisitorBox = 401, Boxes = 400;
        using var server = WorldOfRichPlayer();
        var visitors = server.Call<List<HttpResultItem>>("item.OpenRandGift", new Dictionary<string, int> { [$"{VisitorBox}"] = Boxes });
        int rareHeroes = visitors.Count(hero => server.World.Tables.roleCfg[hero.itemTypeId].Quality == RoleQuality.稀有);
        // The box holds one of 32 heroes. Only 4 of these are rare, but together they have two thirds of the weight.
        Assert.InRange(rareHeroes / (double)Boxes, .6, .74);
    }

    [Fact]
    public void Two_sandboxes_with_the_same_seed_give_the_same_random_rewards()
    {
        Assert.Equal(RewardsOfADay(seed: 1), RewardsOfADay(seed: 1));
        Assert.NotEqual(RewardsOfADay(seed: 1), RewardsOfADay(seed: 2));

        static string RewardsOfADay(ulong seed)
        {
            using var server = WorldOfRichPlayer(seed);
            server.AdvanceOffline(TimeSpan.FromHours(10));
            object? idleRewards = server.Call("hangon.WithdrawReward");
            object? summons = server.Call("lottery.start", new { sceneId = SummonPools.Normal, count = 10 });
            return Json.Write(new[] { idleRewards, summons });
        }
    }
}
