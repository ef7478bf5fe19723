using Toybox.Config;
using Toybox.Content;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>Stars, talents, awakening, runes and resonance with the game's own tables. A refused call must change nothing.</summary>
public sealed class HeroGrowthRuleTests : IDisposable
{
    /// <summary>Heroes: a common one and an epic one, both of the camp 神仙 (immortals).</summary>
    private const int Scout = 10001, ChangE = 10401;

    /// <summary>A talent, and the item from which a hero learns it.</summary>
    private const int Talent = 25, TalentBook = 325;

    private const int Plenty = 100_000_000;

    /// <summary>The items with which runes are tempered and remade.</summary>
    private static readonly int[] TemperStones = [210, 211, 212];

    private static readonly TableSet Tables = TableSet.Load(GameTables.Text);

    private readonly ServerFixture server = new(settings => settings with { Inhabitants = 0 }, Tables);
    private readonly Caller player;

    public HeroGrowthRuleTests() => player = server.Login();

    public void Dispose()
    {
        player.Dispose();
        server.Dispose();
    }

    [Fact]
    public void A_hero_cannot_pass_the_highest_level_of_his_stars()
    {
        // With two stars, the highest level is 40. The hero has the rank that it needs.
        string hero = Add(Scout, level: 39, star: 2);
        Change(account => account.Hero(hero).advance = 3);
        SetItems(Plenty, E_ITEM_EASY.gold, E_ITEM_EASY.heroExp);
        Assert.Equal("请先升星", LevelUp(2));
        Assert.Equal("", LevelUp(1));
        Assert.Equal("请先升星", LevelUp(1));
        Assert.Equal(40, Hero(hero).level);

        string LevelUp(int level) => player.Refusal("hero.LevelUp", new { id = hero, level });
    }

    /// <summary>
    /// Cards replace heroes as material: 801 any five-star hero, 804 one of the camp 神仙 (immortals), 806 one of the camp 妖魔 (demons).
    /// </summary>
    [Theory]
    [InlineData("801", 50, "选择的材料过多")]
    [InlineData("801", 1, "材料不足")]
    [InlineData("806", 2, "材料不足")]
    [InlineData("804", 2, "五星神仙傀儡不足")]
    [InlineData("801", -2, "材料不正确")]
    [InlineData("801", int.MaxValue, "材料不正确")]
    [InlineData("1", 2, "材料不正确")]
    [InlineData("card", 2, "材料不正确")]
    [InlineData("801", 2, "")]
    public void A_star_needs_exactly_the_cards_that_fit_its_cost(string card, int count, string refusal)
    {
        // The seventh star costs two five-star heroes of the same camp.
        string hero = Add(ChangE, level: 1, star: 6);
        server.SetItem(player.Uid, E_ITEM_EASY.all5, 50);
        server.SetItem(player.Uid, E_ITEM_EASY.mo5, 2);
        var request = new { id = hero, heros = Array.Empty<string>(), items = new Dictionary<string, int> { [card] = count } };
        Assert.Equal(refusal, player.Refusal("hero.UpgradeStar", request));
        bool isGranted = refusal == "";
        Assert.Equal(isGranted ? 7 : 6, Hero(hero).star);
        Assert.Equal(isGranted ? 48 : 50, player.Items(E_ITEM_EASY.all5));
    }

