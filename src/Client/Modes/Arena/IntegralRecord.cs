using System.Text.Json;
using Toybox.Client;

namespace Main;

/// <summary>The player's last arena fights, as attacker and as defender. "Fright" in names means "fight".</summary>
public partial class IntegralRecord
{
    public override void onOpened()
    {
        PubUtils.openDialog(this, onClose: close);
        Init();
        // Until the server answers, the window shows the fights that are already known.
        Refresh().Forget("the arena's history");
    }

    private void Init()
    {
        var records = NetworkIntegral.inst.frightRecord;
        m_recordList.Show<IntegralRecordNode, IntegralFrightRecord>(records, static (row, record) => row.Init(record));
        m_empty.visible = records.Count == 0;
    }

    private async Task Refresh()
    {
        if (await NetworkIntegral.inst.OnFrightRecord() && !IsDisposed) Init();
    }
}

/// <summary>One fight, with the opponent.</summary>
public partial class IntegralRecordNode
{
    public void Init(IntegralFrightRecord record)
    {
        bool hasAttacked = record.attackUid == NetworkMgr.inst.GetUserId();
        // Success and points are those of the player, even if he was the defender.
        m_status.SelectedPage = record.success ? "Win" : "Lose";
        m_identity.SelectedPage = hasAttacked ? "Attack" : "Def";
        m_changeValue.text = $"{record.pointChange:+0;-0;0}";
        var players = Read(record.data);
        var opponent = hasAttacked ? players?.defense : players?.attack;
        m_other.visible = opponent != null;
        if (opponent == null) return;
        m_playerHead.init(opponent.avatarUrl, opponent.level);
        m_name.text = opponent.displayName;
        m_power.text = $"{opponent.CE}";
    }

    /// <summary>The two players of a fight, which the server stores as JSON. Returns null if the text isn't valid.</summary>
    private static BattleFrightData? Read(string data)
    {
        try
        {
            return JsonSerializer.Deserialize<BattleFrightData>(data, Json.Options);
        }
        catch (JsonException)
        {
            return null;
        }
    }
}
