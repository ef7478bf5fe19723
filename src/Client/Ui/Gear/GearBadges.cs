namespace Toybox.Client;

/// <summary>The red dots of gear: something better is available, or it can be upgraded.</summary>
public static class GearBadges
{
    extension(UsefulStuff)
    {
        /// <summary>Whether the piece, which must be the player's own, can gain a star or a rank. False for an empty id.</summary>
        public static bool checkEquipGrowth(string uid)
        {
            if (uid.Length == 0) return false;
            var piece = NetworkMgr.inst.m_httpEquipInfoDic![uid];
            return CanRiseStar(piece) || CanRiseRank(piece);
        }

        /// <summary>Whether the hero who wears this piece, one of the player's own, would be stronger with an unused one.</summary>
        public static bool checkEquipReplace(string uid)
        {
            if (uid.Length == 0) return false;
            var worn = NetworkMgr.inst.m_httpEquipInfoDic![uid];
            return NetworkMgr.inst.getRoleInfo(worn.heroId) is { } wearer && GearChoice.HasBetter(wearer, worn.position);
        }

        /// <summary>Whether the hero who wears this rune would be stronger with an unused one.</summary>
        public static bool checkRuneReplace(string uid)
        {
            if (NetworkMgr.inst.m_httpRuneInfoDic?.GetValueOrDefault(uid) is not { } worn) return false;
            if (NetworkMgr.inst.getRoleInfo(worn.heroId) is not { } wearer) return false;
            double power = GearChoice.PowerWith(wearer, worn, worn.position);
            return NetworkMgr.inst.m_httpRuneInfo!
                .Exists(rune => string.IsNullOrEmpty(rune.heroId) && GearChoice.PowerWith(wearer, rune, worn.position) > power);
        }
    }

    /// <summary>Whether the player has spare gear and gold to raise the piece's star count.</summary>
    public static bool CanRiseStar(HttpEquipInfo piece) =>
        UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.EquipUpStar)
        && piece.star < GearRules.LevelOf(CfgMgr.inst, piece).StarCap(piece)
        && GearFood.CanFeed(piece);

    /// <summary>Whether the player has the copies and the gold for the next rank.</summary>
    public static bool CanRiseRank(HttpEquipInfo piece)
    {
        if (!UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.EquipUpRank)) return false;
        var grade = GearRules.LevelOf(CfgMgr.inst, piece);
        int neededCopies = grade.RankCopies(piece);
        bool hasNextRank = neededCopies > 0;
        return hasNextRank
            && NetworkMgr.inst.getItemCount(E_ITEM_EASY.gold) >= grade.RankGold(piece)
            && GearFood.FreePieces(piece).Where(piece.IsCopyOf).Sum(static copy => copy.count) >= neededCopies;
    }
}
