namespace Toybox.Client;

/// <summary>The goal of each node in the forced guide. Whether it is reached is read from the account.</summary>
public static class GuideGoals
{
    /// <summary>The shards of the fourth hero.</summary>
    public const int Shards = 650;

    private const int LastStage = 5;

    private static NetworkMgr Player => NetworkMgr.inst;
    private static List<HttpRoleInfo> Heroes => Player.m_httpRoleInfo!;

    /// <summary>Also true when the player lacks something that the node needs.</summary>
    public static bool IsDone(int node) => HasWon(LastStage) || node switch
    {
        1 => Player.MetaData.profile.named,
        2 => HasWon(1),
        3 => Heroes.Count >= 3 || !SummonStock.isSummonFree(SummonPools.High),
        4 => HasWon(2),
        5 => Heroes.Exists(static hero => hero.level > 1 || !UsefulStuff.checkRoleUpgradeRed(hero.id)),
        6 => Player.m_httpEquipInfo is not { Count: > 0 } gear || gear.Exists(static piece => !string.IsNullOrEmpty(piece.heroId)),
        7 => HasWon(3),
        8 => Heroes.Count >= 4 || !UsefulStuff.checkItemRed(Shards, Player.getItemCount(Shards)),
        9 => HasWon(4),
        10 => Player.UserLv > 1 || Player.m_HttpAfkReward != null || Player.m_HttpAfkCheck!.rewards.Length == 0,
        _ => false,
    };

    private static bool HasWon(int stage) => Player.m_HttpAfkCheck!.stageId > stage;
}
