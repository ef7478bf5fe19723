namespace Toybox.Client;

/// <summary>
/// Finds the gear that makes a hero strongest. Pieces exclusive to him count with their bonus,
/// and sets count as a whole, so the same piece can be worth more to one hero than to another.
/// </summary>
public static class GearChoice
{
    private static NetworkMgr Player => NetworkMgr.inst;

    /// <summary>The hero's combat power with this piece in its slot, and the rest of his gear unchanged.</summary>
    public static double PowerWith(HttpRoleInfo hero, HttpEquipInfo piece) => Power(hero, With(Worn(hero), piece));

    /// <summary>The hero's combat power with this rune in a slot (counted from 1), and the rest of his gear unchanged.</summary>
    public static double PowerWith(HttpRoleInfo hero, HttpRuneInfo rune, int slot)
    {
        var dressed = hero.clone();
        dressed.runes = [.. hero.runes];
        dressed.runes[slot - 1] = rune.id;
        return new RoleInfo(dressed).roleCE;
    }

    /// <summary>Whether an unused piece would make the hero stronger in this slot (counted from 1).</summary>
    public static bool HasBetter(HttpRoleInfo hero, int position)
    {
        var worn = Worn(hero);
        return Improve(hero, worn, [position]) != worn;
    }

    /// <summary>The keys of the strongest outfit from the hero's own and unused gear. It is never weaker than the current one.</summary>
    public static string[] Best(HttpRoleInfo hero)
    {
        var worn = Worn(hero);
        int[] slots = [.. Enumerable.Range(1, worn.Length)];
        // Replacing single pieces may never complete a set, so also start with his exclusive pieces.
        var own = slots.Select(slot => Strongest(hero, Free(slot).Append(worn[slot - 1]).Where(piece => piece?.exclusive == hero.heroId)))
            .OfType<HttpEquipInfo>().Aggregate(worn, With);
        HttpEquipInfo?[][] outfits = [Improve(hero, worn, slots), Improve(hero, own, slots)];
        return [.. outfits.MaxBy(outfit => Power(hero, outfit))!.Select(static piece => piece == null ? "" : NetworkMgr.KeyOf(piece))];
    }

    private static HttpEquipInfo?[] Worn(HttpRoleInfo hero) => [.. hero.equipment.Select(key => Player.m_httpEquipInfoDic?.GetValueOrDefault(key))];

    private static IEnumerable<HttpEquipInfo?> Free(int position) =>
        Player.m_httpEquipInfo!.Where(piece => piece.position == position && string.IsNullOrEmpty(piece.heroId));

    /// <summary>For each slot, puts in an unused piece if it makes the hero stronger.</summary>
    private static HttpEquipInfo?[] Improve(HttpRoleInfo hero, HttpEquipInfo?[] outfit, int[] slots)
    {
        double power = Power(hero, outfit);
        foreach (int slot in slots)
        {
            // His best exclusive piece may complete the set.
            HttpEquipInfo?[] candidates = [Strongest(hero, Free(slot)), Strongest(hero, Free(slot).Where(piece => piece!.exclusive == hero.heroId))];
            foreach (var piece in candidates.OfType<HttpEquipInfo>().Distinct())
            {
                var other = With(outfit, piece);
                double reached = Power(hero, other);
                if (reached > power) (outfit, power) = (other, reached);
            }
        }
        return outfit;
    }

    private static HttpEquipInfo? Strongest(HttpRoleInfo hero, IEnumerable<HttpEquipInfo?> pieces) =>
        pieces.MaxBy(piece => new EquipInfo(AsWorn(hero, piece!)).calCE());

    private static HttpEquipInfo?[] With(HttpEquipInfo?[] outfit, HttpEquipInfo piece)
    {
        HttpEquipInfo?[] other = [.. outfit];
        other[piece.position - 1] = piece;
        return other;
    }

    private static double Power(HttpRoleInfo hero, HttpEquipInfo?[] outfit)
    {
        var dressed = hero.clone();
        dressed.equipments = [.. outfit.OfType<HttpEquipInfo>().Select(piece => AsWorn(hero, piece))];
        dressed.equipment = [.. outfit.Select(static piece => piece == null ? "" : NetworkMgr.KeyOf(piece))];
        return new RoleInfo(dressed).roleCE;
    }

    private static HttpEquipInfo AsWorn(HttpRoleInfo hero, HttpEquipInfo piece)
    {
        var worn = piece.clone();
        (worn.id, worn.heroId) = (NetworkMgr.KeyOf(piece), hero.id);
        return worn;
    }
}
