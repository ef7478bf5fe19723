using System.Collections.Concurrent;

namespace Toybox.Battle;

/// <summary>
/// Simulates fights of typical teams with a given power, to compare the recommended power of a stage with the power that it really takes. A
/// team has five random heroes, with the levels and gear that players with this power have (see economy.md).
/// </summary>
public sealed class RecommendedPowerTest(CfgMgr cfg, BattleTables tables)
{
    /// <summary>The highest level that is tried, and the least stars of a reserve: a hero whom the player hasn't raised.</summary>
    private const int TopLevel = 300, ReserveStar = 5;

    /// <summary>The heroes created so far.</summary>
    private readonly ConcurrentDictionary<(int Hero, int Level, bool IsReserve), RoleInfo> created = [];

    /// <summary>The share of fights won against these enemies, 0 to 1.</summary>
    /// <param name="enemies">A line-up cell, as for <see cref="EnemyWaves"/>.</param>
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
            Tables = tables, OwnSide = CreateTeam(dice, power, camp), Waves = waves,
            MaxRound = BattleMode.MaxRoundOf(cfg, mode), Seed = seed
        });
        if (mode == E_BATTLE_STAGE.Phantom) ChooseBlessings(fight, dice);
        fight.Start();
        return fight.RunToEnd()!;
    }

    /// <summary>In a phantom realm the player may choose a buff after every few waves.</summary>
    private void ChooseBlessings(Fight fight, BattleDice dice)
    {
        List<int> blessings = [.. cfg.phantomCfg.cfgData[0].buffList];
        dice.Shuffle(blessings);
        // The first choice has index 1. In a shuffled list it doesn't matter that the first entry is never chosen.
        fight.Happened += battleEvent =>
        {
            if (battleEvent is WaveWon won && won.Wave % PhantomInfo.WavesPerChoice == 0)
                fight.GiveBuff(TeamSide.OwnSide, tables.Buff(blessings[won.Wave / PhantomInfo.WavesPerChoice])!);
        };
    }

    private LineUpOnField CreateTeam(BattleDice dice, double power, int camp)
    {
        var heroes = ChooseHeroes(dice, camp);
        // Of a single camp, a player has raised only about one hero. The others get their levels by resonance and have no gear.
        int onlyRaised = camp == 0 ? 0 : heroes[dice.Range(0, heroes.Count)].id;
        // A binary search for the sum of the heroes' levels at which the team has the given power. A hero's power is called roleCE.
        int low = FieldPlan.Positions, high = FieldPlan.Positions * TopLevel;
        while (low < high)
        {
            int middle = (low + high + 1) / 2;
            if (CreateHeroes(heroes, middle, onlyRaised).Sum(hero => hero.roleCE) <= power) low = middle;
            else high = middle - 1;
        }
        var team = CreateHeroes(heroes, levelSum: low, onlyRaised);
        var side = LineUpOnField.ByPosition([.. team.Select(FighterBuild.Of)], formation: 0);
        int level = team[0].m_level;
        // Each pair is a level of the heroes, and the level of the beast at that time.
        int beastLevel = (int)Interpolate(level, (30, 0), (40, 2), (65, 8), (120, 20), (TopLevel, 50));
        if (beastLevel > 0) side.AddBeast(new(new HttpBeastInfo { beast_id = BeastAt(level), level = beastLevel }, cfg));
        return side;
    }

    /// <summary>The id of the divine beast that players with heroes of this level usually take along.</summary>
    private static int BeastAt(int level) => level switch { < 90 => 1, < 170 => 2, _ => 3 };

    /// <summary>Random heroes above the quality 优良 (good): a guard, a support and three others, from the front to the back.</summary>
    private List<RoleProperties> ChooseHeroes(BattleDice dice, int camp)
    {
        var candidates = cfg.roleCfg.cfgData.FindAll(hero =>
            hero.IsHero && hero.Quality > RoleQuality.优良 && (camp == 0 || (int)hero.Camp == camp));
        dice.Shuffle(candidates);
        var guardAndSupport = candidates.Where(hero => hero.Type is RoleType.守卫 or RoleType.辅助).DistinctBy(hero => hero.Type);
        List<RoleProperties> chosen = [.. guardAndSupport];
        foreach (var hero in candidates.Except(chosen).ToList())
        {
            if (chosen.Count == FieldPlan.Positions) break;
            if (chosen.Count(other => other.Type == hero.Type) < TypicalTeam.MaxOfOneJob) chosen.Add(hero);
        }
        return [.. chosen.OrderBy(hero => TypicalTeam.PlaceOf(hero.Type))];
    }

    /// <param name="levelSum">The sum of the heroes' levels, which are as equal as possible.</param>
    /// <param name="onlyRaised">The id of the only hero whom the player has raised; 0 if all were raised.</param>
    private List<RoleInfo> CreateHeroes(List<RoleProperties> heroes, int levelSum, int onlyRaised)
    {
        var team = new List<RoleInfo>();
        for (int i = 0; i < heroes.Count; i++)
        {
            // If the sum can't be divided equally, the last heroes have one level more.
            int level = (levelSum + i) / FieldPlan.Positions;
            bool isReserve = onlyRaised != 0 && heroes[i].id != onlyRaised;
            team.Add(created.GetOrAdd((heroes[i].id, level, isReserve), CreateHero));
        }
        return team;
    }

    private RoleInfo CreateHero((int Hero, int Level, bool IsReserve) key) =>
        key.IsReserve ? CreateReserve(key.Hero, key.Level) : CreateRaised(key.Hero, key.Level);

    /// <summary>A hero without gear.</summary>
    private RoleInfo CreateReserve(int hero, int level) =>
        new(new HttpRoleInfo
        {
            id = "hero", heroId = hero, level = level, advance = cfg.getLvNeedAdv(level),
            star = Math.Max(ReserveStar, cfg.roleCfg[hero].star),
        }, player: null, cfg);

    /// <summary>A hero with gear and awakening.</summary>
    private RoleInfo CreateRaised(int hero, int level)
    {
        // Each pair is a level, and what heroes usually have at that level: their stars, the grade of their gear, and its stars.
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
        int awakening = (int)Interpolate(level, (80, 0), (120, 1.5), (180, 4));
        foreach (var point in cfg.awakePropCfg.getGroup((int)cfg.roleCfg[hero].Camp) ?? [])
            record.setPointLv(point.pointID, Math.Min(awakening, point.level.Split('|').Length));
        return new(record, player: null, cfg);
    }

    /// <summary>The value at this level, on straight lines between the points. Before the first and after the last point it stays the same.</summary>
    private static double Interpolate(int level, params (int Level, double Value)[] points)
    {
        int next = Array.FindIndex(points, point => point.Level > level);
        if (next < 0) return points[^1].Value;
        if (next == 0) return points[0].Value;
        var (from, to) = (points[next - 1], points[next]);
        return double.Lerp(from.Value, to.Value, (double)(level - from.Level) / (to.Level - from.Level));
    }
}
