namespace Toybox.Server;

// The daily and the season prizes, for players who fought in that time. A player's points can't change before his new day has begun. So
// when the first player's new day begins, the places of all players are noted. They are still those at the end of the old day, even if the
// server was off at that moment.
public sealed partial class Arena
{
    private Shared<ArenaEntries> entries = null!;

    /// <summary>Called after a fight: the player will get the prizes of this day and season.</summary>
    private void EnterForPrizes(Player player)
    {
        var state = player.Part<ArenaState>();
        state.awaitsDayPrize = state.awaitsSeasonPrize = true;
        entries.Change(player, all => all.byUid[player.Uid] = new() { day = player.Today });
    }

    /// <summary>Mails the prizes of the days and seasons that are over.</summary>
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

    /// <summary>Notes the places of all players whose last day or season has ended.</summary>
    private void NotePlaces(ArenaEntries all, int today)
    {
        Dictionary<int, List<Card>> cardsByPointsOnDay = [];
        foreach (var (uid, entry) in all.byUid)
        {
            int firstDayOfSeason = ServerClock.WeekOf(entry.day) * 7;
            int lastDayOfSeason = firstDayOfSeason + 6;
            if (entry.dayPlace == 0 && entry.day < today) entry.dayPlace = PlaceAtEndOf(entry.day, uid);
            if (entry.seasonPlace == 0 && lastDayOfSeason < today) entry.seasonPlace = PlaceAtEndOf(lastDayOfSeason, uid);
        }

        // The stored points haven't changed since then, but an inhabitant's points also depend on the day.
        int PlaceAtEndOf(int day, string uid)
        {
            if (!cardsByPointsOnDay.TryGetValue(day, out var cards))
                cardsByPointsOnDay[day] = cards = CardsByPoints(World.People.Values.Where(IsInArena), day);
            return PlaceIn(cards, World.People[uid]);
        }
    }

    private IntegralRewardInfo? RewardForPlace(int place) => RowsOf<IntegralRewardInfo>().Find(row => row.Holds(place));

    private static void SendPrize(Player player, string title, string text, HttpResultItem[]? prize)
    {
        if (prize != null) player.SendMail(title, text, prize.Select(Player.ToReward));
    }
}

/// <summary>The players who have fought in the arena.</summary>
public sealed class ArenaEntries
{
    /// <summary>By user id.</summary>
    public Dictionary<string, ArenaEntry> byUid = [];
}

public sealed class ArenaEntry
{
    /// <summary>The day of the player's last fight.</summary>
    [StoredTime] public int day;

    /// <summary>The player's places at the end of that day and of its season; 0 until then.</summary>
    public int dayPlace, seasonPlace;
}
