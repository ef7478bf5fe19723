namespace Toybox.Server;

// The effects of an arena call on the other player. They are stored with the call, and removed in the same transaction that changes the
// other account. So nothing is lost or applied twice when the disk is full or the server is killed in between.
public sealed partial class Arena
{
    private Shared<PendingResults> pendingResults = null!;

    public override Task Started()
    {
        // Who has fought, for the prizes.
        entries = new(World, "arena");
        pendingResults = new(World, "arenaNews");
        // Results that were still pending when the server stopped. The start doesn't wait for them.
        foreach (string uid in pendingResults.Read().byUid.Keys) _ = World.Change(uid, ApplyPendingResults);
        return Task.CompletedTask;
    }

    /// <summary>Stores a result for another player together with the running call, and applies it after that.</summary>
    private void QueueResult(Player player, string otherUid, Action<PendingResultsOfPlayer> add)
    {
        pendingResults.Change(player, all =>
        {
            if (!all.byUid.TryGetValue(otherUid, out var pending)) all.byUid[otherUid] = pending = new();
            add(pending);
            // Nobody uses this result, but work on shared state must have one.
            return pending;
        });
        player.RunAfterCommit(() => World.Change(otherUid, ApplyPendingResults));
    }

    private void ApplyPendingResults(Player player)
    {
        if (!pendingResults.Read().byUid.ContainsKey(player.Uid)) return;
        var pending = pendingResults.Change(player, all => all.byUid.Remove(player.Uid, out var removed) ? removed : new());
        foreach (var fight in pending.fights) AddFight(player, fight);
        if (pending.likes > 0) player.Part<Card>().scores[LikesBoard] = LikesOf(player.ReadOnly<Card>()) + pending.likes;
    }
}

/// <summary>Arena results that aren't in the other player's account yet, by that player's user id.</summary>
public sealed class PendingResults
{
    public Dictionary<string, PendingResultsOfPlayer> byUid = [];
}

/// <summary>The fights in which the player was attacked, and the likes that he got.</summary>
public sealed class PendingResultsOfPlayer
{
    public List<ArenaFight> fights = [];
    public int likes;
}

/// <summary>A fight as both players need it to change their points and their histories.</summary>
public sealed class ArenaFight
{
    /// <summary>The part of the record that is the same in both players' histories.</summary>
    public IntegralFrightRecord record = new();

    /// <summary>The winner's user id.</summary>
    public string winner = "";

    /// <summary>The points that the winner gets. The loser loses half of them.</summary>
    public int stake;
}
