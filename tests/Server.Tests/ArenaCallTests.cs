using System.Text.Json;
using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>The arena (竞技场): fights against other players for points, and the prizes of a day and of a season, which lasts a week.</summary>
public sealed class ArenaCallTests
{
    /// <summary>A server on the first day of a season. The fixture's clock begins on a Saturday.</summary>
    private static ServerFixture ServerOnMonday(int inhabitants = 12, TableSet? tables = null) =>
        new(settings => settings with
        {
            ClockOffset = settings.ClockOffset + TimeSpan.FromDays(2),
            SessionLife = TimeSpan.FromDays(99),
            Inhabitants = inhabitants,
            Seed = 3
        }, tables);

    private static ChallengeCallBack Fight(Caller player, string enemy, bool success = true) =>
        player.Call<ChallengeCallBack>("pointLeague.Fight", new ChallengeInfo(enemy, success));

    private static ChallengePlayerInfo OwnRow(Caller player) => player.Call<ChallengePlayerInfo>("pointLeague.PlayerInfo");
    private static List<ChallengePlayerInfo> Opponents(Caller player) => player.Call<List<ChallengePlayerInfo>>("pointLeague.ChallengeList");
    private static List<IntegralFrightRecord> History(Caller player) => player.Call<List<IntegralFrightRecord>>("pointLeague.FightHistory");

    /// <summary>The arena's prizes in the player's mails: 竞技场每日奖励 for a day, 竞技场赛季奖励 for a season.</summary>
    private static List<(string Title, long Gems)> Prizes(Caller player) =>
    [
        .. player.Call<List<MailInfo>>("mail.AllMail").Select(mail => mail.content)
            .Where(mail => mail.title.StartsWith("竞技场", StringComparison.Ordinal))
            .Select(mail => (mail.title, mail.rewards[0].count)).Order(),
    ];

    /// <summary>
    /// Waits for the changes that another player's call makes to this account afterwards. They run before this empty change, because the
    /// changes of an account run one after another.
    /// </summary>
    private static void WaitForChanges(ServerFixture server, string uid) => server.Change(uid, _ => { });

    [Fact]
    public void Five_fights_are_free_and_earn_a_chest_and_the_sixth_costs_a_ticket()
    {
        using var server = ServerOnMonday();
        using var player = server.Login();
        string enemy = Opponents(player)[0].uid;
        var chest = new { totalFightCount = 5 };

        Assert.All(new[] { player.Uid, "", "1", "-5", "x" },
            uid => Assert.NotEqual("", player.Refusal("pointLeague.Fight", new ChallengeInfo(uid, success: true))));
        Assert.NotEqual("", player.Refusal("pointLeague.Fight", """{"enemyUid":null,"success":true}"""));
        var won = Fight(player, enemy);
        var lost = Fight(player, enemy, success: false);
        Assert.True(won.pointChange > 0 && lost.pointChange < 0);
        Assert.Equal(Arena.FirstPoints + won.pointChange + lost.pointChange, OwnRow(player).point);
        Assert.Equal(3, OwnRow(player).freeChallengeCount);
        // The last fight comes first.
        Assert.Equal([(false, lost.pointChange), (true, won.pointChange)], History(player).Select(row => (row.success, row.pointChange)));
        Assert.Equal("挑战次数还不够", player.Refusal("pointLeague.OpenRewardBox", chest));

        for (int i = 0; i < 3; i++) Fight(player, enemy);
        Assert.Equal($"道具{ArenaRules.Ticket}不足", player.Refusal("pointLeague.Fight", new ChallengeInfo(enemy, success: true)));
        server.SetItem(player.Uid, ArenaRules.Ticket, 1);
        Assert.Equal(6, Fight(player, enemy).totalFightCount);
        Assert.Equal(0, player.Items(ArenaRules.Ticket));
        Assert.NotEmpty(player.Call<ChallengeCallBack>("pointLeague.OpenRewardBox", chest).rewards);
        Assert.Equal("这个宝箱已经打开了", player.Refusal("pointLeague.OpenRewardBox", chest));
        Assert.Equal("没有这个宝箱", player.Refusal("pointLeague.OpenRewardBox", new { totalFightCount = -1 }));
    }

