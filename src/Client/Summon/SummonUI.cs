using Toybox.Client;

namespace Main;

/// <summary>The summon screen, in front of the town's portal: the pools, their prices and the free summon.</summary>
public partial class SummonUI
{
    private sealed record Tab(mButton Button, int Pool, string Tip);

    private const int FirstShownCamp = 3, Showcased = 4, SparkMargin = 64;

    private Tab[] tabs = [];
    private SceneObjectHost? vfx1, vfx2;

    /// <summary>The selected pool. It is kept for the next visit.</summary>
    public int curSummonType { get; private set; }

    private static StartMgr sm => StartMgr.inst;

    /// <summary>The countdown shows whole seconds, and the summon is free as soon as it shows zero.</summary>
    private bool IsFree => SummonStock.SecondsToFree(curSummonType) < 1;

    public override void onStart()
    {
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

    /// <param name="needJump">Whether to start with the high pool, or with the first one that is unlocked.</param>
    public void onOpened(bool needJump)
    {
        m_inState.SelectedPage = "choosing";
        if (needJump || curSummonType == 0)
            Show(tabs.OrderByDescending(static tab => tab.Pool == SummonPools.High).FirstOrDefault(IsOpen) ?? tabs[0]);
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
        double? left = SummonStock.SecondsToFree(curSummonType);
        m_oneBtn.m_state.SelectedPage = IsFree ? "free" : "ticket";
        m_oneBtn.m_red.visible = IsFree;
        m_freeTimeRoot.visible = left >= 1;
        if (left >= 1) m_freeTimeText.text = UsefulStuff.formatHMS((int)left);
        m_skipBtn.visible = sm.isInSummonning && !UIMgr.Ins.isOpen<SummonResult>() && UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.SummonSkip);
        refreshRed();
    }

    public void refreshRes()
    {
        int ticket = SummonStock.Row(curSummonType).item;
        m_ticketCell.setInfo(ticket, SummonStock.Held(curSummonType), () => UIMgr.Ins.openFromWindow(ticket));
        m_gemCell.setInfo(E_ITEM_EASY.gem, NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem), static () => UIMgr.Ins.openFromWindow(E_ITEM_EASY.gem));
        m_tenBtn.m_red.visible = SummonStock.HasMoreThanTen(curSummonType);
    }

    private void refreshRed()
    {
        foreach (var tab in tabs)
            tab.Button.m_rednewState.SelectedPage = !IsOpen(tab) ? "locked" : SummonStock.IsWorthADraw(tab.Pool) ? "red" : "normal";
    }

    private void Choose(Tab tab)
    {
        if (UsefulStuff.tryOpen((int)SummonPools.FeatureOf(tab.Pool))) Show(tab);
    }

    private void Show(Tab shown)
    {
        foreach (var tab in tabs) tab.Button.m_selectState.SelectedPage = tab == shown ? "selected" : "normal";
        shown.Button.m_selectAni.Play();
        m_cSummonBtns.visible = shown.Button == m_cSummonTagBtn;
        m_summonTip.text = shown.Tip;
        if (m_cSummonBtns.visible) m_campState.selectedIndex = FirstShownCamp;
        setSummonType(shown.Pool);
    }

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

    /// <summary>Shows the pool's best heroes. Pools with the same heroes show different ones.</summary>
    private void ShowBestHeroes(DrawCfg row)
    {
        var best = rewardItem.Plain(UsefulStuff.toRewardBoxCfg(row.box).random_reward)
            .Where(static entry => entry.Type == rewardItem.RewardType.英雄2)
            .Select(static entry => UsefulStuff.toRoleCfg(entry.id))
            .OrderByDescending(static hero => hero.Quality).ThenBy(hero => (hero.id + row.id) % 2)
            .Take(Showcased).ToList();
        heroCfgCell[] cards = [m_best1, m_best2, m_best3, m_best4];
        for (int i = 0; i < cards.Length; i++)
        {
            cards[i].visible = i < best.Count;
            if (i < best.Count) cards[i].initRole(best[i].id);
        }
        m_deal.Play();
    }

    private async Task playVfx()
    {
        vfx1 = await Effects.Play("Eff_planeword", m_vfxRoot1, vfx1, margin: SparkMargin);
        vfx2 = await Effects.Play("Eff_planeword", m_vfxRoot2, vfx2, margin: SparkMargin);
    }

    private Task oneBtnOnClick() => Draw(1, IsFree);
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
