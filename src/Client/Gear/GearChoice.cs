namespace Toybox.Client;

/// <summary>
/// Finds the gear that makes a hero strongest. The same piece can be worth more to one hero than to another, because it may be exclusive to
/// him or complete a set. An "outfit" here is an array with a piece for each equipment slot, or null for an empty slot.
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
        // The clone shares the hero's list.
        dressed.runes = [.. hero.runes];
        dressed.runes[slot - 1] = rune.id;
        return new RoleInfo(dressed).roleCE;
    }

    /// <summary>Whether an unused piece would make the hero stronger in this slot (counted from 1).</summary>
    public static bool HasBetter(HttpRoleInfo hero, int position)
    {
        var worn = Worn(hero);
        // Without a better piece, the result is the same array.
        return Improve(hero, worn, [position]) != worn;
    }

    /// <summary>The keys of the strongest outfit from the hero's own and unused gear. It is never weaker than the current one.</summary>
    public static string[] StrongestOutfit(HttpRoleInfo hero)
    {
        var worn = Worn(hero);
        int[] slots = [.. Enumerable.Range(1, worn.Length)];
        // Improving one slot after the other may never complete a set. So try it a second time, starting with his exclusive pieces.
        HttpEquipInfo?[][] outfits = [Improve(hero, worn, slots), Improve(hero, WithExclusivePieces(hero, worn), slots)];
        var strongest = outfits.MaxBy(outfit => Power(hero, outfit))!;
        return [.. strongest.Select(static piece => piece == null ? "" : NetworkMgr.KeyOf(piece))];
    }

    /// <summary>The outfit, with the strongest piece that is exclusive to the hero in each slot for which there is one.</summary>
    private static HttpEquipInfo?[] WithExclusivePieces(HttpRoleInfo hero, HttpEquipInfo?[] worn)
    {
        var outfit = worn;
        for (int slot = 1; slot <= worn.Length; slot++)
        {
            var exclusive = Free(slot).Append(worn[slot - 1]).Where(piece => piece?.exclusive == hero.heroId);
            if (Strongest(hero, exclusive) is { } piece) outfit = With(outfit, piece);
        }
        return outfit;
    }

    private static HttpEquipInfo?[] Worn(HttpRoleInfo hero) => [.. hero.equipment.Select(key => Player.m_httpEquipInfoDic?.GetValueOrDefault(key))];

    /// <summary>The pieces for a slot that no hero wears.</summary>
    private static IEnumerable<HttpEquipInfo?> Free(int position) =>
        Player.m_httpEquipInfo!.Where(piece => piece.position == position && string.IsNullOrEmpty(piece.heroId));

    /// <summary>Puts an unused piece into each of these slots if it makes the hero stronger. Returns the same array if no piece does.</summary>
    private static HttpEquipInfo?[] Improve(HttpRoleInfo hero, HttpEquipInfo?[] outfit, int[] slots)
    {
        double power = Power(hero, outfit);
        foreach (int slot in slots)
        {
            var strongest = Strongest(hero, Free(slot));
            // A weaker piece that is exclusive to him may complete the set.
            var strongestExclusive = Strongest(hero, Free(slot).Where(piece => piece!.exclusive == hero.heroId));
            foreach (var piece in new[] { strongest, strongestExclusive }.OfType<HttpEquipInfo>().Distinct())
            {
                var changed = With(outfit, piece);
                double changedPower = Power(hero, changed);
                if (changedPower > power) (outfit, power) = (changed, changedPower);
            }
        }
        return outfit;
    }

    /// <summary>The piece that gives the hero the most by itself, without sets; null when there is no piece.</summary>
    private static HttpEquipInfo? Strongest(HttpRoleInfo hero, IEnumerable<HttpEquipInfo?> pieces) =>
        pieces.MaxBy(piece => new EquipInfo(AsWorn(hero, piece!)).calCE());

    /// <summary>A copy of the outfit with this piece in its slot.</summary>
    private static HttpEquipInfo?[] With(HttpEquipInfo?[] outfit, HttpEquipInfo piece)
    {
        HttpEquipInfo?[] changed = [.. outfit];
        changed[piece.position - 1] = piece;
        return changed;
    }

    /// <summary>The hero's combat power in this outfit.</summary>
    private static double Power(HttpRoleInfo hero, HttpEquipInfo?[] outfit)
    {
        var dressed = hero.clone();
        dressed.equipments = [.. outfit.OfType<HttpEquipInfo>().Select(piece => AsWorn(hero, piece))];
        dressed.equipment = [.. outfit.Select(static piece => piece == null ? "" : NetworkMgr.KeyOf(piece))];
        return new RoleInfo(dressed).roleCE;
    }

    /// <summary>
    /// A copy of the piece as if the hero wore it, because its exclusive bonus counts only then. A piece from a stack has no id, so the copy gets the
    /// key by which the hero's record refers to it.
    /// </summary>
    private static HttpEquipInfo AsWorn(HttpRoleInfo hero, HttpEquipInfo piece)
    {
        var worn = piece.clone();
        (worn.id, worn.heroId) = (NetworkMgr.KeyOf(piece), hero.id);
        return worn;
    }
}
