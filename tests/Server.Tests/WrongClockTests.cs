using System.Reflection;
using System.Text.Json;
using System.Text.RegularExpressions;
using Microsoft.Data.Sqlite;
using Toybox.Config;
using Toybox.Content;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>
/// The server runs on the player's own computer. In these tests, the clock of that computer is wrong for some time and then right again. The
/// player should neither lose anything by that, nor get anything twice. See Timeline for how the server decides which time it believes.
/// </summary>
public sealed partial class WrongClockTests : IDisposable
{
    private const string ErrandId = "errand";

    /// <summary>How many gifts a player can claim each day: see <see cref="ClaimDailyGifts"/>.</summary>
    private const int DailyGifts = 5;

    private static readonly TimeSpan Year = TimeSpan.FromDays(365);

    /// <summary>No stored time may lie further in the future than this, even if the clock was set back slightly.</summary>
    private static readonly TimeSpan FurthestAhead = TimeSpan.FromDays(6);

    private readonly ServerFixture server = new(static settings => settings with { SessionLife = TimeSpan.FromDays(3) },
        TableSet.Load(GameTables.Text));
    private Caller player, friend;

    public WrongClockTests()
    {
        (player, friend) = (server.Login(), server.Login("friend"));
        foreach (var caller in new[] { player, friend }) server.Change(caller.Uid, static account => account.MakeVeteran());
        player.Call("friend.Add", new { ids = new[] { friend.Uid } });
        friend.Call("friend.Add", new { ids = new[] { player.Uid } });
        MoveClock(TimeSpan.FromDays(1));
    }

    private int[] BossIds => [.. server.World.Tables.bossCfg.cfgData.Select(static boss => boss.id)];

    public void Dispose()
    {
        player.Dispose();
        friend.Dispose();
        server.Dispose();
    }

    [Fact]
    public void No_stored_time_stays_a_year_in_the_future_after_the_clock_is_corrected()
    {
        MoveClock(Year);
        UseAllTimers();
        var storedTimes = FindFutureTimes(server.World.Clock.UtcNow - Year);
        // If this fails after you have added [StoredTime] to a new field, make UseAllTimers set that field too.
        Assert.Empty(FieldsWithStoredTime().Select(static field => field.Name).Except(storedTimes.Select(static path => path.Split('.')[^1])));
        // If this fails, a field whose name suggests a time needs [StoredTime].
        Assert.Empty(StoredNumberFields().Where(static field => TimeName().IsMatch(field.Name)).Except(FieldsWithStoredTime())
            .Select(static field => $"{field.DeclaringType!.Name}.{field.Name}"));

        MoveClock(-Year);
        MoveClock(TimeSpan.FromDays(1));
        Assert.Empty(FindFutureTimes(server.World.Clock.UtcNow));
    }

    [Fact]
    public void Waits_that_began_a_year_ahead_are_over_once_the_clock_is_right()
    {
        int powerBefore = PowerOfInhabitants();
        MoveClock(Year);
        UseAllTimers();
        Assert.True(PowerOfInhabitants() > 2 * powerBefore);

        MoveClock(-Year);
        long now = server.World.Clock.Now;
        player.Call("explore.ReceivedRewards", new { taskIds = new[] { ErrandId } });
        player.Call("sync.SetSyncCellHero", new { pos = 1, heroUid = WeakestHero() });
        Assert.InRange(player.Call<HttpExploreInfo>("expedition.ChooseMap", new { mapId = 1 }).expireAt - now, 1, 3 * TimeSpan.MillisecondsPerDay);
        Assert.All(player.Call<HttpBossResp>("worldBoss.Get", new { bossId = BossIds }).boss,
            boss => Assert.True(boss.bossInfo.reviveAt <= now + TimeSpan.MillisecondsPerHour));
        Assert.InRange(PowerOfInhabitants(), powerBefore / 2, powerBefore * 3 / 2);
        Assert.All(player.Call<List<MailInfo>>("mail.AllMail"), mail => Assert.True(mail.createTime <= now + TimeSpan.MillisecondsPerMinute));
        // The race of the first week had ended because of the wrong clock, and now continues.
        int score = ScoreInRace();
        player.Call("lottery.start", new { sceneId = SummonPools.Normal, count = 1 });
        Assert.Equal(score + 1, ScoreInRace());

        int ScoreInRace() => player.Call<RankInfos>("leaderboard.LeaderboardById", new { leaderboardId = Board.SummonRace }).playerInfo.score;
    }

