namespace Toybox.Server;

/// <summary>The material instances.</summary>
public sealed class Zones : Module
{
    private const int FreePerDay = 2;

    public override void NewDay(Player player) => player.Part<ZoneState>().used = [];

    [Call("materialZone.PlayerZoneInfo")]
    private List<StuffInstanceTypeInfo> All(Player player) =>
        [.. Enum.GetValues<StuffType>().Select(type => Of(player, type))];

    internal StuffInstanceTypeInfo Of(Player player, StuffType type)
    {
        var state = player.Look<ZoneState>();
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
