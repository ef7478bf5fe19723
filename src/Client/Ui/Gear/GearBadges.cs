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

    /// <summary>There is gear to feed, and gold for what one tap would choose.</summary>
    public static bool CanRiseStar(HttpEquipInfo piece) =>
        UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.EquipUpStar) && piece.star < GearRules.LevelOf(CfgMgr.inst, piece).StarCap(piece)
        && GearFood.IsThere(piece);

    /// <summary>There are copies and gold for the next rank.</summary>
    public static bool CanRiseRank(HttpEquipInfo piece) =>
        UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.EquipUpRank) && GearRules.LevelOf(CfgMgr.inst, piece) is var grade
        && grade.RankCopies(piece) is > 0 and int need && NetworkMgr.inst.getItemCount(E_ITEM_EASY.gold) >= grade.RankGold(piece)
        && GearFood.FreePieces(piece).Where(piece.IsCopyOf).Sum(static copy => copy.count) >= need;
}
