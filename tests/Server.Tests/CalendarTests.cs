using Toybox.Config;
using Toybox.Content;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>The server runs on the player's own computer, whose clock may be wrong.</summary>
public sealed class CalendarTests : IDisposable
{
    private const string Claimed = "今天的奖励已经领取";

    private readonly ServerFixture server = new(static settings => settings with { SessionLife = TimeSpan.FromDays(999) },
        TableSet.Load(GameTables.Text));
    private readonly Caller player;

    public CalendarTests()
    {
        player = server.Login();
        server.Change(player.Uid, static account => account.SetStage(60));
        server.Advance(TimeSpan.FromMilliseconds(server.World.Clock.NextWeek - server.World.Clock.Now) + TimeSpan.FromMinutes(10));
    }

    public void Dispose()
    {
        player.Dispose();
        server.Dispose();
    }

    [Fact]
    public void A_clock_set_back_over_midnight_pays_nothing_again()
    {
        Assert.Equal(["", "", ""], ClaimGifts());
        var today = player.Call<HttpCalendar>("common.servertime");
        foreach (int hours in new[] { -1, 1 })
        {
            server.Advance(TimeSpan.FromHours(hours));
            Assert.Equal([Claimed, Claimed, Claimed], ClaimGifts());
            var told = player.Call<HttpCalendar>("common.servertime");
            Assert.Equal((today.day, today.dayEnd, today.weekEnd), (told.day, told.dayEnd, told.weekEnd));
        }
    }

    [Fact]
    public void A_clock_that_was_a_year_ahead_blocks_nothing_once_it_is_right()
    {
        server.Advance(TimeSpan.FromDays(365));
        ClaimGifts();
        player.Call("lottery.start", new { sceneId = 1, count = 1 });
        Assert.NotEqual(0, SecondsToFreeSummon());
        server.Advance(TimeSpan.FromDays(-365));
        Assert.Equal(0, SecondsToFreeSummon());
        ClaimGifts();
        player.Call("item.Rental", new { type = 1 });

        server.Advance(TimeSpan.FromDays(1));
        Assert.Equal(["", "", ""], ClaimGifts());
        Assert.All(player.Call<List<HttpRentInfo>>("item.RentalStatus"), rent => Assert.Equal(rent.max, rent.left));
    }

    [Fact]
    public void A_flight_to_the_east_costs_no_day()
    {
        var zone = TimeZoneInfo.Utc;
        using var server = new ServerFixture(settings => settings with { Zone = zone, SessionLife = TimeSpan.FromDays(9) }, TableSet.Load(GameTables.Text));
        using var player = server.Login();
        server.Change(player.Uid, static account => account.SetStage(60));
        server.Advance(TimeSpan.FromMilliseconds(server.World.Clock.NextDay - server.World.Clock.Now) - TimeSpan.FromHours(1));
        Assert.False(IsMarkedClaimed());
        Assert.Equal(["", Claimed], [Claim(), Claim()]);
        Assert.True(IsMarkedClaimed());

        server.Stop();
        zone = TimeZoneInfo.CreateCustomTimeZone("east", TimeSpan.FromHours(8), null, null);
        server.StartAgain();
        server.Advance(TimeSpan.FromHours(9));
        Assert.False(IsMarkedClaimed());
        Assert.Equal(["", Claimed], [Claim(), Claim()]);

        string Claim() => player.Refusal("grow.ClaimGrowDaily");
        bool IsMarkedClaimed() => player.Call<HttpCalendar>("common.servertime") is var today
            && player.Call<HttpGrowRoadInfo>("grow.GetGrowRoadInfo").last_claim_daily * 1000L is var claimed
            && claimed >= today.dayStart && claimed < today.dayEnd;
    }

    [Fact]
    public void The_first_login_of_a_week_counts_for_that_week()
    {
        player.Call("user.Account");
        var logins = player.Call<HttpTask>("task.AllTask").weekly
            .Where(task => server.World.Tables.taskCfg[task.id].target == (int)E_TASK_TARGET.LoginDays);
        Assert.Equal(1, logins.First().progress);
    }

    [Fact]
    public void A_locked_feature_refuses_its_calls_and_says_when_it_opens()
    {
        using var newcomer = server.Login("newcomer");
        Assert.Equal(server.World.Tables.systemCfg[(int)E_SYSTEM_TYPE.Friend].openDesc, newcomer.Refusal("friend.recommend"));
        Assert.Equal("", player.Refusal("friend.recommend"));
    }

    private int SecondsToFreeSummon() => player.Call<HttpSummonInfo>("lottery.PlayerStatus", new { sceneId = 1 }).freeDrawCountDown;

    private string[] ClaimGifts() => [CheckIn("Monthly"), CheckIn("FreshPlayer"), player.Refusal("grow.ClaimGrowDaily")];

    private string CheckIn(string calendar) =>
        player.Refusal($"commonCheckin.{calendar}Checkin", new { player.Call<HttpDailyGiftInfo>($"commonCheckin.{calendar}Status").day });
}
