using Toybox.Client;

namespace Main;

/// <summary>
/// The list in which the player picks up to two heroes for a dispatch task ("search"). It then opens <see cref="SearchAddUI"/> again with them.
/// </summary>
public partial class SearchSelectUI
{
    public SearchTaskInfo taskInfo = new();

    /// <summary>The heroes in the list, and those who are picked.</summary>
    public List<HttpRoleInfo> useHeroList = [], selectedHeros = [];

    /// <summary>Called when the heroes have been sent. This window only passes it on to <see cref="SearchAddUI"/>.</summary>
    public Action? onFright;

    /// <summary>The camp whose heroes are shown; 0 for all camps, -1 before the first choice.</summary>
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

    public void DoClose() => DoSelect(party: null);

    private void SelectedRace()
    {
        int camp = m_chooseRace.m_raceList.selectedIndex;
        if (camp == filterID) return;
        filterID = camp;
        var heroes = HeroOrder.StrongestFirst(NetworkMgr.inst.m_httpRoleInfo ?? []).Where(hero => camp == 0 || hero.camp == camp);
        // Heroes who are away come last.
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

    /// <summary>Picks the tapped hero, or removes him if he was picked.</summary>
    private void OnHeroListClick(UiEventArgs args)
    {
        var hero = ((SearchHeroSelect)args.Data!).roleInfo;
        bool wasPicked = selectedHeros.RemoveAll(picked => picked.id == hero.id) > 0;
        if (!wasPicked)
        {
            if (selectedHeros.Count < DispatchRules.MaxHeroes) selectedHeros.Add(hero);
            else MessageUI.Ins.AddMessage("最多出阵两个英雄");
        }
        ShowChoice();
    }

    /// <summary>Picks suitable heroes automatically.</summary>
    private void OnOneKeyClick()
    {
        if (NetworkSearch.inst.ChooseTaskHero(taskInfo) is { } party) selectedHeros = party;
        else MessageUI.Ins.AddMessage("没有符合条件的英雄");
        ShowChoice();
    }

    private void OnOkBtnClick()
    {
        if (DispatchRules.RefusalReason(taskInfo, selectedHeros) is { } refusal) MessageUI.Ins.AddMessage(refusal);
        else DoSelect(selectedHeros);
    }

    /// <param name="party">The heroes to return; null if the player has picked none.</param>
    private void DoSelect(List<HttpRoleInfo>? party)
    {
        PubUtils.closeDialog(this, close);
        SearchAddUI.Open(taskInfo, party, onFright);
    }
}

/// <summary>A hero in the list. While he is away on a task, he is grey and can't be picked.</summary>
public partial class SearchHeroSelect
{
    public HttpRoleInfo roleInfo = new();

    public void Init(HttpRoleInfo roleInfo)
    {
        this.roleInfo = roleInfo;
        bool isAway = NetworkSearch.inst.CheckIsReady(roleInfo.id);
        touchable = !isAway;
        m_heroCell.init(roleInfo);
        m_status.SelectedPage = isAway ? "OFF" : "ON";
        m_job.icon = roleInfo.cfg.Type switch { RoleType.战士 => "atk", RoleType.守卫 => "def", RoleType.辅助 => "heal", _ => "magic" };
    }
}
