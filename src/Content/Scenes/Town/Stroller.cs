namespace Toybox.Content.Scenes.Town;

/// <summary>Makes a figure walk from stop to stop, and play an animation at each.</summary>
/// <param name="stops">For each stop: the position, the seconds spent there, and the animation.</param>
internal sealed class Stroller(params (Vector3 At, float Seconds, string Doing)[] stops) : SceneComponent
{
    private const float Pace = .75f, QuickTurn = 7;

    private int next;
    private double until;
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
            if (clock.Time < until || stops.Length < 2) return;
            next = (next + 1) % stops.Length;
            isWalking = true;
            animator!.Speed = .8f;
            animator.Play("Jump");
        }
        Vector3 way = stops[next].At - Object.Position;
        float step = (float)clock.FrameSeconds * Pace, left = way.Length();
        if (left <= step)
        {
            Object.Position = stops[next].At;
            isWalking = false;
            Arrive();
            return;
        }
        Object.Position += way / left * step;
        var facing = Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.Atan2(way.X, way.Z));
        Object.Rotation = Quaternion.Slerp(Object.Rotation, facing, Math.Min(1, (float)clock.FrameSeconds * QuickTurn));
    }

    private void Arrive()
    {
        until = GameClock.Current.Time + stops[next].Seconds;
        animator!.Speed = 1;
        animator.Play(stops[next].Doing);
    }
}

/// <summary>Repeats one movement, a little later than the others.</summary>
internal sealed class RepeatedClip(string clip, double delay) : SceneComponent
{
    private const double Pause = 1.5;
    private double next;

    protected override void OnStart() => next = Math.Ceiling(GameClock.Current.Time / Pause) * Pause + delay;

    protected override void OnFrame()
    {
        if (GameClock.Current.Time < next) return;
        next += Pause;
        Object.Get<Animator>()!.PlayFrom(clip, 0);
    }
}
