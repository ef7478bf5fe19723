using Toybox.Client;

namespace Main;

/// <summary>The arena (积分赛, "integral"): the season's chests, the player's rank, and five opponents to choose from.</summary>
public partial class IntegralView
{
    /// <summary>Seconds between two requests while the season's countdown is at zero.</summary>
    private const double ReloadSeconds = 5;

    /// <summary>Whether new opponents can be requested: not while the icon of that button is still turning.</summary>
    private bool isRefresh = true;

    private bool isStartReloading, isChallenging;

    /// <summary>In seconds of <see cref="GameClock.RealTime"/>.</summary>
    private double reloadedAt;

    private static NetworkIntegral Service => NetworkIntegral.inst;

    public static void Open() => UIMgr.Ins.OpenView<IntegralView>();

    public override void onStart()
    {
        m_refresh.onClick.Add(OnRefreshChallenges);
        m_rank.onClick.Add(OnOpenIntegralRank);
        m_reward.onClick.Add(OnOpenIntegralReward);
        m_shop.onClick.Add(OnShopClick);
        m_coinAdd.onClick.Add(OnAddCoinClick);
        m_closeButton.onClick.Add(DoClose);
        m_selfNode.m_lineup.onClick.Add(OnSelfFormation);
    }

    public override void onOpened()
    {
        PubUtils.OpenMaxDialog(this);
        Service.onRefresh.On(this, Init);
        Service.onRefreshTreasure.On(this, m_treasure.Init);
        Init();
    }

    public override void onClosed()
    {
        base.onClosed();
        // The first visit is over. From now on, tickets alone don't light the red dot.
        Service.isEnterView = true;
        RedDots.Changed();
    }

    public override void OnUpdate()
    {
        long msLeft = Service.endTime - ServerCalendar.inst.Now;
        long minutes = Math.Max(0, msLeft) / TimeSpan.MillisecondsPerMinute;
        m_remainingHours.text = $"{minutes / 60}";
        // In spite of its name, this element shows minutes.
        m_remainingSeconds.text = $"{minutes % 60}";
        m_coinCount.text = $"{NetworkMgr.inst.getItemCount(ArenaRules.Ticket)}";
        bool mayReload = !isStartReloading && GameClock.Current.RealTime - reloadedAt >= ReloadSeconds;
        if (msLeft < 0 && mayReload) Reload().Forget("the new season");
    }

    /// <summary>Starts a fight against an opponent. Until it has started, further taps are ignored, because each would use an attempt.</summary>
    public async Task Challenge(ChallengePlayerInfo enemy)
    {
        if (isChallenging) return;
        if (!Service.HasFreeChallenge && !NetworkIntegral.HasTicket)
        {
            // openFromWindow shows where the player can get an item.
            UIMgr.Ins.openFromWindow(ArenaRules.Ticket);
            return;
        }
        isChallenging = true;
        try
        {
            Service.challenged = enemy;
            // The tutorial must show a real fight.
            bool winsWithoutFight = !IsGuided && ArenaRules.WinsWithoutFight(CfgMgr.inst, Service.selfChallengeInfo.CE, enemy.CE);
            await (winsWithoutFight ? WinWithoutFight() : OnStartBattle(enemy));
        }
        finally
        {
            isChallenging = false;
        }
    }

    private void Init()
    {
        var own = Service.selfChallengeInfo;
        m_treasure.Init();
        m_selfNode.Init(own);
        m_challengeTimes.text = $"{own.totalFightCount}";
        m_freeCount.text = $"{own.freeChallengeCount}";
        RefreshChallengeList();
        OnUpdate();
    }

    private void RefreshChallengeList()
    {
        // While new opponents are loading, the old ones are hidden. Otherwise they could be replaced just as the player taps one.
        var opponents = Service.IsReloading ? [] : Service.challengeList;
        m_integrals.Show<IntegralNode, ChallengePlayerInfo>(opponents, (row, enemy) => row.Init(this, enemy));
        m_integrals.PlayEntrance();
        m_nobody.visible = opponents.Count == 0;
        m_nobody.title = Service.IsReloading ? "正在寻找对手……" : "还没有对手，稍后再来看看";
        if (opponents.Count > 0) CheckGuide();
    }

    /// <summary>The opponent is so weak that he gives up. Reports a victory, and shows the rewards.</summary>
    private async Task WinWithoutFight()
    {
        if (await Service.OnIntegralChallenge(isWin: true) is not { } answer) return;
        SoundManager.inst.Play(_eSoundLayer.Effect, "jingle_victory");
        MessageUI.Ins.AddMessage("因为你的战力过于强大，对手被你吓跑了！");
        await MessageUI.Ins.AddMessages(answer.rewards);
    }

    private async Task OnStartBattle(ChallengePlayerInfo enemy)
    {
        // Requested for every fight, because the opponent may have changed his line-up.
        enemy.formation = await Service.OnEnemyFormation(enemy.uid);
        if (enemy.formation != null && IsOnStage) ChallengeBattle.Of<ArenaBattle>().Enter(ArenaBattle.Scene);
    }

    private async Task OnRefreshChallenges()
    {
        if (!isRefresh) return;
        isRefresh = false;
        m_refreshAni.Play(() => isRefresh = true);
        if (await Service.OnGetChallengeList(wait: true) && !IsDisposed) RefreshChallengeList();
    }

    private async Task Reload()
    {
        isStartReloading = true;
        try
        {
            await Service.Reload();
        }
        finally
        {
            isStartReloading = false;
            reloadedAt = GameClock.Current.RealTime;
        }
    }

    private static void OnOpenIntegralRank() => UIMgr.Ins.openDialog<IntegralRank>();
    private static void OnOpenIntegralReward() => UIMgr.Ins.openDialog<IntegralReward>();
    private static void OnShopClick() => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Shop6);
    private static void OnAddCoinClick() => UIMgr.Ins.openFromWindow(ArenaRules.Ticket);

    private void OnSelfFormation()
    {
        close();
        // PVP_D is the line-up that defends the player against others.
        HeroFormationUI.Enter(E_BATTLE_STAGE.PVP_D, back: Open);
    }

    private void DoClose()
    {
        // "zOrder" is the number of views that stay above the hub: all of them. So this screen is still in front while it fades out.
        StartUI.Open(StartUI.TrialsArea, zOrder: UiRoot.Ins.ChildCount);
        PubUtils.CloseMaxDialog(this, close);
    }
}
