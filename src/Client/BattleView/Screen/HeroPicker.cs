using Main;

namespace Toybox.Client;

/// <summary>A mode that has its own heroes for the line-up, some of whom may be wounded or dead.</summary>
public interface IBattleRoster
{
    List<HttpRoleInfo> Heroes { get; }

    /// <summary>A hero's health, his maximum health, and whether he is alive; null when the hero is unknown.</summary>
    (float Hp, float MaxHp, bool IsAlive)? StatusOf(string uid);
}

/// <summary>A list of heroes from which the player picks up to five for a line-up, as several screens have it.</summary>
public sealed class HeroPicker
{
    private readonly UiList list;
    private readonly int minRows;
    private List<HttpRoleInfo> shownHeroes = [];

    /// <summary>The ids of the heroes by position; an empty string where the position is free.</summary>
    public readonly string[] selectUids = ["", "", "", "", ""];

    /// <param name="minRows">A shorter list is filled up with empty cards.</param>
    public HeroPicker(UiList list, int minRows)
    {
        (this.list, this.minRows) = (list, minRows);
        list.MakeVirtual();
        list.FillRow = renderHeroList1;
        list.RowTapped.Add(heroItemOnClick);
    }

    /// <summary>The mode whose heroes are listed; null for the player's own heroes.</summary>
    public IBattleRoster? Roster { get; set; }

    /// <summary>The camp that is listed; 0 for all.</summary>
    public int filterID { get; private set; }

    /// <summary>Whether the player can pick heroes; otherwise he can only look at the list.</summary>
    public bool touchSwitch { get; set; } = true;

    /// <summary>Whether dead heroes can be picked too.</summary>
    public bool deadSelected { get; set; }

    /// <summary>Whether only one hero is picked instead of a line-up. A tap on another hero then replaces him.</summary>
    public bool IsSingle { get; set; }

    /// <summary>For a tap on another hero when the line-up is full; with <see cref="IsSingle"/>, for a tap on the picked hero.</summary>
    public string fullHeroText { get; set; } = "上阵人数已满";

    /// <summary>Called when a tap has changed the line-up.</summary>
    public Action? Changed { get; set; }

    private List<HttpRoleInfo> Heroes => Roster?.Heroes ?? NetworkMgr.inst.m_httpRoleInfo ?? [];

    public HttpRoleInfo? Find(string uid) => uid.Length == 0 ? null : Heroes.Find(hero => hero.id == uid);

    /// <summary>Sets the line-up. Heroes who no longer exist or can't fight are left out.</summary>
    public void setFormation(IReadOnlyList<string> uids)
    {
        for (int i = 0; i < selectUids.Length; i++)
        {
            var hero = i < uids.Count ? Find(uids[i]) : null;
            selectUids[i] = hero != null && IsAlive(hero) ? hero.id : "";
        }
        ShowHeroes();
    }

    /// <summary>The strongest heroes who can fight, without duplicates, enough for a line-up.</summary>
    /// <param name="camp">Only of this camp; 0 for all.</param>
    public IEnumerable<HttpRoleInfo> Strongest(int camp) =>
        HeroOrder.StrongestFirst(Heroes).Where(hero => IsAlive(hero) && IsOf(camp, hero)).DistinctBy(static hero => hero.heroId).Take(selectUids.Length);

    /// <summary>Shows the heroes of a camp, or all with 0.</summary>
    public void chooseRace(int race)
    {
        filterID = race;
        ShowHeroes();
    }

    /// <summary>Lists the heroes of the chosen camp, the line-up first.</summary>
    private void ShowHeroes()
    {
        shownHeroes = [.. HeroOrder.StrongestFirst(Heroes).OrderByDescending(hero => !IsSingle && selectUids.Contains(hero.id))
            .Where(hero => IsOf(filterID, hero))];
        list.numItems = Math.Max(minRows, shownHeroes.Count);
    }

    /// <summary>Fills a row of the list.</summary>
    private void renderHeroList1(int index, UiObject item)
    {
        var row = (heroSelectButton)item;
        var card = row.m_heroCell;
        var hero = index < shownHeroes.Count ? shownHeroes[index] : null;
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
        if (status == null) return;
        card.m_blood.max = status.Value.MaxHp;
        card.m_blood.value = status.Value.Hp;
    }

    private void heroItemOnClick(UiEventArgs args)
    {
        int index = list.IndexOf((UiObject)args.Data!);
        if (index < 0 || index >= shownHeroes.Count) return;
        if (Toggle(shownHeroes[index]) is { } refusal)
        {
            NetworkScreens.Ins.ShowToast(refusal);
            return;
        }
        list.RefreshRows();
        Changed?.Invoke();
    }

    /// <summary>Adds a hero to the line-up, or removes him from it. Returns null, or a message with the reason when that isn't possible.</summary>
    private string? Toggle(HttpRoleInfo hero)
    {
        int place = Array.IndexOf(selectUids, hero.id);
        bool isPicked = place >= 0;
        if (IsSingle)
        {
            if (isPicked) return fullHeroText;
            selectUids[0] = hero.id;
            return null;
        }
        if (isPicked)
        {
            selectUids[place] = "";
            return null;
        }
        if (IsDuplicate(hero)) return "禁止上阵相同英雄";
        int freePlace = Array.IndexOf(selectUids, "");
        if (freePlace < 0) return fullHeroText;
        selectUids[freePlace] = hero.id;
        return null;
    }

    /// <summary>Whether another copy of this hero is already in the line-up.</summary>
    private bool IsDuplicate(HttpRoleInfo hero) => selectUids.Any(uid => uid != hero.id && Find(uid)?.heroId == hero.heroId);

    /// <summary>Whether the hero can fight. The player's own heroes always can.</summary>
    private bool IsAlive(HttpRoleInfo hero) => Roster == null || Roster.StatusOf(hero.id) is { IsAlive: true };

    private static bool IsOf(int camp, HttpRoleInfo hero) => camp == 0 || (int)UsefulStuff.toRoleCfg(hero.heroId).Camp == camp;
}
