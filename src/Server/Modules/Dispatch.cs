namespace Toybox.Server;

/// <summary>
/// Errands that heroes are sent on for some hours (探索). In an errand, "received" says that heroes were sent, and "finished" that they are
/// back.
/// </summary>
public sealed class Dispatch : Module
{
    private const int ErrandsOffered = 6, FreeRefreshesPerDay = 3, PointsPerQuality = 200;

    /// <summary>How likely each quality of an errand is, from 1 to 6, in percent.</summary>
    private static readonly int[] QualityChances = [30, 28, 20, 12, 7, 3];

    private static readonly string[] Names =
    [
        "寻找走失的布偶", "护送发条商队", "清扫旧玩具箱", "探望纸艺村", "修理风车磨坊", "采集星星纽扣", "打捞锡皮船", "守夜蜡笔塔",
        "追回断线的风筝", "丈量积木长城", "给云朵掸灰", "叫醒八音盒",
    ];

    public override void NewDay(Player player)
    {
        player.Part<DispatchState>().refreshes = FreeRefreshesPerDay;
        OfferNewErrands(player);
    }

    [Call("explore.AllTask")]
    private List<SearchTaskInfo> All(Player player)
    {
        // The state is only fetched for writing when there is something to write.
        if (player.ReadOnly<DispatchState>().tasks.Exists(task => IsOver(task) && !task.finished))
            foreach (var task in player.Part<DispatchState>().tasks) task.finished = IsOver(task);
        return player.ReadOnly<DispatchState>().tasks;
    }

    /// <summary>The heroes who are away on an errand, by uid.</summary>
    [Call("explore.WorkingHero")]
    private SearchReadyHeroInfo HeroesAway(Player player)
    {
        var state = player.ReadOnly<DispatchState>();
        return new() { freeRefreshCount = state.refreshes, tasks = [.. state.tasks.SelectMany(task => task.heros ?? [])] };
    }

    [Call("explore.RefreshTask", Feature = E_SYSTEM_TYPE.Search)]
    private SearchRefreshInfo Refresh(Player player)
    {
        var state = player.Part<DispatchState>();
        if (state.refreshes > 0) state.refreshes--;
        else if (player.CanPay(DispatchRules.RefreshTicket, 1)) player.Pay(DispatchRules.RefreshTicket, 1);
        else player.Pay(E_ITEM_EASY.gem, DispatchRules.RefreshGems);
        OfferNewErrands(player);
        return new() { freeRefreshCount = state.refreshes, tasks = state.tasks.FindAll(task => !task.received) };
    }

    [Call("explore.DoTask", Feature = E_SYSTEM_TYPE.Search)]
    private SearchTaskInfo Send(Player player, SendRequest request)
    {
        var task = Find(player, request.taskId);
        Refusal.If(task.received, "这个任务已经有人去了");
        Refusal.If(request.heros.Distinct().Count() != request.heros.Length, "同一个英雄不能上阵两次");
        var party = request.heros.Select(uid => player.Heroes.ReadOnly(uid) ?? throw new Refusal("没有这个英雄")).ToList();
        if (DispatchRules.RefusalReason(task, party) is { } reason) throw new Refusal(reason);
        Refusal.If(HeroesAway(player).tasks.Intersect(request.heros).Any(), "有英雄正在别处探索");
        player.Pay(E_ITEM_EASY.explorePoint, task.cost);
        task.received = true;
        task.heros = request.heros;
        task.finishTime = World.Clock.Now + task.time * DispatchRules.HourMs;
        return task;
    }

    [Call("explore.QuickFinish", Feature = E_SYSTEM_TYPE.Search)]
    private SearchTaskInfo QuickFinish(Player player, ErrandRequest request)
    {
        var task = Find(player, request.taskId);
        Refusal.If(!task.received, "这个任务还没有开始");
        if (!IsOver(task))
        {
            player.Pay(E_ITEM_EASY.gem, DispatchRules.QuickFinishCost(task.finishTime - World.Clock.Now));
            task.finishTime = World.Clock.Now;
        }
        task.finished = true;
        return task;
    }

    /// <summary>Claims the rewards of all these errands. If the heroes aren't back from one of them, none is claimed.</summary>
    [Call("explore.ReceivedRewards", Feature = E_SYSTEM_TYPE.Search)]
    private List<HttpResultItem> Claim(Player player, ClaimRequest request)
    {
        Refusal.If(request.taskIds.Length == 0, "没有可以领取的任务");
        List<rewardItem> rewards = [];
        foreach (string id in request.taskIds)
        {
            var task = Find(player, id);
            Refusal.If(!IsOver(task), "英雄们还没有回来");
            player.Part<DispatchState>().tasks.Remove(task);
            rewards.Add(new(task.reward));
        }
        player.CountForTasks(E_TASK_TARGET.Dispatch, rewards.Count);
        return player.Give(rewards);
    }

    /// <summary>The heroes are back, and the reward can be claimed.</summary>
    private bool IsOver(SearchTaskInfo task) => task.received && (task.finished || task.finishTime <= World.Clock.Now);

    /// <summary>The stored errand, to change.</summary>
    private static SearchTaskInfo Find(Player player, string? id) =>
        player.Part<DispatchState>().tasks.Find(task => task.id == id) ?? throw new Refusal("这个任务已经不在了");

    /// <summary>Replaces the errands that haven't been started.</summary>
    private void OfferNewErrands(Player player)
    {
        var tasks = player.Part<DispatchState>().tasks;
        tasks.RemoveAll(task => !task.received);
        // Names that follow each other in the list, so that no two errands have the same.
        int firstName = World.Dice.Range(0, Names.Length);
        for (int i = 0; i < ErrandsOffered; i++) tasks.Add(NewErrand(player, Names[(firstName + i) % Names.Length]));
    }

    private SearchTaskInfo NewErrand(Player player, string name)
    {
        var dice = World.Dice;
        int quality = 1 + player.Pick(QualityChances);
        int hours = 1 + quality;
        // An errand has one reward: the first in the box for its quality.
        var reward = player.Draw(Tables.Numbers(E_GLOBALPAR.探索任务宝箱)[quality - 1])[0];
        return new()
        {
            id = player.NewUid(), taskId = quality, quality = quality, name = name, cost = quality * PointsPerQuality, time = hours,
            // The conditions for the heroes: a number of stars, and with a higher quality also one of the four camps and one of the four jobs.
            star = Math.Min(quality, 5), camp = quality > 2 ? dice.Range(1, 5) : 0, job = quality > 4 ? dice.Range(1, 5) : 0,
            reward = $"{reward.type}:{reward.id}:{reward.count}", heros = [],
        };
    }

    private sealed record SendRequest(string taskId, string[] heros);
    private sealed record ErrandRequest(string taskId);
    private sealed record ClaimRequest(string[] taskIds);
}

[Part("dispatch")]
public sealed class DispatchState
{
    /// <summary>The errands on offer, and those on which heroes were sent.</summary>
    public List<SearchTaskInfo> tasks = [];

    /// <summary>The free refreshes that are left today.</summary>
    public int refreshes;
}
