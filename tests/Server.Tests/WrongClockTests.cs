using System.Reflection;
using System.Text.Json;
using System.Text.RegularExpressions;
using Microsoft.Data.Sqlite;
using Toybox.Config;
using Toybox.Content;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>The server runs on the player's own computer. Once its clock is wrong, and then right again.</summary>
public sealed partial class WrongClockTests : IDisposable
{
    private const string Errand = "errand";

    private static readonly TimeSpan Year = TimeSpan.FromDays(365);

    /// <summary>No stored time may lie further ahead than this, even if the clock was set back slightly.</summary>
    private static readonly TimeSpan Farthest = TimeSpan.FromDays(6);

    private readonly ServerFixture server = new(static settings => settings with { SessionLife = TimeSpan.FromDays(3) },
        TableSet.Load(GameTables.Text));
    private Caller player, friend;

    public WrongClockTests()
    {
        (player, friend) = (server.Login(), server.Login("friend"));
        foreach (var caller in new[] { player, friend }) server.Change(caller.Uid, static account => account.MakeVeteran());
        player.Call("friend.Add", new { ids = new[] { friend.Uid } });
        friend.Call("friend.Add", new { ids = new[] { player.Uid } });
        Turn(TimeSpan.FromDays(1));
    }

    private int[] Bosses => [.. server.World.Tables.bossCfg.cfgData.Select(static boss => boss.id)];

    public void Dispose()
    {
        player.Dispose();
        friend.Dispose();
        server.Dispose();
    }

    [Fact]
    public void No_stored_moment_stays_behind_in_the_year_that_was_wrong()
    {
        Turn(Year);
        PlayAnEvening();
        var noted = FarAhead(server.World.Clock.UtcNow - Year);
        // If this fails after you have marked a new field, make PlayAnEvening set that field too.
        Assert.Empty(Marked().Select(static field => field.Name).Except(noted.Select(static path => path.Split('.')[^1])));
        Assert.Empty(StoredFields().Where(static field => SpeaksOfTime().IsMatch(field.Name)).Except(Marked())
            .Select(static field => $"{field.DeclaringType!.Name}.{field.Name}"));

        Turn(-Year);
        Turn(TimeSpan.FromDays(1));
        Assert.Empty(FarAhead(server.World.Clock.UtcNow));
    }

    [Fact]
    public void Nobody_waits_for_what_a_wrong_clock_began()
    {
        int strength = StrengthOfInhabitants();
        Turn(Year);
        PlayAnEvening();
        Assert.True(StrengthOfInhabitants() > 2 * strength);

        Turn(-Year);
        long now = server.World.Clock.Now;
        player.Call("explore.ReceivedRewards", new { taskIds = new[] { Errand } });
        player.Call("sync.SetSyncCellHero", new { pos = 1, heroUid = Weakest() });
        Assert.InRange(player.Call<HttpExploreInfo>("expedition.ChooseMap", new { mapId = 1 }).expireAt - now, 1, 3 * 86_400_000L);
        Assert.All(player.Call<HttpBossResp>("worldBoss.Get", new { bossId = Bosses }).boss,
            boss => Assert.True(boss.bossInfo.reviveAt <= now + 3_600_000));
        Assert.InRange(StrengthOfInhabitants(), strength / 2, strength * 3 / 2);
        Assert.All(player.Call<List<MailInfo>>("mail.AllMail"), mail => Assert.True(mail.createTime <= now + 60_000));
        // The race of the first week had ended because of the wrong clock, and now continues.
        int score = ScoreInRace();
        player.Call("lottery.start", new { sceneId = 1, count = 1 });
        Assert.Equal(score + 1, ScoreInRace());

        int ScoreInRace() => player.Call<RankInfos>("leaderboard.LeaderboardById", new { leaderboardId = Board.SummonRace }).playerInfo.score;
    }

    [Fact]
    public void A_computer_that_has_lost_its_date_for_a_while_changes_nothing()
    {
        PlayAnEvening();
        var (opened, mails) = (server.World.Opened, Sent());
        Turn(-20 * Year);
        Assert.DoesNotContain("commonCheckin.MonthlyCheckin", TakeAll());
        Turn(20 * Year);
        Assert.Equal((opened, mails), (server.World.Opened, Sent()));
        Turn(TimeSpan.FromDays(1));
        Assert.Equal(5, TakeAll().Count);

        string Sent() => string.Join(' ', player.Call<List<MailInfo>>("mail.AllMail").Select(static mail => mail.createTime));
    }

