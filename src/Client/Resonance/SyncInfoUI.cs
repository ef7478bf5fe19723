using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>
/// The screen of the resonance hall (共鸣). The five leaders, who are the player's strongest heroes, stand in the town behind the screen. Below
/// them are the resonance slots: each hero in a slot gets the resonance level. A second page sells higher resonance levels.
/// </summary>
public partial class SyncInfoUI
{
    /// <summary>The number of resonance slots, locked ones included.</summary>
    private const int Slots = 40;
    /// <summary>Places a leader's label below his feet, in pixels.</summary>
    private static readonly Vector2 BelowFeet = new(0, 22);

    /// <summary>The arrows at both ends of the list of slots.</summary>
    private listArrow arrows = null!;
    /// <summary>The resonance level on the screen, by which an increase is noticed.</summary>
    private int shownLevel;

    private static StartMgr Town => StartMgr.inst;
    /// <summary>The resonance level.</summary>
    private static int Level => ResonanceState.Info.sync_lv;
    /// <summary>The level follows the leaders up to <see cref="CfgMgr.SyncFollowsUpTo"/>. From there on, the player buys each level.</summary>
    private static bool CanBuyLevels => Level >= CfgMgr.SyncFollowsUpTo;

    /// <summary>For each leader: his label, the text with his level, and the place of his model in the town.</summary>
    private (UiGroup Root, UiText Level, SceneObject? Anchor)[] Tops =>
    [
        (m_topRoot1, m_topLv1, Town.syncTop1), (m_topRoot2, m_topLv2, Town.syncTop2), (m_topRoot3, m_topLv3, Town.syncTop3),
        (m_topRoot4, m_topLv4, Town.syncTop4), (m_topRoot5, m_topLv5, Town.syncTop5),
    ];

    public override void onStart()
    {
        m_backBtn.onClick.Add(backBtnOnClick);
        m_lvUpgradeBtn.onClick.Add(lvUpgradeBtnOnClick);
        // Players buy many levels in a row.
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
        // When the player can buy his first level, this page comes first, so that he notices it.
        ShowPage(CanBuyLevels && !ResonanceState.IsSuper ? "level" : "slots");
        ShowLeaders();
        refreshRes();
        // Shows the slot for which the feature has a red dot.
        int firstLockedSlot = ResonanceState.Cells.FindIndex(static cell => cell.lock_state == 0);
        if (ResonanceState.CanUnlockWithStones()) m_syncCellList.ScrollToItem(firstLockedSlot);
        EventMgr.Ins.OnceAFrame(this, refreshRes, E_HttpEvent.REFRESH_SYNCCELL, E_HttpEvent.REFRESH_ITEMS);
        EventMgr.Ins.On(E_HttpEvent.REFRESH_SYNCINFO, this, onRefreshInfo);
    }

    public override void OnUpdate()
    {
        if (Town.mainCamera is not { } camera) return;
        foreach (var (root, _, anchor) in Tops)
            if (anchor != null) UIMgr.Ins.bindUiToObject(root, anchor, camera, BelowFeet);
    }

    /// <summary>Updates everything that depends on the slots or on the player's items.</summary>
    public void refreshRes()
    {
        var player = NetworkMgr.inst;
        shownLevel = Level;
        m_syncLv.text = $"Lv.{Level}";
        m_pointCount.setInfo(E_ITEM_EASY.syncStone, player.getItemCount(E_ITEM_EASY.syncStone), onClick: null);
        m_cellCount.m_count.text = $"{player.m_syncHeroCount}/{player.m_unlockCellCount}";
        m_syncCellTagBtn.m_rednewState.SelectedPage = ResonanceState.CanUnlockWithStones() ? "red" : "normal";
        m_syncLvUpTagBtn.m_rednewState.SelectedPage = !CanBuyLevels ? "locked" : ResonanceState.CanRaiseSuperLevel() ? "red" : "normal";
        m_syncCellList.numItems = Slots;
        arrows.onPositionChanged();
        if (CanBuyLevels) setSyncLvUp();
    }

    private void onRefreshInfo()
    {
        // refreshRes changes shownLevel.
        int levelBefore = shownLevel;
        ShowLeaders();
        refreshRes();
        if (Level > levelBefore) m_raised.Play();
    }

    /// <summary>Slots that the server doesn't know yet are shown as locked.</summary>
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
        // Places the labels in this frame already.
        OnUpdate();
    }

    /// <summary>Shows the page on which the player buys the next resonance level.</summary>
    private void setSyncLvUp()
    {
        var cost = ResonanceState.LevelCost;
        bool isHighestLevel = cost.Length == 0;
        var row = CfgMgr.inst.syncLvCfg.getItem(Level);
        var nextRow = isHighestLevel ? row : CfgMgr.inst.syncLvCfg.getItem(Level + 1);
        m_curSyncLv.text = $"{Level}";
        m_nextSyncLv.text = isHighestLevel ? "已满级" : $"{Level + 1}";
        m_curAtkAdd.text = Percent(row.atkAdd);
        m_nextAtkAdd.text = Percent(nextRow.atkAdd);
        m_curHpAdd.text = Percent(row.hpAdd);
        m_nextHpAdd.text = Percent(nextRow.hpAdd);
        m_lvUpgradeBtn.title = isHighestLevel ? "已满级" : "提升";
        m_lvUpgradeBtn.greyed = isHighestLevel;
        // Each level costs three items.
        itemCell[] cells = [m_needItem1, m_needItem2, m_needItem3];
        UiText[] counts = [m_needCount1, m_needCount2, m_needCount3];
        for (int i = 0; i < cells.Length; i++)
        {
            cells[i].visible = counts[i].visible = !isHighestLevel;
            if (isHighestLevel) continue;
            cells[i].init(cost[i].Item, cost[i].Count);
            // The owned and the required count together are too long for the cell's corner.
            cells[i].m_countText.text = "";
            counts[i].text = NumberTexts.OwnedAndNeeded(cost[i].Item, cost[i].Count);
        }
    }

    /// <summary>Shows where the player can get resonance stones.</summary>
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
        // 0 when the player has enough of everything.
        int missingItem = cost.FirstOrDefault(static part => !ResonanceState.Has(part.Item, part.Count)).Item;
        if (cost.Length == 0) UIMgr.Ins.showToast("已满级");
        else if (missingItem > 0) UIMgr.Ins.openFromWindow(missingItem);
        else await NetworkMgr.inst.upgradeSyncLv();
    }

    private void backBtnOnClick()
    {
        close();
        // The resonance hall stands in this part of the town.
        StartUI.Open(StartUI.TrialsArea);
    }

    private static string Percent(float value) => value.ToString(CultureInfo.InvariantCulture) + "%";
}
