using System.Globalization;

namespace Toybox.Server;

/// <summary>
/// Makes the inhabitants, players whom the server has invented, stronger as the world gets older. The first one is somewhat ahead of a keen
/// player (see economy.md beside the game's tables), the tenth somewhat behind. Every third inhabitant stops growing after some time, so
/// that a player who starts late finds opponents of his strength in any world.
/// </summary>
public sealed class InhabitantGrowth : Module
{
    /// <summary>What an inhabitant has reached at some age of the world.</summary>
    /// <param name="PassedStage">The last story stage that he has won.</param>
    /// <param name="Floor">The last floor of the tower that he has won.</param>
    /// <param name="Waves">The waves that he has won in the phantom realm, counted over all its stages.</param>
    /// <param name="GearGrade">The best grade of his gear.</param>
    internal sealed record Figures(int PassedStage, int Summons, int Level, int HeroLevel, int Floor, int Waves, int HeroStar, int GearGrade);

    /// <param name="Share">The share of the first inhabitant's progress that this one makes.</param>
    /// <param name="StopsAt">The world's age at which this inhabitant stops growing, in milliseconds.</param>
    internal readonly record struct Pace(double Share, long StopsAt = long.MaxValue);

    // Every third inhabitant stops growing: the first of them after a quarter of an hour, each further one after 1.6 times as long, and
    // after 18 of them from the beginning again. So they are spread evenly over all levels of power, up to that of a player after a month.
    private const int StopsEvery = 3, StopTimes = 18;
    private const double FirstStopHours = .25, NextStopFactor = 1.6;

    /// <summary>The name under which the last growth step is stored.</summary>
    private const string StoredName = "grown";

    /// <summary>The inhabitants grow every quarter of an hour.</summary>
    private const long StepMs = 15 * 60_000;

    private const double HourMs = 3_600_000;
    private const int WavesOfAStage = PhantomInfo.Waves;

    // The progress of the first inhabitant: what he has reached when the world is so many hours old.
    private static readonly double[] Hours = [0, 1, 24, 48, 72, 168, 336, 720, 2160];
    private static readonly double[] Stages = [14, 30, 46, 58, 65, 77, 98, 125, 300];
    private static readonly double[] Summons = [8, 45, 110, 165, 220, 405, 700, 1300, 3500];
    private static readonly double[] Levels = [9, 15, 21, 28, 33, 48, 62, 80, 160];
    private static readonly double[] HeroLevels = [12, 24, 32, 53, 64, 98, 138, 195, 300];
    private static readonly double[] HeroStars = [5, 6.2, 6.6, 7.4, 8, 8.8, 9.8, 11, 15];
    private static readonly double[] GearGrades = [3, 3.9, 4, 4.5, 4.9, 5.5, 6, 6.9, 8];
    private static readonly double[] Floors = [3, 9, 30, 50, 72, 118, 155, 210, 500];
    private static readonly double[] Waves = [0, 4, 10, 16, 24, 54, 78, 96, 240];

    /// <summary>Null until it was read from the file.</summary>
    private Growth? lastGrowth;

    /// <param name="index">The inhabitant's place in the order in which they were created, from 0.</param>
    internal static Pace PaceOf(int index)
    {
        // 1 for the first inhabitant, .63 for the tenth, .35 for the 200th.
        double share = Math.Pow(1 + index, -.2);
        bool stopsGrowing = index % StopsEvery == StopsEvery - 1;
        if (!stopsGrowing) return new(share);
        int stop = index / StopsEvery % StopTimes;
        double stopHours = FirstStopHours * Math.Pow(NextStopFactor, stop);
        return new(share, StopsAt: (long)(HourMs * stopHours));
    }

    /// <summary>The pace of each inhabitant, by account id. The ids have the order in which the accounts were created.</summary>
    internal static Dictionary<long, Pace> Paces(World world)
    {
        var ids = world.People.Values.Where(card => card.IsInhabitant()).Select(card => card.id).Order();
        return ids.Index().ToDictionary(entry => entry.Item, entry => PaceOf(entry.Index));
    }

    /// <param name="age">The world's age in milliseconds.</param>
    internal static Figures FiguresAt(CfgMgr tables, Pace pace, long age)
    {
        long growthSteps = Math.Min(age, pace.StopsAt) / StepMs;
        double hours = growthSteps * StepMs / HourMs;
        return new(
            PassedStage: Math.Min(Reached(Stages, lag: 1), tables.mapCfg.cfgData.Count),
            Summons: Reached(Summons, lag: 1.7),
            Level: Math.Clamp(Reached(Levels, lag: 1), 1, tables.playerLevelCfg.cfgData.Count),
            HeroLevel: Math.Clamp(Reached(HeroLevels, lag: .9), 1, tables.heroLevelCfg.cfgData.Count),
            Floor: Math.Min(Reached(Floors, lag: 1.5), tables.towerCfg.cfgData.Count),
            Waves: Reached(Waves, lag: 1.7),
            HeroStar: Reached(HeroStars, lag: .2),
            GearGrade: Reached(GearGrades, lag: .5));

        // The larger the lag, the further slower inhabitants are behind the first one.
        int Reached(double[] curve, double lag) => (int)(Interpolate(curve, hours) * Math.Pow(pace.Share, lag));
    }

