using Toybox.Client;

namespace Main;

/// <summary>The summon screen, in front of the town's portal: the pools, their prices and the free summon.</summary>
public partial class SummonUI
{
    private sealed record Tab(mButton Button, int Pool, string Tip);

    /// <summary>The camp that is selected when the player opens the tab for summons by camp.</summary>
    private const int FirstShownCamp = 3;
    /// <summary>How many of a pool's best heroes are shown.</summary>
    private const int ShownHeroes = 4;
    /// <summary>How far the sparks reach beyond their element, in pixels.</summary>
    private const int SparkMargin = 64;

    private Tab[] tabs = [];
    /// <summary>The sparks on both sides of the portal.</summary>
    private SceneObjectHost? vfx1, vfx2;

    /// <summary>The selected pool. It is kept for the next visit.</summary>
    public int curSummonType { get; private set; }

    private static StartMgr sm => StartMgr.inst;

    /// <summary>Whether the next summon is free. The countdown shows whole seconds, so this is true as soon as it shows zero.</summary>
    private bool IsFree => SummonStock.SecondsToFree(curSummonType) < 1;

    public override void onStart()
    {
        // The closed screen is kept, and with it the selected pool.
        needCache = true;
        tabs =
        [
            new(m_nSummonTagBtn, SummonPools.Normal, "召唤可获得 1星~5星 英雄"),
            new(m_hSummonTagBtn, SummonPools.High, "召唤可获得 3星~5星 英雄"),
            new(m_fSummonTagBtn, SummonPools.Friend, "召唤可获得 2星~5星 英雄"),
            new(m_cSummonTagBtn, SummonPools.OfCamp(FirstShownCamp), "召唤可获得 4星~5星 英雄"),
        ];
        foreach (var tab in tabs) tab.Button.onClick.Add(() => Choose(tab));
        m_campState.Changed.Add(campOnChanged);
        m_oneBtn.onClick.Add(oneBtnOnClick);
        m_tenBtn.onClick.Add(tenBtnOnClick);
        m_skipBtn.onClick.Add(skipBtnOnClick);
        m_returnBtn.onClick.Add(returnBtnOnClick);
        // These buttons ignore accidental taps, because they spend tickets without asking first.
        m_oneBtn.m_face.IsCostly = m_tenBtn.m_face.IsCostly = true;
        m_oneBtn.m_title.text = "召唤一次";
        m_tenBtn.m_title.text = "召唤十次";
    }

    /// <summary>Called when the player returns from the results: keeps the pool, and reloads its countdown.</summary>
    public override void onOpened()
    {
        onOpened(needJump: false);
        Requests.IgnoreLostConnection(static () => NetworkMgr.inst.InBackground(NetworkMgr.inst.GetSummonInfos)).Forget("the free draws");
    }

    /// <param name="needJump">True to select the high pool, or the first unlocked one if it is locked; false to keep the selected pool.</param>
    public void onOpened(bool needJump)
    {
        m_inState.SelectedPage = "choosing";
        if (needJump || curSummonType == 0)
        {
            var highPoolFirst = tabs.OrderByDescending(static tab => tab.Pool == SummonPools.High);
            Show(highPoolFirst.FirstOrDefault(IsOpen) ?? tabs[0]);
        }
        EventMgr.Ins.OnceAFrame(this, refreshRes, E_HttpEvent.REFRESH_ITEMS, E_HttpEvent.REFRESH_RES);
        refreshRes();
        OnUpdate();
        m_enter.Play();
        playVfx().Forget("the sparks of the summon screen");
        CheckGuide();
    }

    public override void onClosed() => sm.CancelSummon();

