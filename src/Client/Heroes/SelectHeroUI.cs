using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>
/// Picks heroes, and tokens that replace heroes. Open it with a close callback, then call <see cref="init"/>.
/// However it is closed, the callback receives a string array: the id of each hero, and the item id of each token.
/// </summary>
public partial class SelectHeroUI
{
    // Every unit is a card, and nobody scrolls further than this.
    private const int MaxUnitsOfAToken = 999;

    public int m_type, m_id, m_count;
    public RoleInfo? m_info;
    public List<HttpRoleInfo> rolesList = [];
    /// <summary>One entry for each unit. They come before the heroes.</summary>
    public List<HttpItemInfo> itemsList = [];

    private MaterialCost Cost => new((CostKind)m_type, m_id, m_count);

    public override void onStart()
    {
        m_block.onClick.Add(close);
        m_closeBtn.onClick.Add(closeBtnOnClick);
        m_okBtn.onClick.Add(okBtnOnClick);
        m_okSelectBtn.onClick.Add(okSelectBtnOnClick);
        m_heroList.FillRow = renderHeroList;
        m_heroList.RowTapped.Add(onRoleSelect);
    }

    /// <param name="type">A <see cref="CostKind"/> of heroes; anything else picks one hero who is not in resonance.</param>
    /// <param name="id">The star count.</param>
    /// <param name="info">The hero who grows.</param>
    /// <param name="selectUIDs">Heroes that are already picked when the list opens.</param>
    /// <param name="others">Heroes picked for other slots, which are not offered again.</param>
    /// <param name="sort">1 lists the weakest first, -1 the strongest.</param>
    public void init(int type, int id, int count, RoleInfo? info, string[] selectUIDs, string[] others, int sort)
    {
        (m_type, m_id, m_count, m_info) = (type, id, count, info);
        var cost = Cost;
        var offered = (NetworkMgr.inst.m_httpRoleInfo ?? [])
            .Where(hero => !others.Contains(hero.id))
            .Where(hero => cost.IsHeroes ? cost.Takes(hero, info!.m_httpInfo!, CfgMgr.inst) : hero.sync < 1);
        var ranked = HeroOrder.Ranked(offered);
        rolesList = [.. sort < 0 ? ranked : ranked.Reverse()];
        itemsList = cost.IsHeroes ? [.. cost.Tokens(info!.cfg.Camp).SelectMany(token => FreeUnits(token, others))] : [];

        m_heroList.SelectionMode = cost.IsHeroes ? SelectionMode.Many : SelectionMode.One;
        m_heroList.SelectionLimit = count;
        m_heroList.DeselectAll();
        m_heroList.numItems = itemsList.Count + rolesList.Count;
        m_empty.visible = m_heroList.numItems == 0;
        for (int i = 0; i < rolesList.Count; i++)
            if (selectUIDs.Contains(rolesList[i].id)) m_heroList.Select(itemsList.Count + i);
        onRoleSelect();
    }

    public void onRoleSelect()
    {
        string picked = $"请选择【{m_heroList.SelectedIndexes().Count}/{m_count}】个";
        m_title.text = Cost.Kind switch
        {
            CostKind.SameHero => $"{picked}{m_id}星{m_info!.cfg.name}",
            CostKind.SameCamp => $"{picked}同系{m_id}星英雄",
            CostKind.AnyHero => $"{picked}{m_id}星英雄",
            _ => "请选择英雄",
        };
    }

    public void renderHeroList(int index, UiObject item)
    {
        if (item is not heroPickButton { m_heroCell: var card } button) return;
        var hero = HeroAt(index);
        if (hero != null) card.initRole(hero.id);
        else card.initMirror(itemsList[index].id);
        card.m_fight.visible = hero != null && UsefulStuff.checkHeroInForm(hero.id);
        button.m_sync.visible = hero is { sync: > 0 } && !card.m_fight.visible;
    }

    /// <summary>Picks the first entries. Heroes that the player still needs can only be picked by hand.</summary>
    public void okSelectBtnOnClick()
    {
        m_heroList.DeselectAll();
        var cost = Cost;
        // The slot for copies accepts only copies, so the other slots use them last.
        int[] spare = [.. Enumerable.Range(0, m_heroList.numItems)
            .Where(index => !cost.IsHeroes || HeroAt(index) is not { } hero || HeroBadges.IsSpare(hero, cost.Kind))
            .OrderBy(index => cost.IsHeroes && HeroAt(index)?.heroId == m_info!.m_httpInfo!.heroId).Take(m_count)];
        foreach (int index in spare) m_heroList.Select(index, scrollToView: true);
        if (spare.Length == 0) UIMgr.Ins.showToast("没有可以一键选择的英雄");
        onRoleSelect();
    }

    public void okBtnOnClick() => close();
    public void closeBtnOnClick() => close();

    public string[] getUIDList() => [.. m_heroList.SelectedIndexes().Select(index => HeroAt(index)?.id ?? Text(itemsList[index].id))];

    public override void onClosed()
    {
        deadMsg = getUIDList();
        m_heroList.DeselectAll();
    }

    private HttpRoleInfo? HeroAt(int index) => index < itemsList.Count ? null : rolesList[index - itemsList.Count];

    private static IEnumerable<HttpItemInfo> FreeUnits(int token, string[] others)
    {
        long free = NetworkMgr.inst.getItemCount(token) - others.Count(pick => pick == Text(token));
        return free > 0 ? Enumerable.Repeat(NetworkMgr.inst.getItemInfo(token), (int)Math.Min(free, MaxUnitsOfAToken)) : [];
    }

    private static string Text(int token) => token.ToString(CultureInfo.InvariantCulture);
}
