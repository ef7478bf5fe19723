using Toybox.Client;

namespace Main;

/// <summary>Lets the player choose up to two heroes for a dispatch task, and returns them to <see cref="SearchAddUI"/>.</summary>
public partial class SearchSelectUI
{
    public SearchTaskInfo taskInfo = new();
    public List<HttpRoleInfo> useHeroList = [], selectedHeros = [];

    /// <summary>Passed on to the window that is opened again.</summary>
    public Action? onFright;

    /// <summary>0 for all camps; -1 before the first choice.</summary>
    public int filterID = -1;

    public override void onStart()
    {
        m_heroList.MakeVirtual();
        m_heroList.FillRow = OnItemRender;
        m_heroList.RowTapped.Add(OnHeroListClick);
        m_chooseRace.m_raceList.RowTapped.Add(SelectedRace);
        m_okSelectBtn.onClick.Add(OnOneKeyClick);
        m_okBtn.onClick.Add(OnOkBtnClick);
    }

    public override void onOpened() => PubUtils.openDialog(this, onClose: DoClose);

    public void Init(SearchTaskInfo taskInfo, List<HttpRoleInfo>? selectedHeros)
    {
        this.taskInfo = taskInfo;
        this.selectedHeros = selectedHeros ?? [];
        m_chooseRace.m_raceList.selectedIndex = 0;
        SelectedRace();
    }

    public void DoClose() => DoSelect(null);

    private void SelectedRace()
    {
        int camp = m_chooseRace.m_raceList.selectedIndex;
        if (camp == filterID) return;
        filterID = camp;
        var heroes = HeroOrder.StrongestFirst(NetworkMgr.inst.m_httpRoleInfo ?? []).Where(hero => camp == 0 || hero.camp == camp);
        useHeroList = [.. heroes.OrderBy(static hero => NetworkSearch.inst.CheckIsReady(hero.id))];
        ShowChoice();
        m_heroList.scrollPane!.ScrollToTop();
    }

    private void ShowChoice()
    {
        m_heroList.numItems = useHeroList.Count;
        SearchConditionType.Fill(m_conditionList, taskInfo, selectedHeros);
    }

    private void OnItemRender(int index, UiObject item)
    {
        var entry = (SearchHeroSelect)item;
        entry.Init(useHeroList[index]);
        entry.m_isChosen.SelectedPage = selectedHeros.Exists(hero => hero.id == entry.roleInfo.id) ? "YES" : "NO";
    }

    private void OnHeroListClick(UiEventArgs args)
    {
        var hero = ((SearchHeroSelect)args.Data!).roleInfo;
        bool wasChosen = selectedHeros.RemoveAll(chosen => chosen.id == hero.id) > 0;
        if (!wasChosen && selectedHeros.Count >= DispatchRules.MaxHeroes) MessageUI.Ins.AddMessage("最多出阵两个英雄");
        else if (!wasChosen) selectedHeros.Add(hero);
        ShowChoice();
    }

    private void OnOneKeyClick()
    {
        if (NetworkSearch.inst.ChooseTaskHero(taskInfo) is { } party) selectedHeros = party;
        else MessageUI.Ins.AddMessage("没有符合条件的英雄");
        ShowChoice();
    }

    private void OnOkBtnClick()
    {
        if (DispatchRules.RefusalReason(taskInfo, selectedHeros) is { } objection) MessageUI.Ins.AddMessage(objection);
        else DoSelect(selectedHeros);
    }

    private void DoSelect(List<HttpRoleInfo>? party)
    {
        PubUtils.closeDialog(this, close);
        SearchAddUI.Open(taskInfo, party, onFright);
    }
}

/// <summary>A hero of the picker; grey while he is away.</summary>
public partial class SearchHeroSelect
{
    public HttpRoleInfo roleInfo = new();

    public void Init(HttpRoleInfo roleInfo)
    {
        this.roleInfo = roleInfo;
        touchable = !NetworkSearch.inst.CheckIsReady(roleInfo.id);
        m_heroCell.init(roleInfo);
        m_status.SelectedPage = touchable ? "ON" : "OFF";
        m_job.icon = roleInfo.cfg.Type switch { RoleType.战士 => "atk", RoleType.守卫 => "def", RoleType.辅助 => "heal", _ => "magic" };
    }
}
