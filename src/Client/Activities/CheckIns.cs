using SkiaSharp;
using Toybox.Client;

namespace Main;

/// <summary>The calendar with a gift for each day of the month: a tap on today's gift claims it.</summary>
public partial class DailyGiftUI
{
    private const int MonthDays = 30;

    /// <summary>The table rows of the gifts, one for each day.</summary>
    public List<TaskInfo> rewardData = [];

    /// <summary>The player's progress, from the server.</summary>
    public HttpDailyGiftInfo httpInfo = new();

    public override void onStart()
    {
        m_rewardList.FillRow = rankItemRender;
        m_rewardList.RowTapped.Add(ClaimOnClick);
    }

    public override void onOpened()
    {
        PubUtils.openDialog(this, onClose: close);
        rewardData = CfgMgr.inst.taskCfg.getGroup(TaskGroup.Calendar) ?? [];
        EventMgr.Ins.On(E_HttpEvent.REFRESH_DAILY, this, refresh);
        refresh();
    }

    public void refresh()
    {
        httpInfo = NetworkMgr.inst.m_httpDailyGiftInfo ?? new();
        m_curDay.text = $"{httpInfo.day}";
        int percent = httpInfo.day * 100 / MonthDays;
        m_progress.value = percent;
        m_rewardList.numItems = rewardData.Count;
    }

    /// <summary>Fills the cell of a day. There are no ranks here, in spite of the name.</summary>
    public void rankItemRender(int index, UiObject cell) => ((dailyGiftCell)cell).init(rewardData[index], httpInfo);

    public void ClaimOnClick(UiEventArgs args)
    {
        var cell = (dailyGiftCell)args.Data!;
        if (cell.m_state.SelectedPage == "today") NetworkMgr.inst.claimDailyGift(httpInfo.day).Forget("claiming the day's gift");
    }
}

/// <summary>The gift of one day in the calendar.</summary>
public partial class dailyGiftCell
{
    public void init(TaskInfo row, HttpDailyGiftInfo record)
    {
        m_title.text = row.text;
        m_state.SelectedPage = StateOf(row, record);
        if (row.Reward is not [var reward, ..]) return;
        var look = ItemLook.Of(reward);
        look.ShowIcon(m_icon);
        m_quaState.selectedIndex = look.Quality;
        m_count.text = look.CountText;
    }

    /// <summary>The ids of the gifts ascend with the days.</summary>
    /// <param name="record">Contains the id of today's gift.</param>
    private static string StateOf(TaskInfo row, HttpDailyGiftInfo record)
    {
        if (row.id > record.taskId) return "waiting";
        bool isToday = row.id == record.taskId;
        return isToday && !record.isChecked ? "today" : "claimed";
    }
}

/// <summary>The gifts of a new player's first seven days ("newbee" means "newbie"). Each day has one or two gifts.</summary>
public partial class NewbeeSevenUI
{
    public HttpDailyGiftInfo httpInfo = new();

    private static List<TaskInfo> Rows => CfgMgr.inst.taskCfg.getGroup(TaskGroup.Newcomer) ?? [];

    public override void onOpened()
    {
        PubUtils.openDialog(this, onClose: close);
        EventMgr.Ins.On(E_HttpEvent.REFRESH_NEWBEE, this, setReward);
        setReward();
        ShowHeroGift();
    }

    public void setReward()
    {
        httpInfo = NetworkMgr.inst.m_httpNewbeeSevenInfo ?? new();
        m_day.selectedIndex = Math.Clamp(httpInfo.day - 1, 0, m_day.PageCount - 1);
        ItemCell2[] firstGifts = [m_reward1, m_reward2, m_reward3, m_reward4, m_reward5, m_reward6, m_reward7];
        ItemCell2[] secondGifts = [m_more1, m_more2, m_more3, m_more4, m_more5, m_more6, m_more7];
        foreach (var (i, row) in Rows.Take(firstGifts.Length).Index())
        {
            int day = i + 1;
            Show(firstGifts[i], row.Reward?.ElementAtOrDefault(0), day);
            Show(secondGifts[i], row.Reward?.ElementAtOrDefault(1), day);
            firstGifts[i].m_red.visible = CanClaim(day);
        }
        NewbeeDay[] cards = [m_card1, m_card2, m_card3, m_card4, m_card5, m_card6, m_card7];
        foreach (var (i, card) in cards.Index()) card.onClick.Set(() => claimBtnOnClick(day: i + 1));
        // The card of day 7 has no such text: it shows a name below each gift.
        foreach (var (card, row) in cards.SkipLast(1).Zip(Rows))
            card.m_gifts.text = string.Join('\n', (row.Reward ?? []).Select(static reward => ItemLook.Of(reward).Name));
    }

    public void claimBtnOnClick(int day)
    {
        if (CanClaim(day)) NetworkMgr.inst.claimNewbeeSeven(day).Forget("claiming the new player's gift");
    }

    private void Show(ItemCell2 cell, rewardItem? reward, int day)
    {
        cell.visible = reward != null;
        if (reward != null) cell.init(reward);
        cell.titleColor = SKColors.White;
        // Taps go through to the card, so that a finger may move from one gift to the other.
        cell.touchable = false;
        bool isClaimed = day <= httpInfo.day && !CanClaim(day);
        cell.m_IsEmpty.SelectedPage = isClaimed ? "YES" : "NO";
    }

    private bool CanClaim(int day) => day == httpInfo.day && !httpInfo.isChecked;

    /// <summary>Shows a large picture of the hero who is one of the gifts.</summary>
    private void ShowHeroGift()
    {
        var gift = Rows.Find(static row => row.Reward?.FirstOrDefault()?.Type == rewardItem.RewardType.英雄2);
        if (gift == null) return;
        var hero = CfgMgr.inst.roleCfg[gift.Reward![0].id];
        // "draw" means a portrait.
        m_figure.Url = UsefulStuff.toKitUrl(hero.pic + "_draw");
        m_promise.text = $"{gift.text}，{hero.name}加入队伍";
    }
}
