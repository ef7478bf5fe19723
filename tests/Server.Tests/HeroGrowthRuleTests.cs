using Toybox.Config;
using Toybox.Content;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>Stars, talents, awakening and runes with the tables of the game: what is refused changes nothing.</summary>
public sealed class HeroGrowthRuleTests : IDisposable
{
    private const int Scout = 10001, ChangE = 10401, Talent = 25, OwnBook = 325;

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
    public void A_level_never_passes_the_cap_of_the_star()
    {
        string hero = Add(Scout, level: 39, star: 2);
        Change(account => account.Hero(hero).advance = 3);
        server.SetItem(player.Uid, E_ITEM_EASY.gold, 1_000_000);
        server.SetItem(player.Uid, E_ITEM_EASY.heroExp, 1_000_000);
        string LevelUp(int level) => player.Refusal("hero.LevelUp", new { id = hero, level });
        Assert.Equal(["请先升星", "", "请先升星"], [LevelUp(2), LevelUp(1), LevelUp(1)]);
        Assert.Equal(40, Hero(hero).level);
    }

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
    public void Cards_must_fit_the_cost_exactly(string card, int count, string refusal)
    {
        // The seventh star costs two five-star heroes of the camp.
        string hero = Add(ChangE, level: 1, star: 6);
        server.SetItem(player.Uid, E_ITEM_EASY.all5, 50);
        server.SetItem(player.Uid, E_ITEM_EASY.mo5, 2);
        string said = player.Refusal("hero.UpgradeStar",
            new { id = hero, heros = Array.Empty<string>(), items = new Dictionary<string, int> { [card] = count } });
        Assert.Equal(refusal, said);
        Assert.Equal(refusal == "" ? (7, 48) : (6, 50), (Hero(hero).star, player.Items(E_ITEM_EASY.all5)));
    }

    [Fact]
    public void A_talent_needs_the_feature_an_open_slot_and_its_books()
    {
        string hero = Add(ChangE, level: 1, star: 9), small = Add(ChangE, level: 1, star: 4);
        server.SetItem(player.Uid, OwnBook, 2);
        string Study(string uid, int pos, int tid) => player.Refusal("hero.StudyHeroTalent", new { uid, pos = $"{pos}", tid = $"{tid}" });
        string Ask(string call, int pos) => player.Refusal(call, new { uid = hero, pos = $"{pos}" });
        Assert.Equal(server.World.Tables.systemCfg[(int)E_SYSTEM_TYPE.HeroTalent].openDesc, Study(hero, 1, Talent));
        Change(account => account.SetStage(40));
        Assert.Equal(
            ["英雄星级不足", "没有这个天赋位", "没有这个天赋", "", "这个天赋位已经有天赋了", "不能领悟相同的天赋", "这个天赋位还没有天赋"],
            [Study(small, 1, Talent), Study(hero, 3, Talent), Study(hero, 1, 2000 + Talent), Study(hero, 1, Talent), Study(hero, 1, Talent),
                Study(hero, 2, Talent), Ask("hero.ForgetHeroTalent", 2)]);
        Assert.EndsWith("不足", Ask("hero.UpgradeHeroTalent", 1));
        Assert.Equal((Talent, 1), (Hero(hero).talent_id_1, player.Items(OwnBook)));
    }

    [Fact]
    public void Awakening_follows_the_tree_and_is_given_back_once()
    {
        Change(account => account.SetStage(80));
        string hero = Add(ChangE, level: 1, star: 6);
        server.SetItem(player.Uid, E_ITEM_EASY.all5, 5);
        string Buy(string uid, int pos) =>
            player.Refusal("hero.UpgradeAwakeLevel",
                new { uid, pos, heros = Array.Empty<string>(), items = new Dictionary<string, int> { ["801"] = 1 } });
        string Reset() => player.Refusal("hero.RollbackAwakeLevel", new { uid = hero });
        Assert.Equal("觉醒条件不足", Buy(hero, 1));
        Change(account => account.SetTeam(60));
        Assert.Equal(
            ["觉醒条件不足", "没有这个穴位", "没有这个穴位", "前置穴位等级不足", "", "英雄共鸣等级不足"],
            [Buy(Add(Scout, level: 1, star: 6), 1), Buy(hero, 0), Buy(hero, 13), Buy(hero, 3), Buy(hero, 1), Buy(hero, 1)]);
        Assert.Equal("没有这个觉醒技能", player.Refusal("hero.SetAwakeSkill", new { uid = hero, pos = "1", skill = "2" }));
        Assert.Equal((1, 4), (Hero(hero).getTotalLv(), player.Items(E_ITEM_EASY.all5)));
        Assert.Equal(["", "这个英雄还没有觉醒"], [Reset(), Reset()]);
        Assert.Equal((0, 5), (Hero(hero).getTotalLv(), player.Items(E_ITEM_EASY.all5)));
    }