    [Fact]
    public void An_attacker_meets_the_defenders_line_up_at_its_full_strength_and_appears_in_his_history()
    {
        const int WeaponId = 5, EscortHero = 30001;
        var tables = TableSet.Load(GameTables.Text);
        using var server = ServerOnMonday(tables: tables);
        using var defender = server.Login();
        using var attacker = server.Login("第二个旅人");
        // At first, the attacker hasn't unlocked the arena (开启: "unlocks"), and the defender isn't shown because he hasn't either.
        Assert.Contains("开启", attacker.Refusal("pointLeague.Fight", new ChallengeInfo(defender.Uid, success: true)), StringComparison.Ordinal);
        server.Change(attacker.Uid, account => account.SetStage(20));
        Assert.DoesNotContain(Opponents(attacker), row => row.uid == defender.Uid);

        // Gear, a rune, a beast, a higher rank and the team's resonance all make the guard stronger.
        string guardUid = "";
        server.Change(defender.Uid, account =>
        {
            account.SetStage(60);
            account.SetTeam(80);
            account.AddGear(WeaponId, 1);
            var guard = account.AddGrownHero(EscortHero, level: 40, star: 6);
            guardUid = guard.id;
            // In the second slot.
            var rune = account.AddRune(1);
            (rune.heroId, rune.position) = (guard.id, 2);
            guard.runes[1] = rune.id;
            account.Part<BeastState>().beasts[0].level = 5;
            account.Part<GrowRoad>().info.rank_id = 2;
        });
        defender.Call("hero.UseEquipment", new { heroUUID = guardUid, equipmentUUID = $"{WeaponId}" });
        defender.Call("formation.updateformation", new HttpFormationData
        {
            battlefieldId = (int)E_BATTLE_STAGE.PVP_D, formationId = 2, heros = ["", "", guardUid, "", ""],
        });
        int power = defender.Call<List<HttpRoleInfo>>("user.MyHeros").Single(hero => hero.id == guardUid).CE;

        Assert.Equal(power, Opponents(attacker).Single(row => row.uid == defender.Uid).CE);
        var defence = attacker.Call<FormationInfo>("pointLeague.EnemyFormation", new { enemyUid = defender.Uid });
        // This reply counts the layouts from 0, and the call above from 1.
        Assert.Equal(1, defence.formationId);
        Assert.Equal([0, 0, power, 0, 0], defence.Build(new(tables)).Select(hero => (int)(hero?.roleCE ?? 0)));

        // The server ignores the name in the request.
        attacker.Call("pointLeague.Fight", new { enemyUid = defender.Uid, success = true, data = """{"attack":{"displayName":"伪造"}}""" });
        WaitForChanges(server, defender.Uid);
        var fight = History(defender).Single();
        Assert.Equal((attacker.Uid, false), (fight.attackUid, fight.success));
        Assert.True(fight.pointChange < 0);
        Assert.Equal(Arena.FirstPoints + fight.pointChange, OwnRow(defender).point);
        var sides = JsonSerializer.Deserialize<BattleFrightData>(fight.data, Json.Options)!;
        Assert.Equal(OwnRow(attacker).displayName, sides.attack!.displayName);
    }

    /// <summary>In TestTables, the first place wins 20 diamonds a day and 200 a season. All other places win half of that.</summary>
    [Fact]
    public void Players_who_fought_get_one_prize_for_their_place_at_the_end_of_the_day_and_season()
    {
        const string DailyPrize = "竞技场每日奖励", SeasonPrize = "竞技场赛季奖励";
        using var server = ServerOnMonday(inhabitants: 0);
        using var leader = server.Login();
        using var chaser = server.Login("第二个旅人");
        Fight(leader, chaser.Uid);
        WaitForChanges(server, chaser.Uid);

        // The server is off at midnight. The leader is overtaken before he comes back, days later.
        server.Stop();
        server.StartAgain();
        server.Advance(TimeSpan.FromDays(2));
        for (int i = 0; i < 3; i++) Fight(chaser, leader.Uid);
        Assert.Equal([(DailyPrize, 20)], Prizes(leader));
        Assert.Empty(Prizes(chaser));
        Fight(leader, chaser.Uid, success: false);
        int points = OwnRow(leader).point;

        server.Advance(TimeSpan.FromDays(7));
        Assert.Equal([(DailyPrize, 10), (DailyPrize, 20), (SeasonPrize, 100)], Prizes(leader));
        Assert.Equal([(DailyPrize, 20), (SeasonPrize, 200)], Prizes(chaser));
        // A new season keeps the points, and counts the fights from 0.
        Assert.Equal((points, 0), (OwnRow(leader).point, OwnRow(leader).totalFightCount));

        // Nobody has fought in the second season.
        server.Advance(TimeSpan.FromDays(7));
        Assert.Equal(3, Prizes(leader).Count);
    }

