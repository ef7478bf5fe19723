using System.Text.Json;
using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

public sealed class ArenaCallTests
{
    private static ServerFixture Monday(int inhabitants = 12, TableSet? tables = null) =>
        new(settings => settings with
        {
            ClockOffset = settings.ClockOffset + TimeSpan.FromDays(2),
            SessionLife = TimeSpan.FromDays(99),
            Inhabitants = inhabitants,
            Seed = 3
        }, tables);

    private static ChallengeCallBack Fight(Caller player, string enemy, bool success = true) =>
        player.Call<ChallengeCallBack>("pointLeague.Fight", new ChallengeInfo(enemy, success));

    private static ChallengePlayerInfo Own(Caller player) => player.Call<ChallengePlayerInfo>("pointLeague.PlayerInfo");
    private static List<ChallengePlayerInfo> Offer(Caller player) => player.Call<List<ChallengePlayerInfo>>("pointLeague.ChallengeList");
    private static List<IntegralFrightRecord> History(Caller player) => player.Call<List<IntegralFrightRecord>>("pointLeague.FightHistory");

    private static List<(string Title, long Gems)> Prizes(Caller player) =>
    [
        .. player.Call<List<MailInfo>>("mail.AllMail").Select(mail => mail.content)
            .Where(mail => mail.title.StartsWith("竞技场", StringComparison.Ordinal))
            .Select(mail => (mail.title, mail.rewards[0].count)).Order(),
    ];

    /// <summary>Waits for the changes that a call makes to another account afterwards.</summary>
    private static void Settle(ServerFixture server, string uid) => server.Change(uid, _ => { });

    [Fact]
    public void Five_fights_are_free_and_ready_a_chest_and_the_sixth_takes_a_ticket()
    {
        using var server = Monday();
        using var player = server.Login();
        string enemy = Offer(player)[0].uid;
        var chest = new { totalFightCount = 5 };

        Assert.All(new[] { player.Uid, "", "1", "-5", "x" },
            uid => Assert.NotEqual("", player.Refusal("pointLeague.Fight", new ChallengeInfo(uid, true))));
        Assert.NotEqual("", player.Refusal("pointLeague.Fight", """{"enemyUid":null,"success":true}"""));
        var (won, lost) = (Fight(player, enemy), Fight(player, enemy, success: false));
        Assert.True(won.pointChange > 0 && lost.pointChange < 0);
        Assert.Equal((Arena.FirstPoints + won.pointChange + lost.pointChange, 3), (Own(player).point, Own(player).freeChallengeCount));
        Assert.Equal([(false, lost.pointChange), (true, won.pointChange)], History(player).Select(row => (row.success, row.pointChange)));
        Assert.Equal("挑战次数还不够", player.Refusal("pointLeague.OpenRewardBox", chest));

        for (int i = 0; i < 3; i++) Fight(player, enemy);
        Assert.Equal("道具216不足", player.Refusal("pointLeague.Fight", new ChallengeInfo(enemy, true)));
        server.SetItem(player.Uid, ArenaRules.Ticket, 1);
        Assert.Equal(6, Fight(player, enemy).totalFightCount);
        Assert.Equal(0, player.Items(ArenaRules.Ticket));
        Assert.NotEmpty(player.Call<ChallengeCallBack>("pointLeague.OpenRewardBox", chest).rewards);
        Assert.Equal("这个宝箱已经打开了", player.Refusal("pointLeague.OpenRewardBox", chest));
        Assert.Equal("没有这个宝箱", player.Refusal("pointLeague.OpenRewardBox", new { totalFightCount = -1 }));
    }

