namespace Toybox.Server;

/// <summary>The material instances.</summary>
public sealed class Zones : Module
{
    private const int FreePerDay = 2;

    public override void NewDay(Player player) => player.Part<ZoneState>().used = [];

    [Call("materialZone.PlayerZoneInfo")]
    private List<StuffInstanceTypeInfo> All(Player player) =>
        [.. Enum.GetValues<StuffType>().Select(type => Of(player, type))];

    /// <summary>A first win is free; every later one is a sweep and takes one of the day's challenges.</summary>
    [Call("materialZone.Fight")]
    private StuffInstanceTypeInfo Fight(Player player, StageReport request)
    {
        var row = Tables.stuffInfos.Values.SelectMany(rows => rows).FirstOrDefault(row => row.id == request.stageId);
        Refusal.If(row == null, "没有这个关卡");
        player.RequireOpen(E_SYSTEM_TYPE.Stuff + (int)row.Type);
        var before = Of(player, row.Type);
        Refusal.If(before.stage.Exists(stage => stage.id == row.id && stage.unlocked == 0), "请先通过上一关");
        if (!request.success) return before;

        var state = player.Part<ZoneState>();
        if (!state.passed.Add(row.id))
        {
            Refusal.If(before.freeChallengeCount == 0, "今日已没有免费挑战次数");
            state.used[(int)row.Type] = state.used.GetValueOrDefault((int)row.Type) + 1;
        }
        player.CountForTasks(E_TASK_TARGET.FightZone);
        var after = Of(player, row.Type);
        after.rewards = player.Open(row.reward);
        return after;
    }

    internal StuffInstanceTypeInfo Of(Player player, StuffType type)
    {
        var state = player.ReadOnly<ZoneState>();
        bool open = true;
        List<StuffInstanceInfo> stages = [];
        foreach (var row in Tables.stuffInfos.GetValueOrDefault(type) ?? [])
        {
            bool passed = state.passed.Contains(row.id);
            stages.Add(new() { id = row.id, unlocked = open ? 1 : 0, passed = passed ? 1 : 0 });
            open = passed;
        }
        return new()
        {
            type = (int)type, stage = stages, totalFreeChallengeCount = FreePerDay,
            freeChallengeCount = Math.Max(0, FreePerDay - state.used.GetValueOrDefault((int)type)),
        };
    }
}

[Part("zones")]
public sealed class ZoneState
{
    public HashSet<int> passed = [];

    /// <summary>Free challenges used today by kind.</summary>
    public Dictionary<int, int> used = [];
}
