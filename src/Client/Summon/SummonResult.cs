using Toybox.Client;

namespace Main;

/// <summary>The results of a summon. Shows first each hero by himself, with his model behind the texts, and at the end the list of all.</summary>
public partial class SummonResult
{
    private const int CardsInARow = 5;
    /// <summary>The gaps between cards, in pixels.</summary>
    private const int ColumnGap = 6, RowGap = 30;
    private const float SingleCardScale = 2;
    /// <summary>
    /// The seconds in which a card appears, and those from a card to the next one. The best cards are large and bright when they appear, so more
    /// than two in a second could cause a seizure.
    /// </summary>
    private const double FadeSeconds = .3, AfterBest = .5, AfterRare = .3, AfterCommon = .1;
    /// <summary>The button for another summon appears after this time at the earliest.</summary>
    private const double MinSecondsBeforeAgain = 1;

    /// <summary>The pool, and how many heroes were summoned at once: 1 or 10.</summary>
    private int m_type, drawSize;

    public static bool IsHero(HttpResultItem result) => result.itemType == (int)rewardItem.RewardType.英雄2;

    private UiList Cards => m_heroResultList.m_heroList;

    public override void onStart()
    {
        // Kept after closing, because it opens again for each hero.
        needCache = true;
        m_block.onClick.Add(close);
        m_okBtn.onClick.Add(BackToPools);
        m_againBtn.onClick.Add(againBtnOnClick);
        // The button ignores accidental taps, because it spends tickets without asking first.
        m_againBtn.IsCostly = true;
        (Cards.ColumnCount, Cards.ColumnGap, Cards.RowGap) = (CardsInARow, ColumnGap, RowGap);
        // Centred.
        (Cards.Align, Cards.VerticalAlign) = (.5f, .5f);
    }

    /// <summary>Called when the screen is opened again without data. There is then nothing to show.</summary>
    public override void onOpened() => BackToPools();

    /// <summary>Shows one hero.</summary>
    public void onOpened(HttpResultItem hero)
    {
        var row = UsefulStuff.toRoleCfg(hero.itemTypeId);
        m_state.SelectedPage = "hero";
        // The pages of these controllers begin with camp 1 and quality 1.
        m_heroName.m_race.selectedIndex = (int)row.Camp - 1;
        m_heroName.m_heroName.init(row.id);
        m_heroName.m_heroQuality.m_quality.selectedIndex = (int)row.Quality - 1;
        m_heroName.m_heroQuality.showVfx();
        m_heroStar.setStar(row.star, isMiddle: true);
        // A hero with an animation of his own has his stars there.
        m_heroStar.visible = !AssetCatalog.Current.HasTemplate(row.Timeline);
        m_heroDesc.text = $"{row.Type}【{row.text}】";
        m_skillInfo.init(row.id);
        m_rank.text = $"{row.Quality}英雄降临";
        m_herald.visible = row.Quality >= RoleQuality.传说;
        m_present.Play();
    }

    /// <summary>Shows the list of all results.</summary>
    public void onOpened(List<HttpResultItem> results)
    {
        var heroes = results.FindAll(IsHero);
        m_state.SelectedPage = "list";
        m_moreItem.text = DescribeExtra(results.FindAll(static result => !IsHero(result)));
        m_heroResultList.initData(heroes);
        m_heroResultList.scale = new(heroes.Count == 1 ? SingleCardScale : 1);
        // The summon screen is kept even when it is closed, so it always exists here.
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

    /// <summary>The text about the items that the player gets in addition to the heroes. Names only the first kind of item.</summary>
    public static string DescribeExtra(List<HttpResultItem> items)
    {
        if (items is not [var first, ..]) return "";
        var count = items.Where(item => item.itemTypeId == first.itemTypeId).Sum(static item => item.count);
        return $"此次召唤额外获得 {UsefulStuff.toItemCfg(first.itemTypeId).name}X{count}";
    }

    private void ShowPrice()
    {
        long owned = SummonStock.OwnedTickets(m_type), price = SummonStock.Row(m_type).num * drawSize;
        string ownedText = owned < price ? UsefulStuff.strRed($"{owned}") : $"{owned}";
        m_needCount.text = $"{ownedText}/{price}";
    }

    /// <summary>Shows the cards one after the other, then the button for another summon.</summary>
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
            delay += card.m_cfg.Quality > RoleQuality.史诗 ? AfterBest : isRare ? AfterRare : AfterCommon;
        }
        // A player who taps quickly through the heroes may tap once too often. That must not start another summon.
        m_again.visible = false;
        Tween.Wait(Math.Max(delay, MinSecondsBeforeAgain), () => m_again.visible = true).On(m_again);
    }

    private IEnumerable<heroCfgCell> ShownCards() => Enumerable.Range(0, Cards.ChildCount).Select(Cards.ChildAt).OfType<heroCfgCell>();

    private async Task againBtnOnClick()
    {
        if (await StartMgr.inst.startSummon(drawSize, isFree: false, m_type)) close();
    }

    /// <summary>Returns to the screen on which the player chooses a pool.</summary>
    private void BackToPools()
    {
        close();
        UIMgr.Ins.OpenView<SummonUI>();
    }
}