    [Fact]
    public void Earned_chests_that_were_not_opened_are_mailed_when_the_season_ends()
    {
        using var server = ServerOnMonday(inhabitants: 0);
        using var player = server.Login();
        // Enough for the chests of 5 and 10 fights. The second one stays closed.
        server.Change(player.Uid, static account => account.Part<ArenaState>().fights = 12);
        player.Call("pointLeague.OpenRewardBox", new { totalFightCount = 5 });
        for (int week = 0; week < 2; week++) server.Advance(TimeSpan.FromDays(7));
        var mail = Assert.Single(player.Call<List<MailInfo>>("mail.AllMail"), mail => mail.content.title == "竞技场宝箱");
        var chest = player.Call<List<FightRewardItem>>("pointLeague.FightReward").Single(chest => chest.totalFightCount == 10);
        Assert.Equal(chest.rewards.Select(line => (line.itemTypeId, line.count)), mail.content.rewards.Select(line => (line.itemTypeId, line.count)));
        Assert.False(chest.valid);
    }

    [Fact]
    public void A_player_can_like_each_player_once_a_day_and_five_players_a_day()
    {
        using var server = ServerOnMonday();
        using var player = server.Login();
        List<ChallengePlayerInfo> Others() => player.Call<IntegralRankInfo>("pointLeague.RankList").rankList.FindAll(row => row.uid != player.Uid);
        string Like(string uid) => player.Refusal("pointLeague.LikePlayerInRank", new { uid });
        var others = Others();

        Assert.Equal("不能给自己点赞", Like(player.Uid));
        Assert.Equal("没有找到这个对手", Like("7"));
        Assert.Equal("", Like(others[0].uid));
        Assert.Equal("今天已经给他点过赞了", Like(others[0].uid));
        Assert.All(others[1..5], row => Assert.Equal("", Like(row.uid)));
        Assert.Equal("今天的点赞次数已经用完", Like(others[5].uid));
        WaitForChanges(server, others[0].uid);
        Assert.Equal((1, true), (Others()[0].likeCount, Others()[0].likedByMe));
        server.Advance(TimeSpan.FromDays(1));
        Assert.Equal("", Like(others[0].uid));
    }

    [Fact]
    public void Inhabitants_attack_a_player_only_after_his_first_fight()
    {
        using var server = ServerOnMonday();
        using var player = server.Login();
        Assert.Equal(0, AttacksAfter(hours: 1));
        Fight(player, Opponents(player)[0].uid);
        // The first attack comes after 20 to 40 minutes, and each further one after 3 to 6 hours.
        Assert.Equal(0, AttacksAfter(hours: .1));
        Assert.Equal(1, AttacksAfter(hours: 1));
        Assert.Equal(1, AttacksAfter(hours: 1));
        Assert.Equal(2, AttacksAfter(hours: 6));
        Assert.Equal(Arena.FirstPoints + History(player).Sum(row => row.pointChange), OwnRow(player).point);

        int AttacksAfter(double hours)
        {
            server.Advance(TimeSpan.FromHours(hours));
            // The server simulates a due attack when the player looks at the arena.
            player.Call("pointLeague.Info");
            return History(player).Count(row => row.defendUid == player.Uid);
        }
    }

    /// <summary>
    /// The world's age in hours, and the combat power that economy.md gives for a keen player at this age. Beginners may start at any time.
    /// </summary>
    [Fact]
    public void Opponents_range_from_easy_to_hard_at_any_age_of_the_world()
    {
        using var server = ServerOnMonday(inhabitants: 200, TableSet.Load(GameTables.Text));
        using var player = server.Login();
        const int BeginnersPower = 30_000;
        int age = 0;
        foreach (var (hours, power) in new[] { (1, 53_000), (24, 66_000), (72, 130_000), (168, 230_000), (720, 580_000) })
        {
            server.Advance(TimeSpan.FromHours(hours - age));
            age = hours;
            player.Call("pointLeague.Info");
            AssertFairOpponents(power);
            AssertFairOpponents(BeginnersPower);
        }

        void AssertFairOpponents(int power)
        {
            // The first change after an account was loaded recalculates its power, so only the second change is kept.
            for (int i = 0; i < 2; i++) server.Change(player.Uid, account => account.Profile.CE = power + i);
            var opponents = Opponents(player);
            string situation = $"After {age} h a player of {power} meets {string.Join(", ", opponents.Select(row => row.CE))}.";
            Assert.Equal(5, opponents.DistinctBy(row => row.uid).Count());
            // Only the weakest is beaten without a fight.
            Assert.True(ArenaRules.WinsWithoutFight(server.World.Tables, power, opponents[0].CE), situation);
            Assert.False(ArenaRules.WinsWithoutFight(server.World.Tables, power, opponents[1].CE), situation);
            Assert.True(opponents[1].CE < power, situation);
            Assert.True(opponents[^1].CE > power, situation);
        }
    }
}