    [Fact]
    public void What_awakened_a_hero_comes_back_as_the_cards_that_were_spent()
    {
        const int demon = 20601;
        string hero = Add(ChangE, level: 1, star: 6);
        Change(account =>
        {
            account.SetStage(80);
            account.SetTeam(100);
            // This level was reached before the paid cards were stored.
            account.Hero(hero).awake_lv_1 = 1;
        });
        int pos = 1;
        void Awaken(string[] heros, params int[] cards) =>
            player.Call("hero.UpgradeAwakeLevel", new { uid = hero, pos, heros, items = cards.ToDictionary(card => $"{card}", _ => 1) });
        long[] Cards() => [player.Items(E_ITEM_EASY.all5), player.Items(E_ITEM_EASY.shen5), player.Items(E_ITEM_EASY.mo5)];

        Awaken([Add(demon, level: 1, star: 5)]);
        player.Call("hero.RollbackAwakeLevel", new { uid = hero });
        Assert.Equal([1, 0, 1], Cards());
        Awaken([], E_ITEM_EASY.mo5);
        Awaken([], E_ITEM_EASY.all5);
        Assert.Equal([0, 0, 0], Cards());
        player.Call("hero.RollbackAwakeLevel", new { uid = hero });
        Assert.Equal([1, 0, 1], Cards());

        // This level costs heroes of the same camp. The first level was reached before the paid cards were stored.
        Change(account =>
        {
            var record = account.Hero(hero);
            (record.star, record.awake_lv_1, record.awake_lv_3, record.awake_lv_4) = (7, 2, 2, 1);
        });
        pos = 4;
        Awaken([], E_ITEM_EASY.all5);
        player.Call("hero.RollbackAwakeLevel", new { uid = hero });
        Assert.Equal([5, 1, 1], Cards());
    }

    [Fact]
    public void A_temper_that_changes_nothing_costs_nothing()
    {
        const int great = 2105;
        string id = "";
        Change(account =>
        {
            account.SetStage(80);
            foreach (int item in (int[])[E_ITEM_EASY.gold, 211, 212]) account.SetItem(item, 100_000_000);
            // Older worlds have runes with the same ability twice.
            var rune = account.AddRune(6);
            (id, rune.evolve, rune.baseAbility1, rune.baseAbility2) = (rune.id, 1, great, great);
        });
        (HttpRuneInfo Rune, long Gold) Temper()
        {
            player.Call("rune.EvolveRune", new { runeId = id });
            return (player.Call<HttpRuneInfo>("rune.PlayerRuneById", new { runeId = id }), player.Items(E_ITEM_EASY.gold));
        }

        var (rune, gold) = Temper();
        Assert.True(gold < 100_000_000);
        Assert.True(server.World.Tables.IsGreatAbility(rune.baseAbility1, great));
        var (last, goldAfter) = Temper();
        Assert.Equal((3, rune.baseAbility1, great, gold), (last.evolve, last.baseAbility1, last.baseAbility2, goldAfter));
        Assert.Equal("这件法宝不能再淬炼了", player.Refusal("rune.EvolveRune", new { runeId = id }));
    }

    [Fact]
    public void A_remake_that_waits_is_tempered_with_its_rune()
    {
        string id = "";
        Change(account =>
        {
            account.SetStage(80);
            foreach (int item in (int[])[E_ITEM_EASY.gold, 210, 211, 212]) account.SetItem(item, 100_000_000);
            id = account.AddRune(GearRules.BestRune).id;
        });
        HttpRuneInfo Call(string call)
        {
            player.Call(call, new { runeId = id });
            return player.Call<HttpRuneInfo>("rune.PlayerRuneById", new { runeId = id });
        }

        var offer = Call("rune.RebuildRune").rebuildStatus!;
        for (int times = 0; times < 3; times++) Call("rune.EvolveRune");
        var rune = Call("rune.ConfirmRebuildRune");
        Assert.Equal((3, offer.baseProp1, offer.basePropValue1), (rune.evolve, rune.baseProp1, rune.basePropValue1));
        Assert.True(rune.baseProp3 > 0);
        Assert.True(server.World.Tables.IsGreatAbility(rune.baseAbility1, rune.baseAbility2));
        Assert.True(server.World.Tables.IsGreatAbility(rune.baseAbility2, rune.baseAbility1));
    }

