namespace Toybox.Server;

/// <summary>
/// Makes the calls of one player run one after another. The client numbers its calls, because two calls on different connections may arrive
/// in the wrong order: a call that arrives early waits a moment for those before it.
/// </summary>
internal sealed class CallQueue(TimeSpan maxWait)
{
    private readonly Lock gate = new();
    private readonly Queue<TaskCompletionSource> waiting = new();
    private readonly SortedList<long, TaskCompletionSource> outOfOrder = [];
    // 0 means that the client's numbering isn't known yet, so any number may come first.
    private long next;
    private bool isBusy;

    /// <summary>Takes the turn only if it is free.</summary>
    public bool TryBegin()
    {
        lock (gate) return !isBusy && (isBusy = true);
    }

    /// <summary>A new session counts its calls from 1 again.</summary>
    public void Restart()
    {
        lock (gate)
        {
            foreach (var old in outOfOrder.Values) StartOrQueue(0, old);
            outOfOrder.Clear();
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
            if (next == 0 || number <= next) return StartOrQueue(number, null);
            var later = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
            // A client never uses a number twice. If one does, the call joins the queue at once, without waiting for earlier numbers.
            if (!outOfOrder.TryAdd(number, later)) return StartOrQueue(0, null);
            _ = GiveUpWaiting(number);
            return later.Task;
        }
    }

    public void End()
    {
        lock (gate)
        {
            if (waiting.TryDequeue(out var first)) first.SetResult();
            else isBusy = false;
        }
    }

    private Task StartOrQueue(long number, TaskCompletionSource? caller)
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
            while (outOfOrder.Count > 0 && outOfOrder.GetKeyAtIndex(0) <= next)
            {
                var (following, source) = (outOfOrder.GetKeyAtIndex(0), outOfOrder.GetValueAtIndex(0));
                outOfOrder.RemoveAt(0);
                StartOrQueue(following, source);
            }
        }
        return turn;
    }

    private async Task GiveUpWaiting(long number)
    {
        await Task.Delay(maxWait);
        lock (gate)
            while (outOfOrder.ContainsKey(number))
            {
                // Calls with lower numbers that have arrived meanwhile still go first.
                var (first, source) = (outOfOrder.GetKeyAtIndex(0), outOfOrder.GetValueAtIndex(0));
                outOfOrder.RemoveAt(0);
                StartOrQueue(first, source);
            }
    }
}