    [Fact]
    public void A_clock_that_was_twenty_years_behind_for_a_moment_changes_nothing()
    {
        UseAllTimers();
        var (opened, mails) = (server.World.Opened, MailTimes());
        MoveClock(-20 * Year);
        Assert.DoesNotContain("commonCheckin.MonthlyCheckin", ClaimDailyGifts());
        MoveClock(20 * Year);
        Assert.Equal((opened, mails), (server.World.Opened, MailTimes()));
        MoveClock(TimeSpan.FromDays(1));
        Assert.Equal(DailyGifts, ClaimDailyGifts().Count);

        string MailTimes() => string.Join(' ', player.Call<List<MailInfo>>("mail.AllMail").Select(static mail => mail.createTime));
    }

    [Fact]
    public void A_world_keeps_its_opening_date_when_the_clock_is_corrected_after_a_break_of_weeks()
    {
        long opened = server.World.Opened;
        // The player comes back after 41 days, and the clock is 20 years behind.
        MoveClock(TimeSpan.FromDays(41) - 20 * Year);
        MoveClock(20 * Year);
        Assert.Equal(opened, server.World.Opened);
    }

    [Fact]
    public void A_world_that_was_opened_a_year_ahead_keeps_its_age()
    {
        using var yearAhead = new ServerFixture(static settings => settings with { ClockOffset = settings.ClockOffset + Year });
        AdvanceDayByDay(10);
        yearAhead.Advance(-Year);
        AdvanceDayByDay(3);
        Assert.InRange(yearAhead.World.Age / TimeSpan.MillisecondsPerDay, 11, 13);

        void AdvanceDayByDay(int days)
        {
            for (int day = 0; day < days; day++) yearAhead.Advance(TimeSpan.FromDays(1));
        }
    }

    [Fact]
    public void An_event_that_began_with_the_clock_years_behind_is_not_over_when_the_clock_is_right()
    {
        using var yearsBehind = new ServerFixture(static settings => settings with { ClockOffset = settings.ClockOffset - 7 * Year },
            TableSet.Load(GameTables.Text));
        LoginAndGetEndOfEvent();
        yearsBehind.Stop();
        yearsBehind.StartAgain(7 * Year + TimeSpan.FromDays(1));
        long now = yearsBehind.World.Clock.Now;
        // The event lasts for seven days.
        Assert.InRange(LoginAndGetEndOfEvent() - now, 6 * TimeSpan.MillisecondsPerDay, 7 * TimeSpan.MillisecondsPerDay);
        Assert.InRange(yearsBehind.World.Age, 0, TimeSpan.MillisecondsPerHour);

        long LoginAndGetEndOfEvent()
        {
            using var newcomer = yearsBehind.Login();
            yearsBehind.Change(newcomer.Uid, static account => account.SetStage(12));
            Assert.Empty(RacePrizes(newcomer));
            return newcomer.Call<SevenDayActivity>("task.SevenDayActivity").expireAt;
        }
    }

    [Fact]
    public void Race_prizes_are_sent_once_at_the_end_of_the_race_even_if_the_clock_was_wrong_for_a_while()
    {
        SummonOften(player);
        MoveClock(Year);
        MoveClock(-Year);
        Assert.Empty(RacePrizes(player));
        MoveClock(TimeSpan.FromDays(7));
        // There is a race for summons and one for stages. Both players had progressed far, but the friend had summoned too little.
        Assert.Equal((2, 1), (RacePrizes(player).Count, RacePrizes(friend).Count));

        SummonOften(friend);
        // To a date before the world was created.
        MoveClock(TimeSpan.FromDays(-30));
        MoveClock(TimeSpan.FromDays(30));
        Assert.Equal((2, 1), (RacePrizes(player).Count, RacePrizes(friend).Count));

        void SummonOften(Caller runner) => server.Change(runner.Uid, static account => account.CountForTasks(E_TASK_TARGET.Summon, 280));
    }

