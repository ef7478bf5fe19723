using Toybox.Battle;
using Toybox.Config;
using Toybox.Content;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>Summons, resonance, hero resets and line-ups, with the locks and prices of the game's own tables.</summary>
public sealed class HeroHouseTests : IDisposable
{
    private const int Scout = 10001, Laozi = 10601;

    /// <summary>The item that a summon from the pool "High" costs, and an amount with which nothing is refused.</summary>
    private const int HighTicket = 204, Plenty = 100_000_000;

    private static readonly TableSet Tables = TableSet.Load(GameTables.Text);

    private readonly ServerFixture server = new(static settings => settings with { SessionLife = TimeSpan.FromDays(2) }, Tables);
    private readonly Caller player;

    public HeroHouseTests() => player = server.Login();

    public void Dispose()
    {
        player.Dispose();
        server.Dispose();
    }

    private string Add(int heroId, int level = 1, int star = 0)
    {
        string uid = "";
        server.Change(player.Uid, account => uid = account.AddGrownHero(heroId, level, star).id);
        return uid;
    }

    [Fact]
    public void Locked_features_refuse_their_calls()
    {
        string hero = Add(Scout), grown = Add(Laozi, level: 170, star: 9);
        server.SetItem(player.Uid, E_ITEM_EASY.gem, 9999);
        (string Call, object Request)[] calls =
        [
            ("lottery.start", new { sceneId = SummonPools.Friend, count = 1 }),
            ("lottery.start", new { sceneId = SummonPools.OfCamp((int)RoleCamp.名士), count = 1 }),
            ("hero.RepatriateHero", new { ids = new[] { hero } }), ("hero.RebornHero", new { id = grown }), ("hero.RollbackHeroTo6Star", new { id = grown }),
            ("sync.UnlockSyncCell", new { costType = 1 }), ("sync.SetSyncCellHero", new { pos = 1, heroUid = hero }),
        ];
        // 后开启: "unlocks after …".
        Assert.All(calls, call => Assert.EndsWith("后开启", player.Refusal(call.Call, call.Request)));
    }

    [Fact]
    public void A_summon_is_free_every_two_days_and_a_second_too_early_is_accepted()
    {
        const int SecondsBetweenFreeSummons = 172_800;
        server.SetItem(player.Uid, HighTicket, 0);
        Assert.Equal("", Summon());
        // This says whether a pool has free summons at all, not whether one is available now.
        Assert.Equal(1, Status(SummonPools.High).freeDraw);
        Assert.Equal(0, Status(SummonPools.Friend).freeDraw);
        Assert.EndsWith("不足", Summon());
        long almostTwoDaysAgo = server.World.Clock.Now - (SecondsBetweenFreeSummons - 1) * 1000L;
        server.Change(player.Uid, account => account.Part<SummonState>().pools[SummonPools.High].lastFree = almostTwoDaysAgo);
        Assert.Equal("", Summon());
        Assert.EndsWith("不足", Summon());

        HttpSummonInfo Status(int sceneId) => player.Call<HttpSummonInfo>("lottery.PlayerStatus", new { sceneId });
        string Summon() => player.Refusal("lottery.start", new { sceneId = SummonPools.High, count = 1 });
    }

    /// <summary>After a number of summons without a hero of the pool's lucky box, the next summon gives one of them.</summary>
    [Theory]
    [InlineData(SummonPools.High)]
    [InlineData(SummonPools.Friend + (int)RoleCamp.神仙)]
    public void After_many_summons_without_luck_the_next_one_gives_a_lucky_hero(int pool)
    {
        var row = server.World.Tables.drawCfg[pool];
        int[] luckyHeroes = [.. rewardItem.Plain(server.World.Tables.rewardBoxCfg[row.luckbox].random_reward).Select(hero => hero.id)];
        server.Change(player.Uid, account =>
        {
            account.SetStage(80);
            account.SetItem(row.item, 10);
        });
        // Ten times, since any summon can be a lucky one.
        for (int i = 0; i < 10; i++)
        {
            server.Change(player.Uid, account => account.Part<SummonState>().pools[pool] = new()
            {
                begun = true, lastFree = server.World.Clock.Now, withoutLuck = row.luckcount - 1,
            });
            var summoned = player.Call<List<HttpResultItem>>("lottery.start", new { sceneId = pool, count = 1 });
            Assert.Contains(summoned[0].itemTypeId, luckyHeroes);
            Assert.Equal(0, player.Call<HttpSummonInfo>("lottery.PlayerStatus", new { sceneId = pool }).noSurpriseCount);
        }
    }

