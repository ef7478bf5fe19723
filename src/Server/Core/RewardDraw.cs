namespace Toybox.Server;

/// <summary>Draws the contents of reward boxes.</summary>
internal static class RewardDraw
{
    /// <summary>The fixed contents of a box, plus what is drawn by weight.</summary>
    public static List<rewardItem> Draw(CfgMgr tables, int box, Dice dice)
    {
        var row = tables.rewardBoxCfg[box];
        var drawn = rewardItem.Plain(row.reward ?? "");
        var candidates = rewardItem.Plain(row.random_reward ?? "");
        if (candidates.Count == 0 || row.count == 0) return drawn;
        // Without weights, each candidate is equally likely.
        var weights = row.weight.Length == 0 ? [.. candidates.Select(_ => 1)] : row.weight.Split('|').Select(PubUtils.ToInt).ToList();
        bool drawsEachOnce = row.isnolike == 1;
        for (int i = 0; i < row.count && candidates.Count > 0; i++)
        {
            int index = Pick(weights, dice);
            var picked = candidates[index];
            // A copy, because the same candidate may be drawn twice, and callers may change one of them.
            drawn.Add(new(picked.type, picked.id, picked.count, picked.value));
            if (!drawsEachOnce) continue;
            candidates.RemoveAt(index);
            weights.RemoveAt(index);
        }
        return drawn;
    }

    /// <summary>A random index into the weights. An index with twice the weight is drawn twice as often.</summary>
    public static int Pick(IReadOnlyList<int> weights, Dice dice)
    {
        int roll = dice.Range(0, weights.Sum());
        for (int i = 0; i < weights.Count; i++)
        {
            if (roll < weights[i]) return i;
            roll -= weights[i];
        }
        // Only reached when all weights are 0.
        return 0;
    }
}