    /// <param name="daysBehind">How far the clock is behind when the server starts the first time after a break of five hours.</param>
    /// <param name="weeksPlayed">How many weeks the player has played before, once a week.</param>
    [Theory]
    [InlineData(3)]
    [InlineData(60)]
    [InlineData(20 * 365)]
    [InlineData(20, 3)]
    public void A_start_with_the_clock_set_back_ends_no_expedition_and_loses_no_idle_time(int daysBehind, int weeksPlayed = 0)
    {
        for (int week = 0; week < weeksPlayed; week++) MoveClock(TimeSpan.FromDays(7));
        long expeditionEnd = ExpeditionEnd();
        player.Call("hangon.WithdrawReward");
        // Five hours from now. StartAgain counts from the first start, which was a day before this test began.
        var rightTime = TimeSpan.FromDays(1 + 7 * weeksPlayed) + TimeSpan.FromHours(5);
        foreach (var time in new[] { rightTime - TimeSpan.FromDays(daysBehind), rightTime })
        {
            player.Dispose();
            server.Stop();
            server.StartAgain(time);
            player = server.Login();
            AssertFiveIdleHours();
            Assert.Equal(expeditionEnd, ExpeditionEnd());
        }
    }

    [Fact]
    public void The_server_accepts_an_earlier_date_after_it_has_stayed_for_two_days()
    {
        long before = server.World.Clock.Now;
        MoveClock(TimeSpan.FromDays(-10));
        Assert.InRange(server.World.Clock.Now - before, 0, TimeSpan.MillisecondsPerHour);
        for (int day = 0; day < 3; day++) MoveClock(TimeSpan.FromDays(1));
        Assert.InRange(server.World.Clock.Now - before, -7 * TimeSpan.MillisecondsPerDay, -6 * TimeSpan.MillisecondsPerDay);
        Assert.Equal(DailyGifts, ClaimDailyGifts().Count);
    }

    /// <param name="isServerOff">Whether the clock changes while the server is off.</param>
    /// <param name="daysAhead">The wrong dates to which the clock is set, one after the other, before it is right again.</param>
    [Theory]
    [InlineData(false, 3)]
    [InlineData(true, 29)]
    [InlineData(true, 10, 60)]
    [InlineData(true, 10, 5)]
    [InlineData(false, 10, -20 * 365)]
    public void The_right_date_is_accepted_immediately_after_dates_that_were_days_ahead(bool isServerOff, params int[] daysAhead)
    {
        UseAllTimers();
        var (opened, eventEnd) = (server.World.Opened, EventEnd());
        var rightTime = server.World.Clock.UtcNow;
        int daysBefore = 0;
        foreach (int days in daysAhead.Append(0))
        {
            // The first day has passed since the first start.
            if (isServerOff) Restart(TimeSpan.FromDays(1 + days));
            else MoveClock(TimeSpan.FromDays(days - daysBefore));
            if (days == daysAhead[0]) UseAllTimers();
            daysBefore = days;
        }
        Assert.InRange(server.World.Clock.UtcNow - rightTime, TimeSpan.Zero, TimeSpan.FromHours(1));
        Assert.Equal((opened, eventEnd), (server.World.Opened, EventEnd()));

        // Everything works again, now and on the next day.
        MoveClock(TimeSpan.FromHours(5));
        AssertFiveIdleHours();
        MoveClock(TimeSpan.FromHours(19));
        UseAllTimers();

        long EventEnd() => player.Call<SevenDayActivity>("task.SevenDayActivity").expireAt;
    }

    /// <param name="daysBehind">How far the clock is set back.</param>
    /// <param name="daysAway">How long the player had been away some days before.</param>
    [Theory]
    [InlineData(60)]
    [InlineData(3)]
    [InlineData(3, 5)]
    public void Correcting_the_clock_while_the_server_runs_ends_no_expedition(int daysBehind, int daysAway = 0)
    {
        MoveClock(TimeSpan.FromDays(daysAway));
        for (int day = 0; day < 4; day++) MoveClock(TimeSpan.FromDays(1));
        long expeditionEnd = ExpeditionEnd();
        MoveClock(-TimeSpan.FromDays(daysBehind));
        Assert.Equal(expeditionEnd, ExpeditionEnd());
        // A call may come before the server looks at the clock again.
        server.World.Clock.Advance(TimeSpan.FromDays(daysBehind));
        Assert.Equal(expeditionEnd, ExpeditionEnd());
        server.Advance(TimeSpan.Zero);
        Assert.Equal(expeditionEnd, ExpeditionEnd());
    }

    [Fact]
    public async Task After_a_break_of_forty_days_a_world_of_an_older_version_gives_the_usual_gifts()
    {
        ClaimDailyGifts();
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
        Assert.Equal(DailyGifts, ClaimDailyGifts().Count);
        foreach (int days in new[] { 1, 2 })
        {
            MoveClock(TimeSpan.FromDays(days));
            Assert.Equal(DailyGifts, ClaimDailyGifts().Count);
        }
    }

