namespace Toybox.Config.Tests;

/// <summary>
/// The tables have one hero (1001) with his skills and exclusive set, one beast (9101), one piece of equipment and one line-up. In the cells,
/// stats stand as numbers: 1 attack, 2 health, 3 defence, 10 accuracy, 12 critical chance, 16 physical damage.
/// </summary>
public sealed class StatTests
{
    private const string Stats = """
        [{"id":1,"combatRatio":2},{"id":2,"combatRatio":0.5},{"id":3,"combatRatio":1},{"id":4},
         {"id":10,"isPercent":1,"combatRatio":3},{"id":16,"combatRatio":1},{"id":10003,"combatRatio":2}]
        """;

    private static readonly CfgMgr Cfg = Fixture.Tables(("propertiesInfo", Stats),
        ("RoleProperties", """
            [{"id":1001,"name":"B","type":1,"camp":1,"star":4,"skill":"1000:2000:3000:4000:5000",
              "hp":100,"hp_add":10.5,"hp_advance":1.1,"atk_advance":1,"def_advance":1,"speed_advance":1,"hit":25,
              "suit_prop1":"1:16:500","suit_prop2":"2:7001:0","suit_prop3":"1:16:7","suit_prop4":"1:16:9","awake_skill_1":"8001:8002","awake_skill_2":"9001"},
             {"id":9101,"skill":"6000","hp":50,"hp_advance":1,"atk_advance":1,"def_advance":1,"speed_advance":1}]
            """),
        ("RoleSkillInfo", Skills((1000, ""), (2000, ""), (2001, ""), (2002, ""), (3000, ""), (4000, ""), (5000, ""),
            (5501, "16:5|3:2"), (5502, "16:6"), (5503, "16:7"), (5700, ""), (7001, ""), (8001, ""), (8002, ""))),
        ("hero_star", """[{"id":1},{"id":5,"hp":50}]"""), ("hero_advance", """[{"id":1,"lv":20},{"id":2,"lv":150}]"""),
        ("awakeprop", """
            [{"id":1,"groupId":1,"pointID":1,"propID":"3","propBase":"100","propGrow":"10.5"},{"id":2,"groupId":1,"pointID":2,"isSkill":1}]
            """),
        ("beast", """[{"id":1,"beastId":9101,"skillLv":"1:10:20"}]"""), ("beast_lv", """[{"id":3,"atkAdd2":5,"hpAdd2":6}]"""),
        ("growReward", """[{"id":2,"growAtk":7}]"""), ("syncLv", """[{"id":120,"atkAdd":8}]"""),
        ("runeSkill", """[{"id":1,"skillId":5501,"combatValueBase":80},{"id":2,"skillId":5502}]"""),
        ("enemyproperties", """[{"id":20,"hp_1":1000,"atk_1":10,"def_1":10,"spd_1":10},{"id":21,"hp_1":2000},{"id":101,"hp_1":1}]"""),
        ("enemydifficulty", """[{"id":1,"hpPc":1.5,"atkPc":1,"defPc":1,"spdPc":1}]"""),
        ("enemyskill", """
            [{"id":1,"groupId":3,"typeId":0,"skills":"5501"},{"id":2,"groupId":3,"typeId":2},
             {"id":3,"groupId":3,"typeId":0,"skills":"5501;5700","skillgroups":"1"}]
            """),
        ("enemy", """[{"id":5,"heroid":"1001:0:1001"}]"""),
        ("equip", """
            [{"id":1,"name":"A","lv":1,"baseProp":"16:100:10|12:5:0.5|20:20:2","advanceAdd":"1.5|1.25",
              "s5Prop":"3:11","s10Prop":"3:12","s15Prop":"3:13"}]
            """),
        ("equipLv", """[{"id":1,"maxStar":"5:10:15"}]"""));

    /// <summary>Rows of "RoleSkillInfo", of which each is worth a thousandth of its id in combat power.</summary>
    private static string Skills(params (int id, string stats)[] skills) => "[" + string.Join(',', skills.Select(skill => $$"""
        {"id":{{skill.id}},"type":"1","lv":"1","cd":"","mode":"1","formation":"1","atktimes":"1","baseProp":"{{skill.stats}}","combatValueBase":{{skill.id / 1000}}}
        """)) + "]";

    [Fact]
    public void Main_stats_are_composed_and_priced_once()
    {
        var bag = new PropGroup(Cfg);
        Assert.Equal((0, 0.0), (bag.totalHp, bag.totalCombatValue));
        bag.addProp((int)E_PropID.BaseAtkPc, 50);
        Assert.Equal(0, bag.totalCombatValue);
        bag.addProp((int)E_PropID.BaseAtk, 100);
        bag.addProp((int)E_PropID.GlobalAtk, 20);
        bag.addProp((int)E_PropID.GlobalAtkPc, 10);
        bag.addProp((int)E_PropID.BaseHp, 999.9);
        // (100 + 20) x 1.5 x 1.1. A point of attack is worth 2, and one of health a half.
        Assert.Equal((198.00000000000003, 198, 999), (bag.totalAtkd, bag.totalAtk, bag.totalHp));
        Assert.Equal(396 + 499, bag.totalCombatValue);

        // Defence, the account's defence, no stat, and accuracy. They are worth 1, 2 and 3 a point.
        var defence = new PropGroup(Cfg);
        defence.addProp(3, 100);
        defence.addProp(10003, 50);
        defence.addProp(0, 5);
        defence.addProp(10, 25);
        Assert.Equal(150 + 100 + 75, defence.totalCombatValue);
        Assert.Equal(0.25f, defence.hit);
        Assert.False(defence.CheckProp(0));
    }

