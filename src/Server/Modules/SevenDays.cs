namespace Toybox.Server;

/// <summary>
/// The seven-day event, which begins when the player first opens it. Its tasks are claimed through <see cref="TaskLists"/> and its packs
/// are bought through <see cref="Shops"/>; both ask this class whether their day has come.
/// </summary>
public sealed class SevenDays : Module
{
    private const string Over = "七日活动已结束";

    [Call("task.SevenDayActivity", Feature = E_SYSTEM_TYPE.QiRi)]
    private SevenDayActivity Whole(Player player) => new()
    {
        expireAt = World.Clock.Begin(FirstDay(player) + SevenDayActivity.Days),
        sevenDayRewardBox = Boxes(player),
        tasks = Tables.activity7Cfg.cfgData.ConvertAll(row => new SevenDayEntry
        {
            id = row.id, day = row.day, mode = row.mode, titleName = row.titleName, activityTaskId = row.taksId,
            data = row.mode == SevenDayEntry.ShopMode
                ? Json.Write(Packs(player, row.taksId))
                : Json.Write(TaskLists.Detail(player, Tables.taskCfg[row.taksId])),
        }),
    };

    [Call("task.GetSevenDayActivityRewardBox", Feature = E_SYSTEM_TYPE.QiRi)]
    private SevenDayRewardBox Boxes(Player player)
    {
        int points = (int)player.Items.Held(SevenDayActivity.PointsItem);
        var opened = player.ReadOnly<SevenDayState>().opened;
        var boxes = Tiers.Select(tier => new RewardBox
        {
            medalCount = tier.Points,
            taskCompleted = points >= tier.Points,
            rewarded = opened.Contains(tier.Points),
            rewards = [.. Tables.rewardBoxCfg[tier.Box].rewards(0).Select(player.ToResultItem)],
        });
        return new() { progress = points, rewardBox = [.. boxes] };
    }

    [Call("task.OpenSevenDayRewardBox", Feature = E_SYSTEM_TYPE.QiRi)]
    private List<HttpResultItem> Open(Player player, Chosen request)
    {
        Refusal.If(request.medalCount.Length == 0, "请选择宝箱");
        var boxes = Boxes(player).rewardBox;
        List<HttpResultItem> lines = [];
        foreach (int points in request.medalCount)
        {
            Refusal.If(boxes.Find(box => box.medalCount == points) is not { taskCompleted: true }, "积分不足");
            Refusal.If(!player.Part<SevenDayState>().opened.Add(points), "奖励已经领取");
            lines.AddRange(player.Open(Tiers.First(tier => tier.Points == points).Box));
        }
        player.SendEvent(E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_REWARD, lines);
        return lines;
    }

    /// <summary>After the event's end, its tasks make no more progress.</summary>
    internal static bool IsOver(Player player) =>
        player.ReadOnly<SevenDayState>().firstDay is > 0 and var first && player.Today - first >= SevenDayActivity.Days;

    /// <summary>Gives the event points for a task, unless its day hasn't come yet.</summary>
    internal static List<HttpResultItem> Score(Player player, TaskInfo task)
    {
        var tables = player.World.Tables;
        var row = tables.activity7Cfg.cfgData.Find(row => row.mode != SevenDayEntry.ShopMode && row.taksId == task.id);
        if (row == null) return [];
        Refusal.If(row.day > DayOf(player), "这一天的活动还没有开始");
        var points = row.mode == SevenDayEntry.ChallengeMode ? E_GLOBALPAR.七日活动活跃2 : E_GLOBALPAR.七日活动活跃1;
        return player.Give(rewardItem.Plain(tables.globalParCfg[(int)points].parameter) ?? []);
    }

    /// <summary>Whether the shop belongs to the event. Refuses the call when it isn't that shop's day.</summary>
    internal static bool CheckShop(Player player, int shop)
    {
        var row = player.World.Tables.activity7Cfg.cfgData.Find(row => row.mode == SevenDayEntry.ShopMode && row.taksId == shop);
        if (row == null) return false;
        Refusal.If(IsOver(player), Over);
        Refusal.If(row.day > DayOf(player), "这一天的活动还没有开始");
        Refusal.If(row.day < DayOf(player), "礼包已过期");
        return true;
    }

    private IEnumerable<(int Points, int Box)> Tiers => Tables.Numbers(E_GLOBALPAR.七日福利档位).Zip(Tables.Numbers(E_GLOBALPAR.七日福利宝箱));

    private static int DayOf(Player player) => 1 + player.Today - FirstDay(player);

    private static int FirstDay(Player player)
    {
        int first = player.ReadOnly<SevenDayState>().firstDay;
        if (first > 0) return Math.Min(first, player.Today);
        // Without a valid date the start isn't stored: an event that began years ago would be over as soon as the clock is corrected.
        return player.World.Clock.HasDate ? player.Part<SevenDayState>().firstDay = player.Today : player.Today;
    }

    private static TaskShop Packs(Player player, int shop)
    {
        var stock = new ShopStock(player, shop);
        return new()
        {
            id = shop, name = stock.Row.name, des = stock.Row.des, shopType = (int)stock.Row.shopType,
            goods = stock.Info().goods.ConvertAll(stock.Describe)
        };
    }

    private sealed record Chosen(int[] medalCount);
}

[Part("sevenDays")]
public sealed class SevenDayState
{
    /// <summary>0 until the event was opened.</summary>
    [StoredTime] public int firstDay;

    /// <summary>The points of the boxes that were opened.</summary>
    public HashSet<int> opened = [];
}
