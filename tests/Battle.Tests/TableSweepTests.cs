using Toybox.Content;

namespace Toybox.Battle.Tests;

/// <summary>Uses every skill, buff and line-up of the game's own tables in fights. No fight may get stuck or report a problem.</summary>
public class TableSweepTests
{
    private static readonly Lazy<CfgMgr> Cfg = new(() => new(TableSet.Load(new TableSources().Json)));
    private static readonly Lazy<BattleTables> Tables = new(() => new(Cfg.Value));

    /// <summary>Five fighters on each side who do enough damage that some of them die from time to time.</summary>
    private static LineUpOnField Side(int attack, params int[] skills)
    {
        // Stat 10 is the chance to hit, stat 12 the chance of a critical hit.
        string common = $"attack={attack}; 10=0.95; 12=0.3; skills={string.Join(':', skills)}";
        var fighters = Enumerable.Range(0, FieldPlan.Positions)
            .Select(i => FightScript.Fighter($"name={i}; speed={90 + 7 * i}; job={i % 4 + 1}; camp={i % 4 + 1}; {common}"));
        return LineUpOnField.ByPosition([.. fighters], formation: 0);
    }

    /// <summary>The first normal attack in the tables. Every fighter needs one.</summary>
    private static int NormalAttack => Cfg.Value.Tables.Rows<SkillInfo>().First(row => row.Type == SkillType.General).id;

    /// <summary>Runs a fight, and adds what goes wrong to the faults.</summary>
    private static void Play(List<string> faults, string name, FightSetup setup)
    {
        var fight = new Fight(setup);
        fight.Start();
        if (fight.RunToEnd() is null) faults.Add($"{name}: the fight stopped.");
        faults.AddRange(fight.Problems.Select(problem => $"{name}: {problem}"));
    }

    [Fact]
    public void Every_skill_works_in_a_fight()
    {
        var faults = new List<string>();
        foreach (var skill in Cfg.Value.Tables.Rows<SkillInfo>())
        {
            int[] skills = skill.Type == SkillType.General ? [skill.id] : [NormalAttack, skill.id];
            for (ulong seed = 0; seed < 3; seed++)
                Play(faults, $"Skill {skill.id}",
                    new() { Tables = Tables.Value, OwnSide = Side(100, skills), Waves = [Side(120, skills)], Seed = seed, MaxRound = 8 });
        }
        Assert.Empty(faults.Distinct());
    }

    [Fact]
    public void Every_buff_works_in_a_fight()
    {
        var faults = new List<string>();
        foreach (var buff in Cfg.Value.Tables.Rows<BuffInfo>())
        {
            var carriers = Side(100, NormalAttack);
            foreach (var fighter in carriers.Seats)
                if (fighter is not null) fighter.Buffs = [buff.Id];
            // Both sides can be the same line-up, because a fight only reads it.
            Play(faults, $"Buff {buff.Id}", new() { Tables = Tables.Value, OwnSide = carriers, Waves = [carriers], MaxRound = 8 });
        }
        Assert.Empty(faults.Distinct());
    }

    /// <summary>The first beast gives its side more attack, and more of it at a higher level. The factors are those of its buffs.</summary>
    [Theory]
    [InlineData(1, 1.06f)]
    [InlineData(30, 1.12f)]
    public void A_beast_strengthens_only_its_own_side(int beastLevel, float attackFactor)
    {
        const int attack = 100;
        var own = Side(attack, NormalAttack);
        own.AddBeast(new(new HttpBeastInfo { beast_id = 1, level = beastLevel }, Cfg.Value));
        var fight = new Fight(new() { Tables = Tables.Value, OwnSide = own, Waves = [Side(attack, NormalAttack)] });
        Assert.All(fight.teams[0].rolesProp, fighter => Assert.Equal(attack * attackFactor, fighter[PropType.Atk], 0.01f));
        Assert.All(fight.teams[1].rolesProp, fighter => Assert.Equal(attack, fighter[PropType.Atk], 0.01f));
    }

    [Fact]
    public void Every_line_up_works_in_a_fight()
    {
        var faults = new List<string>();
        var cfg = Cfg.Value;
        var lineUps = cfg.mapCfg.cfgData.Select(row => ($"Stage {row.id}", row.enemy_info))
            .Concat(cfg.towerCfg.cfgData.Select(row => ($"Floor {row.id}", row.enemy_id)))
            .Concat(cfg.phantomCfg.cfgData.Select(row => ($"Realm {row.id}", row.enemy)))
            .Concat(cfg.stuffInfos.Values.SelectMany(rows => rows).Select(row => ($"Instance {row.id}", row.enemy_info)))
            .Concat(cfg.bossCfg.cfgData.Select(row => ($"Boss {row.id}", row.enemy_info)));
        foreach (var (name, lineUp) in lineUps)
        {
            var waves = EnemyWaves.Of(cfg, lineUp);
            // The enemies of the first wave also form the own side.
            Play(faults, name, new() { Tables = Tables.Value, OwnSide = waves[0], Waves = waves });
        }
        Assert.Empty(faults.Distinct());
    }
}