    [Fact]
    public void A_talent_needs_the_unlocked_feature_an_open_slot_and_a_book()
    {
        // The ids of a talent's higher levels are 1000 and 2000 more.
        const int HigherLevel = 2000;
        string hero = Add(ChangE, level: 1, star: 9), heroWithFewStars = Add(ChangE, level: 1, star: 4);
        server.SetItem(player.Uid, TalentBook, 2);
        Assert.Equal(server.World.Tables.systemCfg[(int)E_SYSTEM_TYPE.HeroTalent].openDesc, Learn(hero, slot: 1, Talent));
        Change(account => account.SetStage(40));
        Assert.Equal("英雄星级不足", Learn(heroWithFewStars, slot: 1, Talent));
        Assert.Equal("没有这个天赋位", Learn(hero, slot: 3, Talent));
        Assert.Equal("没有这个天赋", Learn(hero, slot: 1, Talent + HigherLevel));
        Assert.Equal("", Learn(hero, slot: 1, Talent));
        Assert.Equal("这个天赋位已经有天赋了", Learn(hero, slot: 1, Talent));
        Assert.Equal("不能领悟相同的天赋", Learn(hero, slot: 2, Talent));
        Assert.Equal("这个天赋位还没有天赋", player.Refusal("hero.ForgetHeroTalent", new { uid = hero, pos = "2" }));
        // One book isn't enough for the next level.
        Assert.EndsWith("不足", player.Refusal("hero.UpgradeHeroTalent", new { uid = hero, pos = "1" }));
        Assert.Equal((Talent, 1), (Hero(hero).talent_id_1, player.Items(TalentBook)));

        string Learn(string uid, int slot, int talent) => player.Refusal("hero.StudyHeroTalent", new { uid, pos = $"{slot}", tid = $"{talent}" });
    }

    /// <summary>
    /// Awakening (觉醒): each hero has a tree of 12 points, whose levels cost other heroes or cards. A point needs some levels of an earlier
    /// point, and a level of the player's resonance.
    /// </summary>
    [Fact]
    public void Awakening_follows_the_tree_and_a_reset_gives_the_cards_back_once()
    {
        Change(account => account.SetStage(80));
        string hero = Add(ChangE, level: 1, star: 6), commonHero = Add(Scout, level: 1, star: 6);
        server.SetItem(player.Uid, E_ITEM_EASY.all5, 5);
        Assert.Equal("觉醒条件不足", Awaken(hero, point: 1));
        Change(account => account.SetTeam(60));
        Assert.Equal("觉醒条件不足", Awaken(commonHero, point: 1));
        Assert.Equal("没有这个穴位", Awaken(hero, point: 0));
        Assert.Equal("没有这个穴位", Awaken(hero, point: 13));
        Assert.Equal("前置穴位等级不足", Awaken(hero, point: 3));
        Assert.Equal("", Awaken(hero, point: 1));
        Assert.Equal("英雄共鸣等级不足", Awaken(hero, point: 1));
        Assert.Equal("没有这个觉醒技能", player.Refusal("hero.SetAwakeSkill", new { uid = hero, pos = "1", skill = "2" }));
        Assert.Equal((1, 4), (Hero(hero).getTotalLv(), player.Items(E_ITEM_EASY.all5)));

        Assert.Equal("", player.Refusal("hero.RollbackAwakeLevel", new { uid = hero }));
        Assert.Equal("这个英雄还没有觉醒", player.Refusal("hero.RollbackAwakeLevel", new { uid = hero }));
        Assert.Equal((0, 5), (Hero(hero).getTotalLv(), player.Items(E_ITEM_EASY.all5)));

        string Awaken(string uid, int point) => player.Refusal("hero.UpgradeAwakeLevel",
            new { uid, pos = point, heros = Array.Empty<string>(), items = new Dictionary<string, int> { [$"{E_ITEM_EASY.all5}"] = 1 } });
    }

    [Fact]
    public void Resetting_the_awakening_gives_the_spent_cards_back_and_a_card_of_its_camp_for_each_hero()
    {
        const int BoneLady = 20601;
        string hero = Add(ChangE, level: 1, star: 6);
        Change(account =>
        {
            account.SetStage(80);
            account.SetTeam(100);
            // Reached with an older version, which didn't store what was spent. So it gives back what the tables ask for: a card for any hero.
            account.Hero(hero).awake_lv_1 = 1;
        });
        // The second level is paid with a hero of the camp 妖魔 (demons).
        Awaken(point: 1, [Add(BoneLady, level: 1, star: 5)]);
        Reset();
        Assert.Equal((1, 0, 1), Cards());
        Awaken(point: 1, [], E_ITEM_EASY.mo5);
        Awaken(point: 1, [], E_ITEM_EASY.all5);
        Assert.Equal((0, 0, 0), Cards());
        Reset();
        Assert.Equal((1, 0, 1), Cards());

        // The levels of the fourth point cost heroes of the same camp. All levels but the last were reached with the older version.
        Change(account =>
        {
            var record = account.Hero(hero);
            record.star = 7;
            (record.awake_lv_1, record.awake_lv_3, record.awake_lv_4) = (2, 2, 1);
        });
        Awaken(point: 4, [], E_ITEM_EASY.all5);
        Reset();
        // For any hero: two levels each of the points 1 and 3, and the spent card. For immortals: the first level of point 4.
        // The third number is the card that the player still had.
        Assert.Equal((5, 1, 1), Cards());

        void Awaken(int point, string[] heros, params int[] cards) =>
            player.Call("hero.UpgradeAwakeLevel", new { uid = hero, pos = point, heros, items = cards.ToDictionary(card => $"{card}", _ => 1) });
        void Reset() => player.Call("hero.RollbackAwakeLevel", new { uid = hero });
        (long Any, long Immortals, long Demons) Cards() =>
            (player.Items(E_ITEM_EASY.all5), player.Items(E_ITEM_EASY.shen5), player.Items(E_ITEM_EASY.mo5));
    }

