namespace Toybox.Client;

/// <summary>What can be fed to a piece of gear, and what one tap selects. Used by the screen and by the red dot.</summary>
public static class GearFood
{
    private static NetworkMgr Player => NetworkMgr.inst;

    /// <summary>Stacks of stones (HttpItemInfo), then unused pieces (HttpEquipInfo), the least valuable first.</summary>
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

    /// <summary>All pieces that no hero wears. If the target is one of a stack, the rest of the stack is included.</summary>
    public static IEnumerable<HttpEquipInfo> FreePieces(HttpEquipInfo target)
    {
        foreach (var piece in Player.m_httpEquipInfo!.Where(static piece => string.IsNullOrEmpty(piece.heroId)))
        {
            if (piece.id != target.id || piece.equipmentId != target.equipmentId) yield return piece;
            else if (piece.id.Length == 0) yield return piece.WithCount(piece.count - 1);
        }
    }

    /// <summary>
    /// How many of each one tap selects: enough for one star, from the front, and only spare gear.
    /// Experience beyond the highest star is lost, so the last star gets no more than it lacks.
    /// </summary>
    public static List<int> ForOneStar(HttpEquipInfo target, List<object> food)
    {
        var counts = food.ConvertAll(static _ => 0);
        var spareIn = SpareCountFor(target);
        long lacking = Math.Min(GearRules.LevelOf(CfgMgr.inst, target).ExpToNextStar(target), GearRules.MissingExp(CfgMgr.inst, target));
        for (int i = 0; i < food.Count; i++)
        {
            long each = Math.Max(1, ExpOf(food[i], 1));
            long wanted = Math.Max(1, (lacking + each - 1) / each);
            counts[i] = (int)Math.Min(wanted, food[i] is HttpEquipInfo piece ? spareIn(piece) : CountOf(food[i]));
            lacking -= counts[i] * each;
            if (lacking <= 0) break;
        }
        return counts;
    }

    /// <summary>Whether there is gear to feed, and enough gold for what one tap would select.</summary>
    public static bool CanFeed(HttpEquipInfo target)
    {
        var spareIn = SpareCountFor(target);
        if (!FreePieces(target).Any(piece => spareIn(piece) > 0)) return false;
        var food = For(target);
        long fed = food.Zip(ForOneStar(target, food)).Where(static choice => choice.Second > 0)
            .Sum(static choice => ExpOf(choice.First, choice.Second));
        return HasGold(GearRules.LevelOf(CfgMgr.inst, target).FeedGold(fed));
    }

    public static long CountOf(object material) => material is HttpEquipInfo piece ? piece.count : ((HttpItemInfo)material).count;

    public static long ExpOf(object material, int count) => material is HttpEquipInfo piece
        ? GearRules.FeedExp(CfgMgr.inst, piece, count)
        : (long)UsefulStuff.toItemCfg(((HttpItemInfo)material).id).value1 * count;

    /// <summary>
    /// How many pieces of a record one tap may select. Never pieces better than the target,
    /// those that the fighters need, or the copies for a rank that the player can pay now. The
    /// gold for a piece covers all experience that it was fed, even beyond the highest star.
    /// </summary>
    private static Func<HttpEquipInfo, int> SpareCountFor(HttpEquipInfo target)
    {
        var fighters = Player.m_httpRoleInfo!.FindAll(static hero => UsefulStuff.checkHeroInForm(hero.id));
        var grade = GearRules.LevelOf(CfgMgr.inst, target);
        int copies = GearBadges.CanRiseRank(target) ? grade.RankCopies(target) : 0;
        return piece => GradeOf(piece) <= GradeOf(target) && (piece.star == 0 || IsWorthIt(piece))
            ? Math.Max(0, piece.count - fighters.Count(hero => Needs(hero, piece)) - (piece.IsCopyOf(target) ? copies : 0))
            : 0;

        bool IsWorthIt(HttpEquipInfo fed) => GearRules.EatenExp(CfgMgr.inst, fed) <= GearRules.MissingExp(CfgMgr.inst, target)
            && HasGold(grade.FeedGold(grade.ExpToNextStar(target) + GearRules.FeedExp(CfgMgr.inst, fed, 1)));
    }

    /// <summary>
    /// Whether the hero would need the piece: it is better than the one he
    /// wears, or equal and exclusive to him, or a copy for his next rank.
    /// </summary>
    private static bool Needs(HttpRoleInfo hero, HttpEquipInfo piece) =>
        Player.m_httpEquipInfoDic!.GetValueOrDefault(hero.equipment[piece.position - 1]) is not { } worn || GradeOf(worn) < GradeOf(piece)
        || (piece.exclusive > 0 && GradeOf(worn) == GradeOf(piece) && (piece.exclusive == hero.heroId || piece.exclusive == worn.exclusive));

    private static bool HasGold(long count) => Player.getItemCount(E_ITEM_EASY.gold) >= count;

    private static int GradeOf(HttpEquipInfo piece) => UsefulStuff.toEquipCfg(piece.equipmentId).lv;
}
