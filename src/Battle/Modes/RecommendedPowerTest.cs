using System.Collections.Concurrent;

namespace Toybox.Battle;

/// <summary>
/// Simulates real fights of sensible teams with a given power: five random heroes, guards in front, with levels and gear as players have
/// them at that point (see economy.md). So the recommended power of a stage can be compared with the power that it really takes.
/// </summary>
public sealed class RecommendedPowerTest(CfgMgr cfg, BattleTables tables)
{
    private const int TopLevel = 300, BenchStar = 5;

    private readonly ConcurrentDictionary<(int Hero, int Level, bool IsBench), RoleInfo> grown = [];

    /// <summary>The share of fights won against these waves.</summary>
    /// <param name="camp">Only heroes of this camp may fight; 0 for all.</param>
    public double Share(E_BATTLE_STAGE mode, string enemies, double power, int fights, int camp = 0) =>
        Fights(mode, EnemyWaves.Of(cfg, enemies), power, fights, camp).Count(result => result.IsWin) / (double)fights;

    public IEnumerable<FightResult> Fights(E_BATTLE_STAGE mode, IReadOnlyList<LineUpOnField> waves, double power, int fights, int camp = 0) =>
        Enumerable.Range(1, fights).AsParallel().AsOrdered().Select(seed => Fight(mode, waves, power, camp, (ulong)seed));

    private FightResult Fight(E_BATTLE_STAGE mode, IReadOnlyList<LineUpOnField> waves, double power, int camp, ulong seed)
    {
        var dice = new BattleDice(seed);
        var fight = new Fight(new()
        {
            Tables = tables, Own = Team(dice, power, camp), Waves = waves,
            MaxRound = BattleMode.MaxRoundOf(cfg, mode), Seed = seed
        });
        if (mode == E_BATTLE_STAGE.Phantom) Bless(fight, dice);
        fight.Start();
        return fight.RunToEnd()!;
    }

    private void Bless(Fight fight, BattleDice dice)
    {
        List<int> blessings = [.. cfg.phantomCfg.cfgData[0].buffList];
        dice.Shuffle(blessings);
        fight.Happened += what =>
        {
            if (what is WaveWon won && won.Wave % PhantomInfo.WavesPerChoice == 0)
                fight.GiveBuff(TeamSide.OwnSide, tables.Buff(blessings[won.Wave / PhantomInfo.WavesPerChoice])!);
        };
    }

    private LineUpOnField Team(BattleDice dice, double power, int camp)
    {
        var heroes = Choose(dice, camp);
        // Of a single camp, a player has raised only about one hero. The others get their levels by resonance and have no gear.
        int raised = camp == 0 ? 0 : heroes[dice.Range(0, heroes.Count)].id;
        // Finds the total number of levels at which the team has the given power. The levels are spread evenly over the heroes.
        int low = FieldPlan.Positions, high = FieldPlan.Positions * TopLevel;
        while (low < high)
        {
            int middle = (low + high + 1) / 2;
            if (Grown(heroes, middle, raised).Sum(hero => hero.roleCE) <= power) low = middle;
            else high = middle - 1;
        }
        var team = Grown(heroes, low, raised);
        var side = LineUpOnField.ByPosition([.. team.Select(FighterBuild.Of)], formation: 0);
        int level = team[0].m_level;
        int beast = (int)Interpolate(level, (30, 0), (40, 2), (65, 8), (120, 20), (TopLevel, 50));
        if (beast > 0) side.AddBeast(new(new HttpBeastInfo { beast_id = BeastAt(level), level = beast }, cfg));
        return side;
    }

    /// <summary>The beast that most players have raised the most at this level.</summary>
    private static int BeastAt(int level) => level switch { < 90 => 1, < 170 => 2, _ => 3 };

    private List<RoleProperties> Choose(BattleDice dice, int camp)
    {
        var left = cfg.roleCfg.cfgData.FindAll(hero => hero.IsHero && hero.Quality > RoleQuality.优良
            && (camp == 0 || (int)hero.Camp == camp));
        dice.Shuffle(left);
        List<RoleProperties> chosen = [.. left.Where(hero => hero.Type is RoleType.守卫 or RoleType.辅助).DistinctBy(hero => hero.Type)];
        foreach (var hero in left.Except(chosen).ToList())
            if (chosen.Count < FieldPlan.Positions && chosen.Count(other => other.Type == hero.Type) < TypicalTeam.MaxOfOneJob) chosen.Add(hero);
        return [.. chosen.OrderBy(hero => TypicalTeam.PlaceOf(hero.Type))];
    }

    /// <param name="raised">The only hero who was raised, while the others come from the bench; 0 when all were raised.</param>
    private List<RoleInfo> Grown(List<RoleProperties> heroes, int levels, int raised) =>
        [.. heroes.Select((hero, at) => grown.GetOrAdd(
            (hero.id, (levels + at) / FieldPlan.Positions, raised != 0 && hero.id != raised),
            one => one.IsBench ? Bench(one.Hero, one.Level) : Grow(one.Hero, one.Level)))];

    private RoleInfo Bench(int hero, int level) =>
        new(new HttpRoleInfo
        {
            id = "hero", heroId = hero, level = level, advance = cfg.getLvNeedAdv(level),
            star = Math.Max(BenchStar, cfg.roleCfg[hero].star),
        }, null, cfg);

    private RoleInfo Grow(int hero, int level)
    {
        int star = (int)Interpolate(level, (8, 3), (16, 4), (25, 5), (40, 6), (65, 8), (80, 9));
        int grade = (int)Interpolate(level, (4, 0), (8, 1), (21, 2), (39, 3), (65, 4), (81, 5), (150, 6));
        int gearStar = (int)Interpolate(level, (16, 0), (40, 5), (80, 9), (120, 12), (200, 15));
        var record = new HttpRoleInfo
        {
            id = "hero", heroId = hero, level = level, advance = cfg.getLvNeedAdv(level),
            star = Math.Max(star, Math.Max(cfg.roleCfg[hero].star, cfg.getLvNeedStar(level))),
            equipments = [.. cfg.equipCfg.cfgData.Where(piece => piece.lv == grade).DistinctBy(piece => piece.type).OrderBy(piece => piece.type)
                .Select(piece => new HttpEquipInfo { id = $"{piece.type}", heroId = "hero", equipmentId = piece.id, star = gearStar })],
        };
        record.equipment = [.. record.equipments.Select(piece => piece.id)];
        int awake = (int)Interpolate(level, (80, 0), (120, 1.5), (180, 4));
        foreach (var point in cfg.awakePropCfg.getGroup((int)cfg.roleCfg[hero].Camp) ?? [])
            record.setPointLv(point.pointID, Math.Min(awake, point.level.Split('|').Length));
        return new(record, null, cfg);
    }

    private static double Interpolate(int level, params (int Level, double Value)[] points)
    {
        int next = Array.FindIndex(points, point => point.Level > level);
        if (next < 0) return points[^1].Value;
        if (next == 0) return points[0].Value;
        var (from, to) = (points[next - 1], points[next]);
        return double.Lerp(from.Value, to.Value, (double)(level - from.Level) / (to.Level - from.Level));
    }
}
