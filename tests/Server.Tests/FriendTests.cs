using Toybox.Config;
using Toybox.Server;
using static Toybox.Config.FriendShipState;

namespace Toybox.Tests;

/// <summary>Friend requests, the coins that friends send each other every day, blocked players, and chat.</summary>
public sealed class FriendTests : IDisposable
{
    /// <summary>The states of a relation: one player has sent a friend request (申请), and the other one has received it.</summary>
    private const FriendShipState HasAsked = Request, HasBeenAsked = Accept;

    /// <summary>Its clock stands still, so that pauses are exact.</summary>
    private readonly ServerFixture server = new(static settings => settings with
    {
        Inhabitants = 60,
        SessionLife = TimeSpan.FromDays(999),
        FixedTime = new(2026, 12, 26, 10, 0, 0, TimeSpan.Zero),
        ClockOffset = default,
    });
    private readonly Caller anna, ben;

    public FriendTests() => (anna, ben) = (server.Login("anna"), server.Login("ben"));

    public void Dispose()
    {
        anna.Dispose();
        ben.Dispose();
        server.Dispose();
    }

    [Fact]
    public void Two_players_who_ask_each_other_at_the_same_moment_become_friends()
    {
        for (int round = 0; round < 30; round++)
        {
            anna.Call("friend.Delete", Ids(ben));
            Parallel.Invoke(() => anna.Call("friend.Add", Ids(ben)), () => ben.Call("friend.Add", Ids(anna)));
            Assert.Equal(Friends, server.World.Relations[anna.Uid, ben.Uid].State);
            Assert.Equal(Friends, server.World.Relations[ben.Uid, anna.Uid].State);
        }
        server.Stop();
        server.StartAgain();
        Assert.Equal([ben.Uid], UidsIn(Friends, anna));
        Assert.Equal([anna.Uid], UidsIn(Friends, ben));
        Assert.Empty(UidsIn(HasAsked, anna));
        Assert.Empty(UidsIn(HasBeenAsked, anna));
    }

    [Fact]
    public void A_friend_can_send_one_gift_a_day_even_if_the_friendship_was_ended_and_renewed()
    {
        const int CoinsOfGift = 5;
        Befriend();
        Assert.Equal("对方今天还没有赠送友情币", ben.Refusal("friend.ReceiveFriendCoin", new { uid = anna.Uid }));
        Assert.Equal(1, anna.Call<FriendCoinInfo>("friend.SendFriendCoin", new { uid = ben.Uid }).count);
        Assert.Equal(1, ben.Call<FriendCoinInfo>("friend.ReceiveFriendCoin", new { uid = anna.Uid }).received);

        anna.Call("friend.Delete", Ids(ben));
        Assert.Equal("对方不是你的好友", anna.Refusal("friend.SendFriendCoin", new { uid = ben.Uid }));
        Befriend();
        Assert.Equal("今天已经赠送过了", anna.Refusal("friend.SendFriendCoin", new { uid = ben.Uid }));
        Assert.Equal("今天已经领取过了", ben.Refusal("friend.ReceiveFriendCoin", new { uid = anna.Uid }));
        ben.Call("friend.SendReceiveAllFriendCoin");
        Assert.Equal(CoinsOfGift, ben.Items(E_ITEM_EASY.friendPoint));
        Assert.Equal(1, GiftsReceivedToday(ben));

        server.Advance(TimeSpan.FromDays(1));
        Assert.Equal(0, GiftsReceivedToday(ben));
        anna.Call("friend.SendReceiveAllFriendCoin");
        ben.Call("friend.SendReceiveAllFriendCoin");
        // Ben's first gift was sent yesterday and has expired. When Anna received all her gifts, he hadn't sent today's yet.
        Assert.Equal(0, anna.Items(E_ITEM_EASY.friendPoint));
        Assert.Equal(2 * CoinsOfGift, ben.Items(E_ITEM_EASY.friendPoint));
    }

