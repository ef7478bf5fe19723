namespace Toybox.Server;

/// <summary>The player's name, level and other personal data, apart from what he owns.</summary>
[Part("profile")]
public sealed class Profile
{
    public string displayName = "";

    /// <summary>False until the player has chosen a name; the first choice is free.</summary>
    public bool named;

    public int avatar;
    public int level = 1;
    public int experience;
    public int vip;
    public string sign = "";
    public string club = "";

    /// <summary>Combat power of the five strongest heroes.</summary>
    public int CE;

    [StoredTime] public long lastOnline, lastOffline;

    /// <summary>Counts the uids that were given out.</summary>
    public int made;
}

/// <summary>The public data of a player. All cards are kept in memory, for lists and leaderboards.</summary>
[Part("card")]
public sealed class Card
{
    public long id;
    public string name = "";
    public int avatar;
    public int level;
    public int experience;
    public int vip;
    public int CE;

    /// <summary>Combat power of the arena defence line-up; 0 on a card from an older version.</summary>
    public int defence;

    public int stage;
    public bool finished;
    public long summons;
    public string sign = "";
    public string club = "";
    [StoredTime] public long lastOnline, lastOffline;

    /// <summary>An inhabitant: a player whom the server has invented.</summary>
    public bool invented;

    /// <summary>Values for leaderboards that the modules keep themselves, by board.</summary>
    public Dictionary<int, long> scores = [];

    /// <summary>The strongest hero of each camp.</summary>
    public List<CardHero> best = [];

    /// <summary>The last stage that was won; <see cref="stage"/> is the one to fight next.</summary>
    public int PassedStage() => finished ? stage : stage - 1;

    public string Uid() => id.ToString(System.Globalization.CultureInfo.InvariantCulture);

    internal void Fill(Player player)
    {
        var profile = player.ReadOnly<Profile>();
        id = player.Id;
        name = profile.displayName;
        avatar = profile.avatar;
        level = profile.level;
        experience = profile.experience;
        vip = profile.vip;
        CE = profile.CE;
        defence = ArenaDefence.PowerOf(player);
        sign = profile.sign;
        club = profile.club;
        lastOnline = profile.lastOnline;
        lastOffline = profile.lastOffline;
        stage = player.ReadOnly<Story>().stage;
        finished = player.ReadOnly<Story>().finished;
        summons = player.ReadOnly<TaskCounters>().done.GetValueOrDefault((int)E_TASK_TARGET.Summon);
        best = [.. player.Heroes.GroupBy(hero => hero.camp).OrderBy(camp => camp.Key)
            .Select(camp => CardHero.Of(player, camp.MaxBy(hero => hero.CE)!))];
    }

    /// <summary>A copy that is never changed, for use by other threads.</summary>
    internal Card Copy() => new()
    {
        id = id, name = name, avatar = avatar, level = level, experience = experience, vip = vip, CE = CE, defence = defence,
        stage = stage, sign = sign, club = club, lastOnline = lastOnline, lastOffline = lastOffline, invented = invented, scores = new(scores), best = best,
        finished = finished, summons = summons,
    };
}

public sealed record CardHero(string id, int heroId, int camp, int level, int star, int advance, int CE)
{
    internal static CardHero Of(Player owner, HttpRoleInfo hero)
    {
        var (level, rank) = owner.GrowthOf(hero);
        return new(hero.id, hero.heroId, hero.camp, level, hero.star, rank, hero.CE);
    }
}
