namespace Toybox.Client;

/// <summary>Red dots of gear: something better is at hand, or it can grow.</summary>
public static class GearBadges
{
    extension(UsefulStuff)
    {
        /// <summary>There is something to feed the piece with, or enough copies for its next rank.</summary>
        public static bool checkEquipGrowth(string uid) =>
            uid.Length > 0 && NetworkMgr.inst.m_httpEquipInfoDic![uid] is var piece && (CanRiseStar(piece) || CanRiseRank(piece));

        /// <summary>The wearer of this piece would be stronger in a free one.</summary>
        public static bool checkEquipReplace(string uid) =>
            uid.Length > 0
            && NetworkMgr.inst.m_httpEquipInfoDic![uid] is var piece
            && NetworkMgr.inst.getRoleInfo(piece.heroId) is { } wearer
            && GearChoice.HasBetter(wearer, piece.position);

        /// <summary>The wearer of this rune would be stronger with a free one.</summary>
        public static bool checkRuneReplace(string uid)
        {
            if (NetworkMgr.inst.m_httpRuneInfoDic?.GetValueOrDefault(uid) is not { } worn) return false;
            if (NetworkMgr.inst.getRoleInfo(worn.heroId) is not { } wearer) return false;
            double power = GearChoice.PowerWith(wearer, worn, worn.position);
            return NetworkMgr.inst.m_httpRuneInfo!
                .Exists(rune => string.IsNullOrEmpty(rune.heroId) && GearChoice.PowerWith(wearer, rune, worn.position) > power);
        }
    }

    /// <summary>A free piece can be fed to this one, and there is gold for a star and for what the last piece or stone brings beyond it.</summary>
    public static bool CanRiseStar(HttpEquipInfo piece) =>
        UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.EquipUpStar) && GearRules.LevelOf(CfgMgr.inst, piece) is var grade
        && piece.star < grade.StarCap(piece) && FoodFor(piece) is var countOf && FreeBut(piece).Any(food => countOf(food) > 0)
        && HasGold(grade.FeedGold(grade.ExpToNextStar(piece) + Math.Max(grade.eExp, UsefulStuff.toItemCfg(LargestStone).value1)));

    /// <summary>There are copies and gold for the next rank.</summary>
    public static bool CanRiseRank(HttpEquipInfo piece) =>
        UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.EquipUpRank) && GearRules.LevelOf(CfgMgr.inst, piece) is var grade
        && grade.RankCopies(piece) is > 0 and int need && HasGold(grade.RankGold(piece))
        && FreeBut(piece).Where(other => other.IsCopyOf(piece)).Sum(static other => other.count) >= need;

    /// <summary>
    /// How many of a record one tap may feed to a piece: none that are better than the piece itself, and of a stack not those that fighters
    /// would miss, nor the copies for a rank that can be paid now. Fed gear costs gold for all that it ate, and what of that goes beyond
    /// the highest star is lost.
    /// </summary>
    public static Func<HttpEquipInfo, int> FoodFor(HttpEquipInfo piece)
    {
        var fighters = NetworkMgr.inst.m_httpRoleInfo!.FindAll(static hero => UsefulStuff.checkHeroInForm(hero.id));
        var grade = GearRules.LevelOf(CfgMgr.inst, piece);
        int copies = CanRiseRank(piece) ? grade.RankCopies(piece) : 0;
        return food => GradeOf(food) <= GradeOf(piece) && (food.star == 0 || IsWorthIt(food))
            ? Math.Max(0, food.count - fighters.Count(hero => Misses(hero, food)) - (food.IsCopyOf(piece) ? copies : 0))
            : 0;

        bool IsWorthIt(HttpEquipInfo fed) => GearRules.EatenExp(CfgMgr.inst, fed) <= GearRules.MissingExp(CfgMgr.inst, piece)
            && HasGold(grade.FeedGold(grade.ExpToNextStar(piece) + GearRules.FeedExp(CfgMgr.inst, fed, 1)));
    }

    /// <summary>It is better than what he wears there. Of the best gear it may also favour him, or be a rare copy for his next rank.</summary>
    private static bool Misses(HttpRoleInfo hero, HttpEquipInfo food) =>
        NetworkMgr.inst.m_httpEquipInfoDic!.GetValueOrDefault(hero.equipment[food.position - 1]) is not { } worn || GradeOf(worn) < GradeOf(food)
        || (food.exclusive > 0 && GradeOf(worn) == GradeOf(food) && (food.exclusive == hero.heroId || food.exclusive == worn.exclusive));

    private static int LargestStone => NetworkMgr.inst.getItemCount(E_ITEM_EASY.equipExp3) > 0 ? E_ITEM_EASY.equipExp3 : E_ITEM_EASY.equipExp2;

    private static bool HasGold(long count) => NetworkMgr.inst.getItemCount(E_ITEM_EASY.gold) >= count;

    private static int GradeOf(HttpEquipInfo piece) => UsefulStuff.toEquipCfg(piece.equipmentId).lv;

    private static IEnumerable<HttpEquipInfo> FreeBut(HttpEquipInfo piece) => NetworkMgr.inst.m_httpEquipInfo!
        .Where(other => string.IsNullOrEmpty(other.heroId) && NetworkMgr.KeyOf(other) != NetworkMgr.KeyOf(piece));
}
