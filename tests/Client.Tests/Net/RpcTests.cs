using System.Net;
using System.Net.Sockets;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>Single calls, and what the client stores and shows after them. The tables are those of <see cref="TestTables"/>.</summary>
public sealed class RpcTests
{
    [Fact]
    public void The_wait_overlay_belongs_to_the_call_that_opened_it_last()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        // The calls to which the wait overlay belongs at each moment.
        List<string?> waitingFor = [];
        client.Do(async net =>
        {
            var first = net.rpcRes("wallet.MyItems", "{}");
            var second = net.rpcRes("user.MyHeros", "{}");
            Assert.Equal("user.MyHeros", client.Screens.WaitingFor);
            await first;
            waitingFor.Add(client.Screens.WaitingFor);
            await second;
            waitingFor.Add(client.Screens.WaitingFor);
            var callWithoutOverlay = net.onRPC("user.MyHeros", "{}");
            waitingFor.Add(client.Screens.WaitingFor);
            await callWithoutOverlay;
        });
        // The server answers in order, so when the first reply arrives, the overlay is shown for the second call.
        Assert.Equal(["user.MyHeros", null, null], waitingFor);
    }

    [Fact]
    public void A_refusal_is_not_thrown_and_a_reply_without_data_gives_an_empty_object_as_text()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        Assert.Equal("{}", client.Do(net => net.rpcData("user.SetGuide", """{"data":"x"}"""))!.Value.GetString());
        Assert.Null(client.Do(net => net.rpcData("hero.getherobyid", """{"id":"nobody"}""")));
        Assert.Equal("名字不能为空", client.Do(net => net.rpcRes("user.UpdateDisplayName", """{"newName":""}""")).msg);
        Assert.Equal(404, Assert.Throws<ServerError>(() => client.Do(net => net.rpcRes("hero.Steal", "{}"))).Status);
    }

    [Fact]
    public void A_call_without_a_reply_fails_after_the_time_limit()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server, login: false);
        // Accepts connections, but never answers.
        using var silentServer = new TcpListener(IPAddress.Loopback, 0);
        silentServer.Start();
        client.Host.Run(() => GameContext.Current.Get<NetworkSettings>().Address = new($"http://{silentServer.LocalEndpoint}"));
        // Otherwise the game's clock would stand still until the reply comes.
        client.Host.RunsDuringCalls = true;
        var login = client.Host.Run(() => client.Net.Login("旅人甲乙丙"));
        // The limit is 20 seconds.
        client.Host.Advance(19_000);
        Assert.False(login.IsCompleted);
        client.Host.Advance(2000);
        client.WaitForNotice(_ => login.IsCompleted);
        Assert.Equal("服务器没有回应", Assert.IsType<ServerError>(login.Exception!.InnerException).Message);
    }

    [Fact]
    public void New_items_and_names_are_in_the_caches_when_the_request_ends()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        Assert.Equal("加道具成功", client.Do(net => net.addItem(E_ITEM_EASY.book, 7)));
        Assert.Equal(7, client.Net.getItemCount(E_ITEM_EASY.book));
        Assert.Equal("加英雄成功", client.Do(net => net.addRole(10007)));
        Assert.Equal(10007, client.Net.m_httpRoleInfo![^1].heroId);
        Assert.Equal("加装备成功", client.Do(net => net.addEquip(1002, 3)));
        // A new player has one piece already.
        Assert.Equal(1 + 3, client.Net.m_httpEquipInfoDic!["1002"].count);
        client.Do(net => net.addRewardPool(1));
        // The contents of box 1 in TestTables.
        Assert.Equal(["金币", "道具8"], Assert.Single(client.Screens.Rewards).Select(line => line.itemName));

        client.Do(net => net.updateDisplayName("小木马", showSuc: true));
        Assert.False(client.Do(net => net.updateDisplayName(" ", showSuc: true)));
        Assert.Equal(("小木马", "改名成功|名字不能为空"), (client.Net.NickName, string.Join('|', client.Screens.Toasts)));
        Assert.Empty(client.Host.Log.Errors);
    }

    [Fact]
    public void New_player_levels_are_shown_only_when_the_client_reads_them()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        long gems = client.Net.getItemCount(E_ITEM_EASY.gem);
        // Levels 1 and 2 take 100 and 200 points, and each new level gives 20 gems.
        server.Change(client.Uid, player => player.Give(new rewardItem($"1:{E_ITEM_EASY.playerExp}:350")));
        client.WaitForNotice(net => net.getItemCount(E_ITEM_EASY.gem) == gems + 40);
        Assert.Equal(1, client.Net.UserLv);
        client.Do(net => net.refreshUserInfo());
        Assert.Equal((3, 50, 1), (client.Net.UserLv, client.Net.UserExp, Assert.Single(client.Screens.LevelUps)));
    }

    [Fact]
    public void A_quick_reply_never_arrives_before_the_call_has_returned_its_task()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        int completedAtOnce = 0;
        for (int i = 0; i < 1000; i++)
            client.Do(net =>
            {
                var call = net.refreshUserInfo();
                if (call.IsCompleted) completedAtOnce++;
                return call;
            });
        Assert.Equal(0, completedAtOnce);
    }

    [Fact]
    public void Each_battle_mode_has_its_own_line_up()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        client.Do(net => net.GetAllFormation());
        string[] uids = [.. client.Net.m_httpRoleInfo!.Select(hero => hero.id).Reverse()];
        // The modes are given as numbers here. Screens count the formations from 0, the records from 1.
        Assert.Equal(3, client.Do(net => net.saveFormation(formID: 2, uids, battleStage: 4))!.formationId);
        // A player who returns to the screen before the answer arrives must see his new line-up.
        client.Do(net =>
        {
            var saving = net.saveFormation(formID: 3, uids, battleStage: 5);
            Assert.Equal(4, net.getFormation(5).Result.formationId);
            return Task.WhenAll(saving, net.saveFormation(formID: 0, uids, battleStage: 5));
        });
        client.Do(net => net.SyncFormation(formID: 1, uids, battleStages: [1, 2, 3]));
        // If the server refuses a change, the client keeps the old state too. It refuses unknown heroes, and formation 9, which doesn't exist.
        Assert.Null(client.Do(net => net.saveFormation(formID: 1, ["nobody", "", "", "", ""], battleStage: 4)));
        client.Do(net => net.SyncFormation(formID: 9, uids, battleStages: [1]));
        var story = client.Do(net => net.getFormation(1));
        // Screens get copies, so this must change nothing.
        story.heros[0] = "changed by a screen";
        client.Do(net => net.GetAllFormation());
        Assert.Equal([2, 2, 2, 3, 1], new[] { 1, 2, 3, 4, 5 }.Select(mode => client.Do(net => net.getFormation(mode)).formationId));
        Assert.Equal(uids, client.Do(net => net.getFormation(2)).heros);
    }

    [Fact]
    public void After_a_change_its_data_is_read_again_before_the_screens_are_notified()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        var hero = client.Net.m_httpRoleInfo![0];
        // Exactly what the first level costs, besides 10 gold.
        server.SetItem(client.Uid, E_ITEM_EASY.heroExp, 5);
        var events = client.Events(() => Assert.True(client.Do(net => net.heroLvUp(hero.id, 1))));
        Assert.Equal((2, 0, 9990), (hero.level, client.Net.getItemCount(E_ITEM_EASY.heroExp), client.Net.getItemCount(E_ITEM_EASY.gold)));
        Assert.Equal([E_HttpEvent.REFRESH_RES, E_HttpEvent.REFRESH_ROLE_SINGLE], events[^2..]);

        // Refused: one line in the log, and nothing else.
        Assert.Empty(client.Events(() => Assert.False(client.Do(net => net.heroLvUp(hero.id, 1)))));
        Assert.Equal("升级失败:英雄经验不足", client.Host.Log.Recent[^1].Message);
    }
}
