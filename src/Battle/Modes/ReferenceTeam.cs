namespace Toybox.Battle;

/// <summary>
/// A team of plain heroes without gear that fights story stages, for balancing and measuring. Unless set otherwise, the heroes have the
/// enemy's level.
/// </summary>
public sealed record ReferenceTeam(CfgMgr cfg, BattleTables tables)
{
    /// <summary>Heroes that every player has early, one for each position.</summary>
    public static readonly int[] Starters = [30001, 10001, 20001, 10002, 40001];

    public int[] Heroes { get; init; } = Starters;
    public int? Level { get; init; }
    public int? Star { get; init; }

    public FightSetup Against(int stage)
    {
        string lineUp = cfg.mapCfg.getItem(stage).enemy_info;
        if (lineUp.Length == 0) throw new ArgumentException($"There is no stage {stage}.");
        var waves = EnemyWaves.Of(cfg, lineUp);
        int level = Level ?? waves.Max(wave => wave.Seats.Max(enemy => enemy?.Level ?? 1));
        return Against(waves, level);
    }

    /// <summary>Other heroes, or monsters, of the same level.</summary>
    public FightSetup Against(int[] heroes) => Against([Side(heroes, Level ?? 1)], Level ?? 1);

    private FightSetup Against(IReadOnlyList<LineUpOnField> waves, int level) =>
        new() { Tables = tables, Own = Side(Heroes, level), Waves = waves, MaxRound = BattleMode.MaxRoundOf(cfg, E_BATTLE_STAGE.Story) };

    private LineUpOnField Side(int[] heroes, int level) =>
        LineUpOnField.ByPosition([.. heroes.Select(hero => hero <= 0 ? null : Build(hero, level))], formation: 0);

    private FighterBuild Build(int hero, int level)
    {
        var row = cfg.roleCfg[hero];
        // Monsters are as strong as in the story: 6 is a boss with helpers.
        if (!row.IsHero) return FighterBuild.Of(new(hero, 0, level, row.Quality == RoleQuality.神话 ? 6 : 1, cfg));
        int star = Star ?? (level <= 100 ? row.star : cfg.getLvNeedStar(level));
        return FighterBuild.Of(new RoleInfo(new HttpRoleInfo
        {
            heroId = hero, level = level, star = star,
            advance = cfg.getLvNeedAdv(level)
        }, null, cfg));
    }
}
