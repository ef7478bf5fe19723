using Toybox.Client;

namespace Main;

/// <summary>A stage of a phantom realm.</summary>
public partial class PhantomNode
{
    /// <summary>The status of the stage that can be fought next.</summary>
    public const string Attack = "attack";

    /// <summary>The page for a stage: passed, ready to fight, or locked.</summary>
    public static string StatusOf(PhantomInfo stage)
    {
        var record = NetworkPhantom.inst.RecordOf(stage.id);
        if (record is { passed: true }) return "pass";
        // Without a record, only the first stage can be fought.
        bool isUnlocked = record?.preStagePassed ?? stage.lv == 1;
        return isUnlocked ? Attack : "lock";
    }

    public void Init(PhantomInfo stage)
    {
        var record = NetworkPhantom.inst.RecordOf(stage.id);
        m_status.SelectedPage = StatusOf(stage);
        m_level.text = $"{stage.lv}";
        m_suggestCE.text = $"{stage.power}";
        m_wave.text = $"{record?.maxWave ?? 0}/{PhantomInfo.Waves}";
        m_red.visible = record?.HasChestDue() == true;
    }
}

/// <summary>One of the three best players of a realm.</summary>
public partial class PhantomRankNode
{
    /// <param name="rankIndex">0 for the best player.</param>
    /// <param name="player">Null if the place is still free.</param>
    public void Init(int rankIndex, RankPlayerInfo? player)
    {
        m_rank.selectedIndex = rankIndex;
        m_status.SelectedPage = player == null ? "null" : "player";
        m_playerName.text = player is { displayName.Length: > 0 } ? player.displayName : "虚位以待";
        m_floor.text = $"{player?.playerInfo?.lv}";
        m_progress.text = $"{player?.playerInfo?.maxWave}/{PhantomInfo.Waves}";
    }
}

/// <summary>The chest for a number of waves in a stage.</summary>
public partial class PhantomTreasure
{
    /// <summary>
    /// From this index on, a preview opens to the left of its chest. All chests here need that, because they are at the right edge of the screen.
    /// </summary>
    private const int IndexOnRight = 3;

    /// <summary>The point of the chest to which the preview points: its lock.</summary>
    private static readonly Vector2 LockPosition = new(55, 80);

    private TaskRewardNode? preview;

    public void Init(HttpPhantomInfo? record, int wave)
    {
        bool canBeClaimed = record?.IsDue(wave) == true;
        bool isClaimed = record?.IsReceived(wave) == true;
        if (canBeClaimed) m_status.SelectedPage = "Unclaimed";
        else m_status.SelectedPage = isClaimed ? "Received" : "Incomplete";
        m_ready.Repeat(canBeClaimed);
    }

    /// <summary>Shows what is in the chest.</summary>
    public void Preview(List<rewardItem> content)
    {
        // The tap that closes the preview also reaches the chest, and must not open it again.
        if (preview is { IsDisposed: false }) return;
        preview = TaskRewardNode.ShowAt(this, LockPosition, node => node.Init(IndexOnRight, content));
    }
}

/// <summary>The tab of a realm.</summary>
public partial class PhantomPageButton
{
    public void Init(int realm, bool isOpen)
    {
        title = NetworkPhantom.NameOf(realm);
        m_status.SelectedPage = isOpen ? "ordinary" : "lock";
        m_chosen.Url = UsefulStuff.toKitUrl($"phantom_{(PhantomStageType)realm}_selected");
        m_resting.Url = UsefulStuff.toKitUrl($"phantom_{(PhantomStageType)realm}_unselected");
        m_red.visible = NetworkPhantom.inst.todayOpenedPhantom.Exists(record => record.type == realm && record.HasChestDue());
    }
}
