namespace Toybox.Config;

/// <summary>Ordered from the strictest condition for a hero to the loosest.</summary>
public enum CostKind { None, SameHero, SameCamp, AnyHero, Item }

/// <summary>One entry in the cost of a star or an awakening level: heroes with a given number of stars, or an item.</summary>
/// <param name="Id">For heroes the number of their stars, otherwise the id of the item.</param>
public sealed record MaterialCost(CostKind Kind, int Id, int Count)
{
    private static readonly (RoleCamp Camp, int FiveStars, int SixStars)[] CampTokens =
    [
        (RoleCamp.神仙, E_ITEM_EASY.shen5, E_ITEM_EASY.shen6),
        (RoleCamp.妖魔, E_ITEM_EASY.mo5, E_ITEM_EASY.mo6),
        (RoleCamp.凡人, E_ITEM_EASY.ren5, E_ITEM_EASY.ren6),
        (RoleCamp.名士, E_ITEM_EASY.shi5, E_ITEM_EASY.shi6),
    ];

    /// <summary>Whether heroes are spent, and not an item.</summary>
    public bool IsHeroes => Kind is CostKind.SameHero or CostKind.SameCamp or CostKind.AnyHero;

    /// <summary>Reads entries of kind*id*count, joined by "|".</summary>
    public static List<MaterialCost> Parse(string cell) => UsefulStuff.isNotNullCfgValue(cell)
        ? [.. UsefulStuff.toCfgIntArray(cell, '|', '*').Where(static entry => entry.Length == 3)
            .Select(static entry => new MaterialCost((CostKind)entry[0], entry[1], entry[2]))]
        : [];

    /// <summary>Whether the item is a card that can be spent in place of a hero. All cards have consecutive ids.</summary>
    public static bool IsToken(int item) => item is >= E_ITEM_EASY.all5 and <= E_ITEM_EASY.ren6;

    /// <summary>Whether a hero may be spent on the target for this entry.</summary>
    public bool Takes(HttpRoleInfo hero, HttpRoleInfo target, CfgMgr tables) => hero.id != target.id && hero.star == Id && Kind switch
    {
        CostKind.SameHero => hero.heroId == target.heroId,
        CostKind.SameCamp => tables.roleCfg.getItem(hero.heroId).Camp == tables.roleCfg.getItem(target.heroId).Camp,
        CostKind.AnyHero => true,
        _ => false,
    };

    /// <summary>The card that is given back for a spent hero of this camp; 0 when there is none.</summary>
    public int CardFor(RoleCamp camp) => (this with { Kind = CostKind.SameCamp }).Tokens(camp).FirstOrDefault();

    /// <summary>The cards that can replace such a hero when a hero of this camp is upgraded. The card for any camp comes last.</summary>
    public int[] Tokens(RoleCamp camp)
    {
        if (Kind is not (CostKind.SameCamp or CostKind.AnyHero)) return [];
        var camps = CampTokens.Where(tokens => Kind == CostKind.AnyHero || tokens.Camp == camp);
        return Id switch
        {
            5 => [.. camps.Select(static tokens => tokens.FiveStars), E_ITEM_EASY.all5],
            6 => [.. camps.Select(static tokens => tokens.SixStars), E_ITEM_EASY.all6],
            9 => [E_ITEM_EASY.all9],
            _ => [],
        };
    }
}