    [Fact]
    public void A_world_keeps_its_age_when_a_date_comes_back_after_a_long_break()
    {
        long opened = server.World.Opened;
        Turn(TimeSpan.FromDays(41) - 20 * Year);
        Turn(20 * Year);
        Assert.Equal(opened, server.World.Opened);
    }

    [Fact]
    public void A_world_that_was_opened_a_year_ahead_keeps_its_age()
    {
        using var world = new ServerFixture(static settings => settings with { ClockOffset = settings.ClockOffset + Year });
        Pass(days: 10);
        world.Advance(-Year);
        Pass(days: 3);
        Assert.InRange(world.World.Age / TimeSpan.MillisecondsPerDay, 11, 13);

        void Pass(int days)
        {
            for (int day = 0; day < days; day++) world.Advance(TimeSpan.FromDays(1));
        }
    }

    [Fact]
    public void What_began_on_an_evening_years_behind_is_not_over_when_the_clock_is_right()
    {
        using var world = new ServerFixture(static settings => settings with { ClockOffset = settings.ClockOffset - 7 * Year },
            TableSet.Load(GameTables.Text));
        Evening();
        world.Stop();
        world.StartAgain(7 * Year + TimeSpan.FromDays(1));
        var (now, eventEnd) = (world.World.Clock.Now, Evening());
        Assert.InRange(eventEnd - now, 6 * TimeSpan.MillisecondsPerDay, 7 * TimeSpan.MillisecondsPerDay);
        Assert.InRange(world.World.Age, 0, TimeSpan.MillisecondsPerHour);

        long Evening()
        {
            using var newcomer = world.Login();
            world.Change(newcomer.Uid, static account => account.SetStage(12));
            Assert.Empty(Prizes(newcomer));
            return newcomer.Call<SevenDayActivity>("task.SevenDayActivity").expireAt;
        }
    }

    [Fact]
    public void Races_are_paid_once_and_at_their_end_whatever_the_clock_says_for_an_evening()
    {
        Earn(player);
        Turn(Year);
        Turn(-Year);
        Assert.Empty(Prizes(player));
        Turn(TimeSpan.FromDays(7));
        // The friend had progressed far, but had summoned too little for a prize.
        Assert.Equal((2, 1), (Prizes(player).Count, Prizes(friend).Count));

        Earn(friend);
        // To a date before the world was created.
        Turn(TimeSpan.FromDays(-30));
        Turn(TimeSpan.FromDays(30));
        Assert.Equal((2, 1), (Prizes(player).Count, Prizes(friend).Count));

        void Earn(Caller runner) => server.Change(runner.Uid, static account => account.CountForTasks(E_TASK_TARGET.Summon, 280));
    }

    [Theory]
    [InlineData(3)]
    [InlineData(60)]
    [InlineData(20 * 365)]
    // A player who plays only once a week loses nothing either.
    [InlineData(20, 3)]
    public void Who_comes_once_with_a_clock_set_back_loses_nothing(int days, int weeksBefore = 0)
    {
        for (int week = 0; week < weeksBefore; week++) Turn(TimeSpan.FromDays(7));
        long mazeEnds = MazeEnds();
        player.Call("hangon.WithdrawReward");
        // A day has passed since the world was opened.
        var right = TimeSpan.FromHours(24 + 5) + weeksBefore * TimeSpan.FromDays(7);
        foreach (var clock in new[] { right - TimeSpan.FromDays(days), right })
        {
            player.Dispose();
            server.Stop();
            server.StartAgain(clock);
            player = server.Login();
            Assert.InRange(player.Call<HttpAfkReward>("hangon.CheckMyRewardList").duration, 5 * 3600 - 60, 5 * 3600 + 600);
            Assert.Equal(mazeEnds, MazeEnds());
        }

        long MazeEnds() => player.Call<HttpExploreInfo>("expedition.ChooseMap", new { mapId = 1 }).expireAt;
    }

