using Toybox.Config;
using Toybox.Server;
using static Toybox.Config.FriendShipState;

namespace Toybox.Tests;

public sealed class FriendTests : IDisposable
{
    private readonly ServerFixture server = new(static settings => settings with
    {
        Inhabitants = 60,
        SessionLife = TimeSpan.FromDays(999),
        FixedTime = new(2026, 12, 26, 10, 0, 0, TimeSpan.Zero),
        ClockOffset = default,
    });
    private readonly Caller one, two;

    public FriendTests()
    {
        (one, two) = (server.Login("one"), server.Login("two"));
        server.Advance(TimeSpan.FromMilliseconds(server.World.Clock.NextDay - server.World.Clock.Now) + TimeSpan.FromHours(1));
    }

    public void Dispose()
    {
        one.Dispose();
        two.Dispose();
        server.Dispose();
    }

    [Fact]
    public void Two_requests_at_the_same_moment_end_in_one_friendship()
    {
        for (int round = 0; round < 30; round++)
        {
            one.Call("friend.Delete", Only(two));
            Parallel.Invoke(() => one.Call("friend.Add", Only(two)), () => two.Call("friend.Add", Only(one)));
            Assert.Equal((Friends, Friends), (server.World.Relations[one.Uid, two.Uid].State, server.World.Relations[two.Uid, one.Uid].State));
        }
        server.Stop();
        server.StartAgain();
        Assert.Equal([two.Uid], Listed(one, Friends));
        Assert.Equal([one.Uid], Listed(two, Friends));
        Assert.Empty(Listed(one, Request).Concat(Listed(one, Accept)));
    }

    [Fact]
    public void A_gift_is_paid_once_a_day_also_between_friends_who_part_and_meet_again()
    {
        Befriend();
        Assert.Equal("对方今天还没有赠送友情币", two.Refusal("friend.ReceiveFriendCoin", new { uid = one.Uid }));
        Assert.Equal(1, one.Call<FriendCoinInfo>("friend.SendFriendCoin", new { uid = two.Uid }).count);
        Assert.Equal(1, two.Call<FriendCoinInfo>("friend.ReceiveFriendCoin", new { uid = one.Uid }).received);

        one.Call("friend.Delete", Only(two));
        Assert.Equal("对方不是你的好友", one.Refusal("friend.SendFriendCoin", new { uid = two.Uid }));
        Befriend();
        Assert.Equal("今天已经赠送过了", one.Refusal("friend.SendFriendCoin", new { uid = two.Uid }));
        Assert.Equal("今天已经领取过了", two.Refusal("friend.ReceiveFriendCoin", new { uid = one.Uid }));
        two.Call("friend.SendReceiveAllFriendCoin");
        Assert.Equal((5, 1), (two.Items(E_ITEM_EASY.friendPoint), Collected(two)));

        server.Advance(TimeSpan.FromDays(1));
        Assert.Equal(0, Collected(two));
        one.Call("friend.SendReceiveAllFriendCoin");
        two.Call("friend.SendReceiveAllFriendCoin");
        // The second player's gift from yesterday has expired.
        Assert.Equal((0, 10), (one.Items(E_ITEM_EASY.friendPoint), two.Items(E_ITEM_EASY.friendPoint)));
    }

    [Fact]
    public void What_a_friend_sends_is_no_login_of_the_receiver()
    {
        Befriend();
        one.Call("friend.SendFriendCoin", new { uid = two.Uid });
        long before = Logins();
        for (int day = 0; day < 3; day++)
        {
            server.Advance(TimeSpan.FromDays(1));
            one.Call("friend.SendFriendCoin", new { uid = two.Uid });
            server.Change(two.Uid, static _ => { });
        }
        Assert.Equal(before, Logins());
        for (int call = 0; call < 2; call++) two.Call("user.Account");
        Assert.Equal(before + 1, Logins());

        long Logins() => server.World.ReadAccount(two.Uid)!.ReadOnly<TaskCounters>().done[(int)E_TASK_TARGET.LoginDays];
    }

    [Fact]
    public void Gifts_beyond_the_quota_stay_uncollected()
    {
        Befriend();
        one.Call("friend.SendFriendCoin", new { uid = two.Uid });
        server.Change(two.Uid, static account => account.Part<FriendState>().coinsReceived = 50);
        Assert.Equal("今天的领取次数已用完", two.Refusal("friend.ReceiveFriendCoin", new { uid = one.Uid }));
        two.Call("friend.SendReceiveAllFriendCoin");
        Assert.Equal(0, two.Items(E_ITEM_EASY.friendPoint));
    }

    [Fact]
    public void A_block_stops_requests_and_messages_until_the_blocker_lifts_it()
    {
        Befriend();
        var message = new { channel = two.Call<ChatChannel>("chat.JoinTalk", new { uid = one.Uid }).id, content = """{"message":"喂"}""" };
        one.Call("friend.Block", Only(two));
        two.Call("friend.Delete", Only(one));
        Assert.Equal([two.Uid], Listed(one, Black));
        Assert.Empty(Listed(two, Friends));
        Assert.Equal("对方拒绝了你的好友申请", two.Refusal("friend.Add", Only(one)));
        Assert.Equal("对方拒收了你的消息", two.Refusal("chat.Write", message));

        one.Call("friend.Delete", Only(two));
        two.Call("chat.Write", message);
        two.Call("friend.Add", Only(one));
        Assert.Equal([two.Uid], Listed(one, Accept));
    }

