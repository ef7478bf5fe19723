namespace Toybox.Server;

// The effects of an arena call on the other player. They are stored with the call, and removed in the same transaction that changes the
// other account. So nothing is lost or booked twice when the disk is full or the server is killed in between.
public sealed partial class Arena
{
    private Shared<PendingResults> pendingResults = null!;

    public override Task Started()
    {
        entries = new(World, "arena");
        pendingResults = new(World, "arenaNews");
        foreach (string uid in pendingResults.Read().byUid.Keys) _ = World.Change(uid, ApplyPendingResults);
        return Task.CompletedTask;
    }

    private void QueueResult(Player player, string other, Action<PendingResultsOfPlayer> add)
    {
        pendingResults.Change(player, all =>
        {
            if (!all.byUid.TryGetValue(other, out var news)) all.byUid[other] = news = new();
            add(news);
            return news;
        });
        player.RunAfterCommit(() => World.Change(other, ApplyPendingResults));
    }

    private void ApplyPendingResults(Player player)
    {
        if (!pendingResults.Read().byUid.ContainsKey(player.Uid)) return;
        var news = pendingResults.Change(player, all => all.byUid.Remove(player.Uid, out var own) ? own : new());
        foreach (var fight in news.fights) AddToHistory(player, fight);
        if (news.likes > 0) player.Part<Card>().scores[LikesBoard] = LikesOf(player.ReadOnly<Card>()) + news.likes;
    }
}

/// <summary>Arena results that aren't in the other player's account yet, by that player's user id.</summary>
public sealed class PendingResults
{
    public Dictionary<string, PendingResultsOfPlayer> byUid = [];
}

public sealed class PendingResultsOfPlayer
{
    public List<ArenaFight> fights = [];
    public int likes;
}

public sealed class ArenaFight
{
    /// <summary>The part of the record that is the same in both players' histories.</summary>
    public IntegralFrightRecord record = new();

    public string winner = "";

    /// <summary>The points that the winner gets.</summary>
    public int stake;
}
