namespace Toybox.Client;

/// <summary>What can be fed to a piece of gear, and what of it one tap chooses. The screen and the red dot both read it.</summary>
public static class GearFood
{
    private static NetworkMgr Player => NetworkMgr.inst;

    /// <summary>Stacks of stones (HttpItemInfo), then free pieces (HttpEquipInfo), the plainest first.</summary>
    public static List<object> For(HttpEquipInfo target)
    {
        int[] stones = [E_ITEM_EASY.equipExp1, E_ITEM_EASY.equipExp2, E_ITEM_EASY.equipExp3];
        return
        [
            .. stones.Select(Player.getItemInfo).Where(static stack => stack.count > 0),
            // One tap takes the first ones, so copies, which the next rank asks for, stand last.
            .. FreePieces(target).OrderBy(GradeOf).ThenBy(target.IsCopyOf).ThenBy(static piece => piece.advance),
        ];
    }

    /// <summary>All pieces that nobody wears. A target that lies in a stack is one of its pieces.</summary>
    public static IEnumerable<HttpEquipInfo> FreePieces(HttpEquipInfo target)
    {
        foreach (var piece in Player.m_httpEquipInfo!.Where(static piece => string.IsNullOrEmpty(piece.heroId)))
        {
            if (piece.id != target.id || piece.equipmentId != target.equipmentId) yield return piece;
            else if (piece.id.Length == 0) yield return piece.WithCount(piece.count - 1);
        }
    }

    /// <summary>
    /// How many of each one tap chooses: a whole star's worth from the front, and of gear only what nobody misses. What goes beyond the
    /// highest star is lost, so for the last one it is no more than is lacking.
    /// </summary>
    public static List<int> ForOneStar(HttpEquipInfo target, List<object> food)
    {
        var counts = food.ConvertAll(static _ => 0);
        var spareIn = SpareFor(target);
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

    /// <summary>There is gear to feed, and gold for what one tap would choose.</summary>
    public static bool IsThere(HttpEquipInfo target)
    {
        var spareIn = SpareFor(target);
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
    /// How many of a record one tap may take: none that are better than the target, and of a stack neither those that fighters would miss nor
    /// the copies for a rank that can be paid now. Fed gear costs gold for all that it ate, and that may go beyond the highest star.
    /// </summary>
    private static Func<HttpEquipInfo, int> SpareFor(HttpEquipInfo target)
    {
        var fighters = Player.m_httpRoleInfo!.FindAll(static hero => UsefulStuff.checkHeroInForm(hero.id));
        var grade = GearRules.LevelOf(CfgMgr.inst, target);
        int copies = GearBadges.CanRiseRank(target) ? grade.RankCopies(target) : 0;
        return piece => GradeOf(piece) <= GradeOf(target) && (piece.star == 0 || IsWorthIt(piece))
            ? Math.Max(0, piece.count - fighters.Count(hero => Misses(hero, piece)) - (piece.IsCopyOf(target) ? copies : 0))
            : 0;

        bool IsWorthIt(HttpEquipInfo fed) => GearRules.EatenExp(CfgMgr.inst, fed) <= GearRules.MissingExp(CfgMgr.inst, target)
            && HasGold(grade.FeedGold(grade.ExpToNextStar(target) + GearRules.FeedExp(CfgMgr.inst, fed, 1)));
    }

    /// <summary>It is better than what he wears there. Of the best gear it may also favour him, or be a rare copy for his next rank.</summary>
    private static bool Misses(HttpRoleInfo hero, HttpEquipInfo piece) =>
        Player.m_httpEquipInfoDic!.GetValueOrDefault(hero.equipment[piece.position - 1]) is not { } worn || GradeOf(worn) < GradeOf(piece)
        || (piece.exclusive > 0 && GradeOf(worn) == GradeOf(piece) && (piece.exclusive == hero.heroId || piece.exclusive == worn.exclusive));

    private static bool HasGold(long count) => Player.getItemCount(E_ITEM_EASY.gold) >= count;

    private static int GradeOf(HttpEquipInfo piece) => UsefulStuff.toEquipCfg(piece.equipmentId).lv;
}
