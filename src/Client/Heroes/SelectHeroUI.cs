using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>
/// The list for picking heroes, and tokens that replace heroes. Open it with a close callback, then call <see cref="init"/>.
/// The callback always receives a string array: the id of each picked hero, and the item id of each picked token.
/// </summary>
public partial class SelectHeroUI
{
    /// <summary>The values for the parameter "sort" of <see cref="init"/>.</summary>
    public const int WeakestFirst = 1, StrongestFirst = -1;

    // Each token has a card of its own in the list, and nobody scrolls further than this.
    private const int MaxCardsOfAToken = 999;

    /// <summary>What is picked: see the parameters of <see cref="init"/>.</summary>
    public int m_type, m_id, m_count;
    /// <summary>The hero who grows.</summary>
    public RoleInfo? m_info;
    /// <summary>The offered heroes.</summary>
    public List<HttpRoleInfo> rolesList = [];
    /// <summary>The offered tokens, with one entry for each of them. The list shows them before the heroes.</summary>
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
    /// <param name="id">The number of stars that the heroes need.</param>
    /// <param name="count">How many heroes are needed.</param>
    /// <param name="info">The hero who grows.</param>
    /// <param name="selectUIDs">Heroes that are already picked when the list opens. Tokens that were picked before must be picked again.</param>
    /// <param name="others">Heroes and tokens that are picked for other slots, and aren't offered again.</param>
    /// <param name="sort"><see cref="WeakestFirst"/> or <see cref="StrongestFirst"/>.</param>
    public void init(int type, int id, int count, RoleInfo? info, string[] selectUIDs, string[] others, int sort)
    {
        (m_type, m_id, m_count, m_info) = (type, id, count, info);
        var cost = Cost;
        var offered = (NetworkMgr.inst.m_httpRoleInfo ?? [])
            .Where(hero => !others.Contains(hero.id))
            .Where(hero => cost.IsHeroes ? cost.Takes(hero, info!.m_httpInfo!, CfgMgr.inst) : hero.sync < 1);
        var strongestFirst = HeroOrder.StrongestFirst(offered);
        rolesList = [.. sort == StrongestFirst ? strongestFirst : strongestFirst.Reverse()];
        itemsList = cost.IsHeroes ? [.. cost.Tokens(info!.cfg.Camp).SelectMany(token => FreeTokens(token, others))] : [];

        m_heroList.SelectionMode = cost.IsHeroes ? SelectionMode.Many : SelectionMode.One;
        m_heroList.SelectionLimit = count;
        m_heroList.DeselectAll();
        m_heroList.numItems = itemsList.Count + rolesList.Count;
        m_empty.visible = m_heroList.numItems == 0;
        for (int i = 0; i < rolesList.Count; i++)
            if (selectUIDs.Contains(rolesList[i].id)) m_heroList.Select(itemsList.Count + i);
        onRoleSelect();
    }

    /// <summary>Shows how many heroes are picked, and which ones are needed.</summary>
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
        // A token looks like a card with an unknown hero.
        else card.initMirror(itemsList[index].id);
        card.m_fight.visible = hero != null && UsefulStuff.checkHeroInForm(hero.id);
        button.m_sync.visible = hero is { sync: > 0 } && !card.m_fight.visible;
    }

    /// <summary>一键选择: one tap picks the first entries. Heroes that the player still needs can only be picked by hand.</summary>
    public void okSelectBtnOnClick()
    {
        m_heroList.DeselectAll();
        var cost = Cost;
        bool IsSpare(int index)
        {
            var hero = HeroAt(index);
            return !cost.IsHeroes || hero == null || HeroBadges.IsSpare(hero, cost.Kind);
        }
        bool IsCopyOfTarget(int index) => cost.IsHeroes && HeroAt(index)?.heroId == m_info!.m_httpInfo!.heroId;

        // The slot for copies of the target accepts nothing else, so the other slots use copies last.
        int[] picked = [.. Enumerable.Range(0, m_heroList.numItems).Where(IsSpare).OrderBy(IsCopyOfTarget).Take(m_count)];
        foreach (int index in picked) m_heroList.Select(index, scrollToView: true);
        if (picked.Length == 0) UIMgr.Ins.showToast("没有可以一键选择的英雄");
        onRoleSelect();
    }

    public void okBtnOnClick() => close();
    public void closeBtnOnClick() => close();

    /// <summary>The ids of the picked heroes and tokens.</summary>
    public string[] getUIDList() => [.. m_heroList.SelectedIndexes().Select(index => HeroAt(index)?.id ?? IdText(itemsList[index].id))];

    public override void onClosed()
    {
        // The close callback receives "deadMsg".
        deadMsg = getUIDList();
        m_heroList.DeselectAll();
    }

    /// <summary>The hero on this card of the list; null for a token.</summary>
    private HttpRoleInfo? HeroAt(int index) => index < itemsList.Count ? null : rolesList[index - itemsList.Count];

    /// <summary>The player's tokens with this item id that aren't picked for other slots.</summary>
    private static IEnumerable<HttpItemInfo> FreeTokens(int token, string[] others)
    {
        long free = NetworkMgr.inst.getItemCount(token) - others.Count(pick => pick == IdText(token));
        return free > 0 ? Enumerable.Repeat(NetworkMgr.inst.getItemInfo(token), (int)Math.Min(free, MaxCardsOfAToken)) : [];
    }

    private static string IdText(int token) => token.ToString(CultureInfo.InvariantCulture);
}