    [Fact]
    public void A_clock_that_stays_where_it_was_set_is_believed_after_two_days()
    {
        long before = server.World.Clock.Now;
        Turn(TimeSpan.FromDays(-10));
        Assert.InRange(server.World.Clock.Now - before, 0, TimeSpan.MillisecondsPerHour);
        for (int day = 0; day < 3; day++) Turn(TimeSpan.FromDays(1));
        Assert.InRange(server.World.Clock.Now - before, -7 * TimeSpan.MillisecondsPerDay, -6 * TimeSpan.MillisecondsPerDay);
        Assert.Equal(5, TakeAll().Count);
    }

    [Theory]
    [InlineData(false, 3)]
    [InlineData(true, 29)]
    // The clock is set to another wrong date before the right one.
    [InlineData(true, 10, 60)]
    [InlineData(true, 10, 5)]
    [InlineData(false, 10, -20 * 365)]
    public void A_date_that_was_days_ahead_is_right_as_soon_as_it_is_put_right(bool whileClosed, params int[] daysAhead)
    {
        PlayAnEvening();
        var (opened, eventEnd) = (server.World.Opened, EventEnd());
        var right = server.World.Clock.UtcNow;
        int last = 0;
        foreach (int days in daysAhead.Append(0))
        {
            if (whileClosed) Reopen(TimeSpan.FromDays(1 + days));
            else Turn(TimeSpan.FromDays(days - last));
            if (days == daysAhead[0]) PlayAnEvening();
            last = days;
        }
        Assert.InRange(server.World.Clock.UtcNow - right, TimeSpan.Zero, TimeSpan.FromHours(1));
        Assert.Equal((opened, eventEnd), (server.World.Opened, EventEnd()));

        Turn(TimeSpan.FromHours(5));
        Assert.InRange(player.Call<HttpAfkReward>("hangon.CheckMyRewardList").duration, 5 * 3600 - 60, 5 * 3600 + 600);
        Turn(TimeSpan.FromHours(19));
        PlayAnEvening();

        long EventEnd() => player.Call<SevenDayActivity>("task.SevenDayActivity").expireAt;
    }

    [Theory]
    [InlineData(-60)]
    [InlineData(-3)]
    [InlineData(-3, 5)]
    public void A_clock_put_right_while_the_server_runs_ends_nothing(int days, int daysAway = 0)
    {
        Turn(TimeSpan.FromDays(daysAway));
        for (int day = 0; day < 4; day++) Turn(TimeSpan.FromDays(1));
        long mazeEnds = MazeEnds();
        Turn(TimeSpan.FromDays(days));
        Assert.Equal(mazeEnds, MazeEnds());
        // A call may come before the server looks at the clock again.
        server.World.Clock.Advance(TimeSpan.FromDays(-days));
        Assert.Equal(mazeEnds, MazeEnds());
        server.Advance(default);
        Assert.Equal(mazeEnds, MazeEnds());

        long MazeEnds() => player.Call<HttpExploreInfo>("expedition.ChooseMap", new { mapId = 1 }).expireAt;
    }

    [Fact]
    public async Task Who_was_away_for_forty_days_finds_an_ordinary_day_also_in_an_older_world()
    {
        TakeAll();
        player.Call("hangon.WithdrawReward");
        long opened = server.World.Opened;
        // The format used before the world stored when it was last played.
        await server.World.Save("opened", new Dictionary<string, long> { ["timestamp"] = opened, ["seenAhead"] = 0 });
        player.Dispose();
        server.Stop();
        server.StartAgain(TimeSpan.FromDays(41));
        player = server.Login();
        Assert.Equal(opened, server.World.Opened);
        var chest = player.Call<HttpAfkReward>("hangon.CheckMyRewardList");
        Assert.Equal(chest.maxHangOnTime, chest.duration);
        Assert.Equal(5, TakeAll().Count);
        foreach (int days in new[] { 1, 2 })
        {
            Turn(TimeSpan.FromDays(days));
            Assert.Equal(5, TakeAll().Count);
        }
    }

