namespace Toybox.Server;

// The daily and the season prizes, for players who fought in that time. Points can't change before a player's new day has begun. So the
// first player of the new day notes the places of all players, and they are those at the end of the old day, even if the server was off at
// that moment.
public sealed partial class Arena
{
    private Shared<ArenaEntries> entries = null!;

    private void EnterForPrizes(Player player)
    {
        var state = player.Part<ArenaState>();
        state.awaitsDayPrize = state.awaitsSeasonPrize = true;
        entries.Change(player, all => all.byUid[player.Uid] = new() { day = player.Today });
    }

    private void SendPrizes(Player player)
    {
        var entry = entries.Change(player, all =>
        {
            NotePlaces(all, player.Today);
            return all.byUid.GetValueOrDefault(player.Uid);
        });
        var state = player.Part<ArenaState>();
        if (state.awaitsDayPrize && entry is { dayPlace: > 0 })
        {
            state.awaitsDayPrize = false;
            SendPrize(player, "竞技场每日奖励", $"你在竞技场的当日排名是第{entry.dayPlace}名，请收下奖励。", RewardForPlace(entry.dayPlace)?.dailyRewards);
        }
        if (state.awaitsSeasonPrize && entry is { seasonPlace: > 0 })
        {
            state.awaitsSeasonPrize = false;
            SendPrize(player, "竞技场赛季奖励", $"赛季结束了，你的最终排名是第{entry.seasonPlace}名，请收下奖励。",
                RewardForPlace(entry.seasonPlace)?.seasonRewards);
        }
    }

    private void NotePlaces(ArenaEntries all, int today)
    {
        Dictionary<int, List<Card>> standings = [];
        foreach (var (uid, entry) in all.byUid)
        {
            int lastOfSeason = ServerClock.WeekOf(entry.day) * 7 + 6;
            if (entry.dayPlace == 0 && entry.day < today) entry.dayPlace = PlaceAtEndOf(entry.day, uid);
            if (entry.seasonPlace == 0 && lastOfSeason < today) entry.seasonPlace = PlaceAtEndOf(lastOfSeason, uid);
        }

        int PlaceAtEndOf(int day, string uid)
        {
            if (!standings.TryGetValue(day, out var ranked)) standings[day] = ranked = Ranked(World.People.Values.Where(IsInArena), day);
            return PlaceIn(ranked, World.People[uid]);
        }
    }

    private IntegralRewardInfo? RewardForPlace(int place) => Tables.Tables.Rows<IntegralRewardInfo>().Find(band => band.Holds(place));

    private static void SendPrize(Player player, string title, string text, HttpResultItem[]? prize)
    {
        if (prize != null) player.SendMail(title, text, prize.Select(line => new rewardItem(line.itemType, line.itemTypeId, line.count, 0)));
    }
}

/// <summary>The players who have fought in the arena.</summary>
public sealed class ArenaEntries
{
    public Dictionary<string, ArenaEntry> byUid = [];
}

public sealed class ArenaEntry
{
    /// <summary>The day of the player's last fight.</summary>
    [StoredTime] public int day;

    /// <summary>The player's places at the end of that day and of its season; 0 until then.</summary>
    public int dayPlace, seasonPlace;
}
