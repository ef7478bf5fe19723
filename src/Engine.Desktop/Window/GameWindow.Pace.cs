using System.Diagnostics;

namespace Toybox.Desktop;

// Decides when frames run. While the player uses another window, the game continues at normal speed but is rarely drawn.
public sealed partial class GameWindow
{
    // The game clock doesn't advance further than this in one step, so a late frame is played in several steps.
    private const double IdleStepSeconds = 1 / 15.0, IdlePictureSeconds = .8;
    private const int MaxIdleSteps = 15;

    // A window without focus still counts as used for so long after the last move of the pointer or the wheel.
    private const double AttentionSeconds = 1.5;

    private static readonly TimeSpan TimeForReply = TimeSpan.FromMilliseconds(5), TimeForReplies = TimeSpan.FromMilliseconds(30);

    private readonly Stopwatch watch = Stopwatch.StartNew();
    private double steppedAt, shownAt = double.NegativeInfinity, changedAt, dueAt;

    // True when the window is idle or nothing has moved for a while. There are then fewer frames until the next event arrives.
    private bool isDozing;

    /// <summary>Frames each second at most.</summary>
    public int FrameRate { get; set; } = 60;

    /// <summary>The player is busy with another window.</summary>
    public bool IsIdle => isVisible && (IsHidden || window.HasLostFocus && input.SecondsSinceLast > AttentionSeconds);

    /// <summary>Runs the game until the window is closed.</summary>
    public void Run(GameHost host) => Run(host, static () => false);

    /// <summary>
    /// Runs the game in real time until the condition, which is checked between frames, is true. Returns false if the window was closed
    /// before that.
    /// </summary>
    public bool Run(GameHost host, Func<bool> isDone)
    {
        ShowFirstPicture(host);
        steppedAt = watch.Elapsed.TotalSeconds;
        while (!IsClosing)
        {
            if (isDone()) return true;
            WaitForFrame();
            double now = watch.Elapsed.TotalSeconds;
            int steps = IsIdle ? Math.Clamp((int)Math.Ceiling((now - steppedAt) / IdleStepSeconds - .25), 1, MaxIdleSteps) : 1;
            for (int i = 0; i < steps; i++) Play(host, (now - steppedAt) / steps);
            steppedAt = now;
            host.AwaitReplies(TimeForReply, TimeForReplies);
            if (IsIdle && now - shownAt < IdlePictureSeconds) continue;
            shownAt = now;
            long before = FramesShown;
            Show(host);
            if (FramesShown == before || IsIdle) continue;
            changedAt = now;
            if (isDozing) (isDozing, dueAt) = (false, now + 1.0 / FrameRate);
        }
        return false;
    }

    private void WaitForFrame()
    {
        double now = watch.Elapsed.TotalSeconds;
        var left = TimeSpan.FromSeconds(dueAt - now);
        if (left > TimeSpan.Zero)
        {
            if (!isDozing) Thread.Sleep(left);
            else if (WindowInput.WaitForEvent(left)) dueAt = watch.Elapsed.TotalSeconds;
        }
        isDozing = IsIdle || isVisible && Math.Min(now - changedAt, input.SecondsSinceLast) > AttentionSeconds;
        // Counted from when this frame was due, so that the errors of sleeping don't add up. Lost frames are not made up for.
        dueAt = Math.Max(dueAt, now) + (isDozing ? IdleStepSeconds : 1.0 / FrameRate);
    }
}
