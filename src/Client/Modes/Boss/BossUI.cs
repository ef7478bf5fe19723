using SkiaSharp;
using Toybox.Client;

namespace Main;

/// <summary>The world bosses: their remaining health, and the player's ranks and attempts.</summary>
[Feature(E_SYSTEM_TYPE.WorldBoss)]
public partial class BossUI
{
    /// <summary>Milliseconds between two requests while the screen is open, because other players fight the bosses too.</summary>
    private const int PollMs = 30_000;

    /// <summary>Seconds between two requests while a countdown is at zero.</summary>
    private const double RetrySeconds = 1;

    /// <summary>The number of times for an animation that plays until it is stopped.</summary>
    private const int Endlessly = -1;

    /// <summary>Whether closing returns to the adventure hub.</summary>
    public bool isAventure;

    /// <summary>The selected boss, as a row of the table.</summary>
    private BossInfo curBossInfo = null!;

    /// <summary>Whether a request for the bosses is running.</summary>
    private bool isGetBossInfo;

    /// <summary>When the last request ended, with or without a reply, in seconds of <see cref="GameClock.RealTime"/>.</summary>
    private double requestEndedAt;

    /// <summary>The text colour from the layout. While a boss is dead, the text is white.</summary>
    private SKColor? textColor;

    private static NetworkBoss Service => NetworkBoss.inst;
    private static List<BossInfo> Rows => JsonManager.bossInfos;
    /// <summary>The server's data for the selected boss: his state ("bossInfo"), and the player's ranks ("rankInfo").</summary>
    private HttpBoss curHttpBossInfo => RecordOf(curBossInfo);

