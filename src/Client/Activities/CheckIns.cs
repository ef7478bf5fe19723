using SkiaSharp;
using Toybox.Client;

namespace Main;

/// <summary>The month's calendar: a tap on today's gift claims it.</summary>
public partial class DailyGiftUI
{
    private const int MonthDays = 30;

    public List<TaskInfo> rewardData = [];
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
        m_progress.value = httpInfo.day * 100 / MonthDays;
        m_rewardList.numItems = rewardData.Count;
    }

    public void rankItemRender(int index, UiObject cell) => ((dailyGiftCell)cell).init(rewardData[index], httpInfo);

    public void ClaimOnClick(UiEventArgs args)
    {
        if (args.Data is dailyGiftCell { m_state.SelectedPage: "today" }) NetworkMgr.inst.claimDailyGift(httpInfo.day).Forget("the day's gift");
    }
}

public partial class dailyGiftCell
{
    public void init(TaskInfo row, HttpDailyGiftInfo record)
    {
        m_title.text = row.text;
        m_state.SelectedPage = row.id > record.taskId ? "waiting" : row.id < record.taskId || record.isChecked ? "claimed" : "today";
        if (row.Reward is not [var reward, ..]) return;
        var look = ItemLook.Of(reward);
        look.ShowIcon(m_icon);
        m_quaState.selectedIndex = look.Quality;
        m_count.text = look.CountText;
    }
}

/// <summary>The gifts of a newcomer's first seven days.</summary>
public partial class NewbeeSevenUI
{
    public HttpDailyGiftInfo httpInfo = new();

    private static List<TaskInfo> Rows => CfgMgr.inst.taskCfg.getGroup(TaskGroup.Newcomer) ?? [];

    public override void onOpened()
    {
        PubUtils.openDialog(this, onClose: close);
        EventMgr.Ins.On(E_HttpEvent.REFRESH_NEWBEE, this, setReward);
        setReward();
        ShowPromisedHero();
    }

    public void setReward()
    {
        httpInfo = NetworkMgr.inst.m_httpNewbeeSevenInfo ?? new();
        m_day.selectedIndex = Math.Clamp(httpInfo.day - 1, 0, m_day.PageCount - 1);
        ItemCell2[] first = [m_reward1, m_reward2, m_reward3, m_reward4, m_reward5, m_reward6, m_reward7];
        ItemCell2[] second = [m_more1, m_more2, m_more3, m_more4, m_more5, m_more6, m_more7];
        foreach (var (i, row) in Rows.Take(first.Length).Index())
        {
            Show(first[i], row.Reward?.ElementAtOrDefault(0), i + 1);
            Show(second[i], row.Reward?.ElementAtOrDefault(1), i + 1);
            first[i].m_red.visible = IsWaiting(i + 1);
        }
        NewbeeDay[] cards = [m_card1, m_card2, m_card3, m_card4, m_card5, m_card6, m_card7];
        foreach (var (i, card) in cards.Index()) card.onClick.Set(() => claimBtnOnClick(i + 1));
        // The card of day 7 shows a name below each gift instead.
        foreach (var (card, row) in cards.SkipLast(1).Zip(Rows))
            card.m_gifts.text = string.Join('\n', (row.Reward ?? []).Select(static reward => ItemLook.Of(reward).Name));
    }

    public void claimBtnOnClick(int day)
    {
        if (IsWaiting(day)) NetworkMgr.inst.claimNewbeeSeven(day).Forget("the newcomer's gift");
    }

    private void Show(ItemCell2 cell, rewardItem? reward, int day)
    {
        cell.visible = reward != null;
        if (reward != null) cell.init(reward);
        cell.titleColor = SKColors.White;
        cell.onClick.Set(() => claimBtnOnClick(day));
        cell.m_IsEmpty.SelectedPage = day < httpInfo.day || day == httpInfo.day && httpInfo.isChecked ? "YES" : "NO";
    }

    private bool IsWaiting(int day) => day == httpInfo.day && !httpInfo.isChecked;

    private void ShowPromisedHero()
    {
        if (Rows.Find(static row => row.Reward is [{ Type: rewardItem.RewardType.英雄2 }, ..]) is not { } gift) return;
        var hero = CfgMgr.inst.roleCfg[gift.Reward![0].id];
        m_figure.Url = UsefulStuff.toKitUrl(hero.pic + "_draw");
        m_promise.text = $"{gift.text}，{hero.name}加入队伍";
    }
}
