using Toybox.Client;

namespace Main;

/// <summary>
/// The hero page of the hub: a strip of cards with the player's heroes, or with all heroes of the game, and the model of the selected hero.
/// </summary>
public partial class HeroUI
{
    /// <summary>With fewer heroes, empty cards are added. With more, the strip can be scrolled.</summary>
    private const int MinCards = 10;

    /// <summary>The pages of the layout: the player's heroes, or all heroes of the game.</summary>
    private const int OwnedPage = 0, BookPage = 1;

    public List<HttpRoleInfo> rolesList = [];
    /// <summary>The heroes of each camp, by its number.</summary>
    public readonly Dictionary<int, List<HttpRoleInfo>> m_filterListDic = [];

    /// <summary>The number of the camp that is listed; 0 for all.</summary>
    public int filterID;
    /// <summary>The position of the selected card in the strip; -1 for none.</summary>
    public int curSelectID = -1;
    public RoleInfo? curRoleInfo;
    /// <summary>The picture of the hero's model.</summary>
    public RenderImage? m_renderImage;
    /// <summary>The arrows at both ends of the strip.</summary>
    public listArrow? la;

    /// <summary>The listed heroes, followed by empty records where there are too few of them.</summary>
    private List<HttpRoleInfo> m_filterList = [];

    private bool ShowsOwnedHeroes => m_state.selectedIndex == OwnedPage;

    public override void onStart()
    {
        m_heroList1.FillRow = renderHeroList1;
        m_heroList1.MakeVirtual();
        m_heroList1.RowTapped.Add(refreshSelect);
        m_chooseRace.m_raceList.RowTapped.Add(chooseRaceOnClick);
        m_heroBtn.onClick.Add(heroBtnOnClick);
        m_bookBtn.onClick.Add(bookBtnOnClick);
        m_growthBtn.onClick.Add(growthBtnOnClick);
        m_checkBtn.onClick.Add(checkBtnOnClick);
        m_formBtn.onClick.Add(formBtnOnClick);
        m_addBtn.onClick.Add(addBtnOnClick);
    }

    /// <summary>Called when the hub shows the page.</summary>
    public void initUI()
    {
        curRoleInfo = null;
        // The hub keeps this page, so it may already be subscribed. Adding an equal subscription again has no effect.
        EventMgr.Ins.OnceAFrame(this, refreshRole, E_HttpEvent.REFRESH_ROLE_SINGLE, E_HttpEvent.REFRESH_ALL_ROLE);
        EventMgr.Ins.On(E_HttpEvent.REFRESH_HERO_LIMIT, this, ShowCount);
        ShowCount();
        filterID = 0;
        m_chooseRace.m_raceList.selectedIndex = 0;
        m_state.selectedIndex = OwnedPage;
        Rebuild();
    }

    public void heroBtnOnClick()
    {
        m_state.selectedIndex = OwnedPage;
        Rebuild();
    }

    public void bookBtnOnClick()
    {
        // Only a check: if the feature is locked, tryOpen tells the player why.
        if (!UsefulStuff.tryOpen((int)E_SYSTEM_TYPE.HeroBook)) return;
        m_state.selectedIndex = BookPage;
        Rebuild();
    }

    public void chooseRaceOnClick()
    {
        // The first entry of the list stands for all camps, and the others follow in the order of the camp numbers.
        int race = m_chooseRace.m_raceList.selectedIndex;
        if (race == filterID) return;
        filterID = race;
        ShowCards();
    }

    /// <summary>The heroes of a camp (0 for all), filled up with empty cards so that the strip looks full.</summary>
    public List<HttpRoleInfo> filterList(int race)
    {
        m_filterList = race == 0 ? [.. rolesList] : m_filterListDic.GetValueOrDefault(race, m_filterList);
        // Screens recognise an empty record by its heroId, which is 0. Its id is null, because an empty text as id means a hero of the game whom
        // the player doesn't own.
        while (m_filterList.Count < MinCards) m_filterList.Add(new() { id = null! });
        return m_filterList;
    }

    public void renderHeroList1(int index, UiObject item)
    {
        if (item is not heroGrowButton { m_heroCell: var card }) return;
        var hero = index < m_filterList.Count ? m_filterList[index] : null;
        bool hasHero = hero is { heroId: > 0 };
        item.touchable = hasHero;
        card.m_emptyState.SelectedPage = hasHero ? "NO" : "YES";
        card.m_button.SelectedPage = hasHero && m_heroList1.IsSelected(index) ? "selected" : "normal";
        bool isInLineUp = hasHero && ShowsOwnedHeroes && UsefulStuff.checkHeroInForm(hero!.id);
        card.m_fight.visible = isInLineUp;
        card.m_red.visible = isInLineUp && UsefulStuff.checkRoleRed(hero!.id);
        bool isOwned = ShowsOwnedHeroes || NetworkMgr.inst.m_httpRoleInfo?.Exists(owned => owned.heroId == hero?.heroId) == true;
        item.greyed = hasHero && !isOwned;
        if (hasHero) card.init(hero!);
    }

