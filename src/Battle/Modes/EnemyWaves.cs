namespace Toybox.Battle;

/// <summary>Creates the enemies from a line-up cell of a table. The cell separates waves by "$".</summary>
public static class EnemyWaves
{
    /// <param name="hps">The health that the first wave has left from an earlier fight, by position; null for full health.</param>
    public static IReadOnlyList<LineUpOnField> Of(CfgMgr cfg, string lineUp, int[]? hps = null) =>
        [.. lineUp.Split('$').Select((wave, i) => Wave(cfg, wave, i == 0 ? hps : null))];

    private static LineUpOnField Wave(CfgMgr cfg, string wave, int[]? hps)
    {
        if (wave.Length == 0) return new(seats: [], formation: 0);
        var enemies = cfg.createEnemys(wave, out int enemyRow, hps);
        return LineUpOnField.ByPosition([.. enemies.Select(enemy => enemy is null ? null : FighterBuild.Of(enemy))],
            cfg.enemyCfg.getItem(enemyRow).formation);
    }
}