    public override void OnUpdate()
    {
        double? secondsLeft = SummonStock.SecondsToFree(curSummonType);
        m_oneBtn.m_state.SelectedPage = IsFree ? "free" : "ticket";
        m_oneBtn.m_red.visible = IsFree;
        m_freeTimeRoot.visible = secondsLeft >= 1;
        if (secondsLeft >= 1) m_freeTimeText.text = UsefulStuff.formatHMS((int)secondsLeft);
        m_skipBtn.visible = sm.isInSummonning && !UIMgr.Ins.isOpen<SummonResult>() && UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.SummonSkip);
        refreshRed();
    }

    public void refreshRes()
    {
        int ticket = SummonStock.Row(curSummonType).item;
        // openFromWindow shows where the player can get an item.
        m_ticketCell.setInfo(ticket, SummonStock.OwnedTickets(curSummonType), () => UIMgr.Ins.openFromWindow(ticket));
        m_gemCell.setInfo(E_ITEM_EASY.gem, NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem), static () => UIMgr.Ins.openFromWindow(E_ITEM_EASY.gem));
        m_tenBtn.m_red.visible = SummonStock.HasMoreThanTen(curSummonType);
    }

    private void refreshRed()
    {
        foreach (var tab in tabs)
            tab.Button.m_rednewState.SelectedPage = !IsOpen(tab) ? "locked" : SummonStock.HasRedDot(tab.Pool) ? "red" : "normal";
    }

    private void Choose(Tab tab)
    {
        // Only a check: if the feature is locked, tryOpen tells the player why.
        if (UsefulStuff.tryOpen((int)SummonPools.FeatureOf(tab.Pool))) Show(tab);
    }

    private void Show(Tab shown)
    {
        foreach (var tab in tabs) tab.Button.m_selectState.SelectedPage = tab == shown ? "selected" : "normal";
        shown.Button.m_selectAni.Play();
        m_cSummonBtns.visible = shown.Button == m_cSummonTagBtn;
        m_summonTip.text = shown.Tip;
        // This selects a pool, too, but only if another camp was selected before.
        if (m_cSummonBtns.visible) m_campState.selectedIndex = FirstShownCamp;
        setSummonType(shown.Pool);
    }

    /// <summary>The pages of this controller are the camps.</summary>
    private void campOnChanged() => setSummonType(SummonPools.OfCamp(m_campState.selectedIndex));

    private void setSummonType(int pool)
    {
        curSummonType = pool;
        var row = SummonStock.Row(pool);
        m_poolName.text = row.name;
        m_oneBtn.m_itemIcon.Url = m_tenBtn.m_itemIcon.Url = SummonStock.TicketIcon(pool);
        m_oneBtn.m_itemCount.text = $"{row.num}";
        m_tenBtn.m_itemCount.text = $"{row.num * SummonStock.Ten}";
        ShowBestHeroes(row);
        refreshRes();
    }

    /// <summary>Shows the best heroes that the pool can give.</summary>
    private void ShowBestHeroes(DrawCfg row)
    {
        var heroes = rewardItem.Plain(UsefulStuff.toRewardBoxCfg(row.box).random_reward)
            .Where(static entry => entry.Type == rewardItem.RewardType.英雄2)
            .Select(static entry => UsefulStuff.toRoleCfg(entry.id));
        // Neighbouring pools may contain the same heroes. One shows those with even ids first, the other those with odd ids.
        var best = heroes.OrderByDescending(static hero => hero.Quality)
            .ThenBy(hero => (hero.id + row.id) % 2)
            .Take(ShownHeroes).ToList();
        heroCfgCell[] cards = [m_best1, m_best2, m_best3, m_best4];
        for (int i = 0; i < cards.Length; i++)
        {
            cards[i].visible = i < best.Count;
            if (i < best.Count) cards[i].initRole(best[i].id);
        }
        m_deal.Play();
        if (UiStage.Current.IsTappedQuickly) m_deal.Stop();
    }

    private async Task playVfx()
    {
        vfx1 = await Effects.Play("Eff_planeword", m_vfxRoot1, vfx1, margin: SparkMargin);
        vfx2 = await Effects.Play("Eff_planeword", m_vfxRoot2, vfx2, margin: SparkMargin);
    }

    private Task oneBtnOnClick() => Draw(count: 1, IsFree);
    private Task tenBtnOnClick() => Draw(SummonStock.Ten, isFree: false);

    private async Task Draw(int count, bool isFree)
    {
        if (await sm.startSummon(count, isFree, curSummonType)) m_inState.SelectedPage = "summoning";
        else GuideAfterFailure();
    }

    private void skipBtnOnClick()
    {
        sm.skipSummon();
        m_skipBtn.visible = false;
    }

    private void returnBtnOnClick()
    {
        close();
        StartUI.Open(StartUI.HomeArea);
    }

    private static bool IsOpen(Tab tab) => UsefulStuff.checkOpen((int)SummonPools.FeatureOf(tab.Pool));
}
