using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Code = Toybox.Config.E_SOCKET_NOTIFICATION;

namespace Toybox.Tests;

/// <summary>
/// Requests and answers are lost, the socket is cut, and the server restarts. In the end, the game must have the same state as the server.
/// </summary>
public sealed class UnreliableNetworkTests
{
    [Theory, InlineData(1), InlineData(2)]
    public void After_many_lost_connections_the_caches_equal_the_state_of_the_server(ulong seed)
    {
        // Without this check, the many calls are much faster.
        using var server = new ServerFixture(settings => settings with { DetectsUntrackedChanges = false });
        using var proxy = new UnreliableProxy(server.Server.Address.Port, seed);
        using var client = new ClientFixture(server, login: false);
        client.Host.Run(() => GameContext.Current.Get<NetworkSettings>().Address = new($"http://127.0.0.1:{proxy.Port}"));
        client.Do(net => net.Login("旅人甲乙丙"));
        client.Do(net => net.GetAllFormation());
        var dice = new Dice(seed);
        // Each reward that the server gives has the next number as its count, so that lost and repeated ones are noticed.
        int rewards = 0;
        proxy.IsUnreliable = true;
        for (int step = 0; step < 80; step++)
        {
            // The server restarts now and then.
            if (step % 30 == 29)
            {
                server.Stop();
                Assert.False(client.Do(net => net.heroLvUp(net.m_httpRoleInfo![0].id, 1)));
                Assert.Equal("连接不上服务器", client.Screens.Toasts[^1]);
                server.StartAgain();
            }
            if (step % 5 == 0)
                server.Change(client.Uid, player =>
                {
                    int[] items = [E_ITEM_EASY.gold, E_ITEM_EASY.gem, E_ITEM_EASY.heroExp, E_ITEM_EASY.lvStone];
                    foreach (int item in items) player.Give(new rewardItem($"1:{item}:1000"));
                    // The first ids of gear and heroes in the test tables.
                    player.AddGear(1001 + dice.Range(0, 4), 1);
                    player.AddHero(10001 + dice.Range(0, 5), 3);
                    player.SendEvent(Code.NOTIFICATION_CODE_REWARD, new[] { player.ToResultItem(new($"1:{E_ITEM_EASY.gold}:{++rewards}")) });
                });
            Func<NetworkMgr, Task> first = RandomRequest(), second = RandomRequest();
            try
            {
                // Two calls at once, like those of a player who taps quickly.
                client.Do(net => Task.WhenAll(first(net), second(net)));
            }
            catch (ServerError e) when (e.IsUnanswered)
            {
                // Lets time pass, so that the game gets notices without making a call.
            }
            client.Host.Advance(dice.Range(0, 400));
        }
        proxy.IsUnreliable = false;
        client.Host.Until(() => client.Net.socket!.IsConnected);
        client.Host.Advance(2000);

        // Compares the state on the server with the client's caches, as texts.
        using var caller = new Caller(server.Server.Address, client.Net.client!.Session!.AuthToken);
        var net = client.Net;
        Assert.Equal(HeroText(caller.Call<List<HttpRoleInfo>>("user.MyHeros")), HeroText(net.m_httpRoleInfo!));
        Assert.Equal(GearText(caller.Call<List<HttpEquipInfo>>("hero.PlayerEquipment")), GearText(net.m_httpEquipInfo!));
        Assert.Equal(ItemText(caller.Call<List<HttpItemInfo>>("wallet.MyItems")), ItemText(net.m_httpItemInfo));
        Assert.Equal(LineUpText(caller.Call<List<HttpFormationData>>("formation.Formation")), LineUpText(net.m_HttpFormationData!.Values));
        var shownGold = client.Screens.Rewards.Where(shown => shown is [{ itemType: 1, itemTypeId: E_ITEM_EASY.gold }])
            .Select(shown => shown[0].count);
        Assert.Equal(Enumerable.Range(1, rewards).Select(count => (long)count), shownGold);
        Assert.Null(client.Screens.Question);
        Assert.Empty(client.Host.Log.Errors.Select(entry => $"{entry.Origin}: {entry.Message}").Distinct());

        static string HeroText(IEnumerable<HttpRoleInfo> heroes) => string.Join("\n", heroes.OrderBy(hero => hero.id).Select(hero =>
            $"{hero.id} {hero.level} {hero.star} {hero.advance} {hero.sync} {string.Join(',', hero.equipment)} {string.Join(',', hero.runes)}"));
        static string GearText(IEnumerable<HttpEquipInfo> gear) => string.Join("\n", gear.Select(piece => Json.Write(piece)).Order());
        static string ItemText(IEnumerable<HttpItemInfo> items) =>
            string.Join("\n", items.Where(item => item.count > 0).OrderBy(item => item.id).Select(item => $"{item.id} {item.count}"));
        static string LineUpText(IEnumerable<HttpFormationData> lineUps) =>
            string.Join("\n", lineUps.OrderBy(lineUp => lineUp.battlefieldId).Select(lineUp => Json.Write(lineUp)));

        Func<NetworkMgr, Task> RandomRequest()
        {
            string hero = AnyOf(client.Net.m_httpRoleInfo!).id, other = AnyOf(client.Net.m_httpRoleInfo!).id;
            var piece = AnyOf(client.Net.m_httpEquipInfo!);
            return dice.Range(0, 10) switch
            {
                0 => net => net.heroLvUp(hero, 1),
                1 => net => net.useEquip(piece, hero),
                2 => net => net.okUseEquip(hero),
                3 => net => net.okUnwieldEquip(hero),
                4 => net => net.getRoleList(isCache: false),
                5 => net => net.getItemsSingle(E_ITEM_EASY.gold, E_ITEM_EASY.heroExp),
                6 => net => net.deleteHero([hero]),
                7 => net => net.saveFormation(formID: 1, [hero, hero == other ? "" : other, "", "", ""], battleStage: 4),
                8 => net => net.getSummonResult(SummonPools.Normal, count: 1),
                _ => net => net.rebornHero(hero),
            };
        }

        T AnyOf<T>(List<T> all) => all[dice.Range(0, all.Count)];
    }

