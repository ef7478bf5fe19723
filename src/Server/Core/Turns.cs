namespace Toybox.Server;

/// <summary>
/// Lets the calls of one player run one after another. The client numbers its calls, because several connections may
/// swap two that were sent together: a call waits a moment for those before it.
/// </summary>
internal sealed class Turns(TimeSpan patience)
{
    private readonly Lock gate = new();
    private readonly Queue<TaskCompletionSource> waiting = new();
    private readonly SortedList<long, TaskCompletionSource> early = [];
    // 0: the client's count isn't known yet, and any number may come first.
    private long next;
    private bool taken;

    /// <summary>Takes the turn only if nobody else wants it.</summary>
    public bool TryBegin()
    {
        lock (gate) return !taken && (taken = true);
    }

    /// <summary>A new session counts its calls from 1 again.</summary>
    public void Restart()
    {
        lock (gate)
        {
            foreach (var old in early.Values) Admit(0, old);
            early.Clear();
            next = 1;
        }
    }

    /// <summary>Completes when it is the caller's turn, which lasts until <see cref="End"/>. 0 stands for no number.</summary>
    public Task Begin(long number = 0)
    {
        lock (gate)
        {
            if (next == 0 || number <= next) return Admit(number, null);
            var later = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
            // A client never sends a number twice. If one does, its call is answered at once, without waiting for its turn.
            if (!early.TryAdd(number, later)) return Admit(0, null);
            _ = GiveUpWaiting(number);
            return later.Task;
        }
    }

    public void End()
    {
        lock (gate)
        {
            if (waiting.TryDequeue(out var first)) first.SetResult();
            else taken = false;
        }
    }

    private Task Admit(long number, TaskCompletionSource? caller)
    {
        Task turn = Task.CompletedTask;
        if (taken)
        {
            caller ??= new(TaskCreationOptions.RunContinuationsAsynchronously);
            waiting.Enqueue(caller);
            turn = caller.Task;
        }
        else
        {
            taken = true;
            caller?.SetResult();
        }
        if (number > 0 && number >= next)
        {
            next = number + 1;
            while (early.Count > 0 && early.GetKeyAtIndex(0) <= next)
            {
                var (following, source) = (early.GetKeyAtIndex(0), early.GetValueAtIndex(0));
                early.RemoveAt(0);
                Admit(following, source);
            }
        }
        return turn;
    }

    private async Task GiveUpWaiting(long number)
    {
        await Task.Delay(patience);
        lock (gate)
            while (early.ContainsKey(number))
            {
                // Those before it that have come meanwhile still go first.
                var (first, source) = (early.GetKeyAtIndex(0), early.GetValueAtIndex(0));
                early.RemoveAt(0);
                Admit(first, source);
            }
    }
}