    [Fact]
    public void Nobody_gets_more_than_fifty_friends()
    {
        string[] people = [.. server.Inhabitants().Select(card => card.Uid())];
        for (int i = 0; i < 54; i++) server.SetRelation(one.Uid, people[i], i < 49 ? Friends : Accept);
        one.Call("friend.Add", new { ids = people[49..54] });
        Assert.Equal((50, 4), (server.World.Relations.Of(one.Uid, Friends).Count, Listed(one, Accept).Count));
        Assert.Equal("好友数量已到达上限", one.Refusal("friend.Add", Only(two)));
        Assert.Equal("对方的好友已满", two.Refusal("friend.Add", Only(one)));
    }

    [Fact]
    public void What_an_inhabitant_owes_survives_a_restart()
    {
        string inhabitant = server.Inhabitants()[0].Uid();
        string channel = one.Call<ChatChannel>("chat.JoinTalk", new { uid = inhabitant }).id;
        var asked = server.World.Clock.UtcNow;
        one.Call("chat.Write", new { channel, content = """{"message":"你好"}""" });
        one.Call("friend.Add", new { ids = new[] { inhabitant } });
        server.Stop();
        server.StartAgain();
        Listed(one, Friends);
        server.Advance(asked - server.World.Clock.UtcNow + TimeSpan.FromSeconds(10));
        OtherPlayers.WaitForNotice(static _ => { }, () => one.Refusal("friend.ReceiveFriendCoin", new { uid = inhabitant }) == "");
        OtherPlayers.WaitForNotice(static _ => { }, () => one.Call<List<ChannelMessage>>("chat.List", new { channel, limit = 9 }).Count == 2);
    }

    [Fact]
    public void A_search_finds_by_id_and_name_but_never_the_searcher()
    {
        two.Call("user.UpdateDisplayName", new { newName = "Tin%小兵" });
        foreach (string key in new[] { two.Uid, " tin% ", "%" })
            Assert.Equal([two.Uid], one.Call<List<HttpUser>>("friend.Search", new { key }).Select(user => user.id));
        Assert.Empty(two.Call<List<HttpUser>>("friend.Search", new { key = two.Uid }));
    }

    [Fact]
    public void Hostile_requests_get_a_sentence_and_change_nothing()
    {
        (string Call, string Request, string Sentence)[] cases =
        [
            ("friend.Add", "{}", "请选择玩家"),
            ("friend.Add", """{"ids":[null]}""", "没有这个玩家"),
            ("friend.Add", $$"""{"ids":["{{two.Uid}}","0{{two.Uid}}"]}""", "没有这个玩家"),
            ("friend.Block", $$"""{"ids":["{{one.Uid}}"]}""", "不能对自己这么做"),
            ("friend.Delete", """{"usernames":[null]}""", "没有这个玩家"),
            ("friend.List", """{"state":4}""", "没有这个列表"),
            ("friend.Search", """{"key":" "}""", "请输入玩家的ID或名字"),
            ("friend.SendFriendCoin", """{"uid":"nobody"}""", "对方不是你的好友"),
            ("friend.ReceiveFriendCoin", """{"uid":null}""", "请求格式不正确"),
        ];
        Assert.Equal(cases.Select(bad => bad.Sentence), cases.Select(bad => one.Refusal(bad.Call, bad.Request)));
        Assert.Empty(server.World.Relations.Of(one.Uid));
    }

    [Fact]
    public void The_server_keeps_the_pause_between_messages_to_the_world()
    {
        var message = new { channel = SocketChannelMsg.World, content = """{"message":"喂"}""" };
        one.Call("chat.Write", message);
        Assert.Equal("你发送的太快了", one.Refusal("chat.Write", message));
        two.Call("chat.Write", message);
        server.Advance(TimeSpan.FromSeconds(5));
        one.Call("chat.Write", message);

        // The previous message was delayed by the network. That is accepted from time to time, but not always.
        server.Advance(TimeSpan.FromSeconds(2.5));
        one.Call("chat.Write", message);
        server.Advance(TimeSpan.FromSeconds(2.5));
        Assert.Equal("你发送的太快了", one.Refusal("chat.Write", message));
        server.Advance(TimeSpan.FromSeconds(5));
        one.Call("chat.Write", message);
    }

    private static object Only(Caller other) => new { ids = new[] { other.Uid } };

    private static List<string> Listed(Caller player, FriendShipState state) =>
        player.Call<List<ServerFriend>>("friend.List", new { state = (int)state }).ConvertAll(friend => friend.user.id);

    private static int Collected(Caller player) => player.Call<FriendCoinCount>("friend.ReceiveCoinCount").receiveCount;

    private void Befriend()
    {
        one.Call("friend.Add", Only(two));
        two.Call("friend.Add", Only(one));
    }
}
