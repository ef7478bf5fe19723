namespace Toybox.Engine;

/// <summary>A pose that a clip passes through at a moment.</summary>
public sealed class PoseKey(float time, Pose pose)
{
    public float Time => time;
    public Pose Pose => pose;
}

/// <summary>The key poses of clips, by name. Between two of them a figure moves softly.</summary>
public sealed class PoseBook
{
    private readonly Dictionary<string, PoseKey[]> clips = [];

    /// <summary>Small movements, such as breathing, that are added to every clip; the parameter is the time in seconds.</summary>
    public Action<Pose, float>? Life { get; init; }

    public IReadOnlyDictionary<string, PoseKey[]> Clips => clips;

    public PoseKey[] this[string clip]
    {
        set => clips[clip] = value;
    }

    /// <summary>The pose at a moment of a clip; a clip without key poses looks like the one named "Wait".</summary>
    public void At(string clip, double time, Pose into)
    {
        if (!clips.TryGetValue(clip, out var keys) && !clips.TryGetValue("Wait", out keys)) return;
        int next = 0;
        while (next < keys.Length && keys[next].Time <= time) next++;
        var from = keys[Math.Max(0, next - 1)];
        var to = keys[Math.Min(next, keys.Length - 1)];
        float t = to.Time > from.Time ? Math.Clamp((float)(time - from.Time) / (to.Time - from.Time), 0, 1) : 0;
        // Slow at both ends.
        into.Set(from.Pose, to.Pose, t * t * (3 - 2 * t));
    }
}
