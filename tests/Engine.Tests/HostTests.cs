using Toybox.Engine;

namespace Toybox.Tests;

public sealed class HostTests
{
    [Fact]
    public void Two_games_run_side_by_side()
    {
        using var one = new HeadlessHost();
        using var two = new HeadlessHost();
        int inOne = 0, inTwo = 0;
        void CountOne() => inOne++;
        void CountTwo() => inTwo++;
        one.Run(() => TimerManager.instance.doLoop(100, CountOne));
        two.Run(() =>
        {
            TimerManager.instance.doLoop(100, CountTwo);
            GameClock.Current.TimeScale = 2;
            Preferences.SetInt("speed", 2);
        });
        one.Advance(1000);
        two.Advance(1000);
        Assert.Equal((10, 20), (inOne, inTwo));
        Assert.False(one.Run(() => Preferences.HasKey("speed")));
    }

    [Fact]
    public void Awaits_resume_on_the_games_thread_in_game_time()
    {
        using var host = new HeadlessHost();
        var log = new List<string>();
        async Task Walk()
        {
            await GameTask.Delay(1500);
            log.Add($"{GameClock.Current.Time:0.00}");
            await GameTask.NextFrame();
            await GameTask.WaitUntil(() => GameClock.Current.Time >= 2);
            log.Add($"{GameClock.Current.Time:0.00}");
        }
        host.Clock.TimeScale = 1.5f;
        host.Wait(Walk);
        Assert.Equal("1.50", log[0]);
        Assert.StartsWith("2.0", log[1]);
    }

    [Fact]
    public void Nothing_due_is_jumped_over()
    {
        using var host = new HeadlessHost();
        int calls = 0;
        void Call() => calls++;
        host.Run(() => TimerManager.instance.doLoop(60_000, Call));
        long before = host.Clock.Frame;
        host.Advance(24 * 3600 * 1000);
        Assert.Equal(24 * 60, calls);
        Assert.InRange(host.Clock.Frame - before, calls, calls * 2 + 2);
    }

    [Fact]
    public void The_clock_stands_still_while_a_call_is_under_way()
    {
        using var host = new HeadlessHost();
        double answeredAt = -1;
        async Task Call()
        {
            using (ExternalWork.Current.Begin("test call"))
                await Task.Factory.StartNew(() => Thread.Sleep(30), TaskCreationOptions.LongRunning);
            answeredAt = GameClock.Current.RealTime;
        }
        host.Wait(Call);
        Assert.InRange(answeredAt, 0, 0.05);
    }

    [Fact]
    public void A_wait_for_all_fails_with_the_first_error_while_the_others_go_on()
    {
        using var host = new HeadlessHost();
        bool finished = false;
        async Task Fails()
        {
            await GameTask.Delay(10);
            throw new InvalidOperationException("first");
        }
        async Task Goes()
        {
            await GameTask.Delay(100);
            finished = true;
        }
        var e = Assert.Throws<InvalidOperationException>(() => host.Wait(() => GameTask.WhenAll(Goes(), Fails())));
        Assert.Equal("first", e.Message);
        Assert.False(finished);
        host.Advance(200);
        Assert.True(finished);
    }

    [Fact]
    public void A_forgotten_task_that_fails_says_where_it_was_started()
    {
        using var host = new HeadlessHost();
        async Task Broken()
        {
            await GameTask.Delay(10);
            throw new InvalidOperationException("broken");
        }
        host.Run(() => Broken().Forget());
        host.Advance(100);
        Assert.Contains("HostTests.cs", host.Log.Errors.Single().Origin);
    }

    [Fact]
    public void A_test_may_end_before_a_forgotten_task()
    {
        using var host = new HeadlessHost();
        var runner = new TestRunner();
        host.Run(() =>
        {
            SynchronizationContext.SetSynchronizationContext(runner);
            GameTask.Delay(60_000).Forget();
        });
        Assert.Equal(0, runner.Awaited);
    }

    [Fact]
    public void Queued_actions_run_in_order_in_the_next_frame_whatever_one_of_them_does()
    {
        using var host = new HeadlessHost();
        var calls = new List<object?>();
        var queue = host.Run(() => MainThreadQueue.ins);
        var thread = new Thread(() =>
        {
            queue.QueueOnMainThread(calls.Add, 1);
            queue.QueueOnMainThread(_ => throw new InvalidOperationException("broken"));
            queue.QueueOnMainThread(_ => queue.QueueOnMainThread(calls.Add, 3));
            queue.QueueOnMainThread(calls.Add, 2);
            queue.QueueOnMainThread(calls.Add, "late", 2.5f);
        });
        thread.Start();
        thread.Join();
        host.Frame(0.01);
        Assert.Equal([1, 2], calls);
        host.Frame(0.01);
        Assert.Equal([1, 2, 3], calls);
        host.Advance(2470);
        Assert.Equal(3, calls.Count);
        host.Advance(50);
        Assert.Equal("late", calls[^1]);
    }

    [Fact]
    public void Tweens_ease_and_stop_with_or_without_their_end()
    {
        using var host = new HeadlessHost();
        float a = 0, b = 0;
        int done = 0;
        object target = new();
        host.Run(() =>
        {
            Tween.Run(0, 10, 1, v => a = v).With(Ease.Linear).Done(() => done++);
            Tween.Run(0, 10, 1, v => b = v).On(target).Done(() => done++);
        });
        host.Advance(500);
        Assert.Equal(5, a, 0.2);
        Assert.InRange(b, 7, 8);
        host.Run(() => Tween.KillAll(target));
        host.Advance(1250);
        Assert.Equal((10f, 1), (a, done));
        Assert.InRange(b, 7, 8);
    }

    /// <summary>A test runner that considers a test finished when all async void methods started in its context are done.</summary>
    private sealed class TestRunner : SynchronizationContext
    {
        public int Awaited { get; private set; }

        public override void OperationStarted() => Awaited++;
        public override void OperationCompleted() => Awaited--;
    }
}
