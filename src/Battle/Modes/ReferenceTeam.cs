namespace Toybox.Battle;

/// <summary>
/// A team of plain heroes without gear that fights story stages, for balancing and measuring. Unless set otherwise, the heroes have the
/// enemy's level.
/// </summary>
public sealed record ReferenceTeam(CfgMgr cfg, BattleTables tables)
{
    /// <summary>The ids of heroes that every player has early, one for each position.</summary>
    public static readonly int[] Starters = [30001, 10001, 20001, 10002, 40001];

    /// <summary>The ids by position; 0 leaves a position free.</summary>
    public int[] Heroes { get; init; } = Starters;
    public int? Level { get; init; }
    public int? Star { get; init; }

    /// <summary>A fight against the enemies of a story stage.</summary>
    public FightSetup Against(int stage)
    {
        string lineUp = cfg.mapCfg.getItem(stage).enemy_info;
        if (lineUp.Length == 0) throw new ArgumentException($"There is no stage {stage}.");
        var waves = EnemyWaves.Of(cfg, lineUp);
        int level = Level ?? waves.Max(wave => wave.Seats.Max(enemy => enemy?.Level ?? 1));
        return Against(waves, level);
    }

    /// <summary>A fight against other heroes or monsters of the same level, which is 1 unless <see cref="Level"/> is set.</summary>
    /// <param name="heroes">Their ids by position; 0 leaves a position free.</param>
    public FightSetup Against(int[] heroes)
    {
        int level = Level ?? 1;
        return Against([Side(heroes, level)], level);
    }

    private FightSetup Against(IReadOnlyList<LineUpOnField> waves, int level) =>
        new() { Tables = tables, OwnSide = Side(Heroes, level), Waves = waves, MaxRound = BattleMode.MaxRoundOf(cfg, E_BATTLE_STAGE.Story) };

    private LineUpOnField Side(int[] heroes, int level) =>
        LineUpOnField.ByPosition([.. heroes.Select(hero => hero <= 0 ? null : Build(hero, level))], formation: 0);

    private FighterBuild Build(int hero, int level)
    {
        var row = cfg.roleCfg[hero];
        if (!row.IsHero)
        {
            // Monsters are as strong as in the story, where these are the difficulties of ordinary enemies and of a boss with helpers.
            const int ordinary = 1, bossWithHelpers = 6;
            bool isBoss = row.Quality == RoleQuality.神话;
            return FighterBuild.Of(new(hero, skillID: 0, level, isBoss ? bossWithHelpers : ordinary, cfg));
        }
        // As for enemies: up to level 100 the stars of the hero's row, then those that the level needs.
        int star = Star ?? (level <= 100 ? row.star : cfg.getLvNeedStar(level));
        var record = new HttpRoleInfo { heroId = hero, level = level, star = star, advance = cfg.getLvNeedAdv(level) };
        return FighterBuild.Of(new RoleInfo(record, player: null, cfg));
    }
}
