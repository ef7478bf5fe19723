using SkiaSharp;
using Toybox.Client;

namespace Main;

/// <summary>The world bosses: their remaining health, the player's rank, and his attempts.</summary>
[Feature(E_SYSTEM_TYPE.WorldBoss)]
public partial class BossUI
{
    private const int PollMs = 30_000;

    /// <summary>Seconds between two requests while a countdown is at zero.</summary>
    private const double AskSeconds = 1;

    /// <summary>Whether closing returns to the adventure hub.</summary>
    public bool isAventure;

    private BossInfo curBossInfo = null!;
    private bool isGetBossInfo;
    private double askedAt;
    private SKColor? paperColor;

    private static NetworkBoss Service => NetworkBoss.inst;
    private static List<BossInfo> Rows => JsonManager.bossInfos;
    private HttpBoss curHttpBossInfo => RecordOf(curBossInfo);

    public override void onStart()
    {
        m_bossList.FillRow = OnBossRender;
        m_bossList.RowTapped.Add(OnBossClick);
        m_shop.onClick.Add(static () => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Shop8));
        m_startChallenge.onClick.Add(DoChallenge);
        m_startChallenge.IsCostly = true;
        m_challengeCount.onClick.Add(OnBuyChallengeCount);
        paperColor = m_recoverText.Color;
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

        long nextChange = !boss.active ? boss.startTime : boss.alive ? boss.endTime : boss.reviveAt;
        if ((nextChange <= now || Service.IsRecoveryDue) && GameClock.Current.RealTime - askedAt >= AskSeconds) GetHttpBossInfo();
    }

    /// <summary>A boss without data from the server isn't active.</summary>
    private static HttpBoss RecordOf(BossInfo row) => Service.httpBosses.GetValueOrDefault(row.id) ?? new();

    private static string RankText(int rank) => rank < 0 ? "未上榜" : $"(第{rank}名)";

    private void OnBossRender(int index, UiObject item)
    {
        var (node, row) = ((BossListNode)item, Rows[index]);
        var boss = RecordOf(row).bossInfo;
        node.m_node.init(row.boss_id, boss.lv, CfgMgr.inst.roleCfg[row.boss_id].star);
        node.m_node.m_button.SelectedPage = row == curBossInfo ? "selected" : "normal";
        node.m_node.m_isMask.SelectedPage = boss is { active: true, alive: true } ? "NO" : "YES";
        node.m_lock.visible = !boss.active;
    }

    private void OnBossClick()
    {
        if (Rows[m_c1.selectedIndex] != curBossInfo) Select(Rows[m_c1.selectedIndex]);
    }

    private void Select(BossInfo boss)
    {
        curBossInfo = boss;
        RefreshBossInfo();
        m_c1.selectedIndex = Rows.IndexOf(boss);
        m_appear.Play();
        GetHttpBossInfo();
    }

    private void RefreshHttpBossInfo(int id)
    {
        if (id == curBossInfo.id) RefreshBossInfo();
        else m_bossList.numItems = Rows.Count;
    }

    private void RefreshBossInfo()
    {
        var (boss, rank) = (curHttpBossInfo.bossInfo, curHttpBossInfo.rankInfo);
        m_bossList.numItems = Rows.Count;
        m_bossPic.Url = CfgMgr.inst.roleCfg[curBossInfo.boss_id].mod + "_draw";
        m_nameIcon.text = curBossInfo.name;
        m_bossLv.text = $"{boss.lv}";
        m_des.text = curBossInfo.des;
        (m_hpProgress.max, m_hpProgress.value) = (boss.hp, boss.curHp);
        m_hpValue.text = $"{boss.curHp}/{boss.hp}";
        (m_honorValue.text, m_honorRank.text) = ($"{rank.totalScore}", RankText(rank.scoreRank));
        (m_damageValue.text, m_damageRank.text) = ($"{rank.maxDamage}", RankText(rank.maxDamageRank));

        bool isDead = boss is { active: true, alive: false };
        m_status.SelectedPage = boss.active ? "Online" : "Offline";
        m_hpProgress.visible = m_hpValue.visible = boss.active;
        m_isKill.visible = m_bossPic.greyed = m_startChallenge.greyed = m_reviveGround.visible = isDead;
        m_startChallenge.touchable = !isDead;
        m_recoverTime.Color = m_recoverText.Color = isDead ? SKColors.White : paperColor;
        if (isDead) m_breathe.Stop();
        else if (!m_breathe.IsPlaying) m_breathe.Play(-1);
    }

    private void ShowRecovery(HttpBossInfo boss, long now)
    {
        long remain = Math.Max(0, (boss.alive ? Service.bossPlayerInfo.challengeRecoveryAt : boss.reviveAt) - now);
        m_recoverTime.visible = !boss.alive || remain > 0;
        m_recoverTime.text = $"{remain / 60_000:00}分{remain % 60_000 / 1000:00}秒";
        m_recoverText.text = !boss.alive ? "后BOSS复活" : remain > 0 ? "后恢复一次" : "参与BOSS战可获得丰厚奖励";
    }

    private void ShowSeasonStart(TimeSpan left) =>
        (m_day.text, m_hour.text, m_minute.text, m_second.text) = ($"{left.Days}", $"{left.Hours:00}", $"{left.Minutes:00}", $"{left.Seconds:00}");

    /// <summary>The list shows all bosses, so request all of them.</summary>
    private void GetHttpBossInfo()
    {
        if (!isGetBossInfo) Ask().Forget("the world bosses");

        async Task Ask()
        {
            isGetBossInfo = true;
            try
            {
                await Service.OnGetBossInfo([.. Rows.Select(static row => row.id)]);
            }
            finally
            {
                (isGetBossInfo, askedAt) = (false, GameClock.Current.RealTime);
            }
        }
    }

    private void DoChallenge()
    {
        if (Service.ChallengeCount <= 0) MessageUI.Ins.AddMessage("没有挑战次数,可购买挑战次数继续挑战~");
        else ChallengeBattle.Of<BossBattle>().Challenge(curBossInfo, curHttpBossInfo.bossInfo);
    }

    private static void OnBuyChallengeCount() =>
        UIMgr.Ins.OpenView<ShopCheckUI>().Init(E_ITEM_EASY.gem, "一次BOSS挑战", BossRules.ChallengePrice, DoBuyChallengeCount, "购买");

    private static void DoBuyChallengeCount()
    {
        if (NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem) < BossRules.ChallengePrice) UIMgr.Ins.openFromWindow(E_ITEM_EASY.gem);
        else Service.BuyChallengeCount().Forget("buying a challenge");
    }
}