    private static HttpRoleInfo Hero(int star = 5, int advance = 0, int level = 10) =>
        new() { id = "h", heroId = 1001, level = level, star = star, advance = advance };

    private static RoleInfo Build(HttpRoleInfo hero, IPlayerState? player = null) => new(hero, player, Cfg);

    [Theory]
    [InlineData(5, 0, "1000 2000")]
    [InlineData(6, 0, "1000 2001")]
    [InlineData(7, 2, "1000 2002 3000")]
    [InlineData(7, 5, "1000 2002 3000 4000 5000")]
    public void Slots_open_by_rank_and_skills_grow_by_star(int star, int advance, string skills) =>
        Assert.Equal(skills, string.Join(' ', Build(Hero(star, advance)).baseSkillIDs));

    [Fact]
    public void Health_grows_by_level_rank_and_star()
    {
        // 1.1² x 10.5 x 10 = 127.05; 1.5 times with five stars.
        Assert.Equal(100 + 127, Build(Hero(star: 1, advance: 2)).baseHp);
        Assert.Equal(100 + 190, Build(Hero(star: 5, advance: 2)).baseHp);
    }

    /// <summary>The skills 5501 to 5503 are levels of one skill, 5700 is another one, and 9999 doesn't exist.</summary>
    [Fact]
    public void Of_one_family_only_the_highest_skill_stays()
    {
        var role = Build(Hero());
        double before = role.getProp(E_PropID.ADAdd);
        role.addSkill(5501, isExtra: true);
        Assert.Equal(before + 5, role.getProp(E_PropID.ADAdd));
        role.addSkill(5503, isExtra: true);
        role.addSkill(5502, isExtra: true);
        role.addSkill(5700, isExtra: true);
        role.addSkill(9999, isExtra: true);
        Assert.Equal([5503, 5700], role.extraSkillIDs);
        Assert.Equal((before + 7, 0.0), (role.getProp(E_PropID.ADAdd), role.getProp(E_PropID.BaseDef)));
    }

    /// <summary>The set of the hero 1001 has four tiers. The lowest rank among the pieces determines how many count.</summary>
    [Theory]
    [InlineData("1 2 3 3", 1001, 500, true)]
    [InlineData("2 2 3 3", 1001, 500 + 7, true)]
    [InlineData("3 3 3 3", 1001, 500 + 7 + 9, true)]
    [InlineData("3 3 3", 1001, 0, false)]
    [InlineData("3 3 3 3", 1002, 0, false)]
    public void Exclusive_sets_need_four_pieces(string advances, int exclusive, int damage, bool hasSkill)
    {
        var hero = Hero();
        hero.equipments = [.. advances.Split(' ')
            .Select((advance, i) => new HttpEquipInfo { id = $"e{i}", equipmentId = 1, advance = int.Parse(advance), exclusive = exclusive })];
        hero.equipment = [.. hero.equipments.Select(worn => worn.id), .. Enumerable.Repeat("", 4 - hero.equipments.Count)];
        var role = Build(hero);
        double worn = hero.equipments.Sum(record => new EquipInfo(record, player: null, Cfg).getProp(E_PropID.ADAdd));
        Assert.Equal(damage, role.getProp(E_PropID.ADAdd) - worn, 6);
        Assert.Equal(hasSkill, role.extraSkillIDs.Contains(7001));
    }

