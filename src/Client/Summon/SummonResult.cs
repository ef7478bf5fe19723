using Toybox.Client;

namespace Main;

/// <summary>The card of one summoned hero, over his model, or the list of all results.</summary>
public partial class SummonResult
{
    private const int CardsInARow = 5;
    private const float SingleCardScale = 2;
    private const double FadeSeconds = .3, AfterRare = .3, AfterCommon = .1, MinSeconds = 1;

    private int m_type, drawSize;

    public static bool IsHero(HttpResultItem line) => line.itemType == (int)rewardItem.RewardType.英雄2;

    private UiList Cards => m_heroResultList.m_heroList;

    public override void onStart()
    {
        needCache = true;
        m_block.onClick.Add(close);
        m_okBtn.onClick.Add(BackToPools);
        m_againBtn.onClick.Add(againBtnOnClick);
        m_againBtn.IsCostly = true;
        (Cards.ColumnCount, Cards.ColumnGap, Cards.RowGap) = (CardsInARow, 6, 30);
        (Cards.Align, Cards.VerticalAlign) = (.5f, .5f);
    }

    public override void onOpened() => BackToPools();

    public void onOpened(HttpResultItem hero)
    {
        var row = UsefulStuff.toRoleCfg(hero.itemTypeId);
        m_state.SelectedPage = "hero";
        m_heroName.m_race.selectedIndex = (int)row.Camp - 1;
        m_heroName.m_heroName.init(row.id);
        m_heroName.m_heroQuality.m_quality.selectedIndex = (int)row.Quality - 1;
        m_heroName.m_heroQuality.showVfx();
        m_heroStar.setStar(row.star, true);
        // A hero with an animation of his own has his stars there.
        m_heroStar.visible = !AssetCatalog.Current.HasTemplate(row.Timeline);
        m_heroDesc.text = $"{row.Type}【{row.text}】";
        m_skillInfo.init(row.id);
        m_rank.text = $"{row.Quality}英雄降临";
        m_herald.visible = row.Quality >= RoleQuality.传说;
        m_present.Play();
    }

    public void onOpened(List<HttpResultItem> results)
    {
        var heroes = results.FindAll(IsHero);
        m_state.SelectedPage = "list";
        m_moreItem.text = DescribeExtra(results.FindAll(static line => !IsHero(line)));
        m_heroResultList.initData(heroes);
        m_heroResultList.scale = new(heroes.Count == 1 ? SingleCardScale : 1);
        m_type = UIMgr.Ins.getView<SummonUI>()!.curSummonType;
        drawSize = heroes.Count > 1 ? SummonStock.Ten : 1;
        m_againBtn.title = drawSize > 1 ? "再召十次" : "再召一次";
        m_itemIcon.Url = SummonStock.TicketIcon(m_type);
        EventMgr.Ins.OnceAFrame(this, ShowPrice, E_HttpEvent.REFRESH_ITEMS);
        ShowPrice();
        m_sumUp.Play();
        showListAni();
        CheckGuide();
    }

    public override void onClosed()
    {
        m_heroName.m_heroQuality.destoryVfx();
        m_sumUp.Stop();
        Tween.KillAll(m_again, complete: false);
        foreach (var card in ShownCards())
        {
            Tween.KillAll(card, complete: false);
            card.scale = Vector2.One;
            card.hideVfx();
        }
    }

    /// <summary>Only the first kind of item is named.</summary>
    public static string DescribeExtra(List<HttpResultItem> items)
    {
        if (items is not [var first, ..]) return "";
        var count = items.Where(item => item.itemTypeId == first.itemTypeId).Sum(static item => item.count);
        return $"此次召唤额外获得 {UsefulStuff.toItemCfg(first.itemTypeId).name}X{count}";
    }

    private void ShowPrice()
    {
        long held = SummonStock.Held(m_type), price = SummonStock.Row(m_type).num * drawSize;
        m_needCount.text = $"{UsefulStuff.isValueRed($"{held}", held, price, "#FF0000")}/{price}";
    }

    private void showListAni()
    {
        double delay = 0;
        foreach (var card in ShownCards())
        {
            bool isRare = card.m_cfg!.Quality >= RoleQuality.史诗;
            card.alpha = 0;
            card.AnimateAlpha(1, FadeSeconds).With(Ease.QuadOut).After(delay, () =>
            {
                SoundManager.inst.Play(_eSoundLayer.Effect, isRare ? "ui_star" : "summon_card");
                card.showVfx();
            });
            delay += isRare ? AfterRare : AfterCommon;
        }
        // A player who taps quickly through the heroes may tap once too often. That must not start another summon.
        m_again.visible = false;
        Tween.Wait(Math.Max(delay, MinSeconds), () => m_again.visible = true).On(m_again);
    }

    private IEnumerable<heroCfgCell> ShownCards() => Enumerable.Range(0, Cards.ChildCount).Select(Cards.ChildAt).OfType<heroCfgCell>();

    private async Task againBtnOnClick()
    {
        if (await StartMgr.inst.startSummon(drawSize, isFree: false, m_type)) close();
    }

    private void BackToPools()
    {
        close();
        UIMgr.Ins.OpenView<SummonUI>();
    }
}
