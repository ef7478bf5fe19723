namespace Toybox.Client;

/// <summary>Red dots of gear: something better is at hand, or it can grow.</summary>
public static class GearBadges
{
    extension(UsefulStuff)
    {
        /// <summary>There is something to feed the piece with, or enough copies for its next rank.</summary>
        public static bool checkEquipGrowth(string uid)
        {
            if (uid.Length == 0) return false;
            var piece = NetworkMgr.inst.m_httpEquipInfoDic![uid];
            var free = FreePieces;
            if (free.Any() && piece.star < new EquipInfo(piece).maxStar && UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.EquipUpStar)) return true;
            int need = GearRules.LevelOf(CfgMgr.inst, piece).RankCopies(piece);
            return need > 0 && UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.EquipUpRank)
                && free.Where(other => other.IsCopyOf(piece)).Sum(static other => other.count) >= need;
        }

        /// <summary>The wearer of this piece would be stronger in a free one.</summary>
        public static bool checkEquipReplace(string uid) =>
            uid.Length > 0
            && NetworkMgr.inst.m_httpEquipInfoDic![uid] is var piece
            && NetworkMgr.inst.getRoleInfo(piece.heroId) is { } wearer
            && GearChoice.HasBetter(wearer, piece.position);

        public static bool checkRuneReplace(string uid)
        {
            double worth = new RuneInfo(NetworkMgr.inst.m_httpRuneInfoDic![uid]).calCE();
            return NetworkMgr.inst.m_httpRuneInfo!.Any(other => string.IsNullOrEmpty(other.heroId) && new RuneInfo(other).calCE() > worth);
        }
    }

    private static IEnumerable<HttpEquipInfo> FreePieces =>
        NetworkMgr.inst.m_httpEquipInfo!.Where(static piece => string.IsNullOrEmpty(piece.heroId));
}
