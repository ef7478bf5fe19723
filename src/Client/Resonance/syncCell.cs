using Toybox.Client;

namespace Main;

/// <summary>
/// A resonance slot. Other screens use this element as a plain hero slot: they don't call <see cref="init"/>, and handle its pages and taps
/// themselves.
/// </summary>
public partial class syncCell
{
    private HttpSyncCell? m_data;

    /// <summary>How long the slot can't be used, because a hero has left it; 0 or less when it can be used.</summary>
    private long SecondsOfCooldown
    {
        get
        {
            long cooldown = CfgMgr.inst.GetSyncCooldown();
            long secondsLeft = m_data!.last_remove + cooldown - NetworkMgr.inst.serverTimeS;
            // The client's clock may be slightly behind the server's. So never show more than the whole cooldown.
            return Math.Min(cooldown, secondsLeft);
        }
    }

    public void init(HttpSyncCell data)
    {
        m_data = data;
        bool isLocked = data.lock_state == 0;
        m_red.visible = isLocked && ResonanceState.CanUnlockWithStones();
        if (isLocked) Show("locked", SyncUnlockDLG.Open);
        else if (SecondsOfCooldown > 0) ShowCooldown();
        else if (NetworkMgr.inst.getRoleInfo(data.sync_hero_id ?? "") is not { } hero) Show("empty", setBtnOnClick);
        else
        {
            m_heroCell.init(hero.heroId, ResonanceState.Info.sync_lv, hero.star);
            Show("hero", removeBtnOnClick);
        }
    }

    public override void OnUpdate()
    {
        // Updates the countdown.
        if (m_data != null && m_cellState.SelectedPage == "cooling") init(m_data);
    }

    private void Show(string page, Action onTap)
    {
        m_cellState.SelectedPage = page;
        onClick.Set(onTap);
    }

    private void ShowCooldown()
    {
        m_timePro.value = 100f * SecondsOfCooldown / CfgMgr.inst.GetSyncCooldown();
        m_timeText.text = UsefulStuff.formatHM((int)SecondsOfCooldown, secUp: true);
        Show("cooling", static () => { });
    }

    /// <summary>Lets the player choose a hero for the slot, except leaders and heroes who are already in resonance.</summary>
    private void setBtnOnClick()
    {
        // Read now, because the list may reuse this cell for another slot while the hero selection is open.
        int pos = m_data!.pos;
        var uids = ResonanceState.Cells.Select(static cell => cell.sync_hero_id).Concat(ResonanceState.Leaders);
        string[] excluded = [.. uids.Where(static uid => !string.IsNullOrEmpty(uid))];
        // "None": the hero isn't the price of anything, so the list offers all who aren't in resonance.
        UIMgr.Ins.OpenView<SelectHeroUI>(closeEvent: Place)
            .init((int)CostKind.None, id: 0, count: 1, info: null, selectUIDs: [], others: excluded, SelectHeroUI.StrongestFirst);

        // The selection returns an array with the id of the chosen hero, or an empty one.
        void Place(object? chosen)
        {
            if (chosen is string[] and [var uid, ..]) NetworkMgr.inst.setSyncCellHero(pos, uid).Forget("a hero for the resonance");
        }
    }

    private void removeBtnOnClick() => UIMgr.Ins.openDialog<SyncUnwieldDLG>(view => view.onOpened(m_data!));
}
