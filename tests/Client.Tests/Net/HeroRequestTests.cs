using Toybox.Config;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>Requests about heroes and stages, and what the client reads again after them. The tables are those of <see cref="TestTables"/>.</summary>
public sealed class HeroRequestTests
{
    [Fact]
    public void A_won_stage_is_reported_once_and_its_result_is_shown()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        int stage = client.Net.m_HttpAfkCheck!.stageId;
        Assert.True(client.Do(net => net.finishStage(isWin: false, stage)));
        Assert.False(client.Net.enterNewStage);
        Assert.True(client.Do(net => net.finishStage(isWin: true, stage)));
        Assert.Equal([false, true], client.Screens.Results);
        Assert.True(client.Net.enterNewStage);
        // The server refuses a report that it has already received. It was a victory anyway, and the refusal isn't shown to the player.
        Assert.True(client.Do(net => net.finishStage(isWin: true, stage)));
        Assert.Equal([false, true, true], client.Screens.Results);
        Assert.Empty(client.Screens.Toasts);
        Assert.Equal(stage + 1, client.Net.m_HttpAfkCheck!.stageId);
        // A report for a later stage can't be true.
        Assert.False(client.Do(net => net.finishStage(isWin: true, stage + 2)));
        Assert.Equal(3, client.Screens.Results.Count);
        Assert.Equal("这一关不是当前关卡", Assert.Single(client.Screens.Toasts));
    }

    [Fact]
    public void Dismissed_heroes_are_removed_from_the_caches_when_the_call_ends()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        var heroes = client.Net.m_httpRoleInfo!;
        string dismissed = heroes[^1].id;
        server.Change(client.Uid, account => account.Hero(dismissed).star = 3);
        client.Do(net => net.GetAllFormation());
        Assert.True(client.Do(net => net.deleteHero([dismissed])));
        Assert.Null(client.Net.getRoleInfo(dismissed));
        Assert.Single(client.Screens.Rewards);
        Assert.DoesNotContain(client.Net.m_HttpFormationData?.Values.SelectMany(lineUp => lineUp.heros) ?? [], uid => uid == dismissed);
    }

    [Fact]
    public void When_a_leader_is_reset_the_resonance_level_falls()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        string leader = client.Net.m_httpRoleInfo![0].id;
        server.Change(client.Uid, player =>
        {
            foreach (var hero in player.Heroes) player.Hero(hero.id).level = 40;
        });
        client.Do(net => net.getSyncInfo());
        // The resonance has the level of the weakest of the five leaders.
        Assert.Equal(40, client.Net.m_syncInfo!.sync_lv);
        Assert.True(client.Do(net => net.rebornHero(leader)));
        Assert.Equal((1, 1), (client.Net.getRoleInfo(leader)!.level, client.Net.m_syncInfo.sync_lv));
    }

    [Fact]
    public void When_a_strong_hero_leaves_his_slot_the_resonance_level_rises()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        server.Change(client.Uid, player =>
        {
            foreach (var hero in player.Heroes) player.Hero(hero.id).level = 40;
            // A hero in a slot isn't a leader, so only four strong ones are left.
            var heroInSlot = player.Hero(player.Heroes.First().id);
            heroInSlot.sync = 1;
            player.Part<Server.Resonance>().cells[0].sync_hero_id = heroInSlot.id;
        });
        client.WaitForNotice(net => net.m_httpRoleInfo!.Exists(hero => hero.sync > 0));
        Assert.Equal(1, client.Net.m_syncInfo!.sync_lv);
        // The slots count from 1.
        Assert.True(client.Do(net => net.removeSyncCellHero(1)));
        Assert.Equal(40, client.Net.m_syncInfo!.sync_lv);
    }

    [Fact]
    public void After_a_change_all_its_data_is_read_at_the_same_time()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        string hero = client.Net.m_httpRoleInfo![0].id, rune = "";
        server.Change(client.Uid, player =>
        {
            int[] items = [E_ITEM_EASY.gold, E_ITEM_EASY.gem, E_ITEM_EASY.heroExp, E_ITEM_EASY.lvStone];
            foreach (int item in items) player.SetItem(item, 1_000_000);
            player.Hero(hero).star = 5;
            rune = player.AddRune(1).id;
        });
        client.WaitForNotice(net => net.m_httpRuneInfoDic!.ContainsKey(rune));
        var piece = client.Net.m_httpEquipInfo![0];
        // Every reply takes a second. So the change and all its reads together must take two.
        client.Host.Run(() => GameContext.Current.Get<Client.NetworkSettings>().Lag = 1);

        CheckChange(net => net.heroLvUp(hero, 1), E_HttpEvent.REFRESH_RES, E_HttpEvent.REFRESH_ROLE_SINGLE);
        CheckChange(net => net.useEquip(piece, hero), E_HttpEvent.REFRESH_ALL_EQUIP, E_HttpEvent.REFRESH_ROLE_SINGLE);
        CheckChange(net => net.useRune(hero, rune, pos: 1), E_HttpEvent.REFRESH_RUNE_SINGLE, E_HttpEvent.REFRESH_ROLE_SINGLE);
        CheckChange(net => net.rebornHero(hero), E_HttpEvent.REFRESH_RES, E_HttpEvent.REFRESH_ALL_ROLE);

        void CheckChange(Func<Client.NetworkMgr, Task<bool>> change, params E_HttpEvent[] lastEvents)
        {
            double start = client.Host.Clock.RealTime;
            var events = client.Events(() => Assert.True(client.Do(change)));
            Assert.Equal(2, client.Host.Clock.RealTime - start, .1);
            Assert.Equal(lastEvents, events.TakeLast(lastEvents.Length));
        }
    }

    [Fact]
    public void The_request_for_a_star_counts_equal_cards()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        string hero = client.Net.m_httpRoleInfo![0].id;
        const int Card = E_ITEM_EASY.all5;
        server.SetItem(client.Uid, Card, 5);
        // In the test tables a star costs a hero and not a card, so the call is refused and the cards are kept.
        Assert.False(client.Do(net => net.heroStarUp(hero, needUIDs: [], needItems: [Card, Card])));
        Assert.Equal(5, client.Do(async net =>
        {
            await net.getItemsSingle(Card);
            return net.getItemCount(Card);
        }));
    }
}