    /// <summary>
    /// Tempering a rune (淬炼) three times adds a stat, and then raises its first and its second ability to the highest level, "great".
    /// </summary>
    [Fact]
    public void Tempering_is_free_if_the_ability_is_already_great()
    {
        const int GreatAbility = 2105;
        string id = "";
        Change(account =>
        {
            account.SetStage(80);
            // Older worlds have runes with the same ability twice.
            var rune = account.AddRune(GearRules.BestRune);
            id = rune.id;
            (rune.evolve, rune.baseAbility1, rune.baseAbility2) = (1, GreatAbility, GreatAbility);
        });
        SetItems(Plenty, [E_ITEM_EASY.gold, .. TemperStones]);

        // The first ability is replaced, because a rune mustn't have two equal ones.
        var second = ChangeRune("rune.EvolveRune", id);
        long gold = player.Items(E_ITEM_EASY.gold);
        Assert.True(gold < Plenty);
        Assert.True(server.World.Tables.IsGreatAbility(second.baseAbility1, GreatAbility));

        // The second ability is great and stays.
        var third = ChangeRune("rune.EvolveRune", id);
        Assert.Equal(gold, player.Items(E_ITEM_EASY.gold));
        Assert.Equal((3, second.baseAbility1, GreatAbility), (third.evolve, third.baseAbility1, third.baseAbility2));
        Assert.Equal("这件法宝不能再淬炼了", player.Refusal("rune.EvolveRune", new { runeId = id }));
    }

    /// <summary>Remaking a rune (重铸) offers new stats and abilities, which the player can accept later.</summary>
    [Fact]
    public void Tempering_a_rune_also_improves_the_remake_that_the_player_can_still_accept()
    {
        string id = "";
        Change(account =>
        {
            account.SetStage(80);
            id = account.AddRune(GearRules.BestRune).id;
        });
        SetItems(Plenty, [E_ITEM_EASY.gold, .. TemperStones]);

        var offer = ChangeRune("rune.RebuildRune", id).rebuildStatus!;
        for (int i = 0; i < 3; i++) ChangeRune("rune.EvolveRune", id);
        var rune = ChangeRune("rune.ConfirmRebuildRune", id);
        Assert.Equal((3, offer.baseProp1, offer.basePropValue1), (rune.evolve, rune.baseProp1, rune.basePropValue1));
        Assert.True(rune.baseProp3 > 0);
        Assert.True(server.World.Tables.IsGreatAbility(rune.baseAbility1, rune.baseAbility2));
        Assert.True(server.World.Tables.IsGreatAbility(rune.baseAbility2, rune.baseAbility1));
    }

    [Fact]
    public void Merging_a_rune_removes_the_remake_that_was_offered_for_it()
    {
        const int SecondBest = GearRules.BestRune - 1;
        string id = "";
        string[] material = [];
        Change(account =>
        {
            account.SetStage(80);
            id = account.AddRune(SecondBest).id;
            material = [.. Enumerable.Range(0, GearRules.RunesForMerge).Select(_ => account.AddRune(SecondBest).id)];
        });
        SetItems(Plenty, [E_ITEM_EASY.gold, .. TemperStones]);
        player.Call("rune.RebuildRune", new { runeId = id });
        player.Call("rune.MergeRune", new { runeId = id, costRuneId = material });
        Assert.Equal("没有可以保存的重铸结果", player.Refusal("rune.ConfirmRebuildRune", new { runeId = id }));
    }

