namespace Toybox.Config;

/// <summary>Rules of gear that the screens show and the server enforces.</summary>
public static class GearRules
{
    /// <summary>How many runes are merged into one of the next quality, and the highest quality.</summary>
    public const int RunesForMerge = 5, BestRune = 6;

    private const int MinStarsForExclusive = 5;

    /// <summary>The heroes whom an exclusive piece can favour: worn by that hero, it is stronger.</summary>
    public static IEnumerable<RoleProperties> ExclusiveHeroes(CfgMgr tables) =>
        tables.roleCfg.cfgData.Where(static hero => hero.IsHero && hero.star >= MinStarsForExclusive);

    /// <summary>The growth rules for the grade of a piece.</summary>
    public static EquipLvCfg LevelOf(CfgMgr tables, HttpEquipInfo piece) => tables.equipLvCfg[tables.equipCfg[piece.equipmentId].lv];

    /// <summary>
    /// The experience that this many copies of a piece give as material: the value of their grade, plus everything that was fed to them.
    /// </summary>
    // Only a single piece can have been fed, so that part isn't multiplied.
    public static long FeedExp(CfgMgr tables, HttpEquipInfo piece, int count) =>
        (long)LevelOf(tables, piece).eExp * count + EatenExp(tables, piece);

    /// <summary>All that was ever fed to the piece.</summary>
    public static long EatenExp(CfgMgr tables, HttpEquipInfo piece) => piece.exp + UsefulStuff.toTotalExp(LevelOf(tables, piece), piece.star);

    /// <summary>The experience that a piece still needs for the highest star of its rank.</summary>
    public static long MissingExp(CfgMgr tables, HttpEquipInfo piece)
    {
        var level = LevelOf(tables, piece);
        int cap = level.StarCap(piece);
        return (long)UsefulStuff.toTotalExp(level, cap) - UsefulStuff.toTotalExp(level, piece.star) - piece.exp;
    }
}
