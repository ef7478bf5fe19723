using Toybox.Client;

namespace Main;

// The page where heroes are dismissed for materials.
public partial class HeroMgrUI
{
    private const int MaxDismissed = 15;

    /// <summary>The heroes to dismiss, in the order in which they were chosen.</summary>
    public readonly List<string> selectUids = [];

    /// <summary>The heroes in the list.</summary>
    private List<HttpRoleInfo> dismissable = [];

    private void BindDismissal()
    {
        m_heroList1.FillRow = renderHeroList1;
        m_heroList1.RowTapped.Add(ToggleDismissal);
        m_deleteHeroList.FillRow = (index, card) => ShowChosenHero((heroCell)card, selectUids[index]);
        m_okSelectBtn.onClick.Add(okSelectBtnOnClick);
        m_okCancelBtn.onClick.Add(okCancelBtnOnClick);
        m_deleteBtn.onClick.Add(deleteBtnOnClick);
    }

    private void renderHeroList1(int index, UiObject row)
    {
        var hero = dismissable.ElementAtOrDefault(index);
        bool isChosen = hero != null && selectUids.Contains(hero.id);
        RenderRow(row, hero, isChosen);
    }

    private void ToggleDismissal(UiEventArgs args)
    {
        int index = m_heroList1.IndexOf((UiObject)args.Data!);
        // The last cards of the list may be empty.
        if (dismissable.ElementAtOrDefault(index) is not { } hero) return;
        bool wasChosen = selectUids.Remove(hero.id);
        if (!wasChosen && selectUids.Count < MaxDismissed) selectUids.Add(hero.id);
        else if (!wasChosen) UIMgr.Ins.showToast($"一次最多遣返{MaxDismissed}名英雄");
        refreshDeleteRoot();
    }

    private void refreshDeleteRoot()
    {
        bool isAnyChosen = selectUids.Count > 0;
        m_heroList1.RefreshRows();
        m_delSelectCount.text = $"已选择 {selectUids.Count}/{MaxDismissed}";
        m_delTips1.visible = m_delTips2.visible = !isAnyChosen;
        m_itemRewardList.visible = m_okCancelBtn.visible = isAnyChosen;
        var rewards = selectUids.SelectMany(static uid => RewardsFor(Roster.Find(uid)));
        m_itemRewardList.initData(UsefulStuff.mergeRewards([.. rewards]));
        m_deleteHeroList.numItems = selectUids.Count;
    }

    /// <summary>What the player gets for a dismissed hero.</summary>
    private static IEnumerable<rewardItem> RewardsFor(HttpRoleInfo hero)
    {
        var box = UsefulStuff.toRewardBoxCfg(HeroReturn.DismissalBox(hero, CfgMgr.inst));
        // "moreItem" would add empty places to the rewards.
        return [.. box.rewards(moreItem: 0), .. HeroReturn.MaterialRefund(hero, CfgMgr.inst)];
    }

    private static void ShowChosenHero(heroCell card, string uid)
    {
        card.initRole(uid);
        // The card has no space for the level, and only heroes of level 1 can be dismissed.
        card.m_lv.visible = card.m_level.visible = false;
    }

    /// <summary>Clears the selection.</summary>
    private void okCancelBtnOnClick()
    {
        selectUids.Clear();
        refreshDeleteRoot();
    }

    /// <summary>Selects the heroes that the player doesn't need.</summary>
    private void okSelectBtnOnClick()
    {
        selectUids.Clear();
        selectUids.AddRange(HeroBadges.Surplus(dismissable).Take(MaxDismissed).Select(static hero => hero.id));
        if (selectUids.Count == 0) UIMgr.Ins.showToast("没有可以一键选择的英雄");
        refreshDeleteRoot();
    }

    private void deleteBtnOnClick()
    {
        string[] uids = [.. selectUids];
        string? warning = DismissalWarning(uids);
        if (uids.Length == 0) UIMgr.Ins.showToast("请选择英雄");
        else if (warning != null) UIMgr.Ins.openCCWindow($"{warning},是否确认遣返？", confirmCb: Dismiss);
        else Dismiss();

        void Dismiss() => NetworkMgr.inst.deleteHero(uids).Forget("a dismissal");
    }

    /// <summary>Says that one of the heroes fights, is still needed, or is at least epic. Null if the player can do without all of them.</summary>
    private static string? DismissalWarning(string[] uids)
    {
        HttpRoleInfo[] heroes = [.. uids.Select(Roster.Find)];
        if (uids.Any(UsefulStuff.checkHeroInForm)) return "含有上阵英雄";
        if (heroes.Any(HeroBadges.IsNeeded)) return "含有共鸣英雄";
        return heroes.Any(static hero => hero.cfg.Quality >= RoleQuality.史诗) ? "含有史诗以上的英雄" : null;
    }
}
