/*
 * Plays a real client against a real server, and checks that what happens to the account on the
 * server reaches the client's caches and screens. A test usually changes the account with
 * `server.Change`, lets the client run with `WaitForNotice` or `Host.Until` until the news is
 * there, and then compares caches, shown rewards, toasts and the open question. The tests that
 * lose the connection first wait until `m_worldChannel` is set, so that the loss doesn't fall into
 * the login. Where something must not happen, the clock is advanced before the check, because a
 * wait for a condition would end too early.
 */
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;
using Code = Toybox.Config.E_SOCKET_NOTIFICATION;

namespace Toybox.Tests;

/// <summary>
/// The server's notifications, over the socket and with the replies to calls. Each must arrive
/// exactly once, whatever happens to the connection. The tables are those of <see cref="TestTables"/>.
/// </summary>
public sealed class NoticeTests
{
    [Fact]
    public void Changes_on_the_server_update_the_caches_of_an_open_game()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        var hero = client.Net.m_httpRoleInfo![0];
        int power = client.Net.UserCE;
        string rune = "", removedHero = client.Net.m_httpRoleInfo[4].id;
        // All four changes are made in one call. The wait below only looks for the removed hero,
        // and the checks after it expect the level, the rune and the gear to be there by then.
        server.Change(client.Uid, player =>
        {
            player.Heroes.Find(hero.id)!.level = 30;
            player.Heroes.Remove(removedHero);
            rune = player.AddRune(1).id;
            player.AddGear(1001, 2);
        });
        client.WaitForNotice(net => net.m_httpRoleInfo!.Count == 4);
        var net = client.Net;
        // The screens' existing record must be updated, not replaced.
        Assert.Equal(30, hero.level);
        // A new player has one piece already.
        Assert.Equal(1 + 2, net.m_httpEquipInfoDic!["1001"].count);
        // The rune's stat is drawn: 30 or 300. Both leave 30 when they are divided by 270.
        Assert.Equal((1, 30), (net.m_httpRuneInfoDic![rune].runeId, net.m_httpRuneInfoDic[rune].basePropValue1 % 270));
        Assert.NotEqual(power, net.UserCE);
        // The line-ups get a wait of their own, because the smaller number of heroes doesn't show
        // that they have been read again. While `m_HttpFormationData` is null the condition is
        // false, so the wait goes on.
        client.WaitForNotice(net => net.m_HttpFormationData is { } lineUps && !lineUps.Values.Any(lineUp => lineUp.heros.Contains(removedHero)),
            "the line-ups without the hero");
        Assert.Empty(client.Host.Log.Errors);
    }

    [Fact]
    public void After_a_lost_connection_every_notification_arrives_exactly_once()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        client.WaitForNotice(net => net.m_worldChannel != null);
        var net = client.Net;
        for (int round = 1; round <= 3; round++)
        {
            // The connection is lost three times: first only the socket is cut, then the whole server restarts twice.
            if (round == 1) client.Host.Run(() => CutSocket(net));
            else
            {
                server.Stop();
                server.StartAgain();
            }
            // The hero and the book are changes of state, while the event only shows a reward.
            // That's why one round adds one book, although the book is mentioned twice.
            server.Change(client.Uid, player =>
            {
                player.AddHero(10002);
                player.Give(Books(1));
                player.SendEvent(Code.NOTIFICATION_CODE_REWARD, new[] { player.ToResultItem(Books(1)) });
            });
            // The loss must be seen first. Otherwise the next line could be satisfied by the old
            // connection, and the round would go on without a reconnection.
            client.WaitForNotice(net => !net.socket!.IsConnected);
            client.Host.Until(() => net.socket!.IsConnected);
            client.WaitForNotice(_ => client.Screens.Rewards.Count == round);
            // A reply contains the notices that weren't acknowledged. If they also arrive over the socket, they count only once.
            client.Do(net => net.getItemsSingle(E_ITEM_EASY.gold));
            // Gives a second copy of a notice time to arrive. Without this the counts could be
            // right only because the duplicate was still on its way. After round 2, for example,
            // there must be 7 heroes, 2 books and 2 rewards.
            client.Host.Advance(3000);
            // A new player has five heroes.
            Assert.Equal((5 + round, round, round), (net.m_httpRoleInfo!.Count, net.getItemCount(E_ITEM_EASY.book), client.Screens.Rewards.Count));
            // If this fails, the last twenty lines of the client's log are the message, since the
            // question alone wouldn't tell why the connection was given up.
            Assert.True(client.Screens.Question == null, string.Join("\n", client.Host.Log.Recent.TakeLast(20)));
        }
        Assert.Empty(client.Host.Log.Errors);
    }

    [Fact]
    public void Messages_written_while_the_connection_was_lost_are_unread()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        client.WaitForNotice(net => net.m_worldChannel != null);
        client.Host.Run(() => CutSocket(client.Net));
        client.WaitForNotice(net => !net.socket!.IsConnected);
        var writer = server.World.People.Values.First(card => card.invented);
        // Blocks until the message is sent, so it is written before the test waits for the new
        // connection.
        server.World.Chat.SendAnswer(writer, client.Uid, "你在吗？").GetAwaiter().GetResult();
        client.Host.Until(() => client.Net.socket!.IsConnected);
        client.WaitForNotice(net => net.unreadList.Contains($"{writer.id}"));
    }

    [Fact]
    public void A_change_without_a_reply_is_reported_with_the_reply_to_the_next_call()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        // Another client makes the call with the same session, so this game never gets the reply.
        using var otherClient = new Caller(server.Server.Address, client.Net.session!.AuthToken);
        otherClient.Call("wallet.updateplayeritem", new Dictionary<int, int> { [E_ITEM_EASY.book] = 3 });
        // Must stay before the next call of this client, whose reply brings the news. It proves
        // that the 3 below doesn't come from the login.
        Assert.Equal(0, client.Net.getItemCount(E_ITEM_EASY.book));
        // Any call will do. This one doesn't ask for items, so the books can only come from the
        // notices.
        client.Do(net => net.getHeroLimit());
        Assert.Equal(3, client.Net.getItemCount(E_ITEM_EASY.book));
    }

    [Fact]
    public void If_the_server_is_away_for_long_the_player_is_asked_until_it_is_back()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        client.WaitForNotice(net => net.m_worldChannel != null);
        server.Stop();
        client.WaitForNotice(net => !net.socket!.IsConnected);
        client.Host.Advance(1000);
        // A short loss isn't shown to the player. The question may only appear when the server
        // stays away for longer.
        Assert.Null(client.Screens.Question);
        client.Host.Advance(10_000);
        Assert.Equal("与服务器断开连接", client.Screens.Question!.Value.Message);
        server.StartAgain();
        client.Host.Advance(10_000);
        // Nobody answers the question in this test, so the client must have closed it by itself
        // after reconnecting.
        Assert.Null(client.Screens.Question);
        Assert.True(client.Net.socket!.IsConnected);
    }

    [Fact]
    public void Pending_notifications_are_merged_and_rewards_are_shown_at_the_next_login()
    {
        using var server = new ServerFixture();
        string uid;
        // The block closes this client before the changes below, so their notices find no open
        // game and have to wait on the server.
        using (var client = new ClientFixture(server, login: false))
        {
            client.Do(net => net.Login("旅人甲乙丙", "password"));
            uid = client.Uid;
        }
        // Each pass gives one of two items at random and raises the experience of the same hero.
        // Unmerged, the passes would leave at least fifty open notices.
        for (int i = 0; i < 50; i++)
            server.Change(uid, player =>
            {
                int item = player.World.Dice.Range(0, 2) == 0 ? E_ITEM_EASY.heroExp : E_ITEM_EASY.lvStone;
                player.Give(new rewardItem($"1:{item}:1"));
                player.Heroes.Find(player.Heroes.First().id)!.experience++;
            });
        server.Change(uid, player => player.SendEvent(Code.NOTIFICATION_CODE_REWARD, new[] { player.ToResultItem(Books(1)) }));
        // One notice for each kind of change is left of the fifty.
        server.Change(uid, player => Assert.InRange(player.Part<Notices>().open.Count, 3, 5));
        using var again = new ClientFixture(server, login: false);
        // The events are collected only while the login runs. A reward must be shown even then,
        // since it isn't part of the state that a login loads.
        var events = again.Events(() => again.Do(net => net.Login("旅人甲乙丙", "password")));
        Assert.Single(again.Screens.Rewards);
        // All state was loaded again, so old notices about it must be ignored.
        Assert.DoesNotContain(E_HttpEvent.REFRESH_ROLE_SINGLE, events);
    }

    [Fact]
    public void Notifications_that_have_arrived_are_not_sent_again_after_a_restart()
    {
        using var server = new ServerFixture();
        using (var client = new ClientFixture(server, login: false))
        {
            client.Do(net => net.Login("旅人甲乙丙", "password"));
            server.Change(client.Uid, player => player.SendEvent(Code.NOTIFICATION_CODE_REWARD, new[] { player.ToResultItem(Books(1)) }));
            // The reward must have been shown before the client is closed. Otherwise it would be
            // right to show it at the next login, and the last check would fail.
            client.WaitForNotice(_ => client.Screens.Rewards.Count == 1);
            client.Do(net => net.getHeroLimit());
        }
        server.Stop();
        server.StartAgain();
        using var again = new ClientFixture(server, login: false);
        again.Do(net => net.Login("旅人甲乙丙", "password"));
        Assert.Empty(again.Screens.Rewards);
    }

    [Fact]
    public void A_change_that_the_server_can_not_store_is_undone_and_the_game_continues()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        client.WaitForNotice(net => net.m_worldChannel != null);
        string name = client.Net.NickName;
        // A second connection to the database file of the running server. Without pooling, the
        // file is really closed at the end of the test and not kept open by the library.
        using var file = new Microsoft.Data.Sqlite.SqliteConnection($"Data Source={server.File};Pooling=False");
        file.Open();
        void ChangeDatabase(string sql)
        {
            using var command = file.CreateCommand();
            command.CommandText = sql;
            command.ExecuteNonQuery();
        }

        // Without this table, the server can't store any account.
        ChangeDatabase("ALTER TABLE part RENAME TO away");
        Assert.False(client.Do(net => net.updateDisplayName("小木马", showSuc: true)));
        Assert.Equal(["服务器出错了，请稍后再试"], client.Screens.Toasts);
        // The table is only restored after the client has lost its connection, so the wait for
        // `IsConnected` below can't be satisfied by the old one.
        client.WaitForNotice(net => !net.socket!.IsConnected);
        ChangeDatabase("ALTER TABLE away RENAME TO part");
        client.Host.Until(() => client.Net.socket!.IsConnected);
        // Shows that the account can be changed again after the failure, and that its notices
        // still arrive.
        server.Change(client.Uid, player => player.Give(Books(1)));
        client.WaitForNotice(net => net.getItemCount(E_ITEM_EASY.book) == 1);
        // Asks the server for the name instead of reading the client's cache, so it shows that the
        // refused name isn't kept there either.
        Assert.Equal(name, client.Do(net => net.getClient().Account()).user.display_name);
    }

    [Fact]
    public void A_late_reply_does_not_replace_newer_state_from_notifications()
    {
        using var server = new ServerFixture();
        using var proxy = new UnreliableProxy(server.Server.Address.Port, seed: 1);
        using var client = new ClientFixture(server, login: false);
        // Must come before the login, because the client for calls gets its address when it is
        // created. Later, the calls would go past the proxy.
        client.Host.Run(() => GameContext.Current.Get<Client.NetworkSettings>().Address = new($"http://127.0.0.1:{proxy.Port}"));
        client.Do(net => net.Login("旅人甲乙丙"));
        client.WaitForNotice(net => net.m_worldChannel != null);
        // Lets the calls of the login finish first.
        client.Host.Advance(1);
        string hero = client.Net.m_httpRoleInfo![0].id;
        proxy.HoldAnswers();
        // Both calls are started but not awaited, because their answers are held until
        // `ReleaseAnswers`. Waiting here would never end.
        var heroes = client.Host.Run(() => client.Net.getRoleList(isCache: false));
        var items = client.Host.Run(() => client.Net.getItemsSingle(E_ITEM_EASY.book));
        // The server must have answered before the change below. If it answered later, the replies
        // would already hold level 30 and 5 books, and the test would prove nothing.
        client.WaitForNotice(_ => proxy.Held == 2, "both answers");
        server.Change(client.Uid, player =>
        {
            player.Hero(hero).level = 30;
            player.Give(Books(5));
        });
        // The notices get through while the replies are still held, so the client now has the
        // newer state.
        client.WaitForNotice(net => net.getRoleInfo(hero)!.level == 30 && net.getItemCount(E_ITEM_EASY.book) == 5);
        // Now the old replies arrive last, with no books and the hero's former level. The caches
        // must still have 30 and 5 afterwards.
        proxy.ReleaseAnswers();
        client.Do(_ => Task.WhenAll(heroes, items));
        Assert.Equal((30, 5), client.Host.Run(() => (client.Net.getRoleInfo(hero)!.level, client.Net.getItemCount(E_ITEM_EASY.book))));
    }

    [Fact]
    public void In_an_open_game_the_daily_gifts_can_be_claimed_again_on_a_new_day()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        client.WaitForNotice(net => net.m_worldChannel != null);
        client.Host.Advance(1500);
        Assert.True(client.Do(net => net.claimDailyGift(day: 1)));
        Assert.True(client.Do(net => net.claimRentReward(rentType: 1)));
        // Only the server's clock moves to the next day. The test makes no further call, so the
        // client has to learn of the new day by itself.
        server.Advance(TimeSpan.FromDays(1));
        client.Host.Advance(3000);
        // The pattern is also false if one of the caches is null. Of the rentals only the first is
        // checked, which must have its claim back.
        Assert.True(client.Net is { m_httpDailyGiftInfo: { couldCheckin: true, day: 2 }, m_httpRentInfos: [{ left: 1 }, ..] });
        Assert.Null(client.Screens.Question);
        Assert.Empty(client.Host.Log.Errors);
    }

    /// <summary>
    /// Builds the text that `rewardItem` reads, with the item in the second place and the number in
    /// the third, so `Books(5)` ends in ":5".
    /// </summary>
    private static rewardItem Books(int count) => new($"1:{E_ITEM_EASY.book}:{count}");

    /// <summary>Ends the connection as a broken network would do, without telling the server or the game.</summary>
    private static void CutSocket(Client.NetworkMgr net)
    {
        // The field is found by its name as text. If it is renamed, this still compiles, but
        // `GetField` returns null and the tests that cut the socket fail with a null reference.
        var socket = typeof(Client.ServerSocket).GetField("socket",
            System.Reflection.BindingFlags.NonPublic | System.Reflection.BindingFlags.Instance)!;
        ((System.Net.WebSockets.ClientWebSocket)socket.GetValue(net.socket)!).Abort();
    }
}
