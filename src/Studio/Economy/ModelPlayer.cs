using Toybox.Battle;
using Toybox.Config;

namespace Toybox.Studio;

/// <summary>
/// An invented player, to see how the numbers play: an hour on the first evening, later twice a day, and always the next
/// stage. He fights real fights and draws real heroes; other prizes count with their average. He puts up with little: no
/// runes, talents, awakening, beasts or ranks of gear, so real players have something in reserve.
/// </summary>
internal sealed partial class ModelPlayer(CfgMgr cfg, BattleTables fights, ulong seed)
{
    private const double FightMinutes = 1.6, SecondSession = 10 * 60;

    private readonly BattleDice dice = new(seed);
    private double idle, sinceClaim;
    private int quickRuns, rents;
    private int day, triesHere, triesAtStage, triesInTower, triedPower;
    private bool isFirstDay = true;

    /// <summary>Minutes since he began.</summary>
    public double Now { get; private set; }
    public int Stage { get; private set; } = 1;
    public int Floor { get; private set; } = 1;
    public int PlayerLevel { get; private set; } = 1;

    /// <summary>A stage that he has won, and how many fights it took.</summary>
    public readonly record struct Won(int Stage, double At, int Tries);
    public readonly List<Won> Wins = [];

    /// <summary>The minute at which his heroes reached a level.</summary>
    public readonly Dictionary<int, double> LevelAt = [];

    /// <summary>Where he stands at a moment, and all that he got until then by source and item.</summary>
    public sealed record Look(double At, int Stage, int Floor, int Realm, int PlayerLevel, double Level, double Star, int GearGrade, int GearStar, int Power, Dictionary<(string Source, int Item), double> Earned);
    public readonly List<Look> Looks = [];
    public required double[] Moments { get; init; }

    /// <summary>He never summons: his first five heroes have only their levels, the gear that they find and what idling brings.</summary>
    public bool KeepsFirstHeroes { get; init; }

    public void PlayDays(int days)
    {
        while (day < days)
        {
            double start = day * 1440.0;
            BeginDay();
            Play(isFirstDay ? 60 : 25);
            Wait(start + SecondSession - Now);
            Play(isFirstDay ? 35 : 25);
            Wait(start + 1440 - Now);
            isFirstDay = false;
            day++;
        }
    }

    private void Play(double minutes)
    {
        double end = Now + minutes;
        Claim();
        while (Now < end)
        {
            if (sinceClaim >= 10) Claim();
            Grow();
            if (Power > triedPower * 1.01) (triesHere, triesInTower, triedPower) = (0, 0, Power);
            if (triesHere < 2 && Stage <= cfg.mapCfg.cfgData.Count && PlayerLevel >= cfg.mapCfg[Stage].lv_limit) FightStage();
            else if (!KeepsFirstHeroes && triesInTower < 2 && IsOpen(E_SYSTEM_TYPE.Tower) && cfg.towerCfg[Floor].id > 0) FightFloor();
            else Wait(3);
        }
    }

    private void FightStage()
    {
        Wait(FightMinutes);
        triesHere++;
        triesAtStage++;
        var stage = cfg.mapCfg[Stage];
        if (!Beats(stage.enemy_info)) return;
        Wins.Add(new(Stage, Now, triesAtStage));
        Open("关卡首胜", stage.reward);
        Stage++;
        triesHere = triesAtStage = 0;
        ClaimGoals();
    }

    private void FightFloor()
    {
        Wait(FightMinutes);
        triesInTower++;
        var floor = cfg.towerCfg[Floor];
        if (!Beats(floor.enemy_id)) return;
        Open("无尽塔", floor.reward);
        Floor++;
        triesInTower = 0;
        ClaimGoals();
    }

    private bool Beats(string lineUp) => WavesBeaten(lineUp) == lineUp.Split('$').Length;

    private int WavesBeaten(string lineUp, int maxRound = 15)
    {
        var fight = new Fight(new()
        {
            Tables = fights, Own = Team(), Waves = EnemyWaves.Of(cfg, lineUp), Seed = (ulong)dice.Range(1, 1 << 30),
            MaxRound = maxRound,
        });
        fight.Start();
        var result = fight.RunToEnd()!;
        return result.IsWin ? result.MaxWave : result.Wave - 1;
    }

    private void Wait(double minutes)
    {
        if (minutes <= 0) return;
        Now += minutes;
        idle = Math.Min(idle + minutes, 60 * cfg.Numbers(E_GLOBALPAR.主线挂机时长限制_小时)[0]);
        sinceClaim += minutes;
        while (Looks.Count < Moments.Length && Moments[Looks.Count] <= Now)
            Looks.Add(new(Moments[Looks.Count], Stage, Floor, chests.Count(level => level.Value == 3 && level.Key < 1100), PlayerLevel, Levels.Average(), Stars.Average(), GearGrade, GearStar, Power, new(Earned)));
    }

    private void Claim()
    {
        BringHome("挂机", Math.Floor(idle));
        idle = sinceClaim = 0;
        TakeAtOnce();
    }

    /// <summary>What the heroes bring home in so many minutes.</summary>
    private void BringHome(string source, double minutes)
    {
        var stage = cfg.mapCfg[Math.Min(Stage, cfg.mapCfg.cfgData.Count)];
        Give(source, E_ITEM_EASY.gold, minutes * stage.reward_coin);
        Give(source, E_ITEM_EASY.playerExp, minutes * stage.reward_playerexp);
        Give(source, E_ITEM_EASY.heroExp, minutes * stage.reward_heroexp);
        Give(source, E_ITEM_EASY.lvStone, minutes * stage.reward_travel);
        Open(source, stage.reward_box, minutes / 30);
    }

    private bool IsOpen(E_SYSTEM_TYPE feature) => cfg.CheckSystemOpen((int)feature, Stage);
}