    [Theory, InlineData(false), InlineData(true)]
    public void A_line_up_that_did_not_reach_the_server_is_saved_again_unless_a_newer_one_was_saved(bool hasNewer)
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        client.Do(net => net.GetAllFormation());
        const E_BATTLE_STAGE Story = E_BATTLE_STAGE.Story;
        string hero = client.Net.m_httpRoleInfo![0].id;
        string[] lost = ["", "", "", "", hero], newer = ["", "", "", hero, ""];
        server.Stop();
        Assert.Throws<ServerError>(() => client.Do(net => net.saveFormation(formID: 0, lost, (int)Story)));
        server.StartAgain();
        // In the meantime, the older line-up on the server must not replace it either.
        client.Do(net => net.GetAllFormation());
        if (hasNewer) Assert.True(client.Do(net => net.CommitFormation(formID: 0, newer, Story)));
        client.Host.Until(() => client.Net.socket!.IsConnected);
        client.Host.Advance(2000);

        Assert.Equal(hasNewer ? newer : lost, Server.Formations.Of(server.World.ReadAccount(client.Uid)!, Story).heros);
        Assert.Equal(hasNewer ? newer : lost, client.Net.m_HttpFormationData![Story].heros);
    }

    [Fact]
    public void A_refused_line_up_is_replaced_by_the_one_on_the_server()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        client.Do(net => net.GetAllFormation());
        const int Story = (int)E_BATTLE_STAGE.Story;
        string[] stored = client.Do(net => net.getFormation(Story)).heros, invalid = ["nobody", "", "", "", ""];
        server.Stop();
        Assert.Throws<ServerError>(() => client.Do(net => net.saveFormation(formID: 0, invalid, Story)));
        server.StartAgain();
        Assert.Null(client.Do(net => net.saveFormation(formID: 0, invalid, Story)));
        Assert.Equal(stored, client.Do(net => net.getFormation(Story)).heros);
    }
}
