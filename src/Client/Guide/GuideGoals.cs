namespace Toybox.Client;

/// <summary>The goal of each node in the forced guide. Whether it is reached depends only on what the account owns and has won.</summary>
public static class GuideGoals
{
    /// <summary>The item id of the shards that become the fourth hero.</summary>
    public const int Shards = 650;

    /// <summary>The stage of the story that the last node leads to.</summary>
    private const int LastStage = 5;

    private static NetworkMgr Player => NetworkMgr.inst;
    private static List<HttpRoleInfo> Heroes => Player.m_httpRoleInfo!;
    private static List<HttpEquipInfo> Gear => Player.m_httpEquipInfo ?? [];

    /// <summary>Whether the node can be skipped: its goal is reached, or the player lacks something that the node needs.</summary>
    /// <remarks>The player begins with two heroes, summons the third, and gets the fourth for shards.</remarks>
    public static bool IsDone(int node) => HasWon(LastStage) || node switch
    {
        ForcedGuide.Name => Player.MetaData.profile.named,
        ForcedGuide.FirstFight => HasWon(1),
        ForcedGuide.Summon => Heroes.Count >= 3 || !SummonStock.isSummonFree(SummonPools.High),
        ForcedGuide.SecondFight => HasWon(2),
        // The first level costs the same for every hero, so if the player can't pay for one of them, he can't pay for any.
        ForcedGuide.LevelUp => Heroes.Exists(static hero => hero.level > 1 || !UsefulStuff.checkRoleUpgradeRed(hero.id)),
        ForcedGuide.Gear => Gear.Count == 0 || Gear.Exists(static piece => !string.IsNullOrEmpty(piece.heroId)),
        ForcedGuide.ThirdFight => HasWon(3),
        ForcedGuide.Shards => Heroes.Count >= 4 || !UsefulStuff.checkItemRed(Shards, Player.getItemCount(Shards)),
        ForcedGuide.FourthFight => HasWon(4),
        ForcedGuide.IdleRewards => Player.UserLv > 1 || Player.m_HttpAfkReward != null || Player.m_HttpAfkCheck!.rewards.Length == 0,
        _ => false,
    };

    /// <summary>The account stores the next stage to fight.</summary>
    private static bool HasWon(int stage) => Player.m_HttpAfkCheck!.stageId > stage;
}
