namespace Toybox.Server;

// The effects of an arena call on the other player. They are stored with the call, and removed in the same transaction that changes the
// other account. So nothing is lost or booked twice when the disk is full or the server is killed in between.
public sealed partial class Arena
{
    private Shared<ArenaNews> unbooked = null!;

    public override Task Started()
    {
        entries = new(World, "arena");
        unbooked = new(World, "arenaNews");
        foreach (string uid in unbooked.Look().byUid.Keys) _ = World.Change(uid, ReceiveNews);
        return Task.CompletedTask;
    }

    private void SendNews(Player player, string other, Action<ArenaNewsOfOne> add)
    {
        unbooked.Change(player, all =>
        {
            if (!all.byUid.TryGetValue(other, out var news)) all.byUid[other] = news = new();
            add(news);
            return news;
        });
        player.Then(() => World.Change(other, ReceiveNews));
    }

    private void ReceiveNews(Player player)
    {
        if (!unbooked.Look().byUid.ContainsKey(player.Uid)) return;
        var news = unbooked.Change(player, all => all.byUid.Remove(player.Uid, out var own) ? own : new());
        foreach (var fight in news.fights) Book(player, fight);
        if (news.likes > 0) player.Part<Card>().scores[LikesBoard] = LikesOf(player.Look<Card>()) + news.likes;
    }
}

/// <summary>Arena results that aren't in the other player's account yet, by that player's user id.</summary>
public sealed class ArenaNews
{
    public Dictionary<string, ArenaNewsOfOne> byUid = [];
}

public sealed class ArenaNewsOfOne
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
