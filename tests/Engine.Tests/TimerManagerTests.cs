/*
 * Runs the engine's timers on a headless host and checks which callbacks have run, and in what
 * order, by the texts they add to the calls list. The constructor enters the host's context, and
 * the tests reach the timers through TimerManager.instance inside it. Time only passes when a test
 * calls Advance, in milliseconds, or Frame, in seconds. xUnit creates a new object for each test,
 * so the list starts empty.
 */
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>Timers of the game. Delays and periods are in milliseconds of game time.</summary>
public sealed class TimerManagerTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly List<string> calls = [];
    private readonly GameContext.Scope entered;

    public TimerManagerTests() => entered = host.Enter();

    public void Dispose()
    {
        entered.Dispose();
        host.Dispose();
    }

    private static TimerManager Timers => TimerManager.instance;
    private void A() => calls.Add("A");
    private void B() => calls.Add("B");
    private void Throws() => throw new InvalidOperationException("broken");

    [Fact]
    public void Without_a_delay_the_callback_runs_at_once_and_only_once()
    {
        Timers.doOnce(0, A);
        // A negative period counts like zero: one call at once, and no loop remains.
        Timers.doLoop(-5, B);
        host.Advance(1000);
        Assert.Equal(["A", "B"], calls);
        Assert.Equal(0, Timers.Count);
    }

    [Fact]
    public void After_a_long_frame_a_loop_makes_all_missed_calls_and_keeps_its_rhythm()
    {
        Timers.doLoop(1000, A);
        // The periods end after 1, 2, 3 and 4 seconds. The half second left over counts for the
        // fifth: 4.99 is too early, 5.01 is enough.
        host.Frame(seconds: 4.5);
        Assert.Equal(4, calls.Count);
        // The next call is due after 5 seconds in total.
        host.Frame(0.49);
        Assert.Equal(4, calls.Count);
        host.Frame(0.02);
        Assert.Equal(5, calls.Count);
    }

    [Fact]
    public void Clearing_a_callback_cancels_only_the_first_of_its_timers()
    {
        Timers.doOnce(100, A);
        Timers.doOnce(500, A);
        Timers.doOnce(200, B);
        Timers.clearTimer(A);
        host.Advance(300);
        Assert.Equal(["B"], calls);
        host.Advance(300);
        Assert.Equal(["B", "A"], calls);
    }

    [Fact]
    public void A_loop_that_cancels_itself_still_makes_the_missed_calls_of_this_frame()
    {
        void CancelItself()
        {
            calls.Add("called");
            // The first call cancels the loop, but the two others due in the same frame still
            // follow.
            Timers.clearTimer((Handler)CancelItself);
        }
        Timers.doLoop(100, CancelItself);
        // Three periods of 0.1 seconds.
        host.Frame(0.35);
        host.Advance(1000);
        Assert.Equal(3, calls.Count);
    }

    [Theory]
    [InlineData(2f, 500)]
    [InlineData(0.5f, 2000)]
    public void Delays_are_in_game_time(float gameSpeed, int realMs)
    {
        host.Clock.TimeScale = gameSpeed;
        Timers.doOnce(1000, A);
        // At speed 2, 499 real milliseconds are 998 of the game, and 501 are 1002.
        host.Advance(realMs - 1);
        Assert.Empty(calls);
        host.Advance(2);
        Assert.Single(calls);
    }

    [Fact]
    public void While_game_time_stands_still_only_timers_that_count_frames_continue()
    {
        host.Clock.TimeScale = 0;
        Timers.doOnce(10, A);
        Timers.doFrameLoop(2, B);
        // Six frames make three calls with a period of two frames.
        for (int i = 0; i < 6; i++) host.Frame(1);
        Assert.Equal(["B", "B", "B"], calls);
    }

    [Fact]
    public void If_a_timer_fails_the_error_is_logged_and_the_others_still_run()
    {
        Timers.doOnce(100, Throws);
        Timers.doOnce<string>(100, calls.Add, ["argument"]);
        host.Advance(200);
        Assert.Equal(["argument"], calls);
        Assert.Contains("Throws", host.Log.Errors.Single().Origin);
    }
}
