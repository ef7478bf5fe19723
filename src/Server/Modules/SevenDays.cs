namespace Toybox.Server;

/// <summary>
/// The seven-day event (七日福利, "QiRi"), which begins when the player first opens it. Every day brings new tasks and a shop with packs. Tasks bring
/// points, and points open reward boxes. The tasks are claimed through <see cref="TaskLists"/>, and the packs are bought through
/// <see cref="Shops"/>. Both ask this class whether their day has come.
/// </summary>
public sealed class SevenDays : Module
{
    private const string EventIsOver = "七日福利已结束";

    [Call("task.SevenDayActivity", Feature = E_SYSTEM_TYPE.QiRi)]
    private SevenDayActivity DescribeEvent(Player player) => new()
    {
        expireAt = World.Clock.StartOfDay(FirstDay(player) + SevenDayActivity.Days),
        sevenDayRewardBox = DescribeBoxes(player),
        tasks = Tables.activity7Cfg.cfgData.ConvertAll(row => new SevenDayEntry
        {
            id = row.id, day = row.day, mode = row.mode, titleName = row.titleName, activityTaskId = row.taksId,
            // An entry is a shop or a task, and "taksId" is the id of either.
            data = row.mode == SevenDayEntry.ShopMode
                ? Json.Write(DescribeShop(player, row.taksId))
                : Json.Write(TaskLists.DescribeInDetail(player, Tables.taskCfg[row.taksId])),
        }),
    };

    [Call("task.GetSevenDayActivityRewardBox", Feature = E_SYSTEM_TYPE.QiRi)]
    private SevenDayRewardBox DescribeBoxes(Player player)
    {
        int points = (int)player.Items.Held(SevenDayActivity.PointsItem);
        var opened = player.ReadOnly<SevenDayState>().opened;
        var boxes = Boxes.Select(box => new RewardBox
        {
            medalCount = box.Points,
            taskCompleted = points >= box.Points,
            rewarded = opened.Contains(box.Points),
            // The fixed contents. Other callers also ask for empty places, which they fill themselves.
            rewards = [.. Tables.rewardBoxCfg[box.Row].rewards(moreItem: 0).Select(player.ToResultItem)],
        });
        return new() { progress = points, rewardBox = [.. boxes] };
    }

    /// <summary>Opens all these boxes. If one of them can't be opened, the call is refused and all stay closed.</summary>
    [Call("task.OpenSevenDayRewardBox", Feature = E_SYSTEM_TYPE.QiRi)]
    private List<HttpResultItem> OpenBoxes(Player player, BoxesRequest request)
    {
        Refusal.If(request.medalCount.Length == 0, "请选择宝箱");
        var boxes = DescribeBoxes(player).rewardBox;
        List<HttpResultItem> lines = [];
        foreach (int points in request.medalCount)
        {
            Refusal.If(boxes.Find(box => box.medalCount == points) is not { taskCompleted: true }, "积分不足");
            Refusal.If(!player.Part<SevenDayState>().opened.Add(points), "奖励已经领取");
            lines.AddRange(player.Open(Boxes.First(box => box.Points == points).Row));
        }
        player.SendEvent(E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_REWARD, lines);
        return lines;
    }

    /// <summary>After the event's end, its tasks make no more progress.</summary>
    internal static bool IsOver(Player player)
    {
        int firstDay = player.ReadOnly<SevenDayState>().firstDay;
        return firstDay > 0 && player.Today - firstDay >= SevenDayActivity.Days;
    }

    /// <summary>Gives the event points for a claimed task. Refuses the call when the task's day hasn't come yet.</summary>
    internal static List<HttpResultItem> GivePoints(Player player, TaskInfo task)
    {
        var tables = player.World.Tables;
        var row = tables.activity7Cfg.cfgData.Find(row => row.mode != SevenDayEntry.ShopMode && row.taksId == task.id);
        if (row == null) return [];
        Refusal.If(row.day > EventDay(player), "这一天的活动还没有开始");
        var points = row.mode == SevenDayEntry.ChallengeMode ? E_GLOBALPAR.七日活动活跃2 : E_GLOBALPAR.七日活动活跃1;
        return player.Give(rewardItem.Plain(tables.globalParCfg[(int)points].parameter));
    }

    /// <summary>Whether the shop belongs to the event. Refuses the call when it does, but isn't open today.</summary>
    internal static bool IsEventShop(Player player, int shop)
    {
        var row = player.World.Tables.activity7Cfg.cfgData.Find(row => row.mode == SevenDayEntry.ShopMode && row.taksId == shop);
        if (row == null) return false;
        Refusal.If(IsOver(player), EventIsOver);
        Refusal.If(row.day > EventDay(player), "这一天的活动还没有开始");
        Refusal.If(row.day < EventDay(player), "礼包已过期");
        return true;
    }

    /// <summary>The points that each box needs, and its row in the table "rewardbox".</summary>
    private IEnumerable<(int Points, int Row)> Boxes => Tables.Numbers(E_GLOBALPAR.七日福利档位).Zip(Tables.Numbers(E_GLOBALPAR.七日福利宝箱));

    /// <summary>The player's current day in the event, from 1.</summary>
    private static int EventDay(Player player) => 1 + player.Today - FirstDay(player);

    /// <summary>The day on which the event began for the player. If it hasn't begun, it begins now.</summary>
    private static int FirstDay(Player player)
    {
        int firstDay = player.ReadOnly<SevenDayState>().firstDay;
        // After the clock was set back, the first day may lie ahead.
        if (firstDay > 0) return Math.Min(firstDay, player.Today);
        // Without a valid date the start isn't stored: an event that began years ago would be over as soon as the clock is corrected.
        if (player.World.Clock.HasDate) player.Part<SevenDayState>().firstDay = player.Today;
        return player.Today;
    }

    private static TaskShop DescribeShop(Player player, int shop)
    {
        var stock = new ShopStock(player, shop);
        return new()
        {
            id = shop, name = stock.Row.name, des = stock.Row.des, shopType = (int)stock.Row.shopType,
            goods = stock.Describe().goods.ConvertAll(stock.DescribeInDetail),
        };
    }

    /// <param name="medalCount">The points that each chosen box needs.</param>
    private sealed record BoxesRequest(int[] medalCount);
}

[Part("sevenDays")]
public sealed class SevenDayState
{
    /// <summary>The day on which the player first opened the event; 0 until then.</summary>
    [StoredTime] public int firstDay;

    /// <summary>The boxes that were opened, by the points that they need.</summary>
    public HashSet<int> opened = [];
}
