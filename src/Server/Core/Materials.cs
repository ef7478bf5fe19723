namespace Toybox.Server;

/// <summary>
/// Heroes that others are raised with, or the cards that stand for them. What the player has chosen must fit the cost
/// exactly; then it is gone.
/// </summary>
internal static class Materials
{
    private const int SameHero = 1, SameCamp = 2, AnyHero = 3, Item = 4;

    /// <summary>The cost cell holds entries of kind*star*count (or kind 4: kind*item*count) joined by "|".</summary>
    public static void Pay(Player player, HttpRoleInfo target, string cost, string[]? heroes, Dictionary<string, int>? cards)
    {
        var chosen = Chosen(player, target, heroes, cards);
        var entries = UsefulStuff.isNotNullCfgValue(cost) ? cost.Split('|', StringSplitOptions.RemoveEmptyEntries) : [];
        // The strictest entries choose first: whoever fits them also fits the others.
        foreach (int[] entry in entries.Select(text => text.Split('*').Select(PubUtils.ToInt).ToArray()).OrderBy(entry => entry[0]))
        {
            (int kind, int star, int count) = (entry[0], entry[1], entry[2]);
            if (kind == Item)
            {
                player.Pay(star, count);
                continue;
            }
            var fitting = chosen.Where(one => one.Fits(kind, star, target)).Take(count).ToList();
            Refusal.If(fitting.Count < count, "材料不足");
            chosen.RemoveAll(fitting.Contains);
        }
        Refusal.If(chosen.Count > 0, "选择的材料过多");
        foreach (string uid in heroes ?? []) player.Heroes.Remove(uid);
        foreach (var (card, count) in cards ?? []) player.Pay(PubUtils.ToInt(card), count);
    }

    private static List<Material> Chosen(Player player, HttpRoleInfo target, string[]? heroes, Dictionary<string, int>? cards)
    {
        List<Material> chosen = [];
        foreach (string uid in heroes ?? [])
        {
            var hero = player.Heroes.Look(uid);
            Refusal.If(hero == null || hero.id == target.id, "材料英雄不正确");
            Refusal.If(chosen.Exists(one => one.Uid == uid), "同一个英雄不能用两次");
            chosen.Add(new(uid, hero.heroId, hero.camp, hero.star));
        }
        foreach (var (card, count) in cards ?? [])
        {
            var row = player.World.Tables.itemCfg.getItem(card);
            Refusal.If(row.id is < E_ITEM_EASY.all5 or > E_ITEM_EASY.all5 + 10 || count is < 1 or > 100, "材料不正确");
            for (int i = 0; i < count; i++) chosen.Add(new("", 0, row.camp, row.star));
        }
        return chosen;
    }

    /// <summary>A card has no uid and no hero; without a camp it stands for all of them.</summary>
    private sealed record Material(string Uid, int HeroId, int Camp, int Star)
    {
        public bool Fits(int kind, int star, HttpRoleInfo target) => Star == star && kind switch
        {
            SameHero => HeroId == target.heroId,
            SameCamp => Camp == target.camp || Uid.Length == 0 && Camp == 0,
            AnyHero => true,
            _ => false,
        };
    }
}
