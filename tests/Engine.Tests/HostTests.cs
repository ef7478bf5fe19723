/*
 * Drives headless games by hand and checks what happens at which time. Advance takes milliseconds
 * and runs the frames needed for them, Frame runs a single one of a given length in seconds, and
 * Wait runs the game until a task is done. Code that needs the current game goes through host.Run,
 * since nothing is entered for the whole test here. The tests then compare counters, lists or the
 * game's clock with the time that has passed.
 */
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>How the host runs a game: its clock, its tasks, its queue for other threads, and animations of values.</summary>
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
        // The second game runs at double speed, so one second of the host is two seconds for its
        // timer: 2000 / 100 = 20 calls against 10. Neither the speed nor the stored value may
        // reach the first game.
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
    public void Awaits_in_the_game_wait_in_game_time()
    {
        using var host = new HeadlessHost();
        var log = new List<string>();
        async Task Walk()
        {
            await GameTask.Delay(1500);
            log.Add($"{GameClock.Current.Time:0.00}");
            await GameTask.NextFrame();
            // The condition is tested frame by frame, so the wait ends a little after 2 seconds
            // and not exactly then.
            await GameTask.WaitUntil(() => GameClock.Current.Time >= 2);
            log.Add($"{GameClock.Current.Time:0.00}");
        }
        // At this speed, the delay of 1500 milliseconds takes one second of the host. The log
        // still shows 1.50, because delays are counted in game time.
        host.Clock.TimeScale = 1.5f;
        host.Wait(Walk);
        Assert.Equal("1.50", log[0]);
        // The first frame after 2 seconds.
        Assert.StartsWith("2.0", log[1]);
    }

    [Fact]
    public void A_headless_game_skips_frames_in_which_nothing_is_due()
    {
        const int Minute = 60_000, Day = 24 * 60 * Minute;
        using var host = new HeadlessHost();
        int calls = 0;
        void Call() => calls++;
        host.Run(() => TimerManager.instance.doLoop(Minute, Call));
        long before = host.Clock.Frame;
        host.Advance(Day);
        Assert.Equal(24 * 60, calls);
        // Two frames for each call at most. Without skipping, a day would have millions of frames.
        Assert.InRange(host.Clock.Frame - before, calls, calls * 2 + 2);
    }

    [Fact]
    public void The_games_clock_stands_still_while_the_game_waits_for_external_work()
    {
        using var host = new HeadlessHost();
        // Lies outside the expected range, so the test also fails if the line after the await
        // isn't reached.
        double answeredAt = -1;
        async Task Call()
        {
            // Until this is disposed, the host knows that the game waits for something outside.
            // The thread sleeps for 30 real milliseconds, in which a headless clock could
            // otherwise run far ahead.
            using (ExternalWork.Current.Begin("test call"))
                await Task.Factory.StartNew(() => Thread.Sleep(30), TaskCreationOptions.LongRunning);
            answeredAt = GameClock.Current.RealTime;
        }
        host.Wait(Call);
        Assert.InRange(answeredAt, 0, 0.05);
    }

    [Fact]
    public void WhenAll_fails_with_the_first_error_while_the_other_tasks_continue()
    {
        using var host = new HeadlessHost();
        bool finished = false;
        async Task Fails()
        {
            await GameTask.Delay(10);
            throw new InvalidOperationException("first");
        }
        async Task Continues()
        {
            await GameTask.Delay(100);
            finished = true;
        }
        // The failing task comes second in the list but fails first, after 10 milliseconds. Unlike
        // Task.WhenAll, this one doesn't wait for the rest, so "finished" is still false at this
        // point.
        var e = Assert.Throws<InvalidOperationException>(() => host.Wait(() => GameTask.WhenAll(Continues(), Fails())));
        Assert.Equal("first", e.Message);
        Assert.False(finished);
        host.Advance(200);
        Assert.True(finished);
    }

    [Fact]
    public void If_a_task_fails_that_nobody_awaits_the_log_says_where_it_was_started()
    {
        using var host = new HeadlessHost();
        async Task Broken()
        {
            await GameTask.Delay(10);
            throw new InvalidOperationException("broken");
        }
        // Forget takes over a task that has no one to await it. Its error goes to the log, with
        // the source file of the start as its origin.
        host.Run(() => Broken().Forget());
        host.Advance(100);
        Assert.Contains("HostTests.cs", host.Log.Errors.Single().Origin);
    }

    [Fact]
    public void The_test_runner_does_not_wait_for_tasks_that_the_game_does_not_await()
    {
        using var host = new HeadlessHost();
        var runner = new TestRunner();
        host.Run(() =>
        {
            // Set inside the game, so that Forget finds the runner as its current context. An
            // async void method would report its start to it.
            SynchronizationContext.SetSynchronizationContext(runner);
            GameTask.Delay(60_000).Forget();
        });
        // The delay of a minute is still open, as the host doesn't advance. A count of 0 therefore
        // means that it wasn't reported, not that it has ended.
        Assert.Equal(0, runner.Awaited);
    }

    [Fact]
    public void Actions_queued_by_another_thread_run_in_order_even_if_one_of_them_fails()
    {
        using var host = new HeadlessHost();
        var calls = new List<object?>();
        // Fetched while the game is entered, then handed to the thread, which hasn't entered any
        // game.
        var queue = host.Run(() => MainThreadQueue.ins);
        var thread = new Thread(() =>
        {
            queue.QueueOnMainThread(calls.Add, 1);
            queue.QueueOnMainThread(_ => throw new InvalidOperationException("broken"));
            queue.QueueOnMainThread(_ => queue.QueueOnMainThread(calls.Add, 3)); // runs one frame later
            queue.QueueOnMainThread(calls.Add, 2);
            const float DelaySeconds = 2.5f;
            queue.QueueOnMainThread(calls.Add, "late", DelaySeconds);
        });
        thread.Start();
        // All actions are queued before the first frame, which makes the order below certain.
        thread.Join();
        host.Frame(0.01);
        // The failed action between them doesn't keep 2 from running. The 3 is missing, since it
        // was queued while the queue was being worked off.
        Assert.Equal([1, 2], calls);
        host.Frame(0.01);
        Assert.Equal([1, 2, 3], calls);
        // 2.49 seconds in total.
        host.Advance(2470);
        Assert.Equal(3, calls.Count);
        // Brings the total to 2.54 seconds, just past the delay of 2.5.
        host.Advance(50);
        Assert.Equal("late", calls[^1]);
    }

    [Fact]
    public void A_tween_reaches_its_end_or_stops_when_it_is_killed()
    {
        using var host = new HeadlessHost();
        float linear = 0, slowing = 0;
        int finished = 0;
        object target = new();
        host.Run(() =>
        {
            // From 0 to 10 in one second. Without another choice, a tween slows down towards its end.
            Tween.Run(0, 10, 1, value => linear = value).With(Ease.Linear).Done(() => finished++);
            // The target is a handle for KillAll. The tween above has none and must survive.
            Tween.Run(0, 10, 1, value => slowing = value).On(target).Done(() => finished++);
        });
        host.Advance(500);
        Assert.Equal(5, linear, 0.2);
        // At half time, the slowing tween has done more than half of its way, because it is
        // fastest at the start.
        Assert.InRange(slowing, 7, 8);
        host.Run(() => Tween.KillAll(target));
        host.Advance(1250);
        // After 1.75 seconds, the linear tween stands exactly at 10 and not beyond. The count of 1
        // shows that a killed tween doesn't call Done.
        Assert.Equal((10f, 1), (linear, finished));
        Assert.InRange(slowing, 7, 8);
    }

    /// <summary>A test runner that considers a test finished when all async void methods started in its context are done.</summary>
    private sealed class TestRunner : SynchronizationContext
    {
        /// <summary>
        /// The balance of async void methods started and finished. The runtime reports both to the
        /// context that was current at the start.
        /// </summary>
        public int Awaited { get; private set; }

        public override void OperationStarted() => Awaited++;
        public override void OperationCompleted() => Awaited--;
    }
}
