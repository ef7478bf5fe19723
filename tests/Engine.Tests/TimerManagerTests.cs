using Toybox.Engine;

namespace Toybox.Tests;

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
    public void A_delay_of_zero_runs_inside_the_call_and_never_repeats()
    {
        Timers.doOnce(0, A);
        Timers.doLoop(-5, B);
        host.Advance(1000);
        Assert.Equal(["A", "B"], calls);
        Assert.Equal(0, Timers.Count);
    }

    [Fact]
    public void A_late_frame_makes_up_for_every_missed_period_and_stays_on_the_grid()
    {
        Timers.doLoop(1000, A);
        host.Frame(4.5);
        Assert.Equal(4, calls.Count);
        host.Frame(0.49);
        Assert.Equal(4, calls.Count);
        host.Frame(0.02);
        Assert.Equal(5, calls.Count);
    }

    [Fact]
    public void Timers_are_known_by_their_callback_and_cancelled_one_at_a_time()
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
    public void A_loop_that_cancels_itself_still_makes_up_its_calls_of_this_frame()
    {
        void Once()
        {
            calls.Add("once");
            Timers.clearTimer((Handler)Once);
        }
        Timers.doLoop(100, Once);
        host.Frame(0.35);
        host.Advance(1000);
        Assert.Equal(3, calls.Count);
    }

    [Theory]
    [InlineData(2f, 500)]
    [InlineData(0.5f, 2000)]
    public void Milliseconds_count_game_time(float scale, int realMs)
    {
        host.Clock.TimeScale = scale;
        Timers.doOnce(1000, A);
        host.Advance(realMs - 1);
        Assert.Empty(calls);
        host.Advance(2);
        Assert.Single(calls);
    }

    [Fact]
    public void At_speed_zero_only_frames_count()
    {
        host.Clock.TimeScale = 0;
        Timers.doOnce(10, A);
        Timers.doFrameLoop(2, B);
        for (int i = 0; i < 6; i++) host.Frame(1);
        Assert.Equal(["B", "B", "B"], calls);
    }

    [Fact]
    public void A_failing_timer_is_logged_and_takes_no_other_with_it()
    {
        Timers.doOnce(100, Throws);
        Timers.doOnce<string>(100, calls.Add, ["argument"]);
        host.Advance(200);
        Assert.Equal(["argument"], calls);
        Assert.Contains("Throws", host.Log.Errors.Single().Origin);
    }
}