    /// <summary>Shows the hero that is selected in the strip.</summary>
    public void refreshSelect()
    {
        curSelectID = m_heroList1.selectedIndex;
        m_heroList1.RefreshRows();
        if (curSelectID < 0 || m_filterList[curSelectID] is not { heroId: > 0 } hero) return;
        bool isSameModel = curRoleInfo?.m_roleID == hero.heroId;
        curRoleInfo = new(hero);
        if (!isSameModel) createModel(curRoleInfo.cfg).Forget("the model of a hero");
        // The backgrounds begin with camp 1.
        m_bgState.selectedIndex = (int)curRoleInfo.cfg.Camp - 1;
        new HeroBanner(m_raceCell, m_heroName, m_heroQua, m_starRoot).Show(curRoleInfo);
        new StatTexts(m_HPText, m_atkText, m_defText, m_spdText).Show(curRoleInfo);
        m_levelText.ShowNumber(curRoleInfo.m_level);
        m_growthBtn.m_red.visible = UsefulStuff.checkHeroInForm(hero.id) && UsefulStuff.checkRoleRed(hero.id);
    }

    public async Task createModel(RoleProperties cfg) => m_renderImage = await HeroModel.Show(cfg, m_actorRoot3D, m_actorBtn);

    public void growthBtnOnClick()
    {
        if (!UsefulStuff.tryOpen((int)E_SYSTEM_TYPE.HeroGrowth)) return;
        // If no card is selected, the list to browse has only the shown hero, at position 0.
        // Heroes that the player doesn't own have no id, and can't be upgraded.
        if (curRoleInfo?.m_httpInfo is not { id.Length: > 0 }) UIMgr.Ins.showToast("请先选择一位英雄");
        else UIMgr.Ins.OpenView<HeroGrowthUI>(growth => growth.onOpened(HeroesToBrowse(), Math.Max(0, curSelectID)));
    }

    public void checkBtnOnClick()
    {
        if (curRoleInfo != null) UIMgr.Ins.OpenView<HeroBookUI>(book => book.onOpened(HeroesToBrowse(), Math.Max(0, curSelectID)));
    }

    public void formBtnOnClick()
    {
        if (!UsefulStuff.tryOpen((int)E_SYSTEM_TYPE.HeroForm)) return;
        HeroFormationUI.Enter(E_BATTLE_STAGE.Story);
    }

    /// <summary>Offers to buy room for more heroes.</summary>
    public void addBtnOnClick() => HeroCapacity.OfferMoreRoom();

    /// <summary>
    /// Called when heroes have changed. Keeps the page, the filter, and the selected hero if the player owns him. Heroes in the book have no id by
    /// which they could be found again, so the first one is selected there.
    /// </summary>
    public void refreshRole()
    {
        ShowCount();
        Rebuild(curRoleInfo?.m_httpInfo?.id);
    }

    /// <summary>
    /// The heroes that the next screen can browse. When the filter finds none, no card is selected, and this is only the hero who is still shown.
    /// Only called while a hero is shown.
    /// </summary>
    private List<HttpRoleInfo> HeroesToBrowse() => curSelectID >= 0 ? filterList(filterID) : [curRoleInfo!.m_httpInfo!];

    private void ShowCount() => m_heroCountText.text = $"{NetworkMgr.inst.m_httpRoleInfo?.Count}/{NetworkMgr.inst.m_httpHeroLimit?.playerMax}";

    /// <param name="selectedUid">The id of the hero who stays selected; without it, the first one is selected.</param>
    private void Rebuild(string? selectedUid = null)
    {
        m_heroBtn.selected = ShowsOwnedHeroes;
        m_bookBtn.selected = !ShowsOwnedHeroes;
        if (ShowsOwnedHeroes)
        {
            // Sorts the player's own list in place. Where the game picks the first suitable heroes from it, for example for an errand
            // (探索任务), it gets the strongest ones.
            rolesList = NetworkMgr.inst.m_httpRoleInfo ?? [];
            HttpRoleInfo[] sorted = [.. HeroOrder.FightersFirst(rolesList)];
            rolesList.Clear();
            rolesList.AddRange(sorted);
        }
        else
        {
            var allHeroes = CfgMgr.inst.roleCfg.cfgData.Where(static row => row.IsHero);
            rolesList = [.. HeroOrder.RarestFirst(allHeroes.Select(CreateHttpRole))];
        }
        foreach (var camp in Enum.GetValues<RoleCamp>())
            m_filterListDic[(int)camp] = rolesList.FindAll(hero => UsefulStuff.toRoleCfg(hero.heroId).Camp == camp);
        ShowCards(selectedUid);
    }

    private void ShowCards(string? selectedUid = null)
    {
        var shown = filterList(filterID);
        m_heroList1.numItems = shown.Count;
        m_heroList1.DeselectAll();
        int index = string.IsNullOrEmpty(selectedUid) ? 0 : Math.Max(0, shown.FindIndex(hero => hero.id == selectedUid));
        if (shown[index].heroId > 0) m_heroList1.selectedIndex = index;
        m_heroList1.ScrollToItem(index);
        refreshSelect();
        // The arrows appear only when the strip can be scrolled.
        la ??= new(m_heroList1, m_leftArrow, m_rightArrow);
        if (shown.Count > MinCards) la.addEvent();
        else la.removeEvent();
    }

    /// <summary>A record for a hero of the game whom the player may not own: at level 1, without gear and without an id.</summary>
    public HttpRoleInfo CreateHttpRole(RoleProperties row) => new()
    {
        heroId = row.id, name = row.name, quality = (int)row.Quality, camp = (int)row.Camp, level = 1, star = row.star,
        equipments = [], runesDetail = [],
    };
}