    [Fact]
    public void A_second_player_meets_the_defence_as_its_owner_has_it_and_stands_in_his_history()
    {
        var tables = TableSet.Load(GameTables.Text);
        using var server = Monday(tables: tables);
        using var first = server.Login();
        using var second = server.Login("第二个旅人");
        Assert.Contains("开启", second.Refusal("pointLeague.Fight", new ChallengeInfo(first.Uid, true)), StringComparison.Ordinal);
        server.Change(second.Uid, account => account.SetStage(20));
        Assert.DoesNotContain(Offer(second), row => row.uid == first.Uid);

        string hero = "";
        server.Change(first.Uid, account =>
        {
            account.SetStage(60);
            account.SetTeam(80);
            account.AddGear(5, 1);
            var guard = account.AddGrownHero(30001, 40, star: 6);
            var rune = account.AddRune(1);
            (hero, guard.runes[1], rune.heroId, rune.position) = (guard.id, rune.id, guard.id, 2);
            account.Part<BeastState>().beasts[0].level = 5;
            account.Part<GrowRoad>().info.rank_id = 2;
        });
        first.Call("hero.UseEquipment", new { heroUUID = hero, equipmentUUID = "5" });
        first.Call("formation.updateformation", new HttpFormationData { battlefieldId = 6, formationId = 2, heros = ["", "", hero, "", ""] });
        int power = first.Call<List<HttpRoleInfo>>("user.MyHeros").Single(own => own.id == hero).CE;

        Assert.Equal(power, Offer(second).Single(row => row.uid == first.Uid).CE);
        var defence = second.Call<FormationInfo>("pointLeague.EnemyFormation", new { enemyUid = first.Uid });
        Assert.Equal(1, defence.formationId);
        Assert.Equal([0, 0, power, 0, 0], defence.Build(new(tables)).Select(built => (int)(built?.roleCE ?? 0)));

        second.Call("pointLeague.Fight", new { enemyUid = first.Uid, success = true, data = """{"attack":{"displayName":"伪造"}}""" });
        Settle(server, first.Uid);
        var row = History(first).Single();
        Assert.Equal((second.Uid, false, Own(first).point - Arena.FirstPoints), (row.attackUid, row.success, row.pointChange));
        Assert.True(row.pointChange < 0);
        Assert.Equal(Own(second).displayName, JsonSerializer.Deserialize<BattleFrightData>(row.data, Json.Options)!.attack!.displayName);
    }

    [Fact]
    public void Prizes_go_once_to_those_who_fought_by_their_places_at_the_turn()
    {
        using var server = Monday(inhabitants: 0);
        using var leader = server.Login();
        using var chaser = server.Login("第二个旅人");
        Fight(leader, chaser.Uid);
        Settle(server, chaser.Uid);

        // The server is off at midnight. The leader is overtaken before he comes back, days later.
        server.Stop();
        server.StartAgain();
        server.Advance(TimeSpan.FromDays(2));
        for (int i = 0; i < 3; i++) Fight(chaser, leader.Uid);
        Assert.Equal([("竞技场每日奖励", 20)], Prizes(leader));
        Assert.Empty(Prizes(chaser));
        Fight(leader, chaser.Uid, success: false);
        int points = Own(leader).point;

        server.Advance(TimeSpan.FromDays(7));
        Assert.Equal([("竞技场每日奖励", 10), ("竞技场每日奖励", 20), ("竞技场赛季奖励", 100)], Prizes(leader));
        Assert.Equal([("竞技场每日奖励", 20), ("竞技场赛季奖励", 200)], Prizes(chaser));
        Assert.Equal((points, 0), (Own(leader).point, Own(leader).totalFightCount));

        server.Advance(TimeSpan.FromDays(7));
        Assert.Equal(3, Prizes(leader).Count);
    }

