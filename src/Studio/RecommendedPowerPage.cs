using System.Globalization;
using Toybox.Battle;
using Toybox.Config;
using static System.FormattableString;

namespace Toybox.Studio;

/// <summary>
/// ./dev power advice: how often teams win a fight with 70% to 140% of its recommended power ("advised"), and how often simulated players with
/// that power win it.
/// </summary>
internal sealed class RecommendedPowerPage(CfgMgr cfg)
{
    private const int FightsPerValue = 40, Players = 8;

    /// <summary>How far the power of a player's team may be from the recommended one, as a share of it.</summary>
    private const double MaxDifference = .03;

    /// <summary>The shares of the recommended power that are tested.</summary>
    private static readonly double[] Shares = [.7, .85, 1, 1.2, 1.4];
    private readonly RecommendedPowerTest test = new(cfg, new(cfg));
    private readonly BattleTables fights = new(cfg);

    /// <summary>All teams that simulated players had at any time.</summary>
    private readonly List<Squad> playerTeams =
        [.. EconomyPage.Simulate(cfg.Tables, Players, EconomyPage.Days, firstSeed: 101).SelectMany(player => player.Teams).Select(team => team.Team)];

    public void Print()
    {
        Console.WriteLine(
            $"{"mode",-10}{"row",6}{"advised",10}{"half at",9}{"players",9}   won with {string.Join(", ", Shares)} of the advised power");
        // Every floor at the bottom and the top of the tower, and two of every ten between them.
        foreach (var floor in cfg.towerCfg.cfgData.Where(floor => floor.id is <= 20 or > 290 || floor.id % 10 is 0 or 4))
            PrintRow(E_BATTLE_STAGE.Tower, floor.id, floor.power, floor.enemy_id);
        foreach (var stage in cfg.Tables.Rows<StuffInfo>()) PrintRow(E_BATTLE_STAGE.Stuff, stage.id, stage.power_limit, stage.enemy_info);
        foreach (var stage in cfg.phantomCfg.cfgData) PrintRow(E_BATTLE_STAGE.Phantom, stage.id, stage.power, stage.enemy, camp: stage.type);
        // Two stages of each chapter.
        foreach (var stage in cfg.mapCfg.cfgData.Where(stage => stage.id % 6 == 0))
            PrintRow(E_BATTLE_STAGE.Story, stage.id, stage.needpower, stage.enemy_info);
        foreach (var boss in cfg.bossCfg.cfgData) PrintBoss(boss);
    }

    /// <param name="camp">The only camp whose heroes may fight; 0 for all.</param>
    private void PrintRow(E_BATTLE_STAGE mode, int id, int recommended, string enemies, int camp = 0)
    {
        var wins = Shares.Select(share => Invariant($"{100 * test.Share(mode, enemies, share * recommended, FightsPerValue, camp),4:0}%"));
        double half = ShareToWinHalf(mode, enemies, recommended, camp);
        // In the realms, players fight with other teams than the ones recorded.
        double? winsOfPlayers = mode == E_BATTLE_STAGE.Phantom ? null : WinPercentOfPlayers(mode, enemies, recommended);
        string players = winsOfPlayers == null ? "-" : Invariant($"{winsOfPlayers:0}%");
        Console.WriteLine(Invariant($"{mode,-10}{id,6}{recommended,10}{half,9:0.00}{players,9}   {string.Join(" ", wins)}"));
    }

    /// <summary>The percentage of fights won by simulated players whose teams had about this power; null when there were none.</summary>
    private double? WinPercentOfPlayers(E_BATTLE_STAGE mode, string enemies, int power)
    {
        var teams = playerTeams.FindAll(team => Math.Abs(team.Power / power - 1) < MaxDifference);
        if (teams.Count == 0) return null;
        return 100 * Enumerable.Range(0, Math.Max(FightsPerValue, teams.Count)).AsParallel().Average(i =>
        {
            var fight = new Fight(new()
            {
                Tables = fights, OwnSide = teams[i % teams.Count].OnField(), Waves = EnemyWaves.Of(cfg, enemies),
                MaxRound = BattleMode.MaxRoundOf(cfg, mode), Seed = (ulong)i + 1,
            });
            fight.Start();
            return fight.RunToEnd()!.IsWin ? 1.0 : 0;
        });
    }

    /// <summary>The share of the recommended power with which half of the fights are won. Found by halving the range.</summary>
    private double ShareToWinHalf(E_BATTLE_STAGE mode, string enemies, int recommended, int camp)
    {
        var (low, high) = (.2, 5.0);
        while (high / low > 1.02)
        {
            double middle = Math.Sqrt(low * high);
            if (test.Share(mode, enemies, middle * recommended, FightsPerValue, camp) < .5) low = middle;
            else high = middle;
        }
        return low;
    }

    /// <summary>
    /// The damage that teams do to a boss. A boss has no recommended power, so it is taken from the first stage of the story whose enemies have the
    /// boss's level. One more team has the power of the last stage.
    /// </summary>
    private void PrintBoss(BossInfo boss)
    {
        int bossLevel = int.Parse(boss.lv, CultureInfo.InvariantCulture);
        var stage = cfg.mapCfg.cfgData.Find(stage => LevelOfEnemies(stage) >= bossLevel);
        int powerAtEnd = cfg.mapCfg.cfgData[^1].needpower;
        int recommended = stage?.needpower ?? powerAtEnd;
        var damages = Shares.Select(share => Invariant($"{MedianDamage(boss, share * recommended):0}"));
        Console.WriteLine(Invariant($"{"Boss",-10}{boss.id,6}{recommended,10}   takes {string.Join(" ", damages)}, of {boss.hp} ") +
            Invariant($"at the story's end {MedianDamage(boss, powerAtEnd):0}; full prize for {boss.full_damage}"));
    }

    /// <summary>The third part of a line-up's text is the level of the enemies.</summary>
    private static int LevelOfEnemies(MapCfg stage) => int.Parse(stage.enemy_info.Split('|')[2], CultureInfo.InvariantCulture);

    private float MedianDamage(BossInfo boss, double teamPower)
    {
        var waves = WorldBossLineUp.Of(cfg, boss.enemy_info, boss.boss_id, boss.hp, curHp: boss.hp);
        var damages = test.Fights(E_BATTLE_STAGE.Boss, waves, teamPower, FightsPerValue)
            .Select(result => WorldBossLineUp.Loss(result, boss.boss_id));
        return damages.Order().ElementAt(FightsPerValue / 2);
    }
}
