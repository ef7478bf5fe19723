using Toybox.Client;

namespace Main;

// The three pages that reset one hero: to level 1, to six stars, or to nine stars.
public partial class HeroMgrUI
{
    /// <summary>One of the three pages: the kind of reset, its elements, the question before the reset, and the request.</summary>
    /// <param name="Card">The hero after the reset.</param>
    private sealed record ReturnPage(HeroReturnRule Rule, lButton Tab, heroCell Card, UiList Refund, UiObject Tips, UiButton Button,
        string Question, Func<string, Task<bool>> Send);

    // The model's distance from the camera, and its enlargement: on a screen, one unit is one pixel.
    private const int ModelDistance = 2500;
    private const float ModelScale = 125;

    /// <summary>In the order of the pages of the controller <c>rebornState</c>.</summary>
    private ReturnPage[] pages = [];
    /// <summary>The heroes in the list.</summary>
    private List<HttpRoleInfo> returnable = [];
    private SceneObjectHost? modelWapper;
    /// <summary>Counts the selected heroes. A model that arrives after another selection isn't shown.</summary>
    private int latestModelRequest;

    /// <summary>The hero to reset.</summary>
    public HttpRoleInfo? selectHero { get; private set; }

    private ReturnPage CurrentPage => pages[m_rebornState.selectedIndex];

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
            page.Tab.onClick.Add(() => OpenPage(page));
            page.Button.onClick.Add(AskToReset);
        }
        m_heroList2.FillRow = renderHeroList2;
        m_heroList2.RowTapped.Add(ChooseHero);
    }

    /// <summary>Opens one of the three pages, if its feature is unlocked.</summary>
    private void OpenPage(ReturnPage page)
    {
        // Only a check: if the feature is locked, tryOpen tells the player why.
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
        bool isChosen = hero != null && hero.id == selectHero?.id;
        RenderRow(row, hero, isChosen);
    }

    private void ChooseHero(UiEventArgs args)
    {
        int index = m_heroList2.IndexOf((UiObject)args.Data!);
        // The last cards of the list may be empty.
        if (returnable.ElementAtOrDefault(index) is not { } hero || hero == selectHero) return;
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

    /// <summary>Shows the selected hero as he is now.</summary>
    private void setBaseInfo()
    {
        m_rebornTitle.visible = selectHero != null;
        m_actorUnknown.visible = selectHero == null;
        latestModelRequest++;
        Effects.Clear(modelWapper);
        if (selectHero is not { } hero) return;
        var row = UsefulStuff.toRoleCfg(hero.heroId);
        createModel(row).Forget("the model of a hero");
        m_starRoot.setStar(hero.star, isMiddle: true);
        m_raceCell.m_raceState.selectedIndex = (int)row.Camp;
        m_levelText.text = $"{hero.level}";
        m_heroName.init(row.id);
    }

    /// <summary>Shows what the reset would lead to: the hero afterwards, and the refund.</summary>
    private void setRebornRoot()
    {
        var page = CurrentPage;
        var result = selectHero == null ? null : page.Rule.Result(selectHero, CfgMgr.inst);
        page.Tips.visible = result == null;
        page.Card.visible = page.Refund.visible = result is { Refund.Count: > 0 };
        if (result == null) return;
        page.Card.init(selectHero!.heroId, result.Hero.level, result.Hero.star);
        // The constructor fills the list.
        _ = new heroItemListController(page.Refund, result.Refund);
    }

    private void ShowCost()
    {
        var (item, count) = CurrentPage.Rule.Cost(CfgMgr.inst);
        long owned = NetworkMgr.inst.getItemCount(item);
        m_resNeed.m_icon.Url = UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(item).icon);
        string ownedText = owned < count ? UsefulStuff.strRed(UsefulStuff.ToUnit(owned)) : UsefulStuff.ToUnit(owned);
        m_resNeed.m_title.text = $"{ownedText}/{count}";
    }

    private async Task createModel(RoleProperties row)
    {
        int request = latestModelRequest;
        var model = await AssetCatalog.Current.LoadObject(row.mod);
        if (request != latestModelRequest || IsDisposed)
        {
            model.Destroy();
            return;
        }
        (modelWapper ??= new(m_actorRoot)).Content = model;
        model.Position = new(0, 0, ModelDistance);
        // Towards the camera.
        model.Angles = new(0, 180, 0);
        model.Scale = new(ModelScale);
        model.Get<Animator>()?.Play("UIShow");
        // The player can turn the model by dragging.
        model.Add<TouchMoveGraph>().gg = m_actorBtn;
    }

    private void AskToReset()
    {
        var page = CurrentPage;
        var (item, count) = page.Rule.Cost(CfgMgr.inst);
        if (selectHero is not { } hero) UIMgr.Ins.showToast("请选择英雄");
        // openFromWindow shows where the player can get an item.
        else if (NetworkMgr.inst.getItemCount(item) < count) UIMgr.Ins.openFromWindow(item);
        else
        {
            string warning = UsefulStuff.checkHeroInForm(hero.id) ? "英雄已上阵，" : "";
            UIMgr.Ins.openBBWindow(warning + page.Question, item, count, rightCb: () => page.Send(hero.id).Forget("resetting a hero"));
        }
    }
}
