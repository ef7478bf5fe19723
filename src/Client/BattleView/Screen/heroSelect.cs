using Toybox.Client;

namespace Main;

/// <summary>Has heroes of its own for the line-up, some of whom may be hurt or fallen.</summary>
public interface IBattleRoster
{
    List<HttpRoleInfo> Heroes { get; }

    /// <summary>Health, full health and life of a hero; nothing when he is unknown.</summary>
    (float Hp, float MaxHp, bool IsAlive)? StatusOf(string uid);
}

/// <summary>The player's heroes, from which up to five are picked for a line-up.</summary>
public partial class heroSelect
{
    private const int LeastRows = 7;

    /// <summary>The line-up by position; the empty text for nobody.</summary>
    public readonly string[] selectUids = ["", "", "", "", ""];

    private IBattleRoster? roster;
    private List<HttpRoleInfo> shown = [];

    /// <summary>0 all heroes, or a camp.</summary>
    public int filterID { get; private set; }

    /// <summary>A tap has changed the line-up.</summary>
    public Action? Changed { get; set; }

    private UiButton[] Races => [m_race0, m_race1, m_race2, m_race3, m_race4];
    private List<HttpRoleInfo> Heroes => roster?.Heroes ?? NetworkMgr.inst.m_httpRoleInfo ?? [];

    public override void onStart()
    {
        base.onStart();
        for (int i = 0; i < Races.Length; i++)
        {
            int race = i;
            Races[i].onClick.Add(() => chooseRace(race));
        }
        m_herolist1.SetVirtual();
        m_herolist1.itemRenderer = renderHeroList1;
        m_herolist1.onClickItem.Add(heroItemOnClick);
    }

    /// <param name="camp">Only this camp may fight; 0 for all.</param>
    public void init(IBattleRoster? roster, int camp)
    {
        this.roster = roster;
        m_chooseRace.touchable = camp == 0;
        chooseRace(camp);
    }

    public HttpRoleInfo? Find(string uid) => uid.Length == 0 ? null : Heroes.Find(hero => hero.id == uid);

    /// <summary>Makes this the line-up. Heroes who can't fight are left out.</summary>
    public void setFormation(IReadOnlyList<string> uids)
    {
        for (int i = 0; i < selectUids.Length; i++) selectUids[i] = i < uids.Count && Find(uids[i]) is { } hero && IsFit(hero) ? uids[i] : "";
        ShowHeroes();
    }

    /// <summary>Picks the strongest, each hero once, and puts guards first and supports last.</summary>
    public void oneKeyHeros(int camp)
    {
        var picks = Ranked(Heroes).Where(hero => IsFit(hero) && (camp == 0 || CampOf(hero) == camp)).DistinctBy(static hero => hero.heroId).Take(selectUids.Length)
            .OrderBy(static hero => Row(hero).Type switch { RoleType.守卫 => 0, RoleType.战士 => 1, RoleType.法师 => 2, _ => 3 });
        string[] uids = [.. picks.Select(static hero => hero.id)];
        for (int i = 0; i < selectUids.Length; i++) selectUids[i] = i < uids.Length ? uids[i] : "";
        ShowHeroes();
    }

    /// <summary>Shows the heroes of a camp, or all with 0.</summary>
    public void chooseRace(int race)
    {
        filterID = race;
        for (int i = 0; i < Races.Length; i++) Races[i].selected = i == race;
        ShowHeroes();
    }

    private void ShowHeroes()
    {
        shown = [.. Ranked(Heroes).OrderByDescending(hero => selectUids.Contains(hero.id)).Where(hero => filterID == 0 || CampOf(hero) == filterID)];
        m_herolist1.numItems = Math.Max(LeastRows, shown.Count);
    }

    private void renderHeroList1(int index, UiObject item)
    {
        var card = ((heroSelectButton)item).m_heroCell;
        var hero = index < shown.Count ? shown[index] : null;
        bool picked = hero != null && selectUids.Contains(hero.id);
        item.touchable = hero != null;
        item.greyed = false;
        card.m_emptyState.selectedPage = hero == null ? "YES" : "NO";
        card.m_button.selectedPage = picked ? "selected" : "normal";
        card.m_fight.visible = picked;
        card.m_isMask.selectedPage = hero != null && !picked && IsTwin(hero) ? "YES" : "NO";
        card.m_withBlood.selectedPage = roster != null && hero != null ? "YES" : "NO";
        if (hero == null) return;
        card.init(hero);
        if (roster?.StatusOf(hero.id) is not { } status) return;
        item.touchable = status.IsAlive;
        item.greyed = !status.IsAlive;
        (card.m_blood.max, card.m_blood.value) = (status.MaxHp, status.Hp);
    }

    private void heroItemOnClick(EventContext context)
    {
        int index = m_herolist1.IndexOf((UiObject)context.data!);
        if (index < 0 || index >= shown.Count) return;
        var hero = shown[index];
        int place = Array.IndexOf(selectUids, hero.id), free = Array.IndexOf(selectUids, "");
        if (place >= 0) selectUids[place] = "";
        else if (IsTwin(hero))
        {
            NetworkScreens.Ins.ShowToast("禁止上阵相同英雄");
            return;
        }
        else if (free < 0)
        {
            NetworkScreens.Ins.ShowToast("上阵人数已满");
            return;
        }
        else selectUids[free] = hero.id;
        m_herolist1.RefreshVirtualList();
        Changed?.Invoke();
    }

    /// <summary>Another copy of the same hero stands in the line-up.</summary>
    private bool IsTwin(HttpRoleInfo hero) => selectUids.Any(uid => uid != hero.id && Find(uid)?.heroId == hero.heroId);

    private bool IsFit(HttpRoleInfo hero) => roster == null || roster.StatusOf(hero.id) is { IsAlive: true };

    private static RoleProperties Row(HttpRoleInfo hero) => UsefulStuff.toRoleCfg(hero.heroId);
    private static int CampOf(HttpRoleInfo hero) => (int)Row(hero).Camp;

    private static IOrderedEnumerable<HttpRoleInfo> Ranked(IEnumerable<HttpRoleInfo> heroes) => heroes.OrderByDescending(static hero => hero.level)
        .ThenByDescending(static hero => hero.star).ThenByDescending(static hero => Row(hero).Quality).ThenByDescending(CampOf).ThenByDescending(static hero => hero.heroId);
}