    [Fact]
    public void A_remake_that_waits_is_gone_with_the_rune_that_was_merged()
    {
        string id = "";
        string[] eaten = [];
        Change(account =>
        {
            account.SetStage(80);
            foreach (int item in (int[])[E_ITEM_EASY.gold, 210, 211]) account.SetItem(item, 100_000_000);
            id = account.AddRune(GearRules.BestRune - 1).id;
            eaten = [.. Enumerable.Range(0, GearRules.RunesForMerge).Select(_ => account.AddRune(GearRules.BestRune - 1).id)];
        });
        player.Call("rune.RebuildRune", new { runeId = id });
        player.Call("rune.MergeRune", new { runeId = id, costRuneId = eaten });
        Assert.Equal("没有可以保存的重铸结果", player.Refusal("rune.ConfirmRebuildRune", new { runeId = id }));
    }

    [Fact]
    public void No_new_rune_has_the_same_ability_twice()
    {
        List<HttpRuneInfo> runes = [];
        Change(account => runes.AddRange(Enumerable.Range(0, 400).Select(i => account.AddRune(3 + i % 4))));
        Assert.DoesNotContain(runes, rune => rune.baseAbility2 == 0 || server.World.Tables.isSameSkill(rune.baseAbility1, rune.baseAbility2));
    }

    [Fact]
    public void The_level_of_the_resonance_opens_a_rune_slot()
    {
        Change(account => account.SetTeam(60));
        string hero = Add(Scout, level: 1, star: 2), rune = "";
        Change(account => rune = account.AddRune(1).id);
        string Inlay() => player.Refusal("rune.UseRune", new { heroId = hero, runeId = rune, position = 1 });
        Assert.Equal("英雄等级达到15级后开启", Inlay());
        Change(account => account.Hero(hero).sync = 1);
        Assert.Equal("", Inlay());
    }

    [Fact]
    public void In_resonance_a_hero_fights_with_the_rank_of_its_level_and_owns_none()
    {
        Change(account => account.SetTeam(60));
        string hero = Add(ChangE, level: 1, star: 5);
        int alone = Hero(hero).CE;
        Change(account => account.Hero(hero).sync = 1);
        int ranked = Hero(Add(ChangE, level: 60, star: 5)).CE;
        Assert.Equal((ranked, 1, 0), (Hero(hero).CE, Hero(hero).level, Hero(hero).advance));
        Change(account => account.Hero(hero).sync = 0);
        Assert.Equal(alone, Hero(hero).CE);
        // If the hero's own rank is higher than that of the resonance, his own counts.
        Change(account => (account.Hero(hero).sync, account.Hero(hero).advance) = (1, 6));
        Assert.True(Hero(hero).CE > ranked);
    }

    [Fact]
    public void Fewer_than_five_leaders_share_no_level()
    {
        HttpSyncInfo Resonance() => player.Call<HttpSyncInfo>("sync.GetSyncInfo");
        Change(account => account.SetTeam(60));
        Change(account => account.Heroes.Where(hero => hero.level < 60).Select(hero => hero.id).ToList().ForEach(uid => account.Heroes.Remove(uid)));
        Assert.Equal(60, Resonance().sync_lv);
        string leader = Resonance().top_hero_5;
        Change(account => account.Heroes.Remove(leader));
        Assert.Equal(1, Resonance().sync_lv);
    }

    private void Change(Action<Player> change) => server.Change(player.Uid, change);

    private HttpRoleInfo Hero(string id) => player.Call<HttpRoleInfo>("hero.getherobyid", new { id });

    private string Add(int heroId, int level, int star)
    {
        string uid = "";
        Change(account => uid = account.AddGrownHero(heroId, level, star).id);
        return uid;
    }
}
