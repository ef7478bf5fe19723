using Toybox.Content;

namespace Toybox.Battle.Tests;

/// <summary>Plays everything in the game's own tables. Whoever dies at whatever moment, no fight may get stuck or log an error.</summary>
public class TableSweepTests
{
    private static readonly Lazy<CfgMgr> Cfg = new(() => new(TableSet.Load(new TableSources().Json)));
    private static readonly Lazy<BattleTables> Tables = new(() => new(Cfg.Value));

    /// <summary>Five fighters on each side who do enough damage that some of them die from time to time.</summary>
    private static LineUpOnField Side(int attack, params int[] skills) => LineUpOnField.ByPosition(
        [.. Enumerable.Range(0, 5)
            .Select(i => FightScript.Fighter($"name={i}; speed={90 + 7 * i}; attack={attack}; job={i % 4 + 1}; camp={i % 4 + 1}; 10=0.95; 12=0.3; skills={string.Join(':', skills)}"))], 0);

    private static void Play(List<string> faults, string what, FightSetup setup)
    {
        var fight = new Fight(setup);
        fight.Start();
        if (fight.RunToEnd() is null) faults.Add($"{what}: the fight stopped.");
        faults.AddRange(fight.Problems.Select(problem => $"{what}: {problem}"));
    }

    [Fact]
    public void Every_skill_is_cast()
    {
        var faults = new List<string>();
        foreach (var skill in Cfg.Value.Tables.Rows<SkillInfo>())
        {
            int[] skills = skill.Type == SkillType.General
                ? [skill.id]
                : [.. Cfg.Value.Tables.Rows<SkillInfo>().Where(row => row.Type == SkillType.General).Take(1).Select(row => row.id), skill.id];
            for (ulong seed = 0; seed < 3; seed++)
                Play(faults, $"Skill {skill.id}",
                    new() { Tables = Tables.Value, OwnSide = Side(100, skills), Waves = [Side(120, skills)], Seed = seed, MaxRound = 8 });
        }
        Assert.Empty(faults.Distinct());
    }

    [Fact]
    public void Every_buff_is_carried()
    {
        var faults = new List<string>();
        int[] skills = [.. Cfg.Value.Tables.Rows<SkillInfo>().Where(row => row.Type == SkillType.General).Take(1).Select(row => row.id)];
        foreach (var buff in Cfg.Value.Tables.Rows<BuffInfo>())
        {
            var carriers = Side(100, skills);
            foreach (var fighter in carriers.Seats)
                if (fighter is not null) fighter.Buffs = [buff.Id];
            Play(faults, $"Buff {buff.Id}", new() { Tables = Tables.Value, OwnSide = carriers, Waves = [carriers], MaxRound = 8 });
        }
        Assert.Empty(faults.Distinct());
    }

    /// <summary>The level of a beast decides which form of its blessing everybody of the side starts with.</summary>
    [Theory]
    [InlineData(1, 1.06f)]
    [InlineData(30, 1.12f)]
    public void A_beast_strengthens_the_side_it_goes_with(int level, float attack)
    {
        int[] skills = [.. Cfg.Value.Tables.Rows<SkillInfo>().Where(row => row.Type == SkillType.General).Take(1).Select(row => row.id)];
        var own = Side(100, skills);
        own.AddBeast(new(new HttpBeastInfo { beast_id = 1, level = level }, Cfg.Value));
        var fight = new Fight(new() { Tables = Tables.Value, OwnSide = own, Waves = [Side(100, skills)] });
        Assert.All(fight.rolesProp, fighter => Assert.Equal(fighter.side == TeamSide.OwnSide ? 100 * attack : 100, fighter[PropType.Atk], 0.01f));
    }

    [Fact]
    public void Every_line_up_is_fought()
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
            Play(faults, name, new() { Tables = Tables.Value, OwnSide = waves[0], Waves = waves });
        }
        Assert.Empty(faults.Distinct());
    }
}