    [Theory]
    [InlineData(-3)]
    [InlineData(10)]
    [InlineData(365)]
    public void Setting_the_clock_back_and_forth_gives_no_gift_twice(int days)
    {
        Assert.NotEmpty(ClaimDailyGifts());
        // The first time, the days ahead are really new, and a wait that began with a wrong clock is over.
        MoveClock(TimeSpan.FromDays(days));
        ClaimDailyGifts();
        MoveClock(TimeSpan.FromDays(-days));
        ClaimDailyGifts();
        for (int i = 0; i < 3; i++)
        {
            MoveClock(TimeSpan.FromDays(days));
            Assert.Empty(ClaimDailyGifts());
            MoveClock(TimeSpan.FromDays(-days));
            Assert.Empty(ClaimDailyGifts());
        }
        MoveClock(TimeSpan.FromDays(1));
        Assert.Equal(DailyGifts, ClaimDailyGifts().Count);
    }

    private static List<MailInfo> RacePrizes(Caller runner) =>
        runner.Call<List<MailInfo>>("mail.AllMail").FindAll(static mail => mail.content.title.EndsWith("排名奖励", StringComparison.Ordinal));

    private long ExpeditionEnd() => player.Call<HttpExploreInfo>("expedition.ChooseMap", new { mapId = 1 }).expireAt;

    /// <summary>The idle rewards count the time since the last claim, in seconds.</summary>
    private void AssertFiveIdleHours() =>
        Assert.InRange(player.Call<HttpAfkReward>("hangon.CheckMyRewardList").duration, 5 * 3600 - 60, 5 * 3600 + 600);

    /// <summary>Moves the clock of the computer while the server runs. Then both players log in again.</summary>
    private void MoveClock(TimeSpan time)
    {
        player.Dispose();
        friend.Dispose();
        server.Advance(time);
        (player, friend) = (server.Login(), server.Login("friend"));
        foreach (var caller in new[] { player, friend }) caller.Call("worldBoss.Get", new { bossId = BossIds });
    }

    /// <summary>Restarts the server with its clock this much later than at its first start.</summary>
    private void Restart(TimeSpan later)
    {
        player.Dispose();
        friend.Dispose();
        server.Stop();
        server.StartAgain(later);
        (player, friend) = (server.Login(), server.Login("friend"));
    }

    /// <summary>Claims every gift that the player can get once a day. Returns the calls that were granted.</summary>
    private List<string> ClaimDailyGifts()
    {
        (string Call, object? Request)[] gifts =
        [
            ("grow.ClaimGrowDaily", null), ("commonCheckin.MonthlyCheckin", new { player.Call<HttpDailyGiftInfo>("commonCheckin.MonthlyStatus").day }),
            ("friend.SendFriendCoin", new { uid = friend.Uid }), ("item.Rental", new { type = 1 }),
        ];
        List<string> granted = [.. gifts.Where(gift => player.Refusal(gift.Call, gift.Request) == "").Select(static gift => gift.Call)];
        // Without a free summon, this call would be granted too, for a ticket.
        if (player.Call<HttpSummonInfo>("lottery.PlayerStatus", new { sceneId = SummonPools.Normal }).freeDrawCountDown > 0) return granted;
        player.Call("lottery.start", new { sceneId = SummonPools.Normal, count = 1 });
        return [.. granted, "lottery.start"];
    }

    /// <summary>Makes every call that stores a time.</summary>
    private void UseAllTimers()
    {
        ClaimDailyGifts();
        friend.Call("friend.SendFriendCoin", new { uid = player.Uid });
        player.Call("friend.ReceiveFriendCoin", new { uid = friend.Uid });
        server.Change(player.Uid, account =>
        {
            account.Part<DispatchState>().tasks = [new() { id = ErrandId, star = 1, time = 5, reward = "1:213:1" }];
            account.Profile.lastOnline = account.Profile.lastOffline = server.World.Clock.Now;
        });
        player.Call("explore.DoTask", new { taskId = ErrandId, heros = new[] { WeakestHero() } });
        player.Call("hangon.WithdrawReward");
        player.Call("expedition.ChooseMap", new { mapId = 1 });
        const int MysteryShop = 11;
        player.Call("shop.RefreshShopById", new { id = new[] { MysteryShop } });
        player.Call("task.SevenDayActivity");
        player.Call("sync.SetSyncCellHero", new { pos = 1, heroUid = WeakestHero() });
        player.Call("sync.RemoveSyncCellHero", new { pos = 1 });
        // The inhabitants may have already killed one of them.
        foreach (var boss in player.Call<HttpBossResp>("worldBoss.Get", new { bossId = BossIds }).boss.Where(static boss => boss.bossInfo.alive))
            player.Call("worldBoss.Fight", new { bossId = boss.bossInfo.id, hpDamage = int.MaxValue });
        string opponent = player.Call<List<ChallengePlayerInfo>>("pointLeague.ChallengeList")[0].uid;
        player.Call("pointLeague.Fight", new ChallengeInfo(opponent, success: true));
        player.Call("chat.Write", new { channel = SocketChannelMsg.World, content = """{"message":"hello"}""" });
        string channel = player.Call<ChatChannel>("chat.JoinTalk", new { uid = friend.Uid }).id;
        player.Call("chat.Write", new { channel, content = """{"message":"hello"}""" });
    }

