using Toybox.Client;

namespace Main;

/// <summary>A stage of a realm.</summary>
public partial class PhantomNode
{
    public const string Attack = "attack";

    public static string StatusOf(PhantomInfo stage)
    {
        var record = NetworkPhantom.inst.RecordOf(stage.id);
        if (record is { passed: true }) return "pass";
        return record?.preStagePassed ?? stage.lv == 1 ? Attack : "lock";
    }

    public void Init(PhantomInfo stage)
    {
        var record = NetworkPhantom.inst.RecordOf(stage.id);
        m_status.SelectedPage = StatusOf(stage);
        (m_level.text, m_suggestCE.text) = ($"{stage.lv}", $"{stage.power}");
        m_wave.text = $"{record?.maxWave ?? 0}/{PhantomInfo.Waves}";
        m_red.visible = record?.HasChestDue() == true;
    }
}

/// <summary>One of the three best players of a realm.</summary>
public partial class PhantomRankNode
{
    public void Init(int place, RankPlayerInfo? player)
    {
        m_rank.selectedIndex = place;
        m_status.SelectedPage = player == null ? "null" : "player";
        m_playerName.text = player is { displayName.Length: > 0 } ? player.displayName : "虚位以待";
        (m_floor.text, m_progress.text) = ($"{player?.playerInfo?.lv}", $"{player?.playerInfo?.maxWave}/{PhantomInfo.Waves}");
    }
}

/// <summary>The chest for a number of waves in a stage.</summary>
public partial class PhantomTreasure
{
    private const int OpensToTheLeft = 3;

    private static readonly Vector2 Lock = new(55, 80);

    private TaskRewardNode? preview;

    public void Init(HttpPhantomInfo? record, int wave)
    {
        bool isDue = record?.IsDue(wave) == true;
        m_status.SelectedPage = isDue ? "Unclaimed" : record?.IsReceived(wave) == true ? "Received" : "Incomplete";
        m_ready.Repeat(isDue);
    }

    /// <summary>The tap that closes the preview must not open it again.</summary>
    public void Preview(List<rewardItem> content)
    {
        if (preview is null or { IsDisposed: true }) preview = TaskRewardNode.ShowAt(this, Lock, node => node.Init(OpensToTheLeft, content));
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
