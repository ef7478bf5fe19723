using Toybox.Client;

namespace Main;

/// <summary>The hero hall: weak heroes are dismissed, and strong ones reset to an earlier state.</summary>
public partial class HeroMgrUI
{
    // From this number of heroes that the player doesn't need on, the hall has a red dot.
    private const int ManyWeakHeroes = 30;
    // Shorter lists are filled with empty cards.
    private const int MinCards = 12;

    private listArrow[] arrows = [];

    /// <summary>Only heroes of this camp are listed; 0 for all heroes.</summary>
    public int filterID => Math.Max(0, m_chooseRace.m_raceList.selectedIndex);

    private bool IsDismissing => m_mState.SelectedPage == "dismiss";

    /// <summary>checkLowBCount counts heroes below the epic quality that aren't needed, but returns 0 while there is plenty of room.</summary>
    [RedDot(Dot.HeroHall, E_SYSTEM_TYPE.HeroDelete)]
    public static bool HasManyWeakHeroes() => NetworkMgr.inst.checkLowBCount() >= ManyWeakHeroes;

    public override void onStart()
    {
        m_backBtn.onClick.Add(backBtnOnClick);
        m_deleteTagBtn.onClick.Add(deleteTagBtnOnClick);
        m_rebornTagBtn.onClick.Add(rebornTagBtnOnClick);
        m_chooseRace.m_raceList.RowTapped.Add(chooseRaceOnClick);
        BindDismissal();
        BindReturns();
        arrows = [new(m_heroList1, m_delLeftArrow, m_delRightArrow), new(m_heroList2, m_rebornLeftArrow, m_rebornRightArrow)];
    }

    public override void onOpened()
    {
        PubUtils.OpenMaxDialog(this);
        // The tabs of locked features have a padlock.
        m_rebornTagBtn.m_rednewState.selectedIndex = UsefulStuff.checkTagState((int)E_SYSTEM_TYPE.HeroReborn, isRed: 0);
        foreach (var page in pages) page.Tab.m_rednewState.selectedIndex = UsefulStuff.checkTagState((int)page.Rule.Feature, isRed: 0);
        m_chooseRace.m_raceList.selectedIndex = 0;
        ShowGroup("dismiss");
        EventMgr.Ins.OnceAFrame(this, refreshRes, E_HttpEvent.REFRESH_RES, E_HttpEvent.REFRESH_ITEMS);
        EventMgr.Ins.OnceAFrame(this, initUI, E_HttpEvent.REFRESH_ALL_ROLE);
    }

    /// <summary>Clears the selection and lists the heroes again. The page and the camp stay.</summary>
    public void initUI()
    {
        selectUids.Clear();
        selectHero = null;
        initListData();
        refreshDeleteRoot();
        refreshRebornRoot();
        refreshRes();
        bool hasMany = HasManyWeakHeroes();
        m_deleteTagBtn.m_rednewState.SelectedPage = hasMany ? "red" : "normal";
        m_okSelectBtn.m_red.visible = hasMany;
    }

    public void refreshRes()
    {
        ShowStock(m_goldRes, E_ITEM_EASY.gold);
        ShowStock(m_gemRes, E_ITEM_EASY.gem);
        ShowCost();
    }

    /// <summary>Shows how much the player has of an item. A tap shows where to get more.</summary>
    private static void ShowStock(resCell cell, int item) =>
        cell.setInfo(item, NetworkMgr.inst.getItemCount(item), () => UIMgr.Ins.openFromWindow(item));

    private void chooseRaceOnClick()
    {
        initListData();
        (IsDismissing ? m_heroList1 : m_heroList2).ScrollToItem(0);
    }

    private void initListData()
    {
        dismissable = filterList(filterID, HeroReturn.CanDismiss);
        returnable = filterList(filterID, CurrentPage.Rule.Takes);
        m_heroList1.numItems = Math.Max(MinCards, dismissable.Count);
        m_heroList2.numItems = Math.Max(MinCards, returnable.Count);
        foreach (var arrow in arrows) arrow.onPositionChanged();
    }

    /// <summary>The player's heroes of a camp (0 for all) that a page accepts, the weakest first.</summary>
    private static List<HttpRoleInfo> filterList(int race, Func<HttpRoleInfo, bool> accepts)
    {
        var weakestFirst = HeroOrder.StrongestFirst(NetworkMgr.inst.m_httpRoleInfo ?? []).Reverse();
        bool IsOfCamp(HttpRoleInfo hero) => race == 0 || (int)UsefulStuff.toRoleCfg(hero.heroId).Camp == race;
        return [.. weakestFirst.Where(hero => accepts(hero) && IsOfCamp(hero))];
    }

    /// <param name="hero">Null for a card that only fills the list.</param>
    private static void RenderRow(UiObject row, HttpRoleInfo? hero, bool isChosen)
    {
        var button = (heroSelectButton)row;
        var card = button.m_heroCell;
        row.touchable = hero != null;
        card.m_emptyState.SelectedPage = hero == null ? "YES" : "NO";
        card.m_button.SelectedPage = isChosen ? "selected" : "normal";
        card.m_isMask.SelectedPage = isChosen ? "YES" : "NO";
        button.m_chosen.visible = isChosen;
        card.m_fight.visible = hero != null && UsefulStuff.checkHeroInForm(hero.id);
        if (hero != null) card.initRole(hero.id);
    }

    private void deleteTagBtnOnClick() => ShowGroup("dismiss");

    private void rebornTagBtnOnClick()
    {
        // Only a check: if the feature is locked, tryOpen tells the player why.
        if (!UsefulStuff.tryOpen((int)E_SYSTEM_TYPE.HeroReborn)) return;
        SelectPage(pages[0]);
        ShowGroup("reborn");
    }

    /// <summary>Shows the page where heroes are dismissed, or the three pages where they are reset ("reborn").</summary>
    private void ShowGroup(string group)
    {
        m_mState.SelectPage(group);
        m_deleteTagBtn.m_selectState.SelectedPage = IsDismissing ? "selected" : "normal";
        m_rebornTagBtn.m_selectState.SelectedPage = IsDismissing ? "normal" : "selected";
        initUI();
    }

    private void backBtnOnClick()
    {
        close();
        StartUI.Open(StartUI.HomeArea);
    }
}
