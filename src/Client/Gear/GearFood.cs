namespace Toybox.Client;

/// <summary>
/// The material that can be fed to a piece of gear for more stars, and how much of it the one-tap selection takes. Used by the growth
/// screen and by the red dots.
/// </summary>
public static class GearFood
{
    private static NetworkMgr Player => NetworkMgr.inst;

    /// <summary>All material for a piece: stacks of stones (HttpItemInfo), then unused pieces (HttpEquipInfo), the least valuable first.</summary>
    public static List<object> For(HttpEquipInfo target)
    {
        int[] stones = [E_ITEM_EASY.equipExp1, E_ITEM_EASY.equipExp2, E_ITEM_EASY.equipExp3];
        return
        [
            .. stones.Select(Player.getItemInfo).Where(static stack => stack.count > 0),
            // One tap selects from the front, so copies, which the next rank needs, come last.
            .. FreePieces(target).OrderBy(GradeOf).ThenBy(target.IsCopyOf).ThenBy(static piece => piece.advance),
        ];
    }

    /// <summary>All pieces that no hero wears. If the target is one of a stack, the rest of the stack is included, even with the count 0.</summary>
    public static IEnumerable<HttpEquipInfo> FreePieces(HttpEquipInfo target)
    {
        foreach (var piece in Player.m_httpEquipInfo!.Where(static piece => string.IsNullOrEmpty(piece.heroId)))
        {
            bool isTarget = piece.id == target.id && piece.equipmentId == target.equipmentId;
            // Pieces in a stack have no id.
            bool isStack = piece.id.Length == 0;
            if (!isTarget) yield return piece;
            else if (isStack) yield return piece.WithCount(piece.count - 1);
        }
    }

    /// <summary>
    /// How many of each material the one-tap selection takes: enough for one star, from the front, and only spare gear. Experience beyond the
    /// highest star would be lost, so for the last star it takes no more than is missing. Otherwise, the experience that the piece already
    /// has isn't counted, and remains for the star after that.
    /// </summary>
    public static List<int> CountsForOneStar(HttpEquipInfo target, List<object> food)
    {
        var counts = food.ConvertAll(static _ => 0);
        var spareCount = SpareCountFor(target);
        long missingExp = Math.Min(GearRules.LevelOf(CfgMgr.inst, target).ExpToNextStar(target), GearRules.MissingExp(CfgMgr.inst, target));
        for (int i = 0; i < food.Count; i++)
        {
            // At least 1, because it is a divisor.
            long expOfOne = Math.Max(1, ExpOf(food[i], count: 1));
            // Rounded up.
            long neededCount = Math.Max(1, (missingExp + expOfOne - 1) / expOfOne);
            long availableCount = food[i] is HttpEquipInfo piece ? spareCount(piece) : CountOf(food[i]);
            counts[i] = (int)Math.Min(neededCount, availableCount);
            missingExp -= counts[i] * expOfOne;
            if (missingExp <= 0) break;
        }
        return counts;
    }

    /// <summary>
    /// For red dots: whether there is spare gear to feed, and enough gold for what the one-tap selection takes. Stones alone aren't enough.
    /// </summary>
    public static bool CanFeed(HttpEquipInfo target)
    {
        var spareCount = SpareCountFor(target);
        if (!FreePieces(target).Any(piece => spareCount(piece) > 0)) return false;
        var food = For(target);
        var counts = CountsForOneStar(target, food);
        long fedExp = 0;
        for (int i = 0; i < food.Count; i++)
            if (counts[i] > 0) fedExp += ExpOf(food[i], counts[i]);
        return HasGold(GearRules.LevelOf(CfgMgr.inst, target).FeedGold(fedExp));
    }

    public static long CountOf(object material) => material is HttpEquipInfo piece ? piece.count : ((HttpItemInfo)material).count;

    /// <summary>The experience that this many of a material give.</summary>
    public static long ExpOf(object material, int count) => material is HttpEquipInfo piece
        ? GearRules.FeedExp(CfgMgr.inst, piece, count)
        : (long)UsefulStuff.toItemCfg(((HttpItemInfo)material).id).value1 * count;

    /// <summary>
    /// Returns a function that says how many of a record's pieces the one-tap selection may take: none that are better than the target, none that
    /// the fighters need, and no copies for a rank that the player can pay now.
    /// </summary>
    private static Func<HttpEquipInfo, int> SpareCountFor(HttpEquipInfo target)
    {
        // Found only once, because the function is called for every piece of the player.
        var fighters = Player.m_httpRoleInfo!.FindAll(static hero => UsefulStuff.checkHeroInForm(hero.id));
        var grade = GearRules.LevelOf(CfgMgr.inst, target);
        int rankCopies = GearBadges.CanRiseRank(target) ? grade.RankCopies(target) : 0;
        return SpareCount;

        int SpareCount(HttpEquipInfo piece)
        {
            if (GradeOf(piece) > GradeOf(target)) return 0;
            if (piece.star > 0 && !IsWorthItsGold(piece)) return 0;
            int neededByFighters = fighters.Count(hero => Needs(hero, piece));
            int neededForRank = piece.IsCopyOf(target) ? rankCopies : 0;
            return Math.Max(0, piece.count - neededByFighters - neededForRank);
        }

        // Feeding a piece costs gold for all experience that it has, even for what goes beyond the target's highest star.
        bool IsWorthItsGold(HttpEquipInfo piece) =>
            GearRules.EatenExp(CfgMgr.inst, piece) <= GearRules.MissingExp(CfgMgr.inst, target)
            && HasGold(grade.FeedGold(grade.ExpToNextStar(target) + GearRules.FeedExp(CfgMgr.inst, piece, count: 1)));
    }

    /// <summary>
    /// Whether the hero needs the piece: it is better than the one he wears. Among equal ones, he only needs exclusive pieces: for himself, or as
    /// copies for the next rank of the one he wears.
    /// </summary>
    private static bool Needs(HttpRoleInfo hero, HttpEquipInfo piece)
    {
        if (Player.m_httpEquipInfoDic!.GetValueOrDefault(hero.equipment[piece.position - 1]) is not { } worn) return true;
        if (GradeOf(piece) != GradeOf(worn)) return GradeOf(piece) > GradeOf(worn);
        return piece.exclusive > 0 && (piece.exclusive == hero.heroId || piece.exclusive == worn.exclusive);
    }

    private static bool HasGold(long count) => Player.getItemCount(E_ITEM_EASY.gold) >= count;

    private static int GradeOf(HttpEquipInfo piece) => UsefulStuff.toEquipCfg(piece.equipmentId).lv;
}
