namespace Toybox.Content.Scenes.Town;

/// <summary>Makes a figure walk from stop to stop, and play an animation at each.</summary>
/// <param name="stops">
/// For each stop: the position, the seconds spent there, and the animation. After the last one, the figure returns to the first.
/// </param>
internal sealed class Stroller(params (Vector3 At, float Seconds, string Clip)[] stops) : SceneComponent
{
    // In units and in radians per second.
    private const float WalkingSpeed = .75f, TurningSpeed = 7;

    private int next;
    private double leavesAt;
    private bool isWalking;
    private Animator? animator;

    protected override void OnStart()
    {
        animator = Object.Get<Animator>();
        Object.Position = stops[0].At;
        Arrive();
    }

    protected override void OnFrame()
    {
        var clock = GameClock.Current;
        if (!isWalking)
        {
            if (clock.Time < leavesAt || stops.Length < 2) return;
            next = (next + 1) % stops.Length;
            isWalking = true;
            // There is no clip for walking, so the figure runs slowly.
            animator!.Speed = .8f;
            animator.Play(ClipTimes.Run);
        }
        Vector3 way = stops[next].At - Object.Position;
        float step = (float)clock.FrameSeconds * WalkingSpeed, left = way.Length();
        if (left <= step)
        {
            Object.Position = stops[next].At;
            isWalking = false;
            Arrive();
            return;
        }
        Object.Position += way / left * step;
        var facing = Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.Atan2(way.X, way.Z));
        Object.Rotation = Quaternion.Slerp(Object.Rotation, facing, Math.Min(1, (float)clock.FrameSeconds * TurningSpeed));
    }

    private void Arrive()
    {
        leavesAt = GameClock.Current.Time + stops[next].Seconds;
        animator!.Speed = 1;
        animator.Play(stops[next].Clip);
    }
}

/// <summary>Repeats one animation at fixed intervals. All figures start at the same moments, each with its own delay in seconds.</summary>
internal sealed class RepeatedClip(string clip, double delay) : SceneComponent
{
    private const double Interval = 1.5;
    private double next;

    protected override void OnStart() => next = Math.Ceiling(GameClock.Current.Time / Interval) * Interval + delay;

    protected override void OnFrame()
    {
        if (GameClock.Current.Time < next) return;
        next += Interval;
        Object.Get<Animator>()!.PlayFrom(clip, normalizedTime: 0);
    }
}
