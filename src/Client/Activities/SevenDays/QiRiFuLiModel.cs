using Toybox.Client;

namespace Shop.Model;

/// <summary>A task of the seven-day event.</summary>
/// <param name="Record">The player's progress, as it came with the whole event.</param>
/// <param name="Detail">The same, requested again by <see cref="QiRiFuLiModel.SetDay"/>. No screen uses this.</param>
/// <param name="Row">The task in the table; null if it isn't there.</param>
public readonly record struct SimpleTask(SevenDayEntry Entry, TaskDetail Record, TaskDetail? Detail, TaskInfo? Row)
{
    /// <summary>The day to which the task belongs, counted from 0.</summary>
    public int Day => Entry.day - 1;
}

/// <summary>The packs that the seven-day event sells on one day.</summary>
public readonly record struct ShopTask(SevenDayEntry Entry, TaskShop Shop)
{
    /// <summary>The day on which they are sold, counted from 0.</summary>
    public int Day => Entry.day - 1;
}

/// <summary>The latest state of the seven-day event (七日福利) from the server. The server calls are in <see cref="QiRiFuLiModel"/>.</summary>
public static class QiRiFuLiModel0
{
    private const double DayMs = 86_400_000;

    private sealed class State
    {
        public SevenDayActivity? Activity;
        public SimpleTask[] SimpleTasks = [];
        public ShopTask[] ShopTasks = [];
    }

    private static State Current => GameContext.Current.Get<State>();

    /// <summary>The points and the boxes that they open; null until the event has been loaded.</summary>
    public static SevenDayRewardBox? boxData => Current.Activity?.sevenDayRewardBox;

    /// <summary>Nothing reads it. All tasks and packs, as the server sends them.</summary>
    public static List<SevenDayEntry> allTasks => Current.Activity?.tasks ?? [];

    public static SimpleTask[] simpleTasks => Current.SimpleTasks;
    public static ShopTask[] shopTasks => Current.ShopTasks;

    /// <summary>Today's day of the event, 0 for the first.</summary>
    public static int day
    {
        get
        {
            if (Current.Activity is not { } activity) return 0;
            // Rounded, because a day may have 23 or 25 hours.
            int daysLeftAfterToday = (int)Math.Round((activity.expireAt - ServerCalendar.inst.DayEnd) / DayMs);
            return SevenDayActivity.Days - 1 - daysLeftAfterToday;
        }
    }

    public static bool IsOver => day >= SevenDayActivity.Days;

    internal static void Store(SevenDayActivity activity)
    {
        Current.Activity = activity;
        Current.SimpleTasks =
        [
            .. from entry in activity.tasks
               where entry.mode != SevenDayEntry.ShopMode
               let record = Json.Read<TaskDetail>(entry.data)
               where record != null
               let row = CfgMgr.inst.taskCfg[record.id]
               // The table returns an empty row with the id 0 for an unknown task.
               select new SimpleTask(entry, record, Detail: null, row.id > 0 ? row : null),
        ];
        Current.ShopTasks =
        [
            .. from entry in activity.tasks
               where entry.mode == SevenDayEntry.ShopMode
               let shop = Json.Read<TaskShop>(entry.data)
               where shop != null
               select new ShopTask(entry, shop),
        ];
    }

    internal static void Store(SevenDayRewardBox boxes) => Current.Activity?.sevenDayRewardBox = boxes;
}

/// <summary>
/// The server calls of the seven-day event (七日福利). A call that fails shows the player the reason and returns null. The replies to the first two are
/// stored in <see cref="QiRiFuLiModel0"/>.
/// </summary>
public static class QiRiFuLiModel
{
    /// <summary>
    /// The names of the calls: get the whole event, get the boxes, get tasks, claim tasks, open boxes, get shops, buy.
    /// </summary>
    public static class Tasks
    {
        public const string _1七日福利全部信息 = "task.SevenDayActivity";
        public const string _2单独获取七日福利宝箱信息 = "task.GetSevenDayActivityRewardBox";
        public const string _3根据ID获取任务信息 = "task.GetTaskById";
        public const string _4收取任务奖励 = "task.ReceiveReward";
        public const string _5打开七日福利宝箱 = "task.OpenSevenDayRewardBox";
        public const string _6根据ID获取商店信息 = "shop.ShopById";
        public const string _7购买商品 = "shop.Buy";
    }

    /// <summary>Loads the whole event. Returns false on failure, and keeps the old state.</summary>
    public static Task<bool> ReInit(bool wait = true) =>
        Requests.Refresh<SevenDayActivity>(Tasks._1七日福利全部信息, request: null, QiRiFuLiModel0.Store, wait);

    /// <summary>Loads only the points and their boxes.</summary>
    public static Task<bool> GetSevenDayActivityRewardBox() =>
        Requests.Refresh<SevenDayRewardBox>(Tasks._2单独获取七日福利宝箱信息, request: null, QiRiFuLiModel0.Store);

    /// <summary>Only reads, in spite of <c>ChangeAndGet</c>, which also returns data to the caller.</summary>
    public static Task<TaskDetail[]?> GetTaskById(int[] taskId) => Requests.ChangeAndGet<TaskDetail[]>(Tasks._3根据ID获取任务信息, new { taskId });

    public static Task<HttpResultItem[]?> ReceiveReward(int[] taskId) => Requests.ChangeAndGet<HttpResultItem[]>(Tasks._4收取任务奖励, new { taskId });

    /// <param name="medalCount">The numbers of points at which the boxes open. They identify the boxes.</param>
    public static Task<HttpResultItem[]?> OpenSevenDayRewardBox(int[] medalCount) =>
        Requests.ChangeAndGet<HttpResultItem[]>(Tasks._5打开七日福利宝箱, new { medalCount });

    public static Task<TaskShopGoods?> Shop_Buy(int shopId, int goodsId, int count) =>
        Requests.ChangeAndGet<TaskShopGoods>(Tasks._7购买商品, new { shopId, goodsId, count });

    /// <summary>Loads the missing <see cref="SimpleTask.Detail"/> of a day's tasks. No screen uses this.</summary>
    /// <param name="day">Counted from 0.</param>
    public static async Task SetDay(int day)
    {
        var tasksWithoutDetail = Array.FindAll(QiRiFuLiModel0.simpleTasks, task => task.Day == day && task.Detail == null);
        if (tasksWithoutDetail.Length == 0) return;
        var details = await GetTaskById(Array.ConvertAll(tasksWithoutDetail, static task => task.Record.id)) ?? [];
        // During the request, the event may have been loaded again. So look for each task in the current list.
        var currentTasks = QiRiFuLiModel0.simpleTasks;
        foreach (var task in tasksWithoutDetail)
        {
            int index = Array.FindIndex(currentTasks, other => other.Entry.id == task.Entry.id);
            if (index < 0) continue;
            var detail = Array.Find(details, detail => detail.id == task.Record.id);
            currentTasks[index] = currentTasks[index] with { Detail = detail };
        }
    }
}