    [Fact]
    public void A_chest_that_was_earned_and_not_opened_comes_with_the_mail_when_the_season_ends()
    {
        using var server = Monday(inhabitants: 0);
        using var player = server.Login();
        server.Change(player.Uid, static account => account.Part<ArenaState>().fights = 12);
        player.Call("pointLeague.OpenRewardBox", new { totalFightCount = 5 });
        for (int week = 0; week < 2; week++) server.Advance(TimeSpan.FromDays(7));
        var mail = Assert.Single(player.Call<List<MailInfo>>("mail.AllMail"), mail => mail.content.title == "竞技场宝箱");
        var chest = player.Call<List<FightRewardItem>>("pointLeague.FightReward").Single(chest => chest.totalFightCount == 10);
        Assert.Equal(chest.rewards.Select(line => (line.itemTypeId, line.count)), mail.content.rewards.Select(line => (line.itemTypeId, line.count)));
        Assert.False(chest.valid);
    }

    [Fact]
    public void Each_player_is_liked_once_a_day_and_five_in_all()
    {
        using var server = Monday();
        using var player = server.Login();
        List<ChallengePlayerInfo> Others() => player.Call<IntegralRankInfo>("pointLeague.RankList").rankList.FindAll(row => row.uid != player.Uid);
        string Like(string uid) => player.Refusal("pointLeague.LikePlayerInRank", new { uid });
        var others = Others();

        Assert.Equal(["不能给自己点赞", "没有找到这个对手", "", "今天已经给他点过赞了"],
            new[] { player.Uid, "7", others[0].uid, others[0].uid }.Select(Like));
        Assert.Equal(["", "", "", "", "今天的点赞次数已经用完"], others[1..6].Select(row => Like(row.uid)));
        Settle(server, others[0].uid);
        Assert.Equal((1, true), (Others()[0].likeCount, Others()[0].likedByMe));
        server.Advance(TimeSpan.FromDays(1));
        Assert.Equal("", Like(others[0].uid));
    }

    [Fact]
    public void An_inhabitant_attacks_now_and_then_but_only_those_who_have_fought()
    {
        using var server = Monday();
        using var player = server.Login();
        int RaidsAfter(double hours)
        {
            server.Advance(TimeSpan.FromHours(hours));
            player.Call("pointLeague.Info");
            return History(player).Count(row => row.defendUid == player.Uid);
        }

        Assert.Equal(0, RaidsAfter(1));
        Fight(player, Offer(player)[0].uid);
        Assert.Equal([0, 1, 1, 2], new[] { .1, 1, 1, 6 }.Select(RaidsAfter));
        Assert.Equal(Arena.FirstPoints + History(player).Sum(row => row.pointChange), Own(player).point);
    }

    /// <summary>The power values are those of a keen player in economy.md, and that of a beginner, who may start at any time.</summary>
    [Fact]
    public void The_offer_ranges_from_easy_to_hard_as_the_world_grows_older()
    {
        using var server = Monday(inhabitants: 200, TableSet.Load(GameTables.Text));
        using var player = server.Login();
        const int Beginner = 30_000;
        double age = 0;
        foreach (var (hours, power) in new[] { (1, 53_000), (24, 66_000), (72, 130_000), (168, 230_000), (720, 580_000) })
        {
            server.Advance(TimeSpan.FromHours(hours - age));
            age = hours;
            player.Call("pointLeague.Info");
            Meets(hours, power);
            Meets(hours, Beginner);
        }

        void Meets(int hours, int power)
        {
            // The first change after an account was loaded recalculates its power, so only the second change is kept.
            for (int i = 0; i < 2; i++) server.Change(player.Uid, account => account.Profile.CE = power + i);
            var offer = Offer(player);
            string given = $"After {hours} h a player of {power} meets {string.Join(", ", offer.Select(row => row.CE))}.";
            Assert.Equal(5, offer.DistinctBy(row => row.uid).Count());
            Assert.True(ArenaRules.WinsWithoutFight(server.World.Tables, power, offer[0].CE), given);
            Assert.False(ArenaRules.WinsWithoutFight(server.World.Tables, power, offer[1].CE), given);
            Assert.True(offer[1].CE < power, given);
            Assert.True(offer[^1].CE > power, given);
        }
    }
}
