namespace Toybox.Server;

/// <summary>Errands that heroes are sent on for some hours.</summary>
public sealed class Dispatch : Module
{
    private const int Offered = 6, FreeRefreshes = 3;

    private static readonly string[] Names = ["寻找走失的布偶", "护送发条商队", "清扫旧玩具箱", "探望纸艺村", "修理风车磨坊", "采集星星纽扣", "打捞锡皮船", "守夜蜡笔塔"];

    public override void NewDay(Player player)
    {
        var state = player.Part<DispatchState>();
        state.refreshes = FreeRefreshes;
        state.tasks.RemoveAll(task => !task.received);
        while (state.tasks.Count(task => !task.received) < Offered) state.tasks.Add(NewTask(player));
    }

    [Call("explore.AllTask")]
    private List<SearchTaskInfo> All(Player player)
    {
        foreach (var task in player.Look<DispatchState>().tasks.Where(task => task.received && !task.finished && task.finishTime <= World.Clock.Now).ToList())
            player.Part<DispatchState>().tasks.Find(other => other.id == task.id)!.finished = true;
        return player.Look<DispatchState>().tasks;
    }

    [Call("explore.WorkingHero")]
    private SearchReadyHeroInfo Away(Player player)
    {
        var state = player.Look<DispatchState>();
        return new() { freeRefreshCount = state.refreshes, tasks = [.. state.tasks.SelectMany(task => task.heros ?? [])] };
    }

    internal SearchTaskInfo NewTask(Player player)
    {
        var dice = World.Dice;
        int quality = 1 + player.Pick([30, 28, 20, 12, 7, 3]), hours = 1 + quality;
        var reward = player.Draw(Tables.Numbers(E_GLOBALPAR.探索任务宝箱)[quality - 1])[0];
        return new()
        {
            id = player.NewUid(), taskId = quality, quality = quality, name = Names[dice.Range(0, Names.Length)], cost = quality * 10, time = hours,
            // Each errand has a condition, and the finer ones have more.
            star = quality < 5 ? quality : 5, camp = quality > 2 ? dice.Range(1, 5) : 0, job = quality > 4 ? dice.Range(1, 5) : 0,
            reward = $"{reward.type}:{reward.id}:{reward.count}", heros = [],
        };
    }
}

[Part("dispatch")]
public sealed class DispatchState
{
    public List<SearchTaskInfo> tasks = [];
    public int refreshes;
}
