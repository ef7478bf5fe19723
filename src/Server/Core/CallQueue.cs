namespace Toybox.Server;

/// <summary>
/// Makes the calls of one player run one after another. The client numbers its calls, because two calls on different connections may arrive
/// in the wrong order: a call that arrives early waits a moment for those before it.
/// </summary>
internal sealed class CallQueue(TimeSpan maxWait)
{
    private readonly Lock gate = new();

    /// <summary>Calls whose number has come, and calls without a number. They wait only for the running call.</summary>
    private readonly Queue<TaskCompletionSource> waiting = new();

    /// <summary>Calls that arrived before one with a lower number.</summary>
    private readonly SortedList<long, TaskCompletionSource> early = [];

    /// <summary>The number that must come next; 0 while the client's numbering isn't known, so any number may come.</summary>
    private long next;

    /// <summary>A call of this player is running.</summary>
    private bool isBusy;

    /// <summary>Begins a turn only if nobody else has one. Returns whether it did.</summary>
    public bool TryBegin()
    {
        lock (gate)
        {
            if (isBusy) return false;
            isBusy = true;
            return true;
        }
    }

    /// <summary>A new session counts its calls from 1 again.</summary>
    public void Restart()
    {
        lock (gate)
        {
            // The calls of the old session no longer wait for those before them, and their numbers mean nothing in the new one.
            foreach (var caller in early.Values) StartOrQueue(number: 0, caller);
            early.Clear();
            next = 1;
        }
    }

    /// <summary>
    /// Completes when it is the caller's turn. The turn lasts until <see cref="End"/>. The number 0 means that the call isn't numbered.
    /// </summary>
    public Task Begin(long number = 0)
    {
        lock (gate)
        {
            if (next == 0 || number <= next) return StartOrQueue(number);
            var caller = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
            // A client never uses a number twice. If one does, the call joins the queue at once, without waiting for earlier numbers.
            if (!early.TryAdd(number, caller)) return StartOrQueue(number: 0);
            _ = StopWaitingForEarlierCalls(number);
            return caller.Task;
        }
    }

    /// <summary>Ends the caller's turn, and begins that of the next call.</summary>
    public void End()
    {
        lock (gate)
        {
            if (waiting.TryDequeue(out var first)) first.SetResult();
            else isBusy = false;
        }
    }

    /// <summary>Begins the turn if nobody has one, otherwise queues the caller. Then does the same for the numbers that follow.</summary>
    /// <param name="caller">Completed when the turn begins; null for a call that has just arrived.</param>
    private Task StartOrQueue(long number, TaskCompletionSource? caller = null)
    {
        Task turn = Task.CompletedTask;
        if (isBusy)
        {
            caller ??= new(TaskCreationOptions.RunContinuationsAsynchronously);
            waiting.Enqueue(caller);
            turn = caller.Task;
        }
        else
        {
            isBusy = true;
            caller?.SetResult();
        }
        if (number > 0 && number >= next)
        {
            next = number + 1;
            while (early.Count > 0 && early.GetKeyAtIndex(0) <= next) StartOrQueueFirstEarlyCall();
        }
        return turn;
    }

    private void StartOrQueueFirstEarlyCall()
    {
        var (number, caller) = (early.GetKeyAtIndex(0), early.GetValueAtIndex(0));
        early.RemoveAt(0);
        StartOrQueue(number, caller);
    }

    private async Task StopWaitingForEarlierCalls(long number)
    {
        await Task.Delay(maxWait);
        // Calls with lower numbers that have arrived meanwhile still go first.
        lock (gate)
            while (early.ContainsKey(number)) StartOrQueueFirstEarlyCall();
    }
}