    [Fact]
    public void A_gift_from_a_friend_does_not_count_as_a_login_of_the_receiver()
    {
        Befriend();
        anna.Call("friend.SendFriendCoin", new { uid = ben.Uid });
        long before = LoginDaysOfBen();
        for (int day = 0; day < 3; day++)
        {
            server.Advance(TimeSpan.FromDays(1));
            anna.Call("friend.SendFriendCoin", new { uid = ben.Uid });
            server.Change(ben.Uid, static _ => { });
        }
        Assert.Equal(before, LoginDaysOfBen());
        // Two calls on the same day count once.
        for (int i = 0; i < 2; i++) ben.Call("user.Account");
        Assert.Equal(before + 1, LoginDaysOfBen());

        long LoginDaysOfBen() => server.World.ReadAccount(ben.Uid)!.ReadOnly<TaskCounters>().done[(int)E_TASK_TARGET.LoginDays];
    }

    [Fact]
    public void A_player_can_receive_fifty_gifts_a_day()
    {
        Befriend();
        anna.Call("friend.SendFriendCoin", new { uid = ben.Uid });
        server.Change(ben.Uid, static account => account.Part<FriendState>().coinsReceived = 50);
        Assert.Equal("今天的领取次数已用完", ben.Refusal("friend.ReceiveFriendCoin", new { uid = anna.Uid }));
        ben.Call("friend.SendReceiveAllFriendCoin");
        Assert.Equal(0, ben.Items(E_ITEM_EASY.friendPoint));
    }

    [Fact]
    public void A_blocked_player_can_send_no_requests_or_messages_until_he_is_unblocked()
    {
        Befriend();
        var message = new { channel = ben.Call<ChatChannel>("chat.JoinTalk", new { uid = anna.Uid }).id, content = """{"message":"喂"}""" };
        anna.Call("friend.Block", Ids(ben));
        // Only Anna can unblock him.
        ben.Call("friend.Delete", Ids(anna));
        Assert.Equal([ben.Uid], UidsIn(Black, anna));
        Assert.Empty(UidsIn(Friends, ben));
        Assert.Equal("对方拒绝了你的好友申请", ben.Refusal("friend.Add", Ids(anna)));
        Assert.Equal("对方拒收了你的消息", ben.Refusal("chat.Write", message));

        anna.Call("friend.Delete", Ids(ben));
        ben.Call("chat.Write", message);
        ben.Call("friend.Add", Ids(anna));
        Assert.Equal([ben.Uid], UidsIn(HasBeenAsked, anna));
    }

    [Fact]
    public void Nobody_can_have_more_than_fifty_friends()
    {
        // Anna has 49 friends, and 5 others have asked her.
        string[] people = [.. server.Inhabitants().Select(card => card.Uid())];
        for (int i = 0; i < 54; i++) server.SetRelation(anna.Uid, people[i], i < 49 ? Friends : HasBeenAsked);
        anna.Call("friend.Add", new { ids = people[49..54] });
        Assert.Equal(50, server.World.Relations.Of(anna.Uid, Friends).Count);
        Assert.Equal(4, UidsIn(HasBeenAsked, anna).Count);
        Assert.Equal("好友数量已到达上限", anna.Refusal("friend.Add", Ids(ben)));
        Assert.Equal("对方的好友已满", ben.Refusal("friend.Add", Ids(anna)));
    }

    [Fact]
    public void Inhabitants_answer_messages_and_friend_requests_even_after_a_restart()
    {
        string inhabitant = server.Inhabitants()[0].Uid();
        string channel = anna.Call<ChatChannel>("chat.JoinTalk", new { uid = inhabitant }).id;
        anna.Call("chat.Write", new { channel, content = """{"message":"你好"}""" });
        anna.Call("friend.Add", new { ids = new[] { inhabitant } });
        server.Stop();
        server.StartAgain();
        // Inhabitants only answer players who have made a call since the start.
        anna.Call("user.Account");
        server.Advance(TimeSpan.FromSeconds(10));
        // A new friend sends a gift, too.
        OtherPlayers.WaitForNotice(static _ => { }, () => anna.Refusal("friend.ReceiveFriendCoin", new { uid = inhabitant }) == "");
        OtherPlayers.WaitForNotice(static _ => { }, () => anna.Call<List<ChannelMessage>>("chat.List", new { channel, limit = 9 }).Count == 2);
    }

