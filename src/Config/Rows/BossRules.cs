namespace Toybox.Config;

/// <summary>World boss rules that client and server share.</summary>
public static class BossRules
{
    /// <summary>Gems for one more challenge.</summary>
    public const int ChallengePrice = 50;

    /// <summary>The honour points for the damage of one fight.</summary>
    public static int HonourFor(long damage) => (int)(damage / 10);

    /// <summary>The share of the row's reward for this damage. Any damage at all gives at least one of each item.</summary>
    public static List<rewardItem> RewardsFor(BossInfo boss, long damage)
    {
        if (damage <= 0) return [];
        var rewards = rewardItem.Plain(boss.reward);
        foreach (var reward in rewards) reward.count = Math.Max(1, reward.count * Math.Min(damage, boss.full_damage) / boss.full_damage);
        return rewards;
    }
}
