using Toybox.Client;
using static Toybox.Client.NetworkTask;

namespace Main;

/// <summary>The daily, weekly and main tasks, below the chests that are opened with their medals.</summary>
[Feature(E_SYSTEM_TYPE.Task)]
public partial class TaskUI
{
    /// <summary>Kept in the game's context, because several games can run in one program.</summary>
    private sealed class Claims
    {
        public readonly ActionHandler OnClaimed = new();
    }

    /// <summary>How much later each row appears than the one before it, in seconds.</summary>
    private const double DelayPerRow = .05;

    private const long HourMs = 3_600_000, MinuteMs = 60_000;

    /// <summary>The tasks that are shown.</summary>
    public List<HttpTaskInfo> curTaskInfos = [];

    /// <summary>Whether the daily or the weekly chests are shown. Main tasks have none, so the bar keeps those of the previous tab.</summary>
    private TaskBoxType box = TaskBoxType.Daily;

    /// <summary>Called by rows and chests after a claim.</summary>
    public static ActionHandler doRefresh => GameContext.Current.Get<Claims>().OnClaimed;

    private static NetworkTask Service => NetworkTask.inst;

    private ActiveTask curActiveTask => Service.BoxOf(box);

    /// <summary>When the shown chests expire, in server time.</summary>
    private long endTime => box == TaskBoxType.Daily ? Service.httpTask.dailyTaskExpireAt : Service.httpTask.weeklyTaskExpireAt;

    [RedDot(Dot.Task, E_SYSTEM_TYPE.Task)]
    public static bool IsRed() => Service.IsScreenRed();

    public override void onStart()
    {
        m_status.Changed.Add(Refresh);
        m_dialog.onClose = DoClose;
        // openFromWindow shows where the player can get an item.
        m_gems.onClick.Add(static () => UIMgr.Ins.openFromWindow(E_ITEM_EASY.gem));
    }

    public override void onOpened()
    {
        PubUtils.OpenMaxDialog(this);
        m_gems.Init(E_ITEM_EASY.gem);
        doRefresh.On(this, DoRefresh);
        Service.onRefreshRed.On(this, RefreshRed);
        // A screen above this one may have completed a task, which must then move to the top.
        EventMgr.Ins.OnceAFrame(this, DoRefresh, E_CalendarEvent.NEW_DAY, E_UIEvent.CloseView);
        Refresh();
        ReadProgress().Forget("the progress of the tasks");
    }

    public override void OnUpdate()
    {
        long left = Math.Max(0, endTime - NetworkMgr.inst.serverTime);
        m_remainingHours.text = $"{left / HourMs}";
        m_remainingMinutes.text = $"{left % HourMs / MinuteMs}";
    }

    /// <summary>Shows the chosen tab from its top, row after row.</summary>
    public void Refresh()
    {
        DoRefresh();
        m_taskList.scrollPane!.ScrollToTop();
        for (int i = 0; i < m_taskList.ChildCount; i++)
        {
            var row = (TaskNode)m_taskList.ChildAt(i);
            row.Appear(row.m_show, i * DelayPerRow);
        }
    }

    /// <summary>Lists the tasks of the chosen tab again, without scrolling or animating them.</summary>
    public void DoRefresh()
    {
        bool isMain = m_status.SelectedPage == "Main";
        if (!isMain) box = m_status.SelectedPage == "Daily" ? TaskBoxType.Daily : TaskBoxType.Weekly;
        var all = Service.httpTask;
        var boxTasks = box == TaskBoxType.Daily ? all.daily : all.weekly;
        // The list of main tasks also contains those of other screens.
        var unlockedTasks = (isMain ? all.mainline : boxTasks).FindAll(static task => task.unlocked && RowOf(task).groupId == TaskGroup.Screen);
        // A task appears when the one before it is claimed. Main tasks disappear when they are claimed.
        var shownTasks = unlockedTasks.Where(task => Service.CheckPreviousInfo(unlockedTasks, task) && !(isMain && task.rewarded));
        curTaskInfos = Sorted(shownTasks);

        m_treasure.Init(curActiveTask);
        m_taskList.Show<TaskNode, HttpTaskInfo>(curTaskInfos, static (row, task) => row.Init(task));
        m_allDone.visible = curTaskInfos.Count == 0;
        RefreshRed();
    }

    public void RefreshRed()
    {
        ShowRed(m_dailyBtn, Service.GetTasksRed(TaskListType.Daily) || Service.GetTasksRed(TaskBoxType.Daily));
        ShowRed(m_weekBtn, Service.GetTasksRed(TaskListType.Weekly) || Service.GetTasksRed(TaskBoxType.Weekly));
        ShowRed(m_mainBtn, Service.GetTasksRed(TaskListType.Mainline));

        static void ShowRed(IntegralStackBtn tab, bool isRed) => tab.m_isRed.SelectedPage = isRed ? "YES" : "NO";
    }

    public void DoClose() => PubUtils.CloseMaxDialog(this, close);

    /// <summary>Called after claiming a task or a chest. The reward window is opened by the server's notification.</summary>
    internal static void AfterClaim(List<HttpResultItem>? rewards)
    {
        if (rewards == null) TellClaimFailed();
        else doRefresh.Invoke();
    }

    private async Task ReadProgress()
    {
        await Service.RefreshTaskProgress();
        if (!IsDisposed) RefreshRed();
    }
}