    /// <summary>
    /// The hero is in resonance at level 120, has the talent 1 (skill 5501), the first awakening point at level 3, and the second of the
    /// skills that the second point offers (8002).
    /// </summary>
    [Fact]
    public void The_account_strengthens_its_heroes()
    {
        var hero = Hero();
        (hero.sync, hero.talent_id_1, hero.awake_lv_1, hero.awake_lv_2, hero.awake_skill_1) = (1, 1, 3, 1, 1);
        hero.runes = ["r", ""];
        hero.runesDetail = [new() { baseProp1 = 16, basePropValue1 = 300, baseProp2 = 0, basePropValue2 = 50, baseProp3 = 12, basePropValue3 = 4 }];
        var role = Build(hero, new Player
        {
            Sync = new() { sync_lv = 120, sync_super = 1 },
            Beasts = [new() { beast_id = 2, level = 3 }, new() { beast_id = 1, level = 0 }],
            GrowRoad = new() { rank_id = 2 },
        });
        Assert.Equal((120, 1), (role.m_level, role.m_rank));
        // 8 comes from the resonance, 5 and 6 from the beast, and 7 from the growth road.
        Assert.Equal((8.0, 5.0, 6.0, 7.0),
            (role.getProp(E_PropID.BaseAtkPc), role.getProp(E_PropID.GlobalAtkPc), role.getProp(E_PropID.GlobalHpPc),
                role.getProp(E_PropID.GlobalAtk)));
        // The awakening gives 100 + 2 x 10.5 defence, the talent 2 defence and 5 damage, and the rune 300 damage and 4 critical chance.
        Assert.Equal((121.0 + 2, 300.0 + 5, 4.0), (role.getProp(E_PropID.BaseDef), role.getProp(E_PropID.ADAdd), role.getProp(E_PropID.CriticalPc)));
        Assert.Equal([5501, 8002], role.extraSkillIDs);
        // Each skill adds a thousandth of its id: the first three, the talent and the skill of the awakening.
        Assert.Equal(Math.Floor(role.totalCombatValue) + 1 + 2 + 3 + 5 + 8, role.roleCE);
        // A hero in resonance needs the resonance of his account.
        Assert.Throws<InvalidOperationException>(() => Build(hero, new Player()));
        Assert.Throws<UnknownHeroException>(() => new RoleInfo(new HttpRoleInfo { heroId = 5 }, player: null, Cfg));
    }

    [Theory]
    // The skill rises at the levels 10 and 20 ("skillLv").
    [InlineData(9, 6000)]
    [InlineData(15, 6001)]
    [InlineData(20, 6002)]
    public void Beast_skills_grow_by_level(int level, int skill) =>
        Assert.Equal([skill], new RoleInfo(new HttpBeastInfo { beast_id = 1, level = level }, Cfg).baseSkillIDs);

    /// <summary>A wave is written as line-up|skill groups|levels|difficulties. Only the first one is made.</summary>
    [Fact]
    public void Waves_fill_the_seats_of_their_line_up()
    {
        var wave = Cfg.createEnemys("5|3|20:21|1$5|3|101|1", out int lineUp, hps: null);
        Assert.Equal((5, 3, null), (lineUp, wave.Length, wave[1]));
        Assert.Equal((20, 1500, 4, 1), (wave[0]!.m_level, wave[0]!.totalHp, wave[0]!.m_star, wave[0]!.m_rank));
        Assert.Equal((21, 3000, 2), (wave[2]!.m_level, wave[2]!.totalHp, wave[2]!.m_formIndex));
        // Uses the last row for any job, including the skills of the row that it refers to.
        Assert.Equal([5501, 5700], wave[0]!.extraSkillIDs);
        Assert.Empty(Cfg.createEnemys("5|3:4|20|1", out _, null)[2]!.extraSkillIDs);

        var left = Cfg.createEnemys("5|3|20|1", out _, hps: [0, 0, 500]);
        Assert.Equal((null, 500), (left[0], left[2]!.CurrentHp));
        var enemyOfLevel101 = new RoleInfo(1001, skillID: 0, levelID: 101, difficultID: 1, Cfg);
        // Up to level 100 an enemy has its hero's stars, above that the stars that the level needs: the most, since these rows of "hero_star" have no
        // highest level.
        Assert.Equal((15, 1), (enemyOfLevel101.m_star, enemyOfLevel101.m_rank));
    }

    [Fact]
    public void Equipment_grows_by_star_and_rank_and_favours_its_hero()
    {
        var player = new Player { Roles = { ["h"] = Hero() } };
        var record = new HttpEquipInfo { equipmentId = 1, star = 3, advance = 2, exclusive = 1001 };
        var free = new EquipInfo(record, player, Cfg);
        // The first one is (100 + 3 x 10) x 1.5². On the hero whom the piece favours, the first two are 1.3 times as high.
        Assert.Equal([292.5, 10.15625, 58.5], new[] { free.prop1, free.prop2, free.prop3 }.Select(stat => stat!.propNum));
        record.heroId = "h";
        Assert.Equal([380.2499860525131, 13.203124515712261, 58.5], new[] { free.prop1, free.prop2, free.prop3 }.Select(stat => stat!.propNum));
        Assert.Equal(("A【B】", 15, 10, 2), (free.getName(), free.maxStar, free.getMaxStar(1), free.maxRank));

        double Bonus(int star) => new EquipInfo(new() { equipmentId = 1, star = star }, player, Cfg).getProp(E_PropID.BaseDef);
        // Every fifth star adds a bonus to the earlier ones: 11, 12 and 13.
        Assert.Equal([0, 11, 23, 23, 36], new[] { 4, 5, 10, 14, 15 }.Select(Bonus));
    }

    [Fact]
    public void Runes_are_worth_their_abilities()
    {
        Assert.Equal(120 + 80, Worth(0));
        // Another level of the same ability adds nothing for the hero.
        Assert.Equal(120 + 80, Worth(1));

        static double Worth(int second) =>
            new RuneInfo(new() { baseProp1 = 16, basePropValue1 = 120, baseAbility1 = 1, baseAbility2 = second }, Cfg).calCE();
    }
}
