using Toybox.Client;
using Toybox.Config;
using Toybox.Content;

namespace Toybox.Tests;

public sealed class ChatTests
{
    [Fact]
    public void Two_players_can_chat_in_the_world_channel()
    {
        using var server = new ServerFixture();
        using var one = new ClientFixture(server, "one");
        using var two = new ClientFixture(server, "two");
        one.WaitForNotice(net => net.m_worldChannel != null);
        two.WaitForNotice(net => net.m_worldChannel != null);
        one.Do(net => net.updateDisplayName("小木马", false));
        one.Host.Run(() => one.Net.sendChatMsg(one.Net.m_worldChannel!.id, "<b>大家好</b>"));
        foreach (var listener in new[] { one, two })
        {
            listener.WaitForNotice(net => net.worldCMDataHistory.Count == 1);
            var message = listener.Net.worldCMDataHistory[0];
            Assert.Equal(("<b>大家好</b>", "小木马", one.Uid), (message.content.message, message.content.senderName, message.sender_id));
            Assert.Equal(listener == one, listener.Host.Run(() => message.isSelf));
            Assert.Empty(listener.Net.recentsDic);
        }
        one.Host.Run(() => one.Net.sendChatMsg(one.Net.m_worldChannel!.id, new string('长', 300)));
        one.WaitForNotice(_ => one.Screens.Toasts.Contains("消息最多200个字"));
    }

    [Fact]
    public void A_conversation_is_stored_and_only_its_two_players_can_read_it()
    {
        using var server = new ServerFixture();
        using var one = new ClientFixture(server, "one");
        string partner;
        using (var two = new ClientFixture(server, login: false))
        {
            two.Do(net => net.Login("two", "password"));
            partner = two.Uid;
        }
        one.Do(net => net.startTalk(partner));
        string channel = one.Net.talksList[partner].id;
        for (int i = 1; i <= 60; i++)
        {
            int number = i;
            one.Host.Run(() => one.Net.sendChatMsg(channel, "第" + number));
        }
        one.WaitForNotice(net => net.historyListDic[channel].Count == 60);
        Assert.Equal(("第60", 0), (one.Net.recentsDic[partner], one.Net.unreadList.Count));

        using var back = new ClientFixture(server, login: false);
        back.Do(net => net.Login("two", "password"));
        Assert.Equal([one.Uid], back.Net.unreadList);
        back.Do(net => net.startTalk(one.Uid));
        // The newest fifty, oldest first.
        Assert.Equal(("第11", "第60"), (back.Net.historyListDic[channel][0].content.message, back.Net.historyListDic[channel][^1].content.message));
        Assert.True(back.Do(net => net.readMsg(one.Uid)));
        Assert.Empty(back.Do(net => net.checkUnreadMsg())!);
        Assert.Equal("one", back.Do(net => net.getServerUserinfo(one.Uid)).user.display_name is { Length: > 0 } ? "one" : "");

        using var spy = server.Login("spy");
        Assert.Equal("您不在这个频道里", spy.Refusal("chat.List", new { channel, limit = 50 }));
        Assert.Equal("您不在这个频道里", spy.Refusal("chat.Write", new { channel, content = """{"message":"x"}""" }));
    }

    [Fact]
    public void Invented_players_write_in_the_world_channel_and_answer()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        client.WaitForNotice(net => net.m_worldChannel != null);
        for (int i = 0; i < 5; i++) server.Advance(TimeSpan.FromHours(2));
        client.WaitForNotice(net => net.worldCMDataHistory.Count > 0);

        string inhabitant = server.World.People.Values.First(card => card.invented).id.ToString();
        client.Do(net => net.startTalk(inhabitant));
        client.Host.Run(() => client.Net.sendChatMsg(client.Net.talksList[inhabitant].id, "你好"));
        client.WaitForNotice(net => net.recentsDic.ContainsKey(inhabitant));
        server.Advance(TimeSpan.FromSeconds(10));
        client.WaitForNotice(net => net.unreadList.Contains(inhabitant));
        Assert.Equal(5, client.Do(net => net.getUserTopHeros(inhabitant))!.Count);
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
        // Simulates the first hour of the world.
        for (int i = 0; i < 30; i++) server.Advance(TimeSpan.FromMinutes(2));
        client.WaitForNotice(net => net.worldCMDataHistory.Count >= 29);
        foreach (var line in client.Net.worldCMDataHistory)
        {
            int stage = server.World.People[line.sender_id].stage;
            Assert.All(topics.Where(topic => line.content.message.Contains(topic.Word)),
                topic => Assert.True(server.World.Tables.CheckSystemOpen((int)topic.Feature, stage), $"{stage}: {line.content.message}"));
        }
    }
}
