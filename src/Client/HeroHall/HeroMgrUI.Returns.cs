using Toybox.Client;

namespace Main;

// The three pages that reset one hero: to level 1, to six stars, or to nine stars.
public partial class HeroMgrUI
{
    private sealed record ReturnPage(HeroReturnRule Rule, lButton Tab, heroCell Card, UiList Refund, UiObject Tips, UiButton Button,
        string Question, Func<string, Task<bool>> Send);

    private const int ModelOrder = 2500;
    private const float ModelScale = 125;

    private ReturnPage[] pages = [];
    private List<HttpRoleInfo> returnable = [];
    private SceneObjectHost? modelWapper;
    private int modelsAsked;

    public HttpRoleInfo? selectHero { get; private set; }

    private ReturnPage Page => pages[m_rebornState.selectedIndex];

    private void BindReturns()
    {
        var player = NetworkMgr.inst;
        pages =
        [
            new(HeroReturnRule.Reborn, m_rebornsTagBtn, m_rebornHero, m_rebornList, m_rebornTips, m_rebornBtn, "是否确认重生？", player.rebornHero),
            new(HeroReturnRule.ToSixStars, m_rollbacksTagBtn, m_rollbackHero, m_rollbackList, m_rollbackTips, m_rollbackBtn,
                "是否确认回退？", player.rollbackHero),
            new(HeroReturnRule.ToNineStars, m_revivesTagBtn, m_reviveHero, m_reviveList, m_reviveTips, m_reviveBtn,
                "是否确认转生？", player.reviveHero),
        ];
        foreach (var page in pages)
        {
            page.Tab.onClick.Add(() => TurnTo(page));
            page.Button.onClick.Add(AskToReturn);
        }
        m_heroList2.FillRow = renderHeroList2;
        m_heroList2.RowTapped.Add(ChooseHero);
    }

    private void TurnTo(ReturnPage page)
    {
        if (!UsefulStuff.tryOpen((int)page.Rule.Feature)) return;
        SelectPage(page);
        initUI();
    }

    private void SelectPage(ReturnPage shown)
    {
        m_rebornState.selectedIndex = Array.IndexOf(pages, shown);
        foreach (var page in pages) page.Tab.selected = page == shown;
    }

    private void renderHeroList2(int index, UiObject row)
    {
        var hero = returnable.ElementAtOrDefault(index);
        RenderRow(row, hero, hero != null && hero.id == selectHero?.id);
    }

    private void ChooseHero(UiEventArgs args)
    {
        if (returnable.ElementAtOrDefault(m_heroList2.IndexOf((UiObject)args.Data!)) is not { } hero || hero == selectHero) return;
        if (hero.sync > 0)
        {
            UIMgr.Ins.RefuseTap(HeroReturn.InResonance);
            return;
        }
        selectHero = hero;
        refreshRebornRoot();
    }

    private void refreshRebornRoot()
    {
        m_heroList2.RefreshRows();
        setBaseInfo();
        setRebornRoot();
    }

    private void setBaseInfo()
    {
        m_rebornTitle.visible = selectHero != null;
        m_actorUnknown.visible = selectHero == null;
        modelsAsked++;
        Effects.Clear(modelWapper);
        if (selectHero is not { } hero) return;
        var row = UsefulStuff.toRoleCfg(hero.heroId);
        createModel(row).Forget("the model of a hero");
        m_starRoot.setStar(hero.star, true);
        m_raceCell.m_raceState.selectedIndex = (int)row.Camp;
        m_levelText.text = $"{hero.level}";
        m_heroName.init(row.id);
    }

    private void setRebornRoot()
    {
        var result = selectHero == null ? null : Page.Rule.Result(selectHero, CfgMgr.inst);
        Page.Tips.visible = result == null;
        Page.Card.visible = Page.Refund.visible = result is { Refund.Count: > 0 };
        if (result == null) return;
        Page.Card.init(selectHero!.heroId, result.Hero.level, result.Hero.star);
        _ = new heroItemListController(Page.Refund, result.Refund);
    }

    private void ShowCost()
    {
        var (item, count) = Page.Rule.Cost(CfgMgr.inst);
        long held = NetworkMgr.inst.getItemCount(item);
        m_resNeed.m_icon.Url = UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(item).icon);
        m_resNeed.m_title.text = $"{UsefulStuff.isValueRed(UsefulStuff.ToUnit(held), held, count, "#FF0000")}/{count}";
    }

    private async Task createModel(RoleProperties row)
    {
        int asked = modelsAsked;
        var model = await AssetCatalog.Current.LoadObject(row.mod);
        if (asked != modelsAsked || IsDisposed)
        {
            model.Destroy();
            return;
        }
        (modelWapper ??= new(m_actorRoot)).Content = model;
        model.Position = new(0, 0, ModelOrder);
        model.Angles = new(0, 180, 0);
        model.Scale = new(ModelScale);
        model.Get<Animator>()?.Play("UIShow");
        model.Add<TouchMoveGraph>().gg = m_actorBtn;
    }

    private void AskToReturn()
    {
        var page = Page;
        var (item, count) = page.Rule.Cost(CfgMgr.inst);
        if (selectHero is not { } hero) UIMgr.Ins.showToast("请选择英雄");
        else if (NetworkMgr.inst.getItemCount(item) < count) UIMgr.Ins.openFromWindow(item);
        else
        {
            string warning = UsefulStuff.checkHeroInForm(hero.id) ? "英雄已上阵，" : "";
            UIMgr.Ins.openBBWindow(warning + page.Question, item, count, rightCb: () => page.Send(hero.id).Forget("taking a hero back"));
        }
    }
}
