using System.Diagnostics;

namespace Toybox.Desktop;

// Decides when frames run. While the player uses another window, the game continues at normal speed but is rarely drawn.
public sealed partial class GameWindow
{
    // While the window is idle, the game advances in steps of this length. The game clock doesn't advance further in one step, so a late
    // frame is played in several steps.
    private const double IdleStepSeconds = 1 / 15.0;
    private const int MaxIdleSteps = 15;

    // The time between two pictures of an idle window.
    private const double IdlePictureSeconds = .8;

    // For this time after the last move of the pointer or the wheel, the game runs at full speed, even if the window has no focus.
    private const double AttentionSeconds = 1.5;

    // The longest wait between two frames for the next reply of the server, and for all replies together.
    private static readonly TimeSpan TimeForReply = TimeSpan.FromMilliseconds(5), TimeForReplies = TimeSpan.FromMilliseconds(30);

    private static readonly TimeSpan ShortestSleep = TimeSpan.FromSeconds(1);

    private readonly Stopwatch watch = Stopwatch.StartNew();

    // In seconds of the watch: when the game last advanced, when a frame was last drawn, when the picture last changed, and when the next
    // frame is due.
    private double steppedAt, shownAt = double.NegativeInfinity, changedAt, dueAt;

    // How far the date is ahead of the watch, which stands still while the computer sleeps.
    private TimeSpan? dateAhead;

    // True when the window is idle or nothing has moved for a while. There are then fewer frames until the next event arrives.
    private bool isDozing;

    /// <summary>The highest number of frames per second.</summary>
    public int FrameRate { get; set; } = 60;

    /// <summary>Whether the player uses another window.</summary>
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
            if (!IsSoftware && HasSlept()) DrawAnew();
            double now = watch.Elapsed.TotalSeconds;
            int steps = IsIdle ? IdleSteps(now - steppedAt) : 1;
            for (int i = 0; i < steps; i++) Play(host, (now - steppedAt) / steps);
            steppedAt = now;
            host.AwaitReplies(TimeForReply, TimeForReplies);
            if (IsIdle && now - shownAt < IdlePictureSeconds) continue;
            shownAt = now;
            long before = FramesShown;
            Show(host);
            if (FramesShown == before || IsIdle) continue;
            changedAt = now;
            // Something moves again, so the next frame must not wait for the long pause.
            if (isDozing) (isDozing, dueAt) = (false, now + 1.0 / FrameRate);
        }
        return false;
    }

    // Whether the computer has slept since the last call. Also true if the date was changed, which does no harm.
    private bool HasSlept()
    {
        var (before, now) = (dateAhead, DateTime.UtcNow - DateTime.UnixEpoch - watch.Elapsed);
        dateAhead = now;
        return before is { } last && (now - last).Duration() > ShortestSleep;
    }

    // Neither the picture nor the pointer has moved for a while.
    private bool IsStill(double now) => Math.Min(now - changedAt, input.SecondsSinceLast) > AttentionSeconds;

    // A quarter of a step may be late: the sleep before a frame always takes a little longer than asked for.
    private static int IdleSteps(double seconds) => Math.Clamp((int)Math.Ceiling(seconds / IdleStepSeconds - .25), 1, MaxIdleSteps);

    private void WaitForFrame()
    {
        double now = watch.Elapsed.TotalSeconds;
        var left = TimeSpan.FromSeconds(dueAt - now);
        if (left > TimeSpan.Zero)
        {
            // An event ends the pause early.
            if (!isDozing) Thread.Sleep(left);
            else if (WindowInput.WaitForEvent(left)) dueAt = watch.Elapsed.TotalSeconds;
        }
        isDozing = IsIdle || isVisible && IsStill(now);
        // Counted from when this frame was due, so that the errors of sleeping don't add up. Lost frames are not made up for.
        dueAt = Math.Max(dueAt, now) + (isDozing ? IdleStepSeconds : 1.0 / FrameRate);
    }
}
