using Main;

namespace Toybox.Client;

/// <summary>A mode that has its own heroes for the line-up, some of whom may be wounded or dead.</summary>
public interface IBattleRoster
{
    List<HttpRoleInfo> Heroes { get; }

    /// <summary>A hero's health, his maximum health, and whether he is alive; null when the hero is unknown.</summary>
    (float Hp, float MaxHp, bool IsAlive)? StatusOf(string uid);
}

/// <summary>The rules of the hero pickers: a list of <see cref="heroSelectButton"/> rows from which up to five are picked.</summary>
public sealed class HeroPicker
{
    private readonly UiList list;
    private readonly int leastRows;
    private List<HttpRoleInfo> shown = [];

    /// <summary>The ids of the heroes by position; an empty string where the position is free.</summary>
    public readonly string[] selectUids = ["", "", "", "", ""];

    /// <param name="leastRows">A shorter list is filled up with empty cards.</param>
    public HeroPicker(UiList list, int leastRows)
    {
        (this.list, this.leastRows) = (list, leastRows);
        list.MakeVirtual();
        list.FillRow = renderHeroList1;
        list.RowTapped.Add(heroItemOnClick);
    }

    /// <summary>The mode whose heroes are listed; null for the player's own heroes.</summary>
    public IBattleRoster? Roster { get; set; }

    /// <summary>The camp that is listed; 0 for all.</summary>
    public int filterID { get; private set; }

    /// <summary>When false, the list is read-only.</summary>
    public bool touchSwitch { get; set; } = true;

    /// <summary>Dead heroes can be picked too.</summary>
    public bool deadSelected { get; set; }

    /// <summary>One hero is picked instead of a line-up; a tap on another one replaces him.</summary>
    public bool IsSingle { get; set; }

    public string fullHeroText { get; set; } = "上阵人数已满";

    /// <summary>Called when a tap has changed the line-up.</summary>
    public Action? Changed { get; set; }

    private List<HttpRoleInfo> Heroes => Roster?.Heroes ?? NetworkMgr.inst.m_httpRoleInfo ?? [];

    public HttpRoleInfo? Find(string uid) => uid.Length == 0 ? null : Heroes.Find(hero => hero.id == uid);

    /// <summary>Sets the line-up. Heroes who no longer exist or can't fight are left out.</summary>
    public void setFormation(IReadOnlyList<string> uids)
    {
        for (int i = 0; i < selectUids.Length; i++) selectUids[i] = i < uids.Count && Find(uids[i]) is { } hero && IsAlive(hero) ? uids[i] : "";
        ShowHeroes();
    }

    /// <summary>The strongest heroes who can fight, without duplicates, enough for a line-up.</summary>
    /// <param name="camp">Only of this camp; 0 for all.</param>
    public IEnumerable<HttpRoleInfo> Strongest(int camp) =>
        HeroOrder.Ranked(Heroes).Where(hero => IsAlive(hero) && IsOf(camp, hero)).DistinctBy(static hero => hero.heroId).Take(selectUids.Length);

    /// <summary>Shows the heroes of a camp, or all with 0.</summary>
    public void chooseRace(int race)
    {
        filterID = race;
        ShowHeroes();
    }

    private void ShowHeroes()
    {
        shown = [.. HeroOrder.Ranked(Heroes).OrderByDescending(hero => !IsSingle && selectUids.Contains(hero.id))
            .Where(hero => IsOf(filterID, hero))];
        list.numItems = Math.Max(leastRows, shown.Count);
    }

    private void renderHeroList1(int index, UiObject item)
    {
        var row = (heroSelectButton)item;
        var card = row.m_heroCell;
        var hero = index < shown.Count ? shown[index] : null;
        var status = hero == null ? null : Roster?.StatusOf(hero.id);
        bool isPicked = hero != null && selectUids.Contains(hero.id);
        bool isAlive = status?.IsAlive ?? true;
        row.touchable = hero != null && touchSwitch && (isAlive || deadSelected);
        row.m_isAlive.SelectedPage = isAlive ? "YES" : "NO";
        card.m_emptyState.SelectedPage = hero == null ? "YES" : "NO";
        card.m_button.SelectedPage = isPicked ? "selected" : "normal";
        card.m_fight.visible = isPicked && !IsSingle;
        card.m_isMask.SelectedPage = hero != null && !isPicked && !IsSingle && IsDuplicate(hero) ? "YES" : "NO";
        card.m_withBlood.SelectedPage = status != null ? "YES" : "NO";
        if (hero != null) card.initRole(hero);
        if (status is { } health) (card.m_blood.max, card.m_blood.value) = (health.MaxHp, health.Hp);
    }

    private void heroItemOnClick(UiEventArgs args)
    {
        int index = list.IndexOf((UiObject)args.Data!);
        if (index < 0 || index >= shown.Count) return;
        if (Toggle(shown[index]) is { } refusal)
        {
            NetworkScreens.Ins.ShowToast(refusal);
            return;
        }
        list.RefreshRows();
        Changed?.Invoke();
    }

    /// <summary>Adds or removes a hero. Returns the reason when that isn't possible.</summary>
    private string? Toggle(HttpRoleInfo hero)
    {
        int place = Array.IndexOf(selectUids, hero.id);
        int free = IsSingle ? 0 : Array.IndexOf(selectUids, "");
        if (place >= 0 && IsSingle) return fullHeroText;
        if (place >= 0) selectUids[place] = "";
        else if (!IsSingle && IsDuplicate(hero)) return "禁止上阵相同英雄";
        else if (free < 0) return fullHeroText;
        else selectUids[free] = hero.id;
        return null;
    }

    /// <summary>Whether another copy of this hero is already in the line-up.</summary>
    private bool IsDuplicate(HttpRoleInfo hero) => selectUids.Any(uid => uid != hero.id && Find(uid)?.heroId == hero.heroId);

    private bool IsAlive(HttpRoleInfo hero) => Roster == null || Roster.StatusOf(hero.id) is { IsAlive: true };

    private static bool IsOf(int camp, HttpRoleInfo hero) => camp == 0 || (int)UsefulStuff.toRoleCfg(hero.heroId).Camp == camp;
}