    public override void onStart()
    {
        m_bossList.FillRow = OnBossRender;
        m_bossList.RowTapped.Add(OnBossClick);
        m_shop.onClick.Add(static () => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Shop8));
        m_startChallenge.onClick.Add(DoChallenge);
        // The button ignores accidental taps, because a fight uses one of the few attempts.
        m_startChallenge.IsCostly = true;
        m_challengeCount.onClick.Add(OnBuyChallengeCount);
        textColor = m_recoverText.Color;
    }

    /// <summary>Opens with the first active boss.</summary>
    public override void onOpened() => onOpened(Rows.Find(row => row.id == Service.FirstActive?.id) ?? Rows[0]);

    public void onOpened(BossInfo boss)
    {
        PubUtils.OpenMaxDialog(this);
        m_view.onClose = () => AdventureUI.Leave(this, isAventure);
        Service.onRefreshBoss.On(this, RefreshHttpBossInfo);
        this.Every(PollMs, GetHttpBossInfo);
        Select(boss);
        CheckGuide();
    }

    public override void OnUpdate()
    {
        m_challengeCount.coinValue = Service.ChallengeCount;
        var boss = curHttpBossInfo.bossInfo;
        m_startChallenge.m_red.visible = boss.alive && NetworkBoss.IsFreeRed();
        OnUpdateTime(boss);
    }

    private void OnUpdateTime(HttpBossInfo boss)
    {
        long now = ServerCalendar.inst.Now;
        if (boss.active) ShowRecovery(boss, now);
        else ShowSeasonStart(TimeSpan.FromMilliseconds(Math.Max(0, boss.startTime - now)));

        bool isOutdated = NextChangeOf(boss) <= now || Service.IsRecoveryDue;
        bool mayRetry = GameClock.Current.RealTime - requestEndedAt >= RetrySeconds;
        if (isOutdated && mayRetry) GetHttpBossInfo();
    }

    /// <summary>When the boss appears, revives or leaves, whichever comes next.</summary>
    private static long NextChangeOf(HttpBossInfo boss)
    {
        if (!boss.active) return boss.startTime;
        return boss.alive ? boss.endTime : boss.reviveAt;
    }

    /// <summary>A boss without data from the server isn't active.</summary>
    private static HttpBoss RecordOf(BossInfo row) => Service.httpBosses.GetValueOrDefault(row.id) ?? new();

    private static string RankText(int rank) => rank < 0 ? "未上榜" : $"(第{rank}名)";

    private void OnBossRender(int index, UiObject item)
    {
        var node = (BossListNode)item;
        var row = Rows[index];
        var boss = RecordOf(row).bossInfo;
        node.m_node.init(row.boss_id, boss.lv, CfgMgr.inst.roleCfg[row.boss_id].star);
        node.m_node.m_button.SelectedPage = row == curBossInfo ? "selected" : "normal";
        node.m_node.m_isMask.SelectedPage = boss is { active: true, alive: true } ? "NO" : "YES";
        node.m_lock.visible = !boss.active;
    }

    private void OnBossClick()
    {
        // The layout's controller "c1" is the index of the tapped boss.
        var boss = Rows[m_c1.selectedIndex];
        if (boss != curBossInfo) Select(boss);
    }

    private void Select(BossInfo boss)
    {
        curBossInfo = boss;
        RefreshBossInfo();
        m_c1.selectedIndex = Rows.IndexOf(boss);
        m_appear.Play();
        GetHttpBossInfo();
    }

    /// <summary>Called with the id of a boss whose data is new.</summary>
    private void RefreshHttpBossInfo(int id)
    {
        if (id == curBossInfo.id) RefreshBossInfo();
        else RefreshList();
    }

    /// <summary>Setting the number of rows fills all of them again.</summary>
    private void RefreshList() => m_bossList.numItems = Rows.Count;

    private void RefreshBossInfo()
    {
        var boss = curHttpBossInfo.bossInfo;
        var rank = curHttpBossInfo.rankInfo;
        RefreshList();
        // "draw" means a portrait.
        m_bossPic.Url = CfgMgr.inst.roleCfg[curBossInfo.boss_id].mod + "_draw";
        m_nameIcon.text = curBossInfo.name;
        m_bossLv.text = $"{boss.lv}";
        m_des.text = curBossInfo.des;
        m_hpProgress.max = boss.hp;
        m_hpProgress.value = boss.curHp;
        m_hpValue.text = $"{boss.curHp}/{boss.hp}";
        m_honorValue.text = $"{rank.totalScore}";
        m_honorRank.text = RankText(rank.scoreRank);
        m_damageValue.text = $"{rank.maxDamage}";
        m_damageRank.text = RankText(rank.maxDamageRank);

        bool isDead = boss is { active: true, alive: false };
        m_status.SelectedPage = boss.active ? "Online" : "Offline";
        m_hpProgress.visible = m_hpValue.visible = boss.active;
        m_isKill.visible = m_bossPic.greyed = m_startChallenge.greyed = m_reviveGround.visible = isDead;
        m_startChallenge.touchable = !isDead;
        m_recoverTime.Color = m_recoverText.Color = isDead ? SKColors.White : textColor;
        if (isDead) m_breathe.Stop();
        else if (!m_breathe.IsPlaying) m_breathe.Play(times: Endlessly);
    }

    /// <summary>Counts down until the player's next attempt; for a dead boss, until he revives.</summary>
    private void ShowRecovery(HttpBossInfo boss, long now)
    {
        long end = boss.alive ? Service.bossPlayerInfo.challengeRecoveryAt : boss.reviveAt;
        long msLeft = Math.Max(0, end - now);
        m_recoverTime.visible = !boss.alive || msLeft > 0;
        m_recoverTime.text = $"{msLeft / 60_000:00}分{msLeft % 60_000 / 1000:00}秒";
        if (!boss.alive) m_recoverText.text = "后头目复活";
        else m_recoverText.text = msLeft > 0 ? "后恢复一次" : "挑战头目可获得丰厚奖励";
    }

    private void ShowSeasonStart(TimeSpan left)
    {
        m_day.text = $"{left.Days}";
        m_hour.text = $"{left.Hours:00}";
        m_minute.text = $"{left.Minutes:00}";
        m_second.text = $"{left.Seconds:00}";
    }

    /// <summary>Requests all bosses, because the list shows all of them.</summary>
    private void GetHttpBossInfo()
    {
        if (!isGetBossInfo) Request().Forget("the world bosses");

        async Task Request()
        {
            isGetBossInfo = true;
            try
            {
                await Service.OnGetBossInfo([.. Rows.Select(static row => row.id)]);
            }
            finally
            {
                isGetBossInfo = false;
                requestEndedAt = GameClock.Current.RealTime;
            }
        }
    }

    private void DoChallenge()
    {
        if (Service.ChallengeCount <= 0) MessageUI.Ins.AddMessage("没有挑战次数,可购买挑战次数继续挑战~");
        else ChallengeBattle.Of<BossBattle>().Challenge(curBossInfo, curHttpBossInfo.bossInfo);
    }

    private static void OnBuyChallengeCount() =>
        UIMgr.Ins.OpenView<ShopCheckUI>().Init(E_ITEM_EASY.gem, "一次头目挑战", BossRules.ChallengePrice, DoBuyChallengeCount);

    private static void DoBuyChallengeCount()
    {
        // openFromWindow shows where the player can get an item.
        if (NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem) < BossRules.ChallengePrice) UIMgr.Ins.openFromWindow(E_ITEM_EASY.gem);
        else Service.BuyChallengeCount().Forget("buying a challenge");
    }
}
