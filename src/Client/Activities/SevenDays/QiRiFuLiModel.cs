using Toybox.Client;

namespace Shop.Model;

public readonly record struct SimpleTask(SevenDayEntry Entry, TaskDetail Record, TaskDetail? Detail, TaskInfo? Row);

public readonly record struct ShopTask(SevenDayEntry Entry, TaskShop Shop);

/// <summary>The latest state of the seven-day event from the server.</summary>
public static class QiRiFuLiModel0
{
    private const double DayMs = 86_400_000;

    private sealed class State
    {
        public SevenDayActivity? Activity;
        public SimpleTask[] SimpleTasks = [];
        public ShopTask[] ShopTasks = [];
    }

    private static State Own => GameContext.Current.Get<State>();

    public static SevenDayRewardBox? boxData => Own.Activity?.sevenDayRewardBox;
    public static List<SevenDayEntry> allTasks => Own.Activity?.tasks ?? [];
    public static SimpleTask[] simpleTasks => Own.SimpleTasks;
    public static ShopTask[] shopTasks => Own.ShopTasks;

    /// <summary>The current day, 0 for the first, calculated from the end of the account's event. Rounded, because a day may have 23 or 25 hours.</summary>
    public static int day =>
        Own.Activity is { } activity ? SevenDayActivity.Days - 1 - (int)Math.Round((activity.expireAt - ServerCalendar.inst.DayEnd) / DayMs) : 0;

    public static bool IsOver => day >= SevenDayActivity.Days;

    internal static void Store(SevenDayActivity activity)
    {
        Own.Activity = activity;
        Own.SimpleTasks =
        [
            .. from entry in activity.tasks
               where entry.mode != SevenDayEntry.ShopMode
               let record = Json.Read<TaskDetail>(entry.data)
               where record != null
               let row = CfgMgr.inst.taskCfg[record.id]
               select new SimpleTask(entry, record, null, row.id > 0 ? row : null),
        ];
        Own.ShopTasks =
        [
            .. from entry in activity.tasks
               where entry.mode == SevenDayEntry.ShopMode
               let shop = Json.Read<TaskShop>(entry.data)
               where shop != null
               select new ShopTask(entry, shop),
        ];
    }

    internal static void Store(SevenDayRewardBox boxes) => Own.Activity?.sevenDayRewardBox = boxes;
}

/// <summary>The server calls of the seven-day event. A call that fails shows the player the reason and returns null.</summary>
public static class QiRiFuLiModel
{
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

    /// <summary>Reads the whole event. Returns false on failure, and keeps the old state.</summary>
    public static Task<bool> ReInit(bool wait = true) =>
        Requests.Refresh<SevenDayActivity>(Tasks._1七日福利全部信息, null, QiRiFuLiModel0.Store, wait);

    /// <summary>Reads the points bar alone.</summary>
    public static Task<bool> GetSevenDayActivityRewardBox() =>
        Requests.Refresh<SevenDayRewardBox>(Tasks._2单独获取七日福利宝箱信息, null, QiRiFuLiModel0.Store);

    public static Task<TaskDetail[]?> GetTaskById(int[] taskId) => Requests.ChangeAndGet<TaskDetail[]>(Tasks._3根据ID获取任务信息, new { taskId });

    public static Task<HttpResultItem[]?> ReceiveReward(int[] taskId) => Requests.ChangeAndGet<HttpResultItem[]>(Tasks._4收取任务奖励, new { taskId });

    public static Task<HttpResultItem[]?> OpenSevenDayRewardBox(int[] medalCount) =>
        Requests.ChangeAndGet<HttpResultItem[]>(Tasks._5打开七日福利宝箱, new { medalCount });

    public static Task<TaskShopGoods?> Shop_Buy(int shopId, int goodsId, int count) =>
        Requests.ChangeAndGet<TaskShopGoods>(Tasks._7购买商品, new { shopId, goodsId, count });

    /// <summary>Fetches the missing task details of a day, counted from 0.</summary>
    public static async Task SetDay(int day)
    {
        var pending = Array.FindAll(QiRiFuLiModel0.simpleTasks, task => task.Entry.day == day + 1 && task.Detail == null);
        if (pending.Length == 0) return;
        var details = await GetTaskById(Array.ConvertAll(pending, static task => task.Record.id)) ?? [];
        // The event may have been read again meanwhile.
        var tasks = QiRiFuLiModel0.simpleTasks;
        foreach (var task in pending)
        {
            int place = Array.FindIndex(tasks, other => other.Entry.id == task.Entry.id);
            if (place >= 0) tasks[place] = tasks[place] with { Detail = Array.Find(details, detail => detail.id == task.Record.id) };
        }
    }
}
