using Toybox.Config;
using Toybox.Content;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>
/// What a player can do once a day, while the clock or its time zone changes: the server runs on the player's own computer, whose clock may
/// be wrong. Features that are unlocked later are tested here too.
/// </summary>
public sealed class CalendarTests : IDisposable
{
    /// <summary>How the server refuses a gift that was already claimed today.</summary>
    private const string Claimed = "今天的奖励已经领取";

    private readonly ServerFixture server = new(static settings => settings with { SessionLife = TimeSpan.FromDays(999) },
        TableSet.Load(GameTables.Text));
    private readonly Caller player;

    public CalendarTests()
    {
        player = server.Login();
        server.Change(player.Uid, static account => account.SetStage(60));
        // Shortly after midnight, so that an hour back is the day before.
        server.Advance(TimeSpan.FromMilliseconds(server.World.Clock.NextWeek - server.World.Clock.Now) + TimeSpan.FromMinutes(10));
    }

    public void Dispose()
    {
        player.Dispose();
        server.Dispose();
    }

    [Fact]
    public void A_clock_that_is_set_back_to_the_day_before_gives_no_gift_twice()
    {
        Assert.Equal(["", "", ""], ClaimGifts());
        var today = player.Call<HttpCalendar>("common.servertime");
        foreach (int hours in new[] { -1, 1 })
        {
            server.Advance(TimeSpan.FromHours(hours));
            Assert.Equal([Claimed, Claimed, Claimed], ClaimGifts());
            var present = player.Call<HttpCalendar>("common.servertime");
            Assert.Equal((today.day, today.dayEnd, today.weekEnd), (present.day, present.dayEnd, present.weekEnd));
        }
    }

    [Fact]
    public void What_a_player_did_while_the_clock_was_a_year_ahead_blocks_nothing_later()
    {
        server.Advance(TimeSpan.FromDays(365));
        ClaimGifts();
        player.Call("lottery.start", new { sceneId = SummonPools.Normal, count = 1 });
        Assert.NotEqual(0, SecondsToFreeSummon());
        server.Advance(TimeSpan.FromDays(-365));
        Assert.Equal(0, SecondsToFreeSummon());
        // Uses up today's gifts and a rent, so that the next day has to bring new ones.
        ClaimGifts();
        player.Call("item.Rental", new { type = 1 });

        server.Advance(TimeSpan.FromDays(1));
        Assert.Equal(["", "", ""], ClaimGifts());
        Assert.All(player.Call<List<HttpRentInfo>>("item.RentalStatus"), rent => Assert.Equal(rent.max, rent.left));
    }

    /// <summary>In the east, the next day begins earlier.</summary>
    [Fact]
    public void A_player_who_travels_east_gets_the_gift_of_the_next_day()
    {
        var zone = TimeZoneInfo.Utc;
        using var server = new ServerFixture(settings => settings with { Zone = zone, SessionLife = TimeSpan.FromDays(9) }, TableSet.Load(GameTables.Text));
        using var player = server.Login();
        server.Change(player.Uid, static account => account.SetStage(60));
        server.Advance(TimeSpan.FromMilliseconds(server.World.Clock.NextDay - server.World.Clock.Now) - TimeSpan.FromHours(1));
        AssertOneGift();

        server.Stop();
        zone = TimeZoneInfo.CreateCustomTimeZone("east", TimeSpan.FromHours(8), displayName: null, standardDisplayName: null);
        server.StartAgain();
        // The first gift was claimed at 23:00 UTC, which is 07:00 of the next day in the east. After a flight of nine hours, it is 16:00 there.
        server.Advance(TimeSpan.FromHours(9));
        AssertOneGift();

        void AssertOneGift()
        {
            Assert.False(IsShownAsClaimed());
            Assert.Equal("", player.Refusal("grow.ClaimGrowDaily"));
            Assert.Equal(Claimed, player.Refusal("grow.ClaimGrowDaily"));
            Assert.True(IsShownAsClaimed());
        }

        // The client decides it in this way.
        bool IsShownAsClaimed()
        {
            var today = player.Call<HttpCalendar>("common.servertime");
            long claimedAt = player.Call<HttpGrowRoadInfo>("grow.GetGrowRoadInfo").last_claim_daily * 1000L;
            return claimedAt >= today.dayStart && claimedAt < today.dayEnd;
        }
    }

    [Fact]
    public void The_first_login_of_a_week_counts_for_the_weekly_tasks()
    {
        player.Call("user.Account");
        var loginTask = player.Call<HttpTask>("task.AllTask").weekly
            .First(task => server.World.Tables.taskCfg[task.id].target == (int)E_TASK_TARGET.LoginDays);
        Assert.Equal(1, loginTask.progress);
    }

    [Fact]
    public void A_locked_feature_refuses_its_calls_and_says_when_it_opens()
    {
        using var newcomer = server.Login("newcomer");
        Assert.Equal(server.World.Tables.systemCfg[(int)E_SYSTEM_TYPE.Friend].openDesc, newcomer.Refusal("friend.recommend"));
        Assert.Equal("", player.Refusal("friend.recommend"));
    }

    private int SecondsToFreeSummon() =>
        player.Call<HttpSummonInfo>("lottery.PlayerStatus", new { sceneId = SummonPools.Normal }).freeDrawCountDown;

    /// <summary>Claims the three gifts of a day. Returns why each was refused; empty for those that were given.</summary>
    private string[] ClaimGifts() => [CheckIn("Monthly"), CheckIn("FreshPlayer"), player.Refusal("grow.ClaimGrowDaily")];

    private string CheckIn(string calendar) =>
        player.Refusal($"commonCheckin.{calendar}Checkin", new { player.Call<HttpDailyGiftInfo>($"commonCheckin.{calendar}Status").day });
}
