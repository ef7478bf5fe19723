using Toybox.Client;

namespace Main;

/// <summary>A resonance slot. When <see cref="init"/> isn't called, it is a plain hero slot, whose pages and taps are handled by its owner.</summary>
public partial class syncCell
{
    private HttpSyncCell? m_data;

    // The client's clock may be slightly behind the server's.
    private long SecondsCooling =>
        Math.Min(CfgMgr.inst.GetSyncCooldown(), m_data!.last_remove + CfgMgr.inst.GetSyncCooldown() - NetworkMgr.inst.serverTimeS);

    public void init(HttpSyncCell data)
    {
        m_data = data;
        m_red.visible = data.lock_state == 0 && ResonanceState.CanUnlockWithStones();
        if (data.lock_state == 0) Show("locked", SyncUnlockDLG.Open);
        else if (SecondsCooling > 0) ShowCooling();
        else if (NetworkMgr.inst.getRoleInfo(data.sync_hero_id ?? "") is not { } hero) Show("empty", setBtnOnClick);
        else
        {
            m_heroCell.init(hero.heroId, ResonanceState.Info.sync_lv, hero.star);
            Show("hero", removeBtnOnClick);
        }
    }

    public override void OnUpdate()
    {
        if (m_data != null && m_cellState.SelectedPage == "cooling") init(m_data);
    }

    private void Show(string page, Action onTap)
    {
        m_cellState.SelectedPage = page;
        onClick.Set(onTap);
    }

    private void ShowCooling()
    {
        m_timePro.value = 100f * SecondsCooling / CfgMgr.inst.GetSyncCooldown();
        m_timeText.text = UsefulStuff.formatHM((int)SecondsCooling, true);
        Show("cooling", static () => { });
    }

    private void setBtnOnClick()
    {
        // The list may reuse this cell for another slot while the hero selection is open.
        int pos = m_data!.pos;
        string[] taken = [.. ResonanceState.Cells.Select(static cell => cell.sync_hero_id).Concat(ResonanceState.Leaders)
            .Where(static uid => !string.IsNullOrEmpty(uid))];
        UIMgr.Ins.OpenView<SelectHeroUI>(closeEvent: Place).init(0, 0, 1, null, [], taken, -1);

        void Place(object? chosen)
        {
            if (chosen is string[] and [var uid, ..]) NetworkMgr.inst.setSyncCellHero(pos, uid).Forget("a hero for the resonance");
        }
    }

    private void removeBtnOnClick() => UIMgr.Ins.openDialog<SyncUnwieldDLG>(view => view.onOpened(m_data!));
}
