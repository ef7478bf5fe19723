using Toybox.Client;

namespace Main;

/// <summary>The growth road: three tasks lead to the next rank, and each rank gives a daily reward.</summary>
[Feature(E_SYSTEM_TYPE.Road, IsDialog = true)]
public partial class GrowUI
{
    private const int FullScore = 100;

    public HttpGrowRoadInfo m_growInfo = new();
    public int selectRankID;

    private SceneObjectHost? sparks;

    private GrowRewardCfg Row => CfgMgr.inst.growRewardCfg[selectRankID];
    private growTask[] Rows => [m_rankTask1, m_rankTask2, m_rankTask3];
    private bool IsCurrent => selectRankID == m_growInfo.rank_id;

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
        m_rankName.text = Row.growName;
        m_rankValue.Url = UsefulStuff.toKitUrl(getLvIcon(Row.growLv));
        m_rankBtn.icon = UsefulStuff.toKitUrl(Row.growIcon);
        m_bonus.text = $"全体英雄  攻击+{Row.growAtk}  生命+{Row.growHp}";
        m_puppleRoot.visible = m_rankBtn.touchable = IsCurrent && m_growInfo.HasDailyReward;
    }

    public void setTask()
    {
        bool isPassed = selectRankID < m_growInfo.rank_id;
        int score = isPassed ? FullScore : 0;
        for (int i = 0; i < Rows.Length; i++)
        {
            int points = UsefulStuff.toCfgInt(Row.growScore, i, ':');
            var task = IsCurrent ? m_growInfo.Tasks.ElementAtOrDefault(i) : null;
            if (task != null) Rows[i].init(task, points);
            else Rows[i].init(UsefulStuff.toCfgInt(Row.growTask, i, ':'), isPassed, points);
            if (task is { rewarded: true }) score += points;
        }
        m_uprankBtn.m_red.visible = IsCurrent && m_growInfo.CanRankUp;
        m_state.SelectedPage = m_uprankBtn.m_red.visible ? "complete" : "tasks";
        m_hint.text = Hint(isPassed, score);
        m_growPro.value = score;
        m_growProText.text = $"{score}/{FullScore}";
        m_rankItem.init(UsefulStuff.toCfgInt(Row.lifetimeReward, 1, ':'), UsefulStuff.toCfgInt(Row.lifetimeReward, 2, ':'));
    }

    public void leftBtnOnClick() => Browse(-1);

    public void rightBtnOnClick() => Browse(1);

    public void checkBtnOnClick() => UIMgr.Ins.openDialog<GrowRankUI>();

    public Task rankBtnOnClick() => NetworkMgr.inst.ClaimGrowDaily();

    public async Task uprankBtnOnClick()
    {
        if (await NetworkMgr.inst.UpgradeGrowRank()) Celebration.WhenSeen(this, () => Promote().Forget("a promotion"));
    }

    private async Task Promote()
    {
        m_promoted.Play();
        sparks = await Effects.Play("Eff_UIKuangBurst", m_sparks, sparks);
    }

    private string Hint(bool isPassed, int score)
    {
        if (isPassed) return "这个称号已经完成";
        if (!IsCurrent) return "完成之前的称号后开启";
        if (selectRankID < GrowRoadRules.LastRank) return "完成三个目标，晋升下一个称号";
        return score < FullScore ? "最高的称号：完成三个目标，领取最后的奖励" : "你已经走完了成长之路";
    }

    private void Browse(int step)
    {
        selectRankID = Math.Clamp(selectRankID + step, 1, GrowRoadRules.LastRank);
        initUI();
    }
}
