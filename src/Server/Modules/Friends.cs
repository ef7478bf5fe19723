/*
 * Answers a player's calls for his friend list, for recommended people and for his count of
 * received coins. It all rests on his own FriendState, which maps another person's uid to a state
 * and a coin status. The calls only read it, through Look, while NewDay changes it, through Part,
 * to start the coin counts afresh.
 */
namespace Toybox.Server;

/// <summary>Who knows whom. States: 0 friends, 1 request sent, 2 request received, 3 blocked.</summary>
public sealed class Friends : Module
{
    private const int Page = 50, Recommended = 10, CoinsPerDay = 50;

    public override void NewDay(Player player)
    {
        var state = player.Part<FriendState>();
        state.coinsReceived = 0;
        // Blocked people and open requests get a new coin status too, as state isn't checked.
        foreach (var friend in state.people.Values) friend.coins = new();
    }

    /// <summary>
    /// Uids missing from World.People are dropped before Take, so they use up none of the 50
    /// places.
    /// </summary>
    [Call("friend.List")]
    private List<ServerFriend> List(Player player, StateOfList request) =>
        [.. player.Look<FriendState>().people.Where(friend => friend.Value.state == request.state && World.People.ContainsKey(friend.Key))
            .Take(Page).Select(friend => new ServerFriend
            {
                state = request.state, user = World.UserOf(World.People[friend.Key], friend.Value.coins),
            })];

    /// <summary>People near the player's level whom he doesn't know yet.</summary>
    [Call("friend.recommend")]
    private List<HttpUser> Recommend(Player player)
    {
        int level = player.Look<Profile>().level;
        var known = player.Look<FriendState>().people;
        // An entry in any state excludes a person. For level 30, level 28 (distance 2) comes
        // before 33 (distance 3).
        var near = World.People.Where(person => person.Key != player.Uid && !known.ContainsKey(person.Key))
            .OrderBy(person => Math.Abs(person.Value.level - level)).Take(Recommended * 4).ToList();
        // Mixing the nearest 40 before keeping 10 lets the answer vary between calls.
        return [.. PubUtils.DisTurb(near).Take(Recommended).Select(person => Plain(World.UserOf(person.Value)))];
    }

    [Call("friend.ReceiveCoinCount")]
    private FriendCoinCount Coins(Player player) => new() { maxReceiveCount = CoinsPerDay, receiveCount = player.Look<FriendState>().coinsReceived };

    /// <summary>Feature calls answer users in this form, with the metadata as text.</summary>
    internal static HttpUser Plain(ServerUser user) => new()
    {
        id = user.id, username = user.username, display_name = user.display_name, avatar_url = user.avatar_url, online = user.online,
        lang_tag = user.lang_tag, metadata = user.metadata,
    };

    private sealed record StateOfList(int state);
}

[Part("friends")]
public sealed class FriendState
{
    public Dictionary<string, Friend> people = [];
    public int coinsReceived;
}

public sealed class Friend
{
    public int state;
    public FriendCoinStatus coins = new();
}
