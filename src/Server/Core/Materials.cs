namespace Toybox.Server;

/// <summary>
/// Takes the heroes that another hero's growth costs. Instead of a hero, the player can pay with a card, an item that
/// <see cref="MaterialCost"/> calls a token. His choice must match the cost exactly; otherwise the call is refused, which undoes all payments.
/// What was invested in the spent heroes is given back.
/// </summary>
internal static class Materials
{
    /// <summary>Of each kind. Without a limit, a forged request could make the list of cards huge.</summary>
    private const int MaxCards = 100;

    /// <param name="target">The hero that grows.</param>
    /// <param name="uids">The heroes that the player has chosen to pay with.</param>
    /// <param name="cardCounts">The cards that he has chosen: the number of each, by item id.</param>
    /// <param name="onPaid">Called for each hero that was paid, with the card that was paid or that the hero is worth. Not called for copies
    /// of the target: they are given back as copies, so nobody has to remember a card.</param>
    /// <returns>What was given back for the spent heroes.</returns>
    public static List<HttpResultItem> Pay(Player player, HttpRoleInfo target, IEnumerable<MaterialCost> costs, string[]? uids,
        Dictionary<string, int>? cardCounts, Action<CostKind, int>? onPaid = null)
    {
        var tables = player.World.Tables;
        var heroes = ChosenHeroes(player, target, uids ?? []);
        var cards = ChosenCards(cardCounts ?? []);
        List<rewardItem> refunds = [.. heroes.SelectMany(hero => HeroReturn.MaterialRefund(hero, tables))];
        // The strictest costs take their heroes first, because a hero that fits them also fits the others. The kinds are in that order.
        foreach (var cost in costs.OrderBy(static cost => cost.Kind))
        {
            if (cost.Kind == CostKind.Item)
            {
                player.Pay(cost.Id, cost.Count);
                continue;
            }
            int[] acceptedCards = cost.Tokens(tables.roleCfg[target.heroId].Camp);
            for (int i = 0; i < cost.Count; i++)
            {
                int paidCard;
                if (TryTakeFirst(heroes, candidate => cost.Takes(candidate, target, tables), out var hero))
                {
                    player.Heroes.Remove(hero.id);
                    paidCard = cost.CardFor(tables.roleCfg[hero.heroId].Camp);
                }
                else if (TryTakeFirst(cards, candidate => acceptedCards.Contains(candidate), out paidCard)) player.Pay(paidCard, 1);
                else throw new Refusal("材料不足");
                if (cost.Kind != CostKind.SameHero) onPaid?.Invoke(cost.Kind, paidCard);
            }
        }
        Refusal.If(heroes.Count + cards.Count > 0, "选择的材料过多");
        return player.Give(refunds);
    }

    /// <summary>Removes the first fitting entry from the player's choice; false when there is none.</summary>
    private static bool TryTakeFirst<T>(List<T> chosen, Predicate<T> fits, [MaybeNullWhen(false)] out T taken)
    {
        int index = chosen.FindIndex(fits);
        taken = index < 0 ? default : chosen[index];
        if (index >= 0) chosen.RemoveAt(index);
        return index >= 0;
    }

    private static List<HttpRoleInfo> ChosenHeroes(Player player, HttpRoleInfo target, string[] uids)
    {
        List<HttpRoleInfo> heroes = [];
        foreach (string? uid in uids)
        {
            var hero = player.Heroes.ReadOnly(uid ?? "");
            Refusal.If(hero == null || hero.id == target.id, "材料英雄不正确");
            Refusal.If(heroes.Exists(other => other.id == uid), "同一个英雄不能用两次");
            heroes.Add(hero);
        }
        return heroes;
    }

    /// <summary>The chosen cards as a flat list: each card's item id as often as it was chosen.</summary>
    private static List<int> ChosenCards(Dictionary<string, int> counts)
    {
        List<int> cards = [];
        foreach (var (key, count) in counts)
        {
            Refusal.If(!int.TryParse(key, out int card) || !MaterialCost.IsToken(card) || count is < 1 or > MaxCards, "材料不正确");
            cards.AddRange(Enumerable.Repeat(card, count));
        }
        return cards;
    }
}
