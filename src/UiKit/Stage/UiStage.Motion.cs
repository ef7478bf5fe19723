using SkiaSharp;

namespace Toybox.UiKit;

// Animations that are calculated from the clock while drawing. They cost nothing for hidden elements or without a window.
public sealed partial class UiStage
{
    private const double PulseEvery = 2.4, PulseSeconds = .36, SheenEvery = 4, SheenSeconds = .5;
    private const double RayDegreesPerSecond = 12, MaxRaySteps = 30;
    private const double RowsApart = .03, CellsApart = .06;
    private const int StaggeredRows = 8;

    // Longer than any frame, shorter than the time between two pictures of a scene.
    private const double LongestFrame = .25;

    private double now, paintedAt = double.NegativeInfinity, moveAt = double.PositiveInfinity;
    private (UiButton? Button, long Frame) tapped;

    /// <summary>True if frames follow each other quickly, as in a window. Single pictures show everything without animation.</summary>
    private bool IsWatched => GameClock.Current.UnscaledTime - paintedAt < LongestFrame;

    /// <summary>Shakes the button whose tap is currently being handled, to show that it was refused.</summary>
    public void ShakeRefused()
    {
        if (tapped.Frame == GameClock.Current.Frame) tapped.Button?.Play(UiAnimation.Shake);
    }

    private void ScheduleMotion(double time) => moveAt = Math.Min(moveAt, time);

    /// <summary>Adds the animations of an element and of its groups to its place within the parent.</summary>
    private void ApplyAnimations(UiObject element, bool isGreyed, ref SKMatrix local, ref float alpha)
    {
        if (element.PressScale is not 1 and var pressed)
            local = local.PreConcat(SKMatrix.CreateScale(pressed, pressed, element.width / 2, element.height / 2));
        if (element is UiFrame { IdleMotion: not IdleMotion.None } restless) ApplyIdleMotion(restless, isGreyed, ref local);
        for (var mover = element; mover != null; mover = mover.Group)
            if (mover.Animation != UiAnimation.None && !Apply(mover.Animation, mover.AnimationStart, mover, ref local, ref alpha))
                mover.Animation = UiAnimation.None;
        if (element.Parent is not UiList { Entrance: not UiAnimation.None } list) return;
        double apart = list.Entrance == UiAnimation.Pop ? CellsApart : RowsApart;
        if (now > list.EnteredStageAt + apart * StaggeredRows + AnimationFrame.Seconds(list.Entrance)) return;
        int place = Math.Clamp(list.IndexOfChild(element), 0, StaggeredRows - 1);
        if (element != list.Background) Apply(list.Entrance, list.EnteredStageAt + apart * place, element, ref local, ref alpha);
    }

    /// <summary>False when the animation is over.</summary>
    private bool Apply(UiAnimation kind, double start, UiObject mover, ref SKMatrix local, ref float alpha)
    {
        double share = (now - start) / AnimationFrame.Seconds(kind);
        if (share >= 1) return false;
        ScheduleMotion(now);
        var pose = AnimationFrame.Of(kind, (float)Math.Max(0, share));
        var middle = kind == UiAnimation.Dialog && mover.Parent is { } around
            ? new(around.width / 2, around.height / 2)
            : mover.LocalMatrix.MapPoint(mover.width / 2, mover.height / 2);
        local = local.PostConcat(pose.About(middle));
        alpha *= pose.Alpha;
        return true;
    }

    /// <summary>Applies the permanent animation of a frame's style. All frames of one style move in sync.</summary>
    private void ApplyIdleMotion(UiFrame frame, bool isGreyed, ref SKMatrix local)
    {
        float x = frame.width / 2, y = frame.height / 2;
        switch (frame.IdleMotion)
        {
            case IdleMotion.Pulse:
                if (IsWatched && frame.ShownInRound != round - 1) frame.Play(UiAnimation.Pop);
                frame.ShownInRound = round;
                float size = 1 + .18f * MathF.Sin(MathF.PI * Beat(PulseEvery, PulseSeconds));
                if (size != 1) local = local.PreConcat(SKMatrix.CreateScale(size, size, x, y));
                break;
            case IdleMotion.Turn:
                // One step per pixel at the rim, so a small glow is redrawn less often.
                double stepsPerSecond = Math.Clamp(Math.Round(x * double.DegreesToRadians(RayDegreesPerSecond)), 1, MaxRaySteps);
                double step = Math.Floor(now * stepsPerSecond);
                ScheduleMotion((step + 1) / stepsPerSecond);
                local = local.PreConcat(SKMatrix.CreateRotationDegrees((float)(step / stepsPerSecond * RayDegreesPerSecond % 360), x, y));
                break;
            case IdleMotion.Sheen:
                frame.Sheen = isGreyed || frame.State != Drawing.FrameState.Normal ? 0 : Beat(SheenEvery, SheenSeconds);
                break;
        }
    }

    /// <summary>The progress of an animation that repeats at regular intervals; 0 during its pauses.</summary>
    private float Beat(double every, double seconds)
    {
        double since = now % every;
        ScheduleMotion(since < seconds ? now : now - since + every);
        return since < seconds ? (float)(since / seconds) : 0;
    }
}