    /// <summary>Resonance (共鸣): heroes in its slots fight with the level of the player's five strongest, the leaders.</summary>
    [Fact]
    public void A_resonance_slot_stays_closed_for_a_day_after_its_hero_was_taken_out()
    {
        server.Change(player.Uid, static account => account.SetStage(80));
        for (int leaders = 0; leaders < 5; leaders++) Add(Laozi, level: 100);
        string hero = Add(Scout);
        Assert.Equal("", PutIn());
        player.Call("sync.RemoveSyncCellHero", new { pos = 1 });
        Assert.Equal("共鸣位冷却中", PutIn());
        server.Advance(TimeSpan.FromHours(23));
        Assert.Equal("共鸣位冷却中", PutIn());
        server.Advance(TimeSpan.FromHours(1));
        Assert.Equal("", PutIn());

        string PutIn() => player.Refusal("sync.SetSyncCellHero", new { pos = 1, heroUid = hero });
    }

    /// <summary>Beyond level 255, the shared level doesn't depend on the leaders any more. The player buys it.</summary>
    [Fact]
    public void After_the_first_bought_level_the_leaders_can_use_resonance_slots_too()
    {
        string leader = "";
        for (int leaders = 0; leaders < 5; leaders++) leader = Add(Laozi, level: 255);
        server.Change(player.Uid, static account => account.SetStage(80));
        SetItems(Plenty, E_ITEM_EASY.gold, E_ITEM_EASY.heroExp, E_ITEM_EASY.lvStone);
        Assert.Equal("最强的五位英雄不能放入共鸣位", PutIn());
        player.Call("sync.UpgradeSyncLv");
        Assert.Equal("", player.Call<HttpSyncInfo>("sync.GetSyncInfo").top_hero_1);
        Assert.Equal("", PutIn());

        string PutIn() => player.Refusal("sync.SetSyncCellHero", new { pos = 1, heroUid = leader });
    }

    /// <param name="star">The stars that the hero has after the call.</param>
    /// <param name="highestLevel">The highest level with these stars.</param>
    [Theory]
    [InlineData("hero.RollbackHeroTo6Star", 6, 120)]
    [InlineData("hero.RollbackHeroTo9Star", 9, 180)]
    public void Lowering_a_hero_and_raising_him_again_gives_no_profit(string lower, int star, int highestLevel)
    {
        string id = Add(Laozi, highestLevel + 1, star + 1);
        server.Change(player.Uid, static account => account.SetStage(80));
        SetItems(Plenty, E_ITEM_EASY.gem, E_ITEM_EASY.gold, E_ITEM_EASY.heroExp);
        player.Call(lower, new { id });
        var before = CostsOfLevels();

        server.Change(player.Uid, account => account.Hero(id).star = star + 1);
        Assert.Equal("请先进阶", player.Refusal("hero.LevelUp", new { id, level = 1 }));
        player.Call("hero.UpgradeAdvance", new { id });
        player.Call("hero.LevelUp", new { id, level = 1 });
        player.Call(lower, new { id });
        Assert.Equal(before, CostsOfLevels());

        (long Gold, long Exp, long Stones) CostsOfLevels() =>
            (player.Items(E_ITEM_EASY.gold), player.Items(E_ITEM_EASY.heroExp), player.Items(E_ITEM_EASY.lvStone));
    }

