namespace Toybox.Server;

/// <summary>Draws the contents of reward boxes.</summary>
internal static class RewardDraw
{
    /// <summary>The fixed contents of a box, plus what is drawn by weight.</summary>
    public static List<rewardItem> Draw(CfgMgr tables, int box, Dice dice)
    {
        var row = tables.rewardBoxCfg[box];
        var drawn = rewardItem.Plain(row.reward ?? "");
        var chances = rewardItem.Plain(row.random_reward ?? "");
        if (chances.Count == 0 || row.count == 0) return drawn;
        var weights = row.weight.Length == 0 ? [.. chances.Select(_ => 1)] : row.weight.Split('|').Select(PubUtils.ToInt).ToList();
        for (int i = 0; i < row.count && chances.Count > 0; i++)
        {
            int at = Pick(weights, dice);
            drawn.Add(new(chances[at].type, chances[at].id, chances[at].count, chances[at].value));
            if (row.isnolike != 1) continue;
            chances.RemoveAt(at);
            weights.RemoveAt(at);
        }
        return drawn;
    }

    /// <summary>A random index, weighted.</summary>
    public static int Pick(IReadOnlyList<int> weights, Dice dice)
    {
        int roll = dice.Range(0, weights.Sum());
        for (int i = 0; i < weights.Count; i++)
            if ((roll -= weights[i]) < 0) return i;
        return 0;
    }
}
