namespace Toybox.Server;

/// <summary>
/// The material instances (材料副本): four kinds, each with stages that bring one kind of material. After the first win, a stage can be swept
/// for its reward again, without a fight.
/// </summary>
public sealed class Zones : Module
{
    private const int SweepsPerDay = 2;

    public override void NewDay(Player player) => player.Part<ZoneState>().used = [];

    [Call("materialZone.PlayerZoneInfo")]
    private List<StuffInstanceTypeInfo> All(Player player) =>
        [.. Enum.GetValues<StuffType>().Select(kind => Describe(player, kind))];

    /// <summary>The first win of a stage is free. Every later one is a sweep and uses up one of the day's challenges.</summary>
    [Call("materialZone.Fight")]
    private StuffInstanceTypeInfo Fight(Player player, StageReport request)
    {
        var row = Tables.stuffInfos.Values.SelectMany(rows => rows).FirstOrDefault(row => row.id == request.stageId);
        Refusal.If(row == null, "没有这个关卡");
        // Each kind has a feature of its own. Their numbers follow that of the whole feature.
        player.RequireOpen(E_SYSTEM_TYPE.Stuff + (int)row.Type);
        var before = Describe(player, row.Type);
        Refusal.If(before.stage.Exists(stage => stage.id == row.id && stage.unlocked == 0), "请先通过上一关");
        if (!request.success) return before;

        var state = player.Part<ZoneState>();
        bool isFirstWin = state.passed.Add(row.id);
        if (!isFirstWin)
        {
            Refusal.If(before.freeChallengeCount == 0, "今日已没有免费挑战次数");
            state.used[(int)row.Type] = state.used.GetValueOrDefault((int)row.Type) + 1;
        }
        player.CountForTasks(E_TASK_TARGET.FightZone);
        var after = Describe(player, row.Type);
        after.rewards = player.Open(row.reward);
        return after;
    }

    /// <summary>The player's stages of one kind, as the client reads them.</summary>
    private StuffInstanceTypeInfo Describe(Player player, StuffType kind)
    {
        var state = player.ReadOnly<ZoneState>();
        // The first stage is unlocked, and each further one by passing the one before.
        bool isUnlocked = true;
        List<StuffInstanceInfo> stages = [];
        foreach (var row in Tables.stuffInfos.GetValueOrDefault(kind) ?? [])
        {
            bool isPassed = state.passed.Contains(row.id);
            stages.Add(new() { id = row.id, unlocked = isUnlocked ? 1 : 0, passed = isPassed ? 1 : 0 });
            isUnlocked = isPassed;
        }
        return new()
        {
            type = (int)kind, stage = stages, totalFreeChallengeCount = SweepsPerDay,
            freeChallengeCount = Math.Max(0, SweepsPerDay - state.used.GetValueOrDefault((int)kind)),
        };
    }
}

[Part("zones")]
public sealed class ZoneState
{
    /// <summary>The stages that the player has won, by the id of their row.</summary>
    public HashSet<int> passed = [];

    /// <summary>The number of sweeps today, by <see cref="StuffType"/>.</summary>
    public Dictionary<int, int> used = [];
}
