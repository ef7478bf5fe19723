namespace Toybox.Server;

// What a call in the arena changes for the other side. It is stored with the call, and taken out again together with the change of
// the other account: so a disk that is full or a server that is killed in between loses nothing and books nothing twice.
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

/// <summary>What others have done in the arena, by the user id of those whose accounts don't have it yet.</summary>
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
    /// <summary>What the histories of both sides have in common.</summary>
    public IntegralFrightRecord record = new();

    public string winner = "";

    /// <summary>The points that the winner gets.</summary>
    public int stake;
}
