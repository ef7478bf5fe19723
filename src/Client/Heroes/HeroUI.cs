using Toybox.Client;

namespace Main;

/// <summary>The hero page of the hub: a strip with the player's heroes, or with all heroes, and a model of the selected one.</summary>
public partial class HeroUI
{
    private const int MinCards = 10, Own = 0;

    public List<HttpRoleInfo> rolesList = [];
    public readonly Dictionary<int, List<HttpRoleInfo>> m_filterListDic = [];

    /// <summary>The camp that is listed; 0 for all.</summary>
    public int filterID;
    public int curSelectID = -1;
    public RoleInfo? curRoleInfo;
    public RenderImage? m_renderImage;
    public listArrow? la;

    private List<HttpRoleInfo> m_filterList = [];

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
        m_state.selectedIndex = Own;
        Rebuild();
    }

    public void heroBtnOnClick()
    {
        m_state.selectedIndex = Own;
        Rebuild();
    }

    public void bookBtnOnClick()
    {
        if (!UsefulStuff.tryOpen((int)E_SYSTEM_TYPE.HeroBook)) return;
        m_state.selectedIndex = 1;
        Rebuild();
    }

    public void chooseRaceOnClick()
    {
        int race = m_chooseRace.m_raceList.selectedIndex;
        if (race == filterID) return;
        filterID = race;
        ShowCards();
    }

    /// <summary>The heroes of a camp (0 for all), filled up with empty cards so that the strip looks full.</summary>
    public List<HttpRoleInfo> filterList(int race)
    {
        m_filterList = race == 0 ? [.. rolesList] : m_filterListDic.GetValueOrDefault(race, m_filterList);
        while (m_filterList.Count < MinCards) m_filterList.Add(new() { id = null! });
        return m_filterList;
    }

    public void renderHeroList1(int index, UiObject item)
    {
        if (item is not heroGrowButton { m_heroCell: var card }) return;
        var hero = index < m_filterList.Count ? m_filterList[index] : null;
        bool isThere = hero is { heroId: > 0 }, isOwn = m_state.selectedIndex == Own;
        item.touchable = isThere;
        card.m_emptyState.SelectedPage = isThere ? "NO" : "YES";
        card.m_button.SelectedPage = isThere && m_heroList1.IsSelected(index) ? "selected" : "normal";
        bool fights = isThere && isOwn && UsefulStuff.checkHeroInForm(hero!.id);
        card.m_fight.visible = fights;
        card.m_red.visible = fights && UsefulStuff.checkRoleRed(hero!.id);
        item.greyed = isThere && !isOwn && NetworkMgr.inst.m_httpRoleInfo?.Exists(own => own.heroId == hero!.heroId) != true;
        if (isThere) card.init(hero!);
    }

    /// <summary>Shows the hero that is selected in the strip.</summary>
    public void refreshSelect()
    {
        curSelectID = m_heroList1.selectedIndex;
        m_heroList1.RefreshRows();
        if (curSelectID < 0 || m_filterList[curSelectID] is not { heroId: > 0 } hero) return;
        bool isSameRow = curRoleInfo?.m_roleID == hero.heroId;
        curRoleInfo = new(hero);
        if (!isSameRow) createModel(curRoleInfo.cfg).Forget("the model of a hero");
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
        // Heroes that the player doesn't own can't be levelled.
        if (curRoleInfo?.m_httpInfo is not { id.Length: > 0 }) UIMgr.Ins.showToast("请先选择一位英雄");
        else UIMgr.Ins.OpenView<HeroGrowthUI>(growth => growth.onOpened(HeroesToPage(), Math.Max(0, curSelectID)));
    }

    public void checkBtnOnClick()
    {
        if (curRoleInfo != null) UIMgr.Ins.OpenView<HeroBookUI>(book => book.onOpened(HeroesToPage(), Math.Max(0, curSelectID)));
    }

    public void formBtnOnClick()
    {
        if (!UsefulStuff.tryOpen((int)E_SYSTEM_TYPE.HeroForm)) return;
        HeroFormationUI.Enter(E_BATTLE_STAGE.Story);
    }

    public void addBtnOnClick() => HeroCapacity.ShowOptions();

    /// <summary>Called when heroes have changed. Keeps the mode, the filter and the shown hero.</summary>
    public void refreshRole()
    {
        ShowCount();
        Rebuild(curRoleInfo?.m_httpInfo?.id);
    }

    /// <summary>When the filter finds no heroes, only the hero who is still shown.</summary>
    private List<HttpRoleInfo> HeroesToPage() => curSelectID >= 0 ? filterList(filterID) : [curRoleInfo!.m_httpInfo!];

    private void ShowCount() => m_heroCountText.text = $"{NetworkMgr.inst.m_httpRoleInfo?.Count}/{NetworkMgr.inst.m_httpHeroLimit?.playerMax}";

    private void Rebuild(string? keep = null)
    {
        (m_heroBtn.selected, m_bookBtn.selected) = (m_state.selectedIndex == Own, m_state.selectedIndex != Own);
        if (m_state.selectedIndex == Own)
        {
            rolesList = NetworkMgr.inst.m_httpRoleInfo ?? [];
            HttpRoleInfo[] sorted = [.. HeroOrder.Own(rolesList)];
            rolesList.Clear();
            rolesList.AddRange(sorted);
        }
        else rolesList = [.. HeroOrder.Catalogue(CfgMgr.inst.roleCfg.cfgData.Where(static row => row.IsHero).Select(CreateHttpRole))];
        for (int camp = 1; camp <= 4; camp++) m_filterListDic[camp] = rolesList.FindAll(hero => (int)UsefulStuff.toRoleCfg(hero.heroId).Camp == camp);
        ShowCards(keep);
    }

    private void ShowCards(string? keep = null)
    {
        var shown = filterList(filterID);
        m_heroList1.numItems = shown.Count;
        m_heroList1.DeselectAll();
        int index = string.IsNullOrEmpty(keep) ? 0 : Math.Max(0, shown.FindIndex(hero => hero.id == keep));
        if (shown[index].heroId > 0) m_heroList1.selectedIndex = index;
        m_heroList1.ScrollToItem(index);
        refreshSelect();
        la ??= new(m_heroList1, m_leftArrow, m_rightArrow);
        if (shown.Count > MinCards) la.addEvent();
        else la.removeEvent();
    }

    public HttpRoleInfo CreateHttpRole(RoleProperties row) => new()
    {
        heroId = row.id, name = row.name, quality = (int)row.Quality, camp = (int)row.Camp, level = 1, star = row.star,
        equipments = [], runesDetail = [],
    };
}