    [Fact]
    public void A_search_finds_other_players_by_id_or_part_of_the_name()
    {
        // In a search, the percent sign has no special meaning, and neither have capital letters and spaces around the text.
        ben.Call("user.UpdateDisplayName", new { newName = "Tin%小兵" });
        foreach (string key in new[] { ben.Uid, " tin% ", "%" })
            Assert.Equal([ben.Uid], anna.Call<List<HttpUser>>("friend.Search", new { key }).Select(user => user.id));
        Assert.Empty(ben.Call<List<HttpUser>>("friend.Search", new { key = ben.Uid }));
    }

    [Fact]
    public void Invalid_requests_are_refused_and_change_nothing()
    {
        (string Call, string Request, string Refusal)[] cases =
        [
            ("friend.Add", "{}", "请选择玩家"),
            ("friend.Add", """{"ids":[null]}""", "没有这个玩家"),
            ("friend.Add", $$"""{"ids":["{{ben.Uid}}","0{{ben.Uid}}"]}""", "没有这个玩家"),
            ("friend.Block", $$"""{"ids":["{{anna.Uid}}"]}""", "不能对自己这么做"),
            ("friend.Delete", """{"usernames":[null]}""", "没有这个玩家"),
            ("friend.List", """{"state":4}""", "没有这个列表"),
            ("friend.Search", """{"key":" "}""", "请输入玩家的ID或名字"),
            ("friend.SendFriendCoin", """{"uid":"nobody"}""", "对方不是你的好友"),
            ("friend.ReceiveFriendCoin", """{"uid":null}""", "请求格式不正确"),
        ];
        Assert.All(cases, attempt => Assert.Equal(attempt.Refusal, anna.Refusal(attempt.Call, attempt.Request)));
        Assert.Empty(server.World.Relations.Of(anna.Uid));
    }

    [Fact]
    public void A_player_can_write_to_the_world_chat_every_five_seconds()
    {
        var message = new { channel = SocketChannelMsg.World, content = """{"message":"喂"}""" };
        anna.Call("chat.Write", message);
        Assert.Equal("你发送得太快了", anna.Refusal("chat.Write", message));
        ben.Call("chat.Write", message);
        server.Advance(TimeSpan.FromSeconds(5));
        anna.Call("chat.Write", message);

        // Messages can arrive closer together than they were sent, if the network has delayed the first. So one short pause is accepted, but
        // not two.
        server.Advance(TimeSpan.FromSeconds(2.5));
        anna.Call("chat.Write", message);
        server.Advance(TimeSpan.FromSeconds(2.5));
        Assert.Equal("你发送得太快了", anna.Refusal("chat.Write", message));
        server.Advance(TimeSpan.FromSeconds(5));
        anna.Call("chat.Write", message);
    }

    /// <summary>A request that names one player.</summary>
    private static object Ids(Caller player) => new { ids = new[] { player.Uid } };

    /// <summary>The uids in one of the player's lists: his friends, for example.</summary>
    private static List<string> UidsIn(FriendShipState list, Caller player) =>
        player.Call<List<ServerFriend>>("friend.List", new { state = (int)list }).ConvertAll(friend => friend.user.id);

    private static int GiftsReceivedToday(Caller player) => player.Call<FriendCoinCount>("friend.ReceiveCoinCount").receiveCount;

    private void Befriend()
    {
        anna.Call("friend.Add", Ids(ben));
        ben.Call("friend.Add", Ids(anna));
    }
}
