using System.Globalization;

namespace Toybox.Server;

/// <summary>
/// Makes the inhabitants stronger as the world gets older. The first one is somewhat ahead of a keen player (see economy.md), the tenth
/// somewhat behind. Every third inhabitant stops growing after some time, so that a player who starts late finds opponents of his strength
/// in any world.
/// </summary>
public sealed class InhabitantGrowth : Module
{
    internal sealed record Figures(int PassedStage, int Summons, int Level, int HeroLevel, int Floor, int Waves, int HeroStar, int GearGrade);

    /// <param name="Share">The share of the first inhabitant's progress that this one makes.</param>
    /// <param name="StopsAt">The world's age at which this inhabitant stops growing.</param>
    internal readonly record struct Pace(double Share, long StopsAt = long.MaxValue);

    // The inhabitants who stop growing are spread evenly over all levels of power, from a beginner's to that of a player after a month.
    private const int StopsEvery = 3, Stops = 18;
    private const double FirstStopHours = .25, NextStop = 1.6;

    private const string Stored = "grown";
    private const long StepMs = 900_000;
    private const double HourMs = 3_600_000;
    private const int WavesOfAStage = 12;

    // How many stages and summons the first inhabitant has reached after so many hours.
    private static readonly double[] Hours = [0, 1, 24, 48, 72, 168, 336, 720, 2160];
    private static readonly double[] Stages = [14, 30, 46, 58, 65, 77, 98, 125, 300];
    private static readonly double[] Summons = [8, 45, 110, 165, 220, 405, 700, 1300, 3500];
    private static readonly double[] Levels = [9, 15, 21, 28, 33, 48, 62, 80, 160];
    private static readonly double[] HeroLevels = [12, 24, 32, 53, 64, 98, 138, 195, 300];
    private static readonly double[] HeroStars = [5, 6.2, 6.6, 7.4, 8, 8.8, 9.8, 11, 15];
    private static readonly double[] GearGrades = [3, 3.9, 4, 4.5, 4.9, 5.5, 6, 6.9, 8];
    private static readonly double[] Floors = [3, 9, 30, 50, 72, 118, 155, 210, 500];
    private static readonly double[] Waves = [0, 4, 10, 16, 24, 54, 78, 96, 240];

    private Grown? grown;

    /// <summary>The number is the order in which the inhabitants were created.</summary>
    internal static Pace PaceOf(int number)
    {
        double share = Math.Pow(1 + number, -.2);
        if (number % StopsEvery != StopsEvery - 1) return new(share);
        return new(share, (long)(HourMs * FirstStopHours * Math.Pow(NextStop, number / StopsEvery % Stops)));
    }

    internal static Dictionary<long, Pace> Paces(World world) =>
        world.People.Values.Where(card => card.invented).Select(card => card.id).Order().Index()
            .ToDictionary(one => one.Item, one => PaceOf(one.Index));

    internal static Figures At(CfgMgr tables, Pace pace, long age)
    {
        double hours = Math.Min(age, pace.StopsAt) / StepMs * StepMs / HourMs;
        int Reached(double[] curve, double spread) => (int)(Interpolate(curve, hours) * Math.Pow(pace.Share, spread));
        return new(
            PassedStage: Math.Min(Reached(Stages, 1), tables.mapCfg.cfgData.Count),
            Summons: Reached(Summons, 1.7),
            Level: Math.Clamp(Reached(Levels, 1), 1, tables.playerLevelCfg.cfgData.Count),
            HeroLevel: Math.Clamp(Reached(HeroLevels, .9), 1, tables.heroLevelCfg.cfgData.Count),
            Floor: Math.Min(Reached(Floors, 1.5), tables.towerCfg.cfgData.Count),
            Waves: Reached(Waves, 1.7),
            HeroStar: Reached(HeroStars, .2),
            GearGrade: Reached(GearGrades, .5));
    }

    public override async Task Advance()
    {
        long age = World.Age;
        grown ??= World.Load<Grown>(Stored) ?? new(0);
        if (grown.step == age / StepMs) return;
        await Task.WhenAll(Paces(World)
            .Select(one => World.Change(one.Key.ToString(CultureInfo.InvariantCulture), player => Grow(player, one.Value, age))).ToList());
        await World.Save(Stored, grown = new(age / StepMs));
    }

    internal static void Grow(Player player, Pace pace, long age)
    {
        var tables = player.World.Tables;
        var figures = At(tables, pace, age);
        player.Profile.level = figures.Level;

        var stages = tables.mapCfg.cfgData;
        var story = player.Part<Story>();
        story.finished = figures.PassedStage == stages.Count;
        story.stage = stages[Math.Min(figures.PassedStage, stages.Count - 1)].id;

        foreach (var hero in player.Heroes.Select(hero => hero.id).ToList().Select(player.Hero))
        {
            hero.level = figures.HeroLevel;
            hero.advance = tables.getLvNeedAdv(hero.level);
            hero.star = Math.Max(Math.Max(tables.roleCfg[hero.heroId].star, figures.HeroStar), tables.getLvNeedStar(hero.level));
            Dress(player, hero, figures.GearGrade);
        }
        Formations.SeatFirst(player);

        var scores = player.Part<Card>().scores;
        scores[Board.Tower] = figures.Floor;
        foreach (var realm in tables.phantomCfg.cfgData.GroupBy(row => row.type))
        {
            // A camp's realm is open on one day of four.
            int waves = Math.Min(realm.Key == 0 ? figures.Waves : figures.Waves / 2, realm.Count() * WavesOfAStage);
            scores[Board.FirstPhantom + realm.Key] =
                waves == 0 ? 0 : Leaderboards.PhantomScore(realm.ElementAt((waves - 1) / WavesOfAStage).id, 1 + (waves - 1) % WavesOfAStage);
        }
    }

    /// <summary>Gives a hero gear. Without gear, an inhabitant would be no match for a player in the arena.</summary>
    private static void Dress(Player player, HttpRoleInfo hero, int grade)
    {
        foreach (var kind in player.World.Tables.equipCfg.cfgData.Where(row => row.lv <= grade).GroupBy(row => row.type))
        {
            var best = kind.MaxBy(row => row.lv)!;
            if (player.Gear.ReadOnly(hero.equipment[kind.Key - 1])?.equipmentId == best.id) continue;
            var piece = new HttpEquipInfo { id = player.NewUid(), equipmentId = best.id, position = best.type, count = 1 };
            player.Gear.Add(piece.id, piece);
            player.Wear(hero, piece);
        }
    }

    private static double Interpolate(double[] curve, double hours)
    {
        int next = Array.FindIndex(Hours, mark => mark > hours);
        if (next < 0) return curve[^1];
        return double.Lerp(curve[next - 1], curve[next], (hours - Hours[next - 1]) / (Hours[next] - Hours[next - 1]));
    }

    private sealed record Grown(long step);
}
