using Toybox.Client;
using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>The world channel, conversations between two players, and the players that the server invents.</summary>
public sealed class ChatTests
{
    [Fact]
    public void Two_players_can_chat_in_the_world_channel()
    {
        using var server = new ServerFixture();
        using var first = new ClientFixture(server, "one");
        using var second = new ClientFixture(server, "two");
        first.WaitForNotice(net => net.m_worldChannel != null);
        second.WaitForNotice(net => net.m_worldChannel != null);
        first.Do(net => net.updateDisplayName("小木马", showSuc: false));
        first.Host.Run(() => first.Net.sendChatMsg(first.Net.m_worldChannel!.id, "<b>大家好</b>"));
        foreach (var client in new[] { first, second })
        {
            client.WaitForNotice(net => net.worldCMDataHistory.Count == 1);
            var message = client.Net.worldCMDataHistory[0];
            Assert.Equal(("<b>大家好</b>", "小木马", first.Uid), (message.content.message, message.content.senderName, message.sender_id));
            Assert.Equal(client == first, client.Host.Run(() => message.isSelf));
            // These are the last messages of private conversations.
            Assert.Empty(client.Net.recentsDic);
        }
        first.Host.Run(() => first.Net.sendChatMsg(first.Net.m_worldChannel!.id, new string('长', 300)));
        first.WaitForNotice(_ => first.Screens.Toasts.Contains("消息最多200个字"));
    }

    [Fact]
    public void A_conversation_is_stored_and_only_its_two_players_can_read_it()
    {
        using var server = new ServerFixture();
        using var first = new ClientFixture(server, "one");
        string partner;
        using (var second = new ClientFixture(server, login: false))
        {
            second.Do(net => net.Login("two", "password"));
            partner = second.Uid;
        }
        first.Do(net => net.startTalk(partner));
        string channel = first.Net.talksList[partner].id;
        for (int i = 1; i <= 60; i++)
        {
            string message = "第" + i;
            first.Host.Run(() => first.Net.sendChatMsg(channel, message));
        }
        first.WaitForNotice(net => net.historyListDic[channel].Count == 60);
        Assert.Equal(("第60", 0), (first.Net.recentsDic[partner], first.Net.unreadList.Count));

        using var secondAgain = new ClientFixture(server, login: false);
        secondAgain.Do(net => net.Login("two", "password"));
        Assert.Equal([first.Uid], secondAgain.Net.unreadList);
        secondAgain.Do(net => net.startTalk(first.Uid));
        // The newest fifty, oldest first.
        var history = secondAgain.Net.historyListDic[channel];
        Assert.Equal(("第11", "第60"), (history[0].content.message, history[^1].content.message));
        Assert.True(secondAgain.Do(net => net.readMsg(first.Uid)));
        Assert.Empty(secondAgain.Do(net => net.checkUnreadMsg())!);
        Assert.NotEmpty(secondAgain.Do(net => net.getServerUserinfo(first.Uid)).user.display_name);

        using var stranger = server.Login("stranger");
        Assert.Equal("您不在这个频道里", stranger.Refusal("chat.List", new { channel, limit = 50 }));
        Assert.Equal("您不在这个频道里", stranger.Refusal("chat.Write", new { channel, content = """{"message":"x"}""" }));
    }

