namespace Toybox.Config;

/// <summary>Arena rules that client and server share.</summary>
public static class ArenaRules
{
    /// <summary>Item ids: the ticket for a fight when the free ones are used up, and the currency that a fight gives.</summary>
    public const int Ticket = 216, Coin = 6;

    /// <summary>Whether the opponent is so much weaker that the player wins without a fight.</summary>
    public static bool WinsWithoutFight(CfgMgr tables, int ownPower, int enemyPower)
    {
        int percentNeeded = tables.Numbers(E_GLOBALPAR.竞技场_战力百分比_判定直接胜利)[0];
        return ownPower * 100L > (long)enemyPower * percentNeeded;
    }
}

/// <summary>Table "IntegralReward": the prizes for the places of the arena. The first three rows are places 1, 2 and 3.</summary>
public sealed class IntegralRewardInfo
{
    public int Id;
    /// <summary>The best and the worst place that get this prize.</summary>
    public int[] Rank = [];
    public HttpResultItem[] dailyRewards = [], seasonRewards = [];

    [Cell("int", Required = true)] public string id { set => Id = PubUtils.ToInt(value); }
    [Cell("int|int", Required = true)] public string rank { set => Rank = [.. value.Split('|').Select(PubUtils.ToInt)]; }
    [Cell("reward|…", Required = true)] public string reward1 { set => dailyRewards = ParseRewards(value); }
    [Cell("reward|…", Required = true)] public string reward2 { set => seasonRewards = ParseRewards(value); }

    public bool Holds(int place) => Rank[0] <= place && place <= Rank[^1];

    private static HttpResultItem[] ParseRewards(string cell) =>
        [.. rewardItem.Plain(cell).Select(entry => new HttpResultItem { itemType = entry.type, itemTypeId = entry.id, count = entry.count })];
}
