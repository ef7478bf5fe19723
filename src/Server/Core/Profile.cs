namespace Toybox.Server;

/// <summary>The player's name, level and other personal data, apart from what he owns.</summary>
[Part("profile")]
public sealed class Profile
{
    public string displayName = "";

    /// <summary>False until the player has chosen a name; the first choice is free.</summary>
    public bool named;

    /// <summary>A row of the table "playerhead".</summary>
    public int avatar;

    public int level = 1;

    /// <summary>The experience since the last level.</summary>
    public int experience;

    public int vip;

    /// <summary>The sentence about himself that other players see.</summary>
    public string sign = "";

    public string club = "";

    /// <summary>Combat power of the five strongest heroes.</summary>
    public int CE;

    /// <summary>When the player last came online and last went offline, in milliseconds since 1970.</summary>
    [StoredTime] public long lastOnline, lastOffline;

    /// <summary>Counts the uids that <see cref="Player.NewUid"/> has made.</summary>
    public int made;
}

/// <summary>
/// The public data of a player, mostly copied from his <see cref="Profile"/>. All cards are kept in memory, for lists and leaderboards.
/// </summary>
[Part("card")]
public sealed class Card
{
    public long id;
    public string name = "";
    public int avatar;
    public int level;
    public int experience;
    public int vip;

    /// <summary>Combat power of the five strongest heroes.</summary>
    public int CE;

    /// <summary>Combat power of the arena defence line-up; 0 on a card from an older version.</summary>
    public int defence;

    /// <summary>The story stage to fight next, and whether the story's last stage was won.</summary>
    public int stage;
    public bool finished;

    /// <summary>
    /// How many real players had already got to this stage when the player did; 0 if that was in an older version. Of players at the same stage,
    /// the one who got there first is ahead. A time wouldn't do, because the clock may be wrong.
    /// </summary>
    public int playersBefore;

    /// <summary>How many heroes the player has ever summoned.</summary>
    public long summons;
    public string sign = "";
    public string club = "";
    [StoredTime] public long lastOnline, lastOffline;

    /// <summary>The player is an inhabitant: the server has invented him, so that the world isn't empty.</summary>
    public bool invented;

    /// <summary>Values for leaderboards that the modules keep themselves, by the number of the <see cref="Board"/>.</summary>
    public Dictionary<int, long> scores = [];

    /// <summary>The strongest hero of each camp.</summary>
    public List<CardHero> best = [];

    // These are methods, because properties would be stored with the card.

    /// <summary>Whether the player is an inhabitant. The field <see cref="invented"/> keeps its older name, because it is stored.</summary>
    public bool IsInhabitant() => invented;

    /// <summary>The last story stage that was won; 0 at first.</summary>
    public int PassedStage() => finished ? stage : stage - 1;

    public string Uid() => id.ToString(System.Globalization.CultureInfo.InvariantCulture);

    /// <summary>Copies the player's current data to the card.</summary>
    internal void Update(Player player)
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
        int passedBefore = PassedStage();
        var story = player.ReadOnly<Story>();
        (stage, finished) = (story.stage, story.finished);
        if (PassedStage() != passedBefore && !invented)
            playersBefore = player.World.People.Values.Count(other => !other.IsInhabitant() && other.PassedStage() >= PassedStage());
        summons = player.ReadOnly<TaskCounters>().Count(E_TASK_TARGET.Summon);
        var camps = player.Heroes.GroupBy(hero => hero.camp).OrderBy(camp => camp.Key);
        best = [.. camps.Select(camp => CardHero.Of(player, camp.MaxBy(hero => hero.CE)!))];
    }

    /// <summary>
    /// A copy that is never changed, for use by other threads. The list "best" isn't copied, because <see cref="Update"/> replaces it as a
    /// whole.
    /// </summary>
    internal Card Copy() => new()
    {
        id = id, name = name, avatar = avatar, level = level, experience = experience, vip = vip, CE = CE, defence = defence,
        stage = stage, finished = finished, playersBefore = playersBefore, summons = summons, sign = sign, club = club,
        lastOnline = lastOnline, lastOffline = lastOffline, invented = invented, scores = new(scores), best = best,
    };
}

/// <summary>A hero as other players see him on a card.</summary>
/// <param name="level">The level with which the hero fights. Resonance may raise it, and his rank too.</param>
/// <param name="advance">The rank.</param>
public sealed record CardHero(string id, int heroId, int camp, int level, int star, int advance, int CE)
{
    internal static CardHero Of(Player owner, HttpRoleInfo hero)
    {
        var (level, rank) = owner.GrowthOf(hero);
        return new(hero.id, hero.heroId, hero.camp, level, hero.star, rank, hero.CE);
    }
}