    [Fact]
    public void Each_world_has_its_own_conversations()
    {
        const string OwnerSecret = "secret of this run";
        using ServerFixture first = new(settings => settings with { OwnerSecret = OwnerSecret }), second = new();
        var settings = new MemoryPreferences();
        ClientFixture At(ServerFixture server, string host = "127.0.0.1")
        {
            var client = new ClientFixture(server, login: false);
            client.Host.Run(() =>
            {
                GameContext.Current.Set<IPreferenceStore>(settings);
                GameContext.Current.Set(new NetworkSettings
                {
                    Address = new($"http://{host}:{server.Server.Address.Port}"), OwnerSecret = server == first ? OwnerSecret : null,
                });
            });
            client.Do(net => net.Login("旅人甲乙丙", "password"));
            return client;
        }
        string uid;
        using (var client = At(second)) uid = client.Uid;
        using (var client = At(first))
        {
            // In both worlds the player has the same id.
            Assert.Equal(uid, client.Uid);
            client.WaitForNotice(net => net.m_worldChannel != null);
            client.Net.recentsDic["partner"] = "在吗";
            // Stores the list.
            client.Do(net => net.startTalk(first.World.People.Keys.First()));
        }
        using (var client = At(second)) Assert.Empty(client.Net.recentsDic);
        // The shared world has a new address.
        using (var client = At(second, host: "localhost")) Assert.Empty(client.Net.recentsDic);
        using (var client = At(first)) Assert.Single(client.Net.recentsDic);
        first.Stop();
        File.Delete(first.File);
        first.StartAgain();
        using (var client = At(first)) Assert.Empty(client.Net.recentsDic);
        // Older versions stored the lists of all worlds by the player's id alone.
        settings.Delete($"recentsList {second.Server.Address.Authority} {uid}");
        settings.Set("recentsList" + uid, """{"partner":"在吗"}""");
        using (var client = At(second)) Assert.Single(client.Net.recentsDic);
    }

    [Fact]
    public void Invented_players_write_in_the_world_channel_and_answer()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        client.WaitForNotice(net => net.m_worldChannel != null);
        // Each step can bring one message.
        for (int i = 0; i < 5; i++) server.Advance(TimeSpan.FromHours(2));
        client.WaitForNotice(net => net.worldCMDataHistory.Count > 0);

        string inventedPlayer = server.World.People.Values.First(card => card.invented).id.ToString();
        client.Do(net => net.startTalk(inventedPlayer));
        client.Host.Run(() => client.Net.sendChatMsg(client.Net.talksList[inventedPlayer].id, "你好"));
        client.WaitForNotice(net => net.recentsDic.ContainsKey(inventedPlayer));
        // The answer takes a few seconds.
        server.Advance(TimeSpan.FromSeconds(10));
        client.WaitForNotice(net => net.unreadList.Contains(inventedPlayer));
        Assert.Equal(5, client.Do(net => net.getUserTopHeros(inventedPlayer))!.Count);
    }

    [Fact]
    public void Invented_players_only_mention_features_that_they_have_unlocked()
    {
        (string Word, E_SYSTEM_TYPE Feature)[] topics =
        [
            ("塔", E_SYSTEM_TYPE.Tower), ("竞技场", E_SYSTEM_TYPE.JJC), ("共鸣", E_SYSTEM_TYPE.Sync), ("迷城", E_SYSTEM_TYPE.Explore),
            ("头目", E_SYSTEM_TYPE.WorldBoss), ("幻境", E_SYSTEM_TYPE.Phantom), ("天赋", E_SYSTEM_TYPE.HeroTalent),
            ("专属", E_SYSTEM_TYPE.EquipRemake), ("法宝", E_SYSTEM_TYPE.RuneGrowth),
        ];
        using var server = new ServerFixture(static settings => settings with { Inhabitants = 50 }, TableSet.Load(GameTables.Text));
        using var client = new ClientFixture(server);
        client.WaitForNotice(net => net.m_worldChannel != null);
        // Simulates the first hour of the world. Somebody writes at least every two minutes, but not in the first ones.
        for (int i = 0; i < 30; i++) server.Advance(TimeSpan.FromMinutes(2));
        client.WaitForNotice(net => net.worldCMDataHistory.Count >= 29);
        foreach (var chat in client.Net.worldCMDataHistory)
        {
            int stage = server.World.People[chat.sender_id].stage;
            string message = chat.content.message;
            foreach (var (_, feature) in topics.Where(topic => message.Contains(topic.Word)))
                Assert.True(server.World.Tables.CheckSystemOpen((int)feature, stage), $"A player at stage {stage} wrote: {message}");
        }
    }
}
