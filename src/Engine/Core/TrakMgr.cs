namespace Toybox.Engine;

/// <summary>Where analytics events go: into the game's own log, and nowhere else.</summary>
public sealed class AnalyticsLog
{
    private const int Kept = 1000;
    private readonly List<(string Id, IReadOnlyDictionary<string, string> Parameters)> events = [];

    public IReadOnlyList<(string Id, IReadOnlyDictionary<string, string> Parameters)> Events => events;

    public void Event(string id, IReadOnlyDictionary<string, string> parameters)
    {
        if (events.Count == Kept) events.RemoveAt(0);
        events.Add((id, parameters));
        Log.Event(string.Join(' ', ["event", id, .. parameters.Select(p => p.Key + "=" + p.Value)]));
    }
}

/// <summary>
/// Tracking: sends analytics events. In the first run after the installation, each event is sent twice, so that new players can be counted
/// separately.
/// </summary>
public sealed class TrakMgr
{
    private static readonly IReadOnlyDictionary<string, string> None = new Dictionary<string, string>();

    public static TrakMgr inst => GameContext.Current.Get<TrakMgr>();

    /// <summary>This is the first run after the installation.</summary>
    public bool isNewbee;

    public void Init() => Log.Info("Start");

    public void traceEvent(string action_id) => Send(action_id, None);

    public void traceEvent(string action_id, string? label) =>
        Send(action_id, new Dictionary<string, string> { ["label"] = label ?? "" });

    /// <summary>The label is ignored, because the parameters replace it.</summary>
    public void traceEvent(string action_id, string _, IReadOnlyDictionary<string, string> dic) => Send(action_id, dic);

    private void Send(string id, IReadOnlyDictionary<string, string> parameters)
    {
        var log = GameContext.Current.Get<AnalyticsLog>();
        log.Event(id, parameters);
        if (isNewbee) log.Event(id + "_Newbee", parameters);
    }
}