    [Theory]
    [InlineData(-3)]
    [InlineData(10)]
    [InlineData(365)]
    public void Turning_the_clock_to_and_fro_brings_nothing_again(int days)
    {
        Assert.NotEmpty(TakeAll());
        // The first time, the days ahead are really new, and a wait that began with a wrong clock is over.
        Turn(TimeSpan.FromDays(days));
        TakeAll();
        Turn(TimeSpan.FromDays(-days));
        TakeAll();
        for (int times = 0; times < 3; times++)
            foreach (int turn in new[] { days, -days })
            {
                Turn(TimeSpan.FromDays(turn));
                Assert.Empty(TakeAll());
            }
        Turn(TimeSpan.FromDays(1));
        Assert.Equal(5, TakeAll().Count);
    }

    private static List<MailInfo> Prizes(Caller runner) =>
        runner.Call<List<MailInfo>>("mail.AllMail").FindAll(static mail => mail.content.title.EndsWith("排名奖励", StringComparison.Ordinal));

    /// <summary>Moves the clock, and both players come back.</summary>
    private void Turn(TimeSpan time)
    {
        player.Dispose();
        friend.Dispose();
        server.Advance(time);
        (player, friend) = (server.Login(), server.Login("friend"));
        foreach (var caller in new[] { player, friend }) caller.Call("worldBoss.Get", new { bossId = Bosses });
    }

    /// <summary>Restarts the server with its clock this much later than at its first start.</summary>
    private void Reopen(TimeSpan later)
    {
        player.Dispose();
        friend.Dispose();
        server.Stop();
        server.StartAgain(later);
        (player, friend) = (server.Login(), server.Login("friend"));
    }

    /// <summary>The gifts of a day that are there to be taken.</summary>
    private List<string> TakeAll()
    {
        (string Call, object? Request)[] gifts =
        [
            ("grow.ClaimGrowDaily", null), ("commonCheckin.MonthlyCheckin", new { player.Call<HttpDailyGiftInfo>("commonCheckin.MonthlyStatus").day }),
            ("friend.SendFriendCoin", new { uid = friend.Uid }), ("item.Rental", new { type = 1 }),
        ];
        List<string> taken = [.. gifts.Where(gift => player.Refusal(gift.Call, gift.Request) == "").Select(static gift => gift.Call)];
        if (player.Call<HttpSummonInfo>("lottery.PlayerStatus", new { sceneId = 1 }).freeDrawCountDown > 0) return taken;
        player.Call("lottery.start", new { sceneId = 1, count = 1 });
        return [.. taken, "lottery.start"];
    }

    /// <summary>Does everything that stores a time.</summary>
    private void PlayAnEvening()
    {
        TakeAll();
        friend.Call("friend.SendFriendCoin", new { uid = player.Uid });
        player.Call("friend.ReceiveFriendCoin", new { uid = friend.Uid });
        server.Change(player.Uid, account =>
        {
            account.Part<DispatchState>().tasks = [new() { id = Errand, star = 1, time = 5, reward = "1:213:1" }];
            account.Profile.lastOnline = account.Profile.lastOffline = server.World.Clock.Now;
        });
        player.Call("explore.DoTask", new { taskId = Errand, heros = new[] { Weakest() } });
        player.Call("hangon.WithdrawReward");
        player.Call("expedition.ChooseMap", new { mapId = 1 });
        player.Call("shop.RefreshShopById", new { id = new[] { 11 } });
        player.Call("task.SevenDayActivity");
        player.Call("sync.SetSyncCellHero", new { pos = 1, heroUid = Weakest() });
        player.Call("sync.RemoveSyncCellHero", new { pos = 1 });
        // The inhabitants may have already killed one of them.
        foreach (var boss in player.Call<HttpBossResp>("worldBoss.Get", new { bossId = Bosses }).boss.Where(static boss => boss.bossInfo.alive))
            player.Call("worldBoss.Fight", new { bossId = boss.bossInfo.id, hpDamage = int.MaxValue });
        player.Call("pointLeague.Fight", new ChallengeInfo(player.Call<List<ChallengePlayerInfo>>("pointLeague.ChallengeList")[0].uid, true));
        player.Call("chat.Write", new { channel = SocketChannelMsg.World, content = """{"message":"hello"}""" });
        player.Call("chat.Write",
            new { channel = player.Call<ChatChannel>("chat.JoinTalk", new { uid = friend.Uid }).id, content = """{"message":"hello"}""" });
    }

