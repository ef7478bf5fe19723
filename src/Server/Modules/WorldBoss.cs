using System.Globalization;

namespace Toybox.Server;

/// <summary>The current state of one boss: its season, its health and the damage that each player has done.</summary>
internal sealed class WorldBoss
{
    private const long DayMs = 86_400_000;

    // Every 20 minutes, one inhabitant attacks. Without any player, they would kill the boss in about three days.
    private const long StrikeEveryMs = 20 * 60_000;
    private const float WeakestBlow = .0005f, StrongestBlow = .012f;
    private const int Strikers = 40, StrikesInNewWorld = 12, MaxStrikesCaughtUp = 500;

    private readonly World world;
    private readonly BossInfo row;
    private readonly BossState state;
    private readonly long now;
    private readonly long[] seasonStarts;

    public WorldBoss(World world, BossInfo row, BossState state)
    {
        (this.world, this.row, this.state) = (world, row, state);
        now = world.Clock.Now;
        long today = world.Clock.NextDay - DayMs;
        var times = row.starttime.Split('|').Select(static time => (long)TimeSpan.Parse(time, CultureInfo.InvariantCulture).TotalMilliseconds);
        seasonStarts = [.. times.SelectMany(time => (long[])[today - DayMs + time, today + time, today + DayMs + time]).Order()];
    }

    public bool IsAlive => state.fellAt == 0;
    public long FellAt => state.fellAt;
    public bool IsActive => IsActiveAt(now);
    public long LastSeasonEnd => LastSeasonStart + SeasonMs;

    private long SeasonMs => row.cd * 1000L;
    private long LastSeasonStart => seasonStarts.LastOrDefault(start => start <= now);
    private long ReviveAt => IsAlive ? 0 : state.fellAt + row.revive_cd * 1000L;

    // After a table change the boss's full health may be less than what it has already lost.
    private int Hp => IsAlive ? Math.Max(1, row.hp - state.lost) : 0;

    /// <summary>Carries out the inhabitants' attacks that were due since the last call, also for the time when the server was off.</summary>
    public void CatchUp()
    {
        long due = now / StrikeEveryMs;
        long done = state.lastStrike == 0 ? due - StrikesInNewWorld : Math.Clamp(state.lastStrike, due - MaxStrikesCaughtUp, due);
        string[] strikers = done == due
            ? []
            : [.. world.People.Where(static person => person.Value.invented).OrderBy(static person => person.Value.id).Take(Strikers)
                .Select(static person => person.Key)];
        for (long strike = done + 1; strike <= due && strikers.Length > 0; strike++) LetInhabitantStrike(strikers, strike * StrikeEveryMs);
        state.lastStrike = due;
        Revive(now);
    }

    /// <summary>Returns the health that the boss has lost: less than the damage if it had less left. Outside its season it can't die.</summary>
    public int Strike(string uid, int damage, long at)
    {
        if (damage <= 0) return 0;
        var standing = state.standings[uid] = state.standings.GetValueOrDefault(uid) ?? new();
        standing.lastHonour = BossRules.HonourFor(damage);
        standing.honour += standing.lastHonour;
        standing.bestDamage = Math.Max(standing.bestDamage, damage);

        int lost = Math.Clamp(damage, 0, Math.Max(0, IsActiveAt(at) ? Hp : Hp - 1));
        if (lost > 0 && lost == Hp) state.fellAt = at;
        state.lost += lost;
        return lost;
    }

    public HttpBossInfo Describe() => new()
    {
        id = row.id, name = row.name, lv = PubUtils.ToInt(row.lv), hp = row.hp, curHp = Hp,
        active = IsActive, alive = IsAlive, reviveAt = ReviveAt,
        startTime = IsActive ? LastSeasonStart : seasonStarts.First(start => start > now),
        endTime = LastSeasonEnd,
        formation = new() { formationConfig = row.enemy_info },
    };

    /// <summary>Equal figures share a rank.</summary>
    public HttpBossRank RankOf(string uid)
    {
        if (!state.standings.TryGetValue(uid, out var own)) return new();
        var all = state.standings.Values;
        return new()
        {
            score = own.lastHonour,
            totalScore = (int)Math.Min(own.honour, int.MaxValue),
            scoreRank = own.honour == 0 ? -1 : 1 + all.Count(other => other.honour > own.honour),
            maxDamage = own.bestDamage,
            maxDamageRank = 1 + all.Count(other => other.bestDamage > own.bestDamage),
        };
    }

    /// <summary>The first inhabitants are the strongest.</summary>
    private void LetInhabitantStrike(string[] strikers, long at)
    {
        Revive(at);
        if (!IsActiveAt(at)) return;
        int who = world.Dice.Range(0, strikers.Length);
        float strength = 1 - (float)who / strikers.Length;
        float share = float.Lerp(WeakestBlow, StrongestBlow, strength * strength) * world.Dice.Range(.8f, 1.2f);
        if (IsAlive) Strike(strikers[who], (int)(row.hp * share), at);
    }

    private void Revive(long at)
    {
        if (!IsAlive && at >= ReviveAt) (state.lost, state.fellAt) = (0, 0);
    }

    /// <summary>Seasons are the same every day.</summary>
    private bool IsActiveAt(long moment) => seasonStarts.Any(start => ((moment - start) % DayMs + DayMs) % DayMs < SeasonMs);
}

/// <summary>The stored state of a boss.</summary>
internal sealed class BossState
{
    public int lost;

    /// <summary>0 while he lives.</summary>
    [StoredTime] public long fellAt;

    /// <summary>The number of the inhabitants' last attack; attacks are counted from 1970.</summary>
    public long lastStrike;

    /// <summary>By user id, counted over all lives of the boss.</summary>
    public Dictionary<string, BossStanding> standings = [];
}

internal sealed class BossStanding
{
    public long honour;
    public int lastHonour, bestDamage;
}