    /// <summary>The uid of the weakest hero who isn't in resonance.</summary>
    private string WeakestHero() =>
        player.Call<List<HttpRoleInfo>>("user.MyHeros").Where(static hero => hero.sync == 0).MinBy(static hero => (hero.level, hero.star))!.id;

    private int PowerOfInhabitants() => server.Inhabitants().Sum(static card => card.CE);

    private static IEnumerable<FieldInfo> FieldsWithStoredTime() =>
        new[] { typeof(HttpAfkReward), typeof(World) }.SelectMany(static type => type.Assembly.GetTypes()).SelectMany(static type => type.GetFields())
            .Where(static field => field.IsDefined(typeof(StoredTimeAttribute)));

    /// <summary>All fields with whole numbers in the parts of accounts, at any depth.</summary>
    private static List<FieldInfo> StoredNumberFields()
    {
        // The loop also visits the types that it adds.
        List<Type> types = [.. typeof(World).Assembly.GetTypes().Where(static type => type.IsDefined(typeof(PartAttribute)))];
        for (int i = 0; i < types.Count; i++)
            types.AddRange(types[i].GetFields().SelectMany(static field => OwnTypesIn(field.FieldType)).Except(types).ToList());
        return [.. types.SelectMany(static type => type.GetFields())
            .Where(static field => !field.IsStatic && (field.FieldType == typeof(int) || field.FieldType == typeof(long)))];

        // The game's classes in a type: the type itself, or what a list, an array or a dictionary of this type contains.
        static IEnumerable<Type> OwnTypesIn(Type type) => type switch
        {
            { IsArray: true } => OwnTypesIn(type.GetElementType()!),
            { IsGenericType: true } => type.GetGenericArguments().SelectMany(OwnTypesIn),
            _ => type is { IsClass: true, Namespace: "Toybox.Config" or "Toybox.Server" } ? [type] : [],
        };
    }

    /// <summary>Names of fields that probably hold a time or a day.</summary>
    [GeneratedRegex("(At|Time|Since|Until|Day|Online|Offline|Raid|_remove|_daily)$|^last[A-Z]")]
    private static partial Regex TimeName();

    /// <summary>
    /// Finds every number in the world's file that could be a time far in the future, whatever its name is. Returns table.row.column, and the
    /// path within a JSON text.
    /// </summary>
    private List<string> FindFutureTimes(DateTimeOffset now)
    {
        HashSet<string> found = [];
        using var file = new SqliteConnection($"Data Source={server.File};Pooling=False");
        file.Open();
        foreach (string table in Rows("SELECT name FROM sqlite_master WHERE type = 'table'").Select(static row => (string)row["name"]))
            foreach (var row in Rows($"SELECT * FROM {table}"))
                foreach (var (column, value) in row)
                {
                    string path = $"{table}.{row.GetValueOrDefault("name")}.{column}";
                    if (value is long number) AddIfFuture(number, path);
                    else if (column == "data") ReadJson(JsonDocument.Parse((byte[])value).RootElement, path);
                }
        return [.. found.Order()];

        void ReadJson(JsonElement json, string path)
        {
            if (json.ValueKind == JsonValueKind.Object)
                foreach (var member in json.EnumerateObject()) ReadJson(member.Value, $"{path}.{member.Name}");
            else if (json.ValueKind == JsonValueKind.Array)
                foreach (var element in json.EnumerateArray()) ReadJson(element, path);
            else if (json.ValueKind == JsonValueKind.Number && json.TryGetInt64(out long number)) AddIfFuture(number, path);
        }

        void AddIfFuture(long number, string path)
        {
            // Times are stored as days, seconds or milliseconds.
            var (from, to) = (now + FurthestAhead, now + 2 * Year);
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