    [Fact]
    public void A_hero_who_loses_stars_gives_back_the_talent_and_awakening_that_need_them()
    {
        // The talents 1 and 2. The second has level 2, so its id is 1000 more. Books of a talent have the ids from 301.
        const int FirstTalent = 1, SecondTalent = 1002, BookOfSecondTalent = 302;
        string id = Add(Laozi, level: 60, star: 9);
        server.Change(player.Uid, account =>
        {
            account.SetStage(80);
            account.SetItem(E_ITEM_EASY.gem, 1000);
            var hero = account.Hero(id);
            (hero.talent_id_1, hero.talent_id_2) = (FirstTalent, SecondTalent);
            for (int point = 1; point <= 6; point++) hero.setPointLv(point, point == 1 ? 4 : 1);
        });
        player.Call("hero.RollbackHeroTo6Star", new { id });
        var lowered = player.Call<HttpRoleInfo>("hero.getherobyid", new { id });
        Assert.Equal((6, FirstTalent, 0), (lowered.star, lowered.talent_id_1, lowered.talent_id_2));
        Assert.Equal([4, 1, 1, 0, 0, 0], lowered.getAwakeLvs().Take(6));
        Assert.Equal((2, 10), (player.Items(BookOfSecondTalent), player.Items(E_ITEM_EASY.book)));
        // Cards for heroes of the same camp: two for the seventh star, and one for each of the three awakening levels.
        Assert.Equal(2 + 3, player.Items(E_ITEM_EASY.shen5));
    }

    [Fact]
    public void Dismissed_heroes_and_those_used_as_material_give_back_their_levels_and_talents()
    {
        // The second level of talent 2, and the first of talent 1.
        const int TalentOfMaterial = 1002, TalentOfDismissed = 1;
        var tables = server.World.Tables;
        string target = Add(Laozi, star: 5), material = Add(Laozi, level: 10, star: 5), plainMaterial = Add(Laozi, star: 5);
        string dismissed = Add(Laozi, star: 5);
        server.Change(player.Uid, account =>
        {
            account.SetStage(80);
            account.SetItem(E_ITEM_EASY.gold, 0);
            account.Hero(material).talent_id_1 = TalentOfMaterial;
            account.Hero(dismissed).talent_id_1 = TalentOfDismissed;
        });

        player.Call("hero.UpgradeStar", new { id = target, heros = new[] { material, plainMaterial }, items = new { } });
        var levelCosts = tables.getLvRewards(10, tables.getLvNeedAdv(10), toLv: 1, toAdv: 1);
        Assert.Equal(levelCosts[0].count, player.Items(E_ITEM_EASY.gold));
        Assert.Equal(RefundOfTalent(E_GLOBALPAR.talentUpgradeRevert1), player.Items(tables.runeSkillCfg[TalentOfMaterial].itemId));
        Assert.Equal(RefundOfTalent(E_GLOBALPAR.talentUpgradeRevert2), player.Items(E_ITEM_EASY.book));

        int book = tables.runeSkillCfg[TalentOfDismissed].itemId;
        long booksBefore = player.Items(book);
        player.Call("hero.RepatriateHero", new { ids = new[] { dismissed } });
        Assert.Equal(booksBefore + 1, player.Items(book));

        // The cell has one number for each level of a talent, from 0.
        long RefundOfTalent(E_GLOBALPAR row) =>
            long.Parse(tables.globalParCfg[(int)row].parameter.Split(':')[tables.runeSkillCfg[TalentOfMaterial].lv]);
    }

    [Fact]
    public void A_line_up_needs_an_unlocked_layout_and_different_heroes()
    {
        string hero = Add(Laozi), copy = Add(Laozi);
        Assert.Equal("8级解锁阵型", Save(E_BATTLE_STAGE.Tower, layout: 2, hero, ""));
        Assert.Equal("禁止上阵相同英雄", Save(E_BATTLE_STAGE.Tower, layout: 1, hero, copy));
        Assert.Equal("同一个英雄不能上阵两次", Save(E_BATTLE_STAGE.Tower, layout: 1, hero, hero));
        Assert.Equal("", Save(E_BATTLE_STAGE.Story, layout: 1, hero, ""));

        // Until another mode has a line-up of its own, it uses that of the story.
        Assert.Single(player.Call<List<HttpFormationData>>("formation.Formation"));
        server.Change(player.Uid, account => Assert.Equal(hero, Formations.Of(account, E_BATTLE_STAGE.Tower).heros[0]));

        string Save(E_BATTLE_STAGE mode, int layout, string first, string second) => player.Refusal("formation.updateformation",
            new { battlefieldId = (int)mode, formationId = layout, heros = new[] { first, second, "", "", "" } });
    }

    private void SetItems(int count, params int[] items)
    {
        foreach (int item in items) server.SetItem(player.Uid, item, count);
    }
}