    public override async Task Advance()
    {
        long age = World.Age;
        long step = age / StepMs;
        lastGrowth ??= World.Load<Growth>(StoredName) ?? new(step: 0);
        if (lastGrowth.step == step) return;
        List<Task> changes = [];
        foreach (var (id, pace) in Paces(World))
            changes.Add(World.TryChange(id.ToString(CultureInfo.InvariantCulture), inhabitant => Grow(inhabitant, pace, age)));
        await Task.WhenAll(changes);
        lastGrowth = new(step);
        await World.Save(StoredName, lastGrowth);
    }

    /// <summary>Gives an inhabitant everything that he has reached when the world has this age.</summary>
    internal static void Grow(Player player, Pace pace, long age)
    {
        var tables = player.World.Tables;
        var figures = FiguresAt(tables, pace, age);
        player.Profile.level = figures.Level;

        var stages = tables.mapCfg.cfgData;
        var story = player.Part<Story>();
        story.finished = figures.PassedStage == stages.Count;
        // Indexes count from 0, so the number of the last stage that was won is the index of the next one.
        story.stage = stages[Math.Min(figures.PassedStage, stages.Count - 1)].id;

        foreach (string uid in player.Heroes.Select(hero => hero.id).ToList())
        {
            var hero = player.Hero(uid);
            hero.level = figures.HeroLevel;
            // A hero of this level needs a certain rank ("advance") and star.
            hero.advance = tables.getLvNeedAdv(hero.level);
            int lowestStar = Math.Max(tables.roleCfg[hero.heroId].star, tables.getLvNeedStar(hero.level));
            hero.star = Math.Max(lowestStar, figures.HeroStar);
            GiveGear(player, hero, figures.GearGrade);
        }
        Formations.SeatFirst(player);

        var scores = player.Part<Card>().scores;
        scores[Board.Tower] = figures.Floor;
        foreach (var realmStages in tables.phantomCfg.cfgData.GroupBy(row => row.type))
        {
            int realm = realmStages.Key;
            // The main realm is always open, those of the camps only on one day of four. So the inhabitants are less far there.
            bool isMainRealm = realm == 0;
            int waves = isMainRealm ? figures.Waves : figures.Waves / 2;
            waves = Math.Min(waves, realmStages.Count() * WavesOfAStage);
            scores[Board.FirstPhantom + realm] = waves == 0 ? 0 : PhantomScore([.. realmStages], waves);
        }
    }

    /// <param name="waves">The waves that were won in this realm, counted over all its stages.</param>
    private static long PhantomScore(PhantomInfo[] stages, int waves)
    {
        var (stage, waveIndex) = Math.DivRem(waves - 1, WavesOfAStage);
        return Leaderboards.PhantomScore(stages[stage].id, wave: waveIndex + 1);
    }

    /// <summary>Puts the best gear up to a grade on a hero. Without gear, an inhabitant would be no match for a player in the arena.</summary>
    private static void GiveGear(Player player, HttpRoleInfo hero, int grade)
    {
        var rowsBySlot = player.World.Tables.equipCfg.cfgData.Where(row => row.lv <= grade).GroupBy(row => row.type);
        foreach (var rows in rowsBySlot)
        {
            int slot = rows.Key;
            var best = rows.MaxBy(row => row.lv)!;
            if (player.Gear.ReadOnly(hero.equipment[slot - 1])?.equipmentId == best.id) continue;
            var piece = new HttpEquipInfo { id = player.NewUid(), equipmentId = best.id, position = best.type, count = 1 };
            player.Gear.Add(piece.id, piece);
            player.Wear(hero, piece);
        }
    }

    /// <summary>The value of a curve between the two times in <see cref="Hours"/> that are nearest.</summary>
    private static double Interpolate(double[] curve, double hours)
    {
        int next = Array.FindIndex(Hours, time => time > hours);
        if (next < 0) return curve[^1];
        return double.Lerp(curve[next - 1], curve[next], (hours - Hours[next - 1]) / (Hours[next] - Hours[next - 1]));
    }

    /// <param name="step">The world's age in steps of <see cref="StepMs"/>.</param>
    private sealed record Growth(long step);
}
