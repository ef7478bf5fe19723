using System.Globalization;
using Toybox.Battle;
using Toybox.Config;
using static System.FormattableString;

namespace Toybox.Studio;

/// <summary>
/// ./dev power advice: how often teams win a fight with 70% to 140% of its recommended power, and how often simulated players with that
/// power win it.
/// </summary>
internal sealed class RecommendedPowerPage(CfgMgr cfg)
{
    private const int Fights = 40, Players = 8;
    private const double Near = .03;

    private static readonly double[] Shares = [.7, .85, 1, 1.2, 1.4];
    private readonly RecommendedPowerTest test = new(cfg, new(cfg));
    private readonly BattleTables fights = new(cfg);
    private readonly List<Squad> squads =
        [.. EconomyPage.Simulate(cfg.Tables, Players, EconomyPage.Days, firstSeed: 101).SelectMany(player => player.Teams).Select(team => team.Team)];

    public void Print()
    {
        Console.WriteLine($"{"mode",-10}{"row",6}{"advised",10}{"half at",9}{"players",9}   won with {string.Join(", ", Shares)} of the advised power");
        foreach (var floor in cfg.towerCfg.cfgData.Where(floor => floor.id is <= 20 or > 290 || floor.id % 10 is 0 or 4))
            Row(E_BATTLE_STAGE.Tower, floor.id, floor.power, floor.enemy_id);
        foreach (var stage in cfg.Tables.Rows<StuffInfo>()) Row(E_BATTLE_STAGE.Stuff, stage.id, stage.power_limit, stage.enemy_info);
        foreach (var stage in cfg.phantomCfg.cfgData) Row(E_BATTLE_STAGE.Phantom, stage.id, stage.power, stage.enemy, stage.type);
        foreach (var stage in cfg.mapCfg.cfgData.Where(stage => stage.id % 6 == 0))
            Row(E_BATTLE_STAGE.Story, stage.id, stage.needpower, stage.enemy_info);
        foreach (var boss in cfg.bossCfg.cfgData) Boss(boss);
    }

    private void Row(E_BATTLE_STAGE mode, int id, int advised, string enemies, int camp = 0)
    {
        var won = Shares.Select(share => Invariant($"{100 * test.Share(mode, enemies, share * advised, Fights, camp),4:0}%"));
        string players = mode != E_BATTLE_STAGE.Phantom && Won(mode, enemies, advised) is { } share ? Invariant($"{share:0}%") : "-";
        Console.WriteLine(Invariant($"{mode,-10}{id,6}{advised,10}{Half(mode, enemies, advised, camp),9:0.00}{players,9}   {string.Join(" ", won)}"));
    }

    /// <summary>The percentage of fights won by simulated players whose teams had about this power; null when there were none.</summary>
    private double? Won(E_BATTLE_STAGE mode, string enemies, int power)
    {
        var near = squads.FindAll(squad => Math.Abs(squad.Power / power - 1) < Near);
        return near.Count == 0 ? null : 100 * Enumerable.Range(0, Math.Max(Fights, near.Count)).AsParallel().Average(i =>
        {
            var fight = new Fight(new()
            {
                Tables = fights, OwnSide = near[i % near.Count].OnField(), Waves = EnemyWaves.Of(cfg, enemies),
                MaxRound = BattleMode.MaxRoundOf(cfg, mode), Seed = (ulong)i + 1,
            });
            fight.Start();
            return fight.RunToEnd()!.IsWin ? 1.0 : 0;
        });
    }

    /// <summary>The share of the advised power with which half of the fights are won.</summary>
    private double Half(E_BATTLE_STAGE mode, string enemies, int advised, int camp)
    {
        var (low, high) = (.2, 5.0);
        while (high / low > 1.02)
        {
            double middle = Math.Sqrt(low * high);
            if (test.Share(mode, enemies, middle * advised, Fights, camp) < .5) low = middle;
            else high = middle;
        }
        return low;
    }

    /// <summary>
    /// The damage that teams do to a boss. Their power is the one recommended in the story where its enemies reach the boss's level; one
    /// more team has the power of the last stage.
    /// </summary>
    private void Boss(BossInfo boss)
    {
        int level = int.Parse(boss.lv, CultureInfo.InvariantCulture);
        var stage = cfg.mapCfg.cfgData.Find(stage => int.Parse(stage.enemy_info.Split('|')[2], CultureInfo.InvariantCulture) >= level);
        int asked = stage?.needpower ?? StoryEnd;
        var damages = Shares.Select(share => Invariant($"{Damage(boss, share * asked):0}"));
        Console.WriteLine(Invariant($"{"Boss",-10}{boss.id,6}{asked,10}   takes {string.Join(" ", damages)}, of {boss.hp} ") +
            Invariant($"at the story's end {Damage(boss, StoryEnd):0}; full prize for {boss.full_damage}"));
    }

    private int StoryEnd => cfg.mapCfg.cfgData[^1].needpower;

    private float Damage(BossInfo boss, double power)
    {
        var waves = WorldBossLineUp.Of(cfg, boss.enemy_info, boss.boss_id, boss.hp, boss.hp);
        var losses = test.Fights(E_BATTLE_STAGE.Boss, waves, power, Fights).Select(result => WorldBossLineUp.Loss(result, boss.boss_id));
        return losses.Order().ElementAt(Fights / 2);
    }
}
