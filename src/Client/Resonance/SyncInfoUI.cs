using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>The resonance hall: the five leaders stand in the town behind the screen, and below them are the slots that share their level.</summary>
public partial class SyncInfoUI
{
    private const int Slots = 40;
    private static readonly Vector2 BelowFeet = new(0, 22);

    private listArrow arrows = null!;
    private int shownLevel;

    private static StartMgr Town => StartMgr.inst;
    private static int Level => ResonanceState.Info.sync_lv;
    private static bool CanBuyLevels => Level >= CfgMgr.SyncFollowsUpTo;

    private (UiGroup Root, UiText Level, SceneObject? Anchor)[] Tops =>
    [
        (m_topRoot1, m_topLv1, Town.syncTop1), (m_topRoot2, m_topLv2, Town.syncTop2), (m_topRoot3, m_topLv3, Town.syncTop3),
        (m_topRoot4, m_topLv4, Town.syncTop4), (m_topRoot5, m_topLv5, Town.syncTop5),
    ];

    public override void onStart()
    {
        m_backBtn.onClick.Add(backBtnOnClick);
        m_lvUpgradeBtn.onClick.Add(lvUpgradeBtnOnClick);
        m_lvUpgradeBtn.TakesQuickTaps = true;
        m_syncCellTagBtn.onClick.Add(syncCellTagBtnOnClick);
        m_syncLvUpTagBtn.onClick.Add(syncLvUpTagBtnOnClick);
        m_cellCount.onClick.Add(SyncUnlockDLG.Open);
        m_pointCount.onClick.Add(pointBtnOnClick);
        m_cellCount.m_icon.Url = UsefulStuff.toKitUrl("hero");
        m_syncCellList.FillRow = syncCellListRender;
        arrows = new(m_syncCellList, m_leftArrow, m_rightArrow);
    }

    public override void onOpened()
    {
        PubUtils.OpenMaxDialog(this);
        ShowPage(CanBuyLevels && !ResonanceState.IsSuper ? "level" : "slots");
        ShowLeaders();
        refreshRes();
        // The slot for which a red dot led here may not be visible yet.
        if (ResonanceState.CanUnlockWithStones()) m_syncCellList.ScrollToItem(ResonanceState.Cells.FindIndex(static cell => cell.lock_state == 0));
        EventMgr.Ins.OnceAFrame(this, refreshRes, E_HttpEvent.REFRESH_SYNCCELL, E_HttpEvent.REFRESH_ITEMS);
        EventMgr.Ins.On(E_HttpEvent.REFRESH_SYNCINFO, this, onRefreshInfo);
    }

    public override void OnUpdate()
    {
        foreach (var (root, _, anchor) in Tops)
            if (anchor != null && Town.mainCamera is { } eye) UIMgr.Ins.bindUiToObject(root, anchor, eye, BelowFeet);
    }

    /// <summary>Updates everything that depends on the slots or on the player's items.</summary>
    public void refreshRes()
    {
        var player = NetworkMgr.inst;
        shownLevel = Level;
        m_syncLv.text = $"Lv.{Level}";
        m_pointCount.setInfo(E_ITEM_EASY.syncStone, player.getItemCount(E_ITEM_EASY.syncStone), null);
        m_cellCount.m_count.text = $"{player.m_syncHeroCount}/{player.m_unlockCellCount}";
        m_syncCellTagBtn.m_rednewState.SelectedPage = ResonanceState.CanUnlockWithStones() ? "red" : "normal";
        m_syncLvUpTagBtn.m_rednewState.SelectedPage = !CanBuyLevels ? "locked" : ResonanceState.CanRaiseSuperLevel() ? "red" : "normal";
        m_syncCellList.numItems = Slots;
        arrows.onPositionChanged();
        if (CanBuyLevels) setSyncLvUp();
    }

    private void onRefreshInfo()
    {
        int before = shownLevel;
        ShowLeaders();
        refreshRes();
        if (Level > before) m_raised.Play();
    }

    private static void syncCellListRender(int index, UiObject item) =>
        ((syncCell)item).init(ResonanceState.Cells.ElementAtOrDefault(index) ?? new());

    private void ShowLeaders()
    {
        var tops = Tops;
        for (int i = 0; i < tops.Length; i++)
        {
            var hero = ResonanceRing.Leader(i);
            tops[i].Root.visible = hero != null;
            tops[i].Level.text = $"Lv.{hero?.level}";
        }
        m_hint.text = ResonanceState.IsSuper ? "超级共鸣：共鸣位上的伙伴还会获得攻击和生命加成" : "共鸣位上的伙伴，与最强五人中等级最低者同级";
        ResonanceRing.Fill();
        OnUpdate();
    }

    private void setSyncLvUp()
    {
        var cost = ResonanceState.LevelCost;
        bool isTop = cost.Length == 0;
        var now = CfgMgr.inst.syncLvCfg.getItem(Level);
        var next = isTop ? now : CfgMgr.inst.syncLvCfg.getItem(Level + 1);
        (m_curSyncLv.text, m_nextSyncLv.text) = ($"{Level}", isTop ? "已满级" : $"{Level + 1}");
        (m_curAtkAdd.text, m_nextAtkAdd.text) = (Percent(now.atkAdd), Percent(next.atkAdd));
        (m_curHpAdd.text, m_nextHpAdd.text) = (Percent(now.hpAdd), Percent(next.hpAdd));
        m_lvUpgradeBtn.title = isTop ? "已满级" : "提升";
        m_lvUpgradeBtn.greyed = isTop;
        itemCell[] cells = [m_needItem1, m_needItem2, m_needItem3];
        UiText[] counts = [m_needCount1, m_needCount2, m_needCount3];
        for (int i = 0; i < cells.Length; i++)
        {
            cells[i].visible = counts[i].visible = !isTop;
            if (isTop) continue;
            cells[i].init(cost[i].Item, cost[i].Count);
            // The owned and the required count together are too long for the cell's corner.
            cells[i].m_countText.text = "";
            counts[i].text = NumberTexts.OwnedAndNeeded(cost[i].Item, cost[i].Count);
        }
    }

    private static void pointBtnOnClick() => UIMgr.Ins.openFromWindow(E_ITEM_EASY.syncStone);

    private void syncCellTagBtnOnClick() => ShowPage("slots");

    private void syncLvUpTagBtnOnClick()
    {
        if (CanBuyLevels) ShowPage("level");
        else UIMgr.Ins.RefuseTap($"共鸣等级达到{CfgMgr.SyncFollowsUpTo}后开启");
    }

    private void ShowPage(string page)
    {
        m_tagState.SelectPage(page);
        m_syncCellTagBtn.m_selectState.SelectedPage = page == "slots" ? "selected" : "normal";
        m_syncLvUpTagBtn.m_selectState.SelectedPage = page == "level" ? "selected" : "normal";
    }

    private async Task lvUpgradeBtnOnClick()
    {
        var cost = ResonanceState.LevelCost;
        int lacking = cost.FirstOrDefault(static part => !ResonanceState.Has(part.Item, part.Count)).Item;
        if (cost.Length == 0) UIMgr.Ins.showToast("已满级");
        else if (lacking > 0) UIMgr.Ins.openFromWindow(lacking);
        else await NetworkMgr.inst.upgradeSyncLv();
    }

    private void backBtnOnClick()
    {
        close();
        StartUI.Open(StartUI.TrialsArea);
    }

    private static string Percent(float value) => value.ToString(CultureInfo.InvariantCulture) + "%";
}
