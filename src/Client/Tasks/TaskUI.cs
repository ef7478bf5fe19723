using Toybox.Client;
using static Toybox.Client.NetworkTask;

namespace Main;

/// <summary>The daily, weekly and main tasks, below the chests that are opened with their medals.</summary>
[Feature(E_SYSTEM_TYPE.Task)]
public partial class TaskUI
{
    private sealed class Claims
    {
        public readonly ActionHandler Made = new();
    }

    private const double RowSeconds = .05;
    private const long HourMs = 3_600_000, MinuteMs = 60_000;

    public List<HttpTaskInfo> curTaskInfos = [];

    /// <summary>The selected chests. Main tasks have none, so the bar keeps those of the previous tab.</summary>
    private TaskBoxType box = TaskBoxType.Daily;

    /// <summary>Called by rows and chests after a claim.</summary>
    public static ActionHandler doRefresh => GameContext.Current.Get<Claims>().Made;

    private static NetworkTask Service => NetworkTask.inst;

    private ActiveTask curActiveTask => Service.BoxOf(box);
    private long endTime => box == TaskBoxType.Daily ? Service.httpTask.dailyTaskExpireAt : Service.httpTask.weeklyTaskExpireAt;

    [RedDot(Dot.Task, E_SYSTEM_TYPE.Task)]
    public static bool IsRed() => Service.IsScreenRed();

    public override void onStart()
    {
        m_status.Changed.Add(Refresh);
        m_dialog.onClose = DoClose;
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
            row.Appear(row.m_show, i * RowSeconds);
        }
    }

    public void DoRefresh()
    {
        bool isMain = m_status.SelectedPage == "Main";
        if (!isMain) box = m_status.SelectedPage == "Daily" ? TaskBoxType.Daily : TaskBoxType.Weekly;
        var all = Service.httpTask;
        var tab = isMain ? all.mainline : box == TaskBoxType.Daily ? all.daily : all.weekly;
        var curBaseTaskInfos = tab.FindAll(static task => task.unlocked && RowOf(task).groupId == TaskGroup.Screen);
        curTaskInfos = Sorted(curBaseTaskInfos.Where(task => Service.CheckPreviousInfo(curBaseTaskInfos, task) && !(isMain && task.rewarded)));

        m_treasure.Init(curActiveTask);
        m_taskList.Show<TaskNode, HttpTaskInfo>(curTaskInfos, static (row, task) => row.Init(task));
        m_allDone.visible = curTaskInfos.Count == 0;
        RefreshRed();
    }

    public void RefreshRed()
    {
        Show(m_dailyBtn, Service.GetTasksRed(TaskListType.Daily) || Service.GetTasksRed(TaskBoxType.Daily));
        Show(m_weekBtn, Service.GetTasksRed(TaskListType.Weekly) || Service.GetTasksRed(TaskBoxType.Weekly));
        Show(m_mainBtn, Service.GetTasksRed(TaskListType.Mainline));

        static void Show(IntegralStackBtn tab, bool isRed) => tab.m_isRed.SelectedPage = isRed ? "YES" : "NO";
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
