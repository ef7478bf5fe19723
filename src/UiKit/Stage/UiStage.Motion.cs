using SkiaSharp;

namespace Toybox.UiKit;

// Animations that are calculated from the clock while drawing. They cost nothing for hidden elements or without a window.
public sealed partial class UiStage
{
    // How often the permanent animations play, and how long each time, in seconds.
    private const double PulseInterval = 2.4, PulseSeconds = .36, SheenInterval = 4, SheenSeconds = .5;
    private const double RayDegreesPerSecond = 12, MaxRayStepsPerSecond = 30;

    // The rows of a list appear one after another, with this delay in seconds. After the first ones, all others appear together.
    private const double RowDelay = .03, PoppingCellDelay = .06;
    private const int DelayedRows = 8;

    // Longer than any frame in a window, shorter than the time between two single pictures.
    private const double MaxFrameSeconds = .25;

    /// <summary>In seconds of unscaled time: the frame that is being drawn, the last one, and the next one that an animation needs.</summary>
    private double now, paintedAt = double.NegativeInfinity, nextMotionAt = double.PositiveInfinity;
    /// <summary>The button that was tapped last, and the number of the game's frame in which that happened.</summary>
    private (UiButton? Button, long Frame) tapped;

    /// <summary>True if frames follow each other quickly, as in a window. Single pictures show everything without animation.</summary>
    private bool IsWatched => GameClock.Current.UnscaledTime - paintedAt < MaxFrameSeconds;

    /// <summary>Shakes the button whose tap is currently being handled, to show that it was refused.</summary>
    public void ShakeRefused()
    {
        if (tapped.Frame == GameClock.Current.Frame) tapped.Button?.Play(UiAnimation.Shake);
    }

    /// <summary>Makes sure that a frame is drawn at this time. With the time of the current frame, the next one comes at once.</summary>
    private void ScheduleMotion(double time) => nextMotionAt = Math.Min(nextMotionAt, time);

    /// <summary>Adds the animations of an element and of its groups to its matrix and transparency.</summary>
    private void ApplyAnimations(UiObject element, bool isGreyed, ref SKMatrix local, ref float alpha)
    {
        float pressScale = element.PressScale;
        if (pressScale != 1) local = local.PreConcat(SKMatrix.CreateScale(pressScale, pressScale, element.width / 2, element.height / 2));
        if (element is UiFrame { IdleMotion: not IdleMotion.None } frame) ApplyIdleMotion(frame, isGreyed, ref local);
        for (var animated = element; animated != null; animated = animated.Group)
        {
            if (animated.Animation == UiAnimation.None) continue;
            bool isRunning = Apply(animated.Animation, animated.AnimationStart, animated, ref local, ref alpha);
            if (!isRunning) animated.Animation = UiAnimation.None;
        }
        if (element.Parent is UiList { Entrance: not UiAnimation.None } list) ApplyEntrance(list, element, ref local, ref alpha);
    }

    /// <summary>Adds the animation with which the rows of a list appear.</summary>
    private void ApplyEntrance(UiList list, UiObject row, ref SKMatrix local, ref float alpha)
    {
        double delay = list.Entrance == UiAnimation.Pop ? PoppingCellDelay : RowDelay;
        if (now > list.EnteredStageAt + delay * DelayedRows + AnimationFrame.Seconds(list.Entrance)) return;
        if (row == list.Background) return;
        int index = Math.Clamp(list.IndexOfChild(row), 0, DelayedRows - 1);
        Apply(list.Entrance, list.EnteredStageAt + delay * index, row, ref local, ref alpha);
    }

    /// <summary>Returns false if the animation is over.</summary>
    private bool Apply(UiAnimation kind, double start, UiObject animated, ref SKMatrix local, ref float alpha)
    {
        double progress = (now - start) / AnimationFrame.Seconds(kind);
        if (progress >= 1) return false;
        // What is invisible at first would flash if it appeared after each of many quick taps. So it is there at once.
        if (start <= lastTap.QuickUntil && AnimationFrame.Of(kind, progress: 0).Alpha == 0) return false;
        ScheduleMotion(now);
        var frame = AnimationFrame.Of(kind, (float)Math.Max(0, progress));
        var middle = kind == UiAnimation.Dialog && animated.Parent is { } parent
            ? new(parent.width / 2, parent.height / 2)
            : animated.LocalMatrix.MapPoint(animated.width / 2, animated.height / 2);
        local = local.PostConcat(frame.ToMatrix(middle));
        alpha *= frame.Alpha;
        return true;
    }

    /// <summary>Applies the permanent animation of a frame's style. All frames of one style move in sync.</summary>
    private void ApplyIdleMotion(UiFrame frame, bool isGreyed, ref SKMatrix local)
    {
        float x = frame.width / 2, y = frame.height / 2;
        switch (frame.IdleMotion)
        {
            case IdleMotion.Pulse:
                // It wasn't visible in the last frame, so it appears now.
                if (IsWatched && frame.ShownInRound != round - 1) frame.Play(UiAnimation.Pop);
                frame.ShownInRound = round;
                float size = 1 + .18f * MathF.Sin(MathF.PI * IntervalProgress(PulseInterval, PulseSeconds));
                if (size != 1) local = local.PreConcat(SKMatrix.CreateScale(size, size, x, y));
                break;
            case IdleMotion.Turn:
                // Turns in steps of about one pixel at its edge, so a small glow is redrawn less often.
                double stepsPerSecond = Math.Clamp(Math.Round(x * double.DegreesToRadians(RayDegreesPerSecond)), 1, MaxRayStepsPerSecond);
                double step = Math.Floor(now * stepsPerSecond);
                ScheduleMotion((step + 1) / stepsPerSecond);
                local = local.PreConcat(SKMatrix.CreateRotationDegrees((float)(step / stepsPerSecond * RayDegreesPerSecond % 360), x, y));
                break;
            case IdleMotion.Sheen:
                frame.Sheen = isGreyed || frame.State != Drawing.FrameState.Normal ? 0 : IntervalProgress(SheenInterval, SheenSeconds);
                break;
        }
    }

    /// <summary>The progress of an animation that repeats at regular intervals; 0 during its pauses.</summary>
    private float IntervalProgress(double interval, double seconds)
    {
        double passed = now % interval;
        bool isPause = passed >= seconds;
        ScheduleMotion(isPause ? now - passed + interval : now);
        return isPause ? 0 : (float)(passed / seconds);
    }
}
