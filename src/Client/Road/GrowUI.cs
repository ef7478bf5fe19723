using Toybox.Client;

namespace Main;

/// <summary>The growth road (成长之路): three tasks lead to the next rank, and each rank gives a daily reward.</summary>
[Feature(E_SYSTEM_TYPE.Road, IsDialog = true)]
public partial class GrowUI
{
    /// <summary>The points of a rank's three tasks together.</summary>
    private const int FullScore = 100;

    public HttpGrowRoadInfo m_growInfo = new();

    /// <summary>The rank that is shown. The player can look at all of them.</summary>
    public int selectRankID;

    private SceneObjectHost? sparks;

    /// <summary>The shown rank in the table.</summary>
    private GrowRewardCfg RankRow => CfgMgr.inst.growRewardCfg[selectRankID];
    private growTask[] TaskRows => [m_rankTask1, m_rankTask2, m_rankTask3];
    private bool IsCurrentRank => selectRankID == m_growInfo.rank_id;

    /// <summary>The name of the icon with the Roman numeral of a rank's badge.</summary>
    public static string getLvIcon(int lv) => lv switch { 1 => "I", 2 => "II", 3 => "III", 4 => "IV", 5 => "V", _ => "" };

    public override void onStart()
    {
        m_checkBtn.onClick.Add(checkBtnOnClick);
        m_leftBtn.onClick.Add(leftBtnOnClick);
        m_rightBtn.onClick.Add(rightBtnOnClick);
        m_rankBtn.onClick.Add(rankBtnOnClick);
        m_puppleRoot.onClick.Add(rankBtnOnClick);
        m_uprankBtn.onClick.Add(uprankBtnOnClick);
    }

    public override void onOpened()
    {
        PubUtils.openDialog(this, onClose: close);
        m_scoreName.text = UsefulStuff.toItemCfg(E_ITEM_EASY.growScore).name;
        refreshUI();
        EventMgr.Ins.On(E_HttpEvent.REFRESH_GROWROAD, this, refreshUI);
        EventMgr.Ins.OnceAFrame(this, refreshData, E_HttpEvent.REFRESH_TASK, E_CalendarEvent.NEW_DAY, E_UIEvent.CloseView);
        refreshData();
    }

    public void refreshData() => NetworkMgr.inst.InBackground(NetworkMgr.inst.getGrowRoadInfo).Forget("the growth road");

    public void refreshUI()
    {
        var road = NetworkMgr.inst.m_httpGrowRoadInfo!;
        // The road is reloaded for many reasons, but only a new rank changes the page that the player is viewing.
        if (road.rank_id != m_growInfo.rank_id) selectRankID = road.rank_id;
        m_growInfo = road;
        initUI();
    }

    public void initUI()
    {
        setBase();
        setTask();
        m_leftBtn.visible = selectRankID > 1;
        m_rightBtn.visible = selectRankID < GrowRoadRules.LastRank;
    }

    public void setBase()
    {
        m_rankName.text = RankRow.growName;
        m_rankValue.Url = UsefulStuff.toKitUrl(getLvIcon(RankRow.growLv));
        m_rankBtn.icon = UsefulStuff.toKitUrl(RankRow.growIcon);
        m_bonus.text = $"全体英雄  攻击+{RankRow.growAtk}  生命+{RankRow.growHp}";
        // The speech bubble invites the player to tap the rank's icon, which claims the daily reward.
        m_puppleRoot.visible = m_rankBtn.touchable = IsCurrentRank && m_growInfo.HasDailyReward;
    }

    public void setTask()
    {
        bool isPassed = selectRankID < m_growInfo.rank_id;
        int score = isPassed ? FullScore : 0;
        for (int i = 0; i < TaskRows.Length; i++)
        {
            // The table has the points and the ids of the three tasks as "1:2:3". The player's progress is only known for the current rank.
            int points = UsefulStuff.toCfgInt(RankRow.growScore, i, ':');
            var task = IsCurrentRank ? m_growInfo.Tasks.ElementAtOrDefault(i) : null;
            if (task != null) TaskRows[i].init(task, points);
            else TaskRows[i].init(UsefulStuff.toCfgInt(RankRow.growTask, i, ':'), isPassed, points);
            if (task is { rewarded: true }) score += points;
        }
        bool canRankUp = IsCurrentRank && m_growInfo.CanRankUp;
        m_uprankBtn.m_red.visible = canRankUp;
        m_state.SelectedPage = canRankUp ? "complete" : "tasks";
        m_hint.text = Hint(isPassed, score);
        m_growPro.value = score;
        m_growProText.text = $"{score}/{FullScore}";
        // The reward is written as "type:id:count".
        m_rankItem.init(UsefulStuff.toCfgInt(RankRow.lifetimeReward, 1, ':'), UsefulStuff.toCfgInt(RankRow.lifetimeReward, 2, ':'));
    }

    public void leftBtnOnClick() => ShowRank(selectRankID - 1);

    public void rightBtnOnClick() => ShowRank(selectRankID + 1);

    public void checkBtnOnClick() => UIMgr.Ins.openDialog<GrowRankUI>();

    public Task rankBtnOnClick() => NetworkMgr.inst.ClaimGrowDaily();

    public async Task uprankBtnOnClick()
    {
        // A reward window may cover the dialog at first.
        if (await NetworkMgr.inst.UpgradeGrowRank()) Celebration.WhenSeen(this, () => CelebratePromotion().Forget("a promotion"));
    }

    private async Task CelebratePromotion()
    {
        m_promoted.Play();
        // Passed in again, because the effect takes the place of the previous one.
        sparks = await Effects.Play("Eff_UIKuangBurst", m_sparks, sparks);
    }

    private string Hint(bool isPassed, int score)
    {
        if (isPassed) return "这个称号已经完成";
        if (!IsCurrentRank) return "完成之前的称号后开启";
        if (selectRankID < GrowRoadRules.LastRank) return "完成三个目标，晋升下一个称号";
        return score < FullScore ? "最高的称号：完成三个目标，领取最后的奖励" : "你已经走完了成长之路";
    }

    private void ShowRank(int rank)
    {
        selectRankID = Math.Clamp(rank, 1, GrowRoadRules.LastRank);
        initUI();
    }
}