    private string Weakest() =>
        player.Call<List<HttpRoleInfo>>("user.MyHeros").Where(static hero => hero.sync == 0).MinBy(static hero => (hero.level, hero.star))!.id;

    private int StrengthOfInhabitants() => server.World.People.Values.Where(static card => card.invented).Sum(static card => card.CE);

    private static IEnumerable<FieldInfo> Marked() =>
        new[] { typeof(HttpAfkReward), typeof(World) }.SelectMany(static type => type.Assembly.GetTypes()).SelectMany(static type => type.GetFields())
            .Where(static field => field.IsDefined(typeof(StoredTimeAttribute)));

    /// <summary>All fields with whole numbers in the parts of accounts, at any depth.</summary>
    private static List<FieldInfo> StoredFields()
    {
        List<Type> types = [.. typeof(World).Assembly.GetTypes().Where(static type => type.IsDefined(typeof(PartAttribute)))];
        for (int i = 0; i < types.Count; i++)
            foreach (var type in types[i].GetFields().SelectMany(static field => Within(field.FieldType)).Except(types).ToList()) types.Add(type);
        return [.. types.SelectMany(static type => type.GetFields())
            .Where(static field => !field.IsStatic && field.FieldType is var type && (type == typeof(int) || type == typeof(long)))];

        static IEnumerable<Type> Within(Type type) => type switch
        {
            { IsArray: true } => Within(type.GetElementType()!),
            { IsGenericType: true } => type.GetGenericArguments().SelectMany(Within),
            _ => type is { IsClass: true, Namespace: "Toybox.Config" or "Toybox.Server" } ? [type] : [],
        };
    }

    [GeneratedRegex("(At|Time|Since|Until|Day|Online|Offline|Raid|_remove|_daily)$|^last[A-Z]")]
    private static partial Regex SpeaksOfTime();

    /// <summary>Finds every number in the file that could be a time far in the future, whatever its name is.</summary>
    private List<string> FarAhead(DateTimeOffset now)
    {
        HashSet<string> found = [];
        using var file = new SqliteConnection($"Data Source={server.File};Pooling=False");
        file.Open();
        foreach (string table in Rows("SELECT name FROM sqlite_master WHERE type = 'table'").Select(static row => (string)row["name"]))
            foreach (var row in Rows($"SELECT * FROM {table}"))
                foreach (var (column, value) in row)
                {
                    string path = $"{table}.{row.GetValueOrDefault("name")}.{column}";
                    if (value is long number) Note(number, path);
                    else if (column == "data") Read(JsonDocument.Parse((byte[])value).RootElement, path);
                }
        return [.. found.Order()];

        void Read(JsonElement json, string path)
        {
            if (json.ValueKind == JsonValueKind.Object)
                foreach (var member in json.EnumerateObject()) Read(member.Value, $"{path}.{member.Name}");
            else if (json.ValueKind == JsonValueKind.Array)
                foreach (var element in json.EnumerateArray()) Read(element, path);
            else if (json.ValueKind == JsonValueKind.Number && json.TryGetInt64(out long number)) Note(number, path);
        }

        void Note(long number, string path)
        {
            var (from, to) = (now + Farthest, now + 2 * Year);
            bool isAhead = Within(number, server.World.Clock.DayOf(from), server.World.Clock.DayOf(to))
                || Within(number, from.ToUnixTimeSeconds(), to.ToUnixTimeSeconds())
                || Within(number, from.ToUnixTimeMilliseconds(), to.ToUnixTimeMilliseconds());
            if (isAhead) found.Add(path);
        }

        static bool Within(long number, long from, long to) => number > from && number < to;

        List<Dictionary<string, object>> Rows(string query)
        {
            using var command = file.CreateCommand();
            command.CommandText = query;
            using var reader = command.ExecuteReader();
            List<Dictionary<string, object>> rows = [];
            while (reader.Read()) rows.Add(Enumerable.Range(0, reader.FieldCount).ToDictionary(reader.GetName, reader.GetValue));
            return rows;
        }
    }
}
