using Toybox.Client;

namespace Main;

// The page where heroes are dismissed for materials.
public partial class HeroMgrUI
{
    private const int MaxDismissed = 15;

    /// <summary>The heroes to dismiss, in the order in which they were chosen.</summary>
    public readonly List<string> selectUids = [];

    private List<HttpRoleInfo> dismissable = [];

    private void BindDismissal()
    {
        m_heroList1.FillRow = renderHeroList1;
        m_heroList1.RowTapped.Add(ToggleDismissal);
        m_deleteHeroList.FillRow = (index, card) => ShowChosen((heroCell)card, selectUids[index]);
        m_okSelectBtn.onClick.Add(okSelectBtnOnClick);
        m_okCancelBtn.onClick.Add(okCancelBtnOnClick);
        m_deleteBtn.onClick.Add(deleteBtnOnClick);
    }

    private void renderHeroList1(int index, UiObject row)
    {
        var hero = dismissable.ElementAtOrDefault(index);
        RenderRow(row, hero, hero != null && selectUids.Contains(hero.id));
    }

    private void ToggleDismissal(UiEventArgs args)
    {
        if (dismissable.ElementAtOrDefault(m_heroList1.IndexOf((UiObject)args.Data!)) is not { } hero) return;
        if (!selectUids.Remove(hero.id))
        {
            if (selectUids.Count < MaxDismissed) selectUids.Add(hero.id);
            else UIMgr.Ins.showToast($"一次最多遣返{MaxDismissed}名英雄");
        }
        refreshDeleteRoot();
    }

    private void refreshDeleteRoot()
    {
        bool isAnyChosen = selectUids.Count > 0;
        m_heroList1.RefreshRows();
        m_delSelectCount.text = $"已选择 {selectUids.Count}/{MaxDismissed}";
        m_delTips1.visible = m_delTips2.visible = !isAnyChosen;
        m_itemRewardList.visible = m_okCancelBtn.visible = isAnyChosen;
        m_itemRewardList.initData(UsefulStuff.mergeRewards([.. selectUids.SelectMany(static uid => Returns(Roster.Find(uid)))]));
        m_deleteHeroList.numItems = selectUids.Count;
    }

    private static IEnumerable<rewardItem> Returns(HttpRoleInfo hero) =>
        [.. UsefulStuff.toRewardBoxCfg(HeroReturn.DismissalBox(hero, CfgMgr.inst)).rewards(0), .. HeroReturn.MaterialRefund(hero, CfgMgr.inst)];

    private static void ShowChosen(heroCell card, string uid)
    {
        card.initRole(uid);
        // The card has no space for the level, and only heroes of level 1 can be dismissed.
        card.m_lv.visible = card.m_level.visible = false;
    }

    private void okCancelBtnOnClick()
    {
        selectUids.Clear();
        refreshDeleteRoot();
    }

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
        HttpRoleInfo[] chosen = [.. uids.Select(Roster.Find)];
        string? loss = uids.Any(UsefulStuff.checkHeroInForm) ? "含有上阵英雄"
            : chosen.Any(HeroBadges.IsNeeded) ? "含有共鸣英雄"
            : chosen.Any(static hero => hero.cfg.Quality >= RoleQuality.史诗) ? "含有史诗以上的英雄"
            : null;
        if (uids.Length == 0) UIMgr.Ins.showToast("请选择英雄");
        else if (loss != null) UIMgr.Ins.openCCWindow($"{loss},是否确认遣返？", confirmCb: Dismiss);
        else Dismiss();

        void Dismiss() => NetworkMgr.inst.deleteHero(uids).Forget("a dismissal");
    }
}