    [Fact]
    public void The_two_abilities_of_a_new_rune_are_never_the_same()
    {
        // 100 runes of each quality that has two abilities.
        List<HttpRuneInfo> runes = [];
        Change(account =>
        {
            for (int quality = 3; quality <= GearRules.BestRune; quality++)
                for (int i = 0; i < 100; i++) runes.Add(account.AddRune(quality));
        });
        Assert.DoesNotContain(runes, rune => rune.baseAbility2 == 0);
        Assert.DoesNotContain(runes, rune => server.World.Tables.isSameSkill(rune.baseAbility1, rune.baseAbility2));
    }

    /// <summary>In resonance (共鸣), a hero fights with the shared level of the player's five best heroes, the leaders.</summary>
    [Fact]
    public void The_shared_level_also_opens_the_rune_slots_of_a_hero_in_resonance()
    {
        Change(account => account.SetTeam(60));
        string hero = Add(Scout, level: 1, star: 2), rune = "";
        Change(account => rune = account.AddRune(1).id);
        Assert.Equal("英雄等级达到15级后开启", WearRune());
        Change(account => account.Hero(hero).sync = 1);
        Assert.Equal("", WearRune());

        string WearRune() => player.Refusal("rune.UseRune", new { heroId = hero, runeId = rune, position = 1 });
    }

    [Fact]
    public void In_resonance_a_hero_fights_with_the_shared_level_and_its_rank_but_keeps_his_own()
    {
        Change(account => account.SetTeam(60));
        string hero = Add(ChangE, level: 1, star: 5);
        int ownPower = Hero(hero).CE;
        int powerOfLevel60 = Hero(Add(ChangE, level: 60, star: 5)).CE;
        Change(account => account.Hero(hero).sync = 1);
        Assert.Equal((powerOfLevel60, 1, 0), (Hero(hero).CE, Hero(hero).level, Hero(hero).advance));
        Change(account => account.Hero(hero).sync = 0);
        Assert.Equal(ownPower, Hero(hero).CE);

        // If the hero's own rank is higher than that of the shared level, his own counts.
        Change(account =>
        {
            account.Hero(hero).sync = 1;
            account.Hero(hero).advance = 6;
        });
        Assert.True(Hero(hero).CE > powerOfLevel60);
    }

    [Fact]
    public void With_fewer_than_five_heroes_the_shared_level_is_one()
    {
        Change(account => account.SetTeam(60));
        Change(account =>
        {
            string[] others = [.. account.Heroes.Where(hero => hero.level < 60).Select(hero => hero.id)];
            foreach (string uid in others) account.Heroes.Remove(uid);
        });
        var resonance = player.Call<HttpSyncInfo>("sync.GetSyncInfo");
        Assert.Equal(60, resonance.sync_lv);
        Change(account => account.Heroes.Remove(resonance.top_hero_5));
        Assert.Equal(1, player.Call<HttpSyncInfo>("sync.GetSyncInfo").sync_lv);
    }

    private void Change(Action<Player> change) => server.Change(player.Uid, change);

    private void SetItems(int count, params int[] items)
    {
        foreach (int item in items) server.SetItem(player.Uid, item, count);
    }

    /// <summary>Makes a call that changes a rune, and returns the rune as it is then.</summary>
    private HttpRuneInfo ChangeRune(string call, string runeId)
    {
        player.Call(call, new { runeId });
        return player.Call<HttpRuneInfo>("rune.PlayerRuneById", new { runeId });
    }

    private HttpRoleInfo Hero(string id) => player.Call<HttpRoleInfo>("hero.getherobyid", new { id });

    private string Add(int heroId, int level, int star)
    {
        string uid = "";
        Change(account => uid = account.AddGrownHero(heroId, level, star).id);
        return uid;
    }
}
