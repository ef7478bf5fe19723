using System.Globalization;

namespace Toybox.Server;

/// <summary>
/// The current state of one boss that all players fight together: its season, its health and the damage that each player has done. The boss
/// can only be killed during a season, which begins at fixed times every day. Some time after its death it revives. Inhabitants, the
/// players whom the server has invented, attack it too.
/// </summary>
internal sealed class WorldBoss
{
    private const long DayMs = 86_400_000;

    /// <summary>After each interval, one inhabitant attacks. Without any real player, they would kill the boss in about three days.</summary>
    private const long AttackIntervalMs = 20 * 60_000;

    /// <summary>The damage of an inhabitant's attack, as a share of the boss's full health.</summary>
    private const float WeakestAttack = .0005f, StrongestAttack = .012f;

    /// <summary>
    /// How many inhabitants take part. In a new world, some attacks have already happened, so that the boss's ranking isn't empty.
    /// </summary>
    private const int Attackers = 40, AttacksInNewWorld = 12, MaxAttacksCaughtUp = 500;

    private readonly World world;
    private readonly BossInfo row;
    private readonly BossState state;
    private readonly long now;

    /// <summary>The beginnings of the seasons from yesterday to tomorrow, in milliseconds since 1970.</summary>
    private readonly long[] seasonStarts;

    public WorldBoss(World world, BossInfo row, BossState state)
    {
        (this.world, this.row, this.state) = (world, row, state);
        now = world.Clock.Now;
        long startOfToday = world.Clock.NextDay - DayMs;
        var timesOfDay = row.starttime.Split('|').Select(static time => (long)TimeSpan.Parse(time, CultureInfo.InvariantCulture).TotalMilliseconds);
        long[] days = [startOfToday - DayMs, startOfToday, startOfToday + DayMs];
        seasonStarts = [.. timesOfDay.SelectMany(time => days.Select(day => day + time)).Order()];
    }

    public bool IsAlive => state.fellAt == 0;

    /// <summary>When the boss died, in milliseconds since 1970; 0 while it lives.</summary>
    public long FellAt => state.fellAt;

    /// <summary>Whether a season is running.</summary>
    public bool IsActive => IsActiveAt(now);

    /// <summary>The end of the season that began last. While it is running, the end lies ahead.</summary>
    public long LastSeasonEnd => LastSeasonStart + SeasonMs;

    private long SeasonMs => row.cd * 1000L;
    private long LastSeasonStart => seasonStarts.LastOrDefault(start => start <= now);
    private long ReviveAt => IsAlive ? 0 : state.fellAt + row.revive_cd * 1000L;

    // After a table change the boss's full health may be less than what it has already lost.
    private int Hp => IsAlive ? Math.Max(1, row.hp - state.lost) : 0;

    /// <summary>Carries out the inhabitants' attacks that were due since the last call, also for the time when the server was off.</summary>
    public void CatchUp()
    {
        // Attacks are numbered by the intervals since 1970.
        long lastDue = now / AttackIntervalMs;
        bool isNewWorld = state.lastStrike == 0;
        long lastDone = isNewWorld ? lastDue - AttacksInNewWorld : Math.Clamp(state.lastStrike, lastDue - MaxAttacksCaughtUp, lastDue);
        if (lastDone < lastDue)
        {
            var inhabitants = world.People.Where(static person => person.Value.IsInhabitant()).OrderBy(static person => person.Value.id);
            string[] uids = [.. inhabitants.Take(Attackers).Select(static person => person.Key)];
            for (long attack = lastDone + 1; attack <= lastDue && uids.Length > 0; attack++) LetInhabitantAttack(uids, attack * AttackIntervalMs);
        }
        state.lastStrike = lastDue;
        ReviveIfDue(now);
    }

    /// <summary>
    /// Applies a player's damage, and counts it for his ranks. Returns the health that the boss has lost: less than the damage if it had
    /// less left.
    /// </summary>
    public int TakeDamage(string uid, int damage, long at)
    {
        if (damage <= 0) return 0;
        if (!state.standings.TryGetValue(uid, out var standing)) state.standings[uid] = standing = new();
        standing.lastHonour = BossRules.HonourFor(damage);
        standing.honour += standing.lastHonour;
        standing.bestDamage = Math.Max(standing.bestDamage, damage);

        // Outside a season the boss can't die, so it keeps at least 1 health.
        int mostToLose = Math.Max(0, IsActiveAt(at) ? Hp : Hp - 1);
        int lost = Math.Min(damage, mostToLose);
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

    /// <summary>A player's ranks by honour and by damage. Players with the same value share a rank.</summary>
    public HttpBossRank RankOf(string uid)
    {
        if (!state.standings.TryGetValue(uid, out var own)) return new();
        var all = state.standings.Values;
        return new()
        {
            score = own.lastHonour,
            totalScore = (int)Math.Min(own.honour, int.MaxValue),
            // Without honour the player has no rank yet, which the client reads as -1.
            scoreRank = own.honour == 0 ? -1 : 1 + all.Count(other => other.honour > own.honour),
            maxDamage = own.bestDamage,
            maxDamageRank = 1 + all.Count(other => other.bestDamage > own.bestDamage),
        };
    }

    /// <param name="uids">The inhabitants who may attack, the strongest first.</param>
    private void LetInhabitantAttack(string[] uids, long at)
    {
        ReviveIfDue(at);
        if (!IsActiveAt(at)) return;
        int index = world.Dice.Range(0, uids.Length);
        float strength = 1 - (float)index / uids.Length;
        float share = float.Lerp(WeakestAttack, StrongestAttack, strength * strength) * world.Dice.Range(.8f, 1.2f);
        if (IsAlive) TakeDamage(uids[index], (int)(row.hp * share), at);
    }

    private void ReviveIfDue(long at)
    {
        if (!IsAlive && at >= ReviveAt) (state.lost, state.fellAt) = (0, 0);
    }

    /// <summary>Whether a season runs at that moment, which may be days ago. Seasons are the same every day.</summary>
    private bool IsActiveAt(long moment) => seasonStarts.Any(start =>
    {
        // The time since the season last began. The remainder of a negative number is negative, so a day is added.
        long sinceStart = ((moment - start) % DayMs + DayMs) % DayMs;
        return sinceStart < SeasonMs;
    });
}

/// <summary>The stored state of a boss.</summary>
internal sealed class BossState
{
    /// <summary>The health that the boss has lost.</summary>
    public int lost;

    /// <summary>When the boss died, in milliseconds since 1970; 0 while it lives.</summary>
    [StoredTime] public long fellAt;

    /// <summary>The number of the inhabitants' last attack; 0 in a new world.</summary>
    public long lastStrike;

    /// <summary>By user id, counted over all lives of the boss.</summary>
    public Dictionary<string, BossStanding> standings = [];
}

/// <summary>What a player has done to the boss. Damage earns honour.</summary>
internal sealed class BossStanding
{
    public long honour;

    /// <summary>The honour of the last fight, and the damage of the best one.</summary>
    public int lastHonour, bestDamage;
}
