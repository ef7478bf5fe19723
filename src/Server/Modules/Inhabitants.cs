using System.Globalization;

namespace Toybox.Server;

/// <summary>
/// The inhabitants: players whom the server invents, so that the world isn't empty. They appear on the leaderboards and in the arena, write
/// in the chat now and then, and answer private messages.
/// </summary>
public sealed class Inhabitants : Module
{
    /// <summary>
    /// What inhabitants write in the world's chat room. A line is used only by inhabitants who have unlocked its feature. They ask and invite
    /// nobody, because they couldn't read the answer.
    /// </summary>
    private static readonly (E_SYSTEM_TYPE Feature, string Text)[] RoomMessages =
    [
        (E_SYSTEM_TYPE.Chat, "早上好，玩具们！[微笑]"),
        (E_SYSTEM_TYPE.Chat, "今天的主线又过了一关"),
        (E_SYSTEM_TYPE.Chat, "发条松了，自己拧了两圈"),
        (E_SYSTEM_TYPE.Chat, "刚搬进玩具盒，什么都新鲜"),
        (E_SYSTEM_TYPE.Chat, "这个布偶也太可爱了吧[爱心]"),
        (E_SYSTEM_TYPE.Chat, "城里的音乐真好听"),
        (E_SYSTEM_TYPE.Chat, "明天继续，晚安啦[睡觉]"),
        (E_SYSTEM_TYPE.Afk, "挂机回来，金币满满[金币]"),
        (E_SYSTEM_TYPE.Summon, "刚抽到一个新英雄，开心！[庆祝]"),
        (E_SYSTEM_TYPE.DailyGift, "今天签到拿到钻石了"),
        (E_SYSTEM_TYPE.Friend, "今天的友情币都送出去了"),
        (E_SYSTEM_TYPE.Tower, "无尽塔又爬高了一层"),
        (E_SYSTEM_TYPE.JJC, "今天的竞技场好热闹"),
        (E_SYSTEM_TYPE.Sync, "共鸣等级又升了一级"),
        (E_SYSTEM_TYPE.Explore, "在迷城里遇到医馆了，真及时"),
        (E_SYSTEM_TYPE.WorldBoss, "今天也去打了世界头目"),
        (E_SYSTEM_TYPE.Phantom, "幻境越往后越难[大哭]"),
        (E_SYSTEM_TYPE.HeroTalent, "铸金商店里有天赋书"),
        (E_SYSTEM_TYPE.EquipRemake, "终于凑齐一套专属装备！"),
        (E_SYSTEM_TYPE.RuneRemake, "法宝重铸看脸，我没有脸"),
    ];

    /// <summary>
    /// What inhabitants answer to players. They can't read messages, and a child may have written that he is in trouble. So no answer agrees or
    /// cheers, or looks like a real player's.
    /// </summary>
    private const string Answer = "我是住在这里的玩具，看不懂你写的话。要紧的事，请告诉你信任的人。";

    /// <summary>What an inhabitant's card says about him, so that friends who share a world can tell him from a real player.</summary>
    internal const string Sign = "我是住在这里的玩具";

    /// <summary>
    /// How long the inhabitants are silent in the world's chat room after a player wrote there. Whatever they say could be read as an answer.
    /// </summary>
    private const int SilenceMs = 10 * 60_000;

    /// <summary>An answer that an inhabitant still has to write.</summary>
    /// <param name="Due">When he writes it, in milliseconds since 1970.</param>
    /// <param name="Inhabitant">His user id.</param>
    /// <param name="Player">The user id of the player who gets the answer; null for the world's chat room.</param>
    private sealed record PendingAnswer(long Due, string Inhabitant, string? Player);

    private readonly Lock gate = new();
    private readonly List<PendingAnswer> pendingAnswers = [];
    private readonly Dice dice = new();

    /// <summary>When an inhabitant writes in the world's chat room next; 0 until a player was there.</summary>
    private long nextRoomMessage;

    /// <summary>When their silence in the world's chat room ends.</summary>
    private long silentUntil;

    public override async Task Started()
    {
        World.Chat.PrivateMessageSent += PrepareAnswer;
        World.Chat.RoomMessageSent += LeaveRoomToPlayers;
        if (World.Settings.Seed is { } seed) dice.Seed(seed);
        // Messages that were still unanswered when the server stopped.
        var unanswered = World.Read(database => database.Query(
            "SELECT DISTINCT sender, receiver FROM message WHERE unread = 1", row => (Sender: row.GetString(0), Receiver: row.GetString(1))));
        foreach (var (sender, receiver) in unanswered) PrepareAnswer(sender, receiver);
        await CreateMissing();
    }

    private async Task CreateMissing()
    {
        int existing = World.People.Values.Count(card => card.IsInhabitant()), wanted = World.Settings.Inhabitants;
        if (existing >= wanted) return;
        var usedNames = new HashSet<string>(World.People.Values.Select(card => card.name));
        var nameRows = RowsOf<GuideNameInfo>();
        List<Task> created = [];
        for (int index = existing; index < wanted; index++) created.Add(Create(index, wanted, NewName()));
        await Task.WhenAll(created);

        string NewName()
        {
            for (int attempt = 0; ; attempt++)
            {
                // New players are offered names from the same two columns. Inhabitants put the second column first, so they take none of
                // those names.
                string name = nameRows[dice.Range(0, nameRows.Count)].name2 + nameRows[dice.Range(0, nameRows.Count)].name1;
                // Nearly all names are taken, so a number makes this one different.
                if (attempt > 100) name += usedNames.Count;
                if (usedNames.Add(name)) return name;
            }
        }
    }

    public override void Tick()
    {
        if (World.Chat.HasListeners && World.Clock.IsDue(nextRoomMessage) && World.Clock.IsDue(silentUntil))
        {
            // The first player who enters the room doesn't get a message at once.
            if (nextRoomMessage > 0) WriteToRoom();
            nextRoomMessage = World.Clock.Now + dice.Range(30_000, 120_000);
        }

        List<PendingAnswer> due;
        lock (gate)
        {
            due = pendingAnswers.FindAll(answer => World.Clock.IsDue(answer.Due));
            pendingAnswers.RemoveAll(due.Contains);
        }
        foreach (var answer in due)
        {
            if (answer.Player == null)
            {
                World.Chat.SendToRoom(World.People[answer.Inhabitant], Answer);
                continue;
            }
            bool isBlocked = World.Relations[answer.Player, answer.Inhabitant].State == FriendShipState.Black;
            if (isBlocked) continue;
            // A tick doesn't wait until the message is stored.
            _ = World.Chat.SendAnswer(World.People[answer.Inhabitant], answer.Player, Answer);
        }
    }

    /// <summary>A random inhabitant who is shown as online and can chat; null if there is none.</summary>
    private Card? FindWriter()
    {
        var online = World.People.Values.Where(card => card.IsInhabitant() && World.IsOnline(card) && HasFeature(card, E_SYSTEM_TYPE.Chat)).ToList();
        return online.Count == 0 ? null : online[dice.Range(0, online.Count)];
    }

    /// <summary>Lets an inhabitant write in the world's chat room.</summary>
    private void WriteToRoom()
    {
        if (FindWriter() is not { } sender) return;
        var messages = Array.FindAll(RoomMessages, message => HasFeature(sender, message.Feature));
        World.Chat.SendToRoom(sender, messages[dice.Range(0, messages.Length)].Text);
    }

    private bool HasFeature(Card inhabitant, E_SYSTEM_TYPE feature) => Tables.CheckSystemOpen((int)feature, inhabitant.stage);

    /// <summary>If a private message went to an inhabitant, he answers it some seconds later.</summary>
    private void PrepareAnswer(string sender, string receiver)
    {
        if (World.People[receiver].IsInhabitant()) AddAnswer(inhabitant: receiver, sender);
    }

    /// <summary>If a player writes in the world's chat room, one inhabitant answers. Then they are silent for as long as players talk there.</summary>
    private void LeaveRoomToPlayers(Card sender)
    {
        if (sender.IsInhabitant()) return;
        bool isAnswered = !World.Clock.IsDue(silentUntil);
        silentUntil = World.Clock.Now + SilenceMs;
        if (!isAnswered && FindWriter() is { } writer) AddAnswer(writer.Uid(), player: null);
    }

    private void AddAnswer(string inhabitant, string? player)
    {
        long due = World.Clock.Now + dice.Range(2_000, 8_000);
        lock (gate) pendingAnswers.Add(new(due, inhabitant, player));
    }

    /// <summary>Creates an account like any other, but without a real player.</summary>
    /// <param name="index">The inhabitant's place among all of them, from 0. The first ones are the strongest.</param>
    private Task Create(int index, int total, string name)
    {
        float progress = 1 - (index + 0.5f) / total;
        // Squared, so that few are strong and many are weak.
        progress *= progress;
        long id = World.Accounts.NextId();
        // Login names must be unique, and a real player may have chosen the bare number.
        string login = "~" + id.ToString(CultureInfo.InvariantCulture);
        return World.Accounts.Create(id, login, isInhabitant: true,
            database => database.Execute("INSERT INTO account (id, name, invented, created) VALUES (?1, ?2, 1, ?3)", id, login, World.Clock.Now),
            player => FillAccount(player, name, progress, InhabitantGrowth.PaceOf(index)));
    }

    /// <param name="progress">From 0 for the weakest inhabitant to 1 for the strongest.</param>
    private void FillAccount(Player player, string name, float progress, InhabitantGrowth.Pace pace)
    {
        var profile = player.Profile;
        profile.displayName = name;
        var avatars = Tables.playerHeadCfg.cfgData;
        profile.avatar = avatars[dice.Range(0, avatars.Count)].id;
        int secondsSinceLogin = dice.Range(0, 86_400);
        profile.lastOffline = profile.lastOnline = World.Clock.Now - secondsSinceLogin * 1000L;

        var heroes = Tables.roleCfg.cfgData.Where(row => row.IsHero).ToList();
        // The weakest inhabitants don't have a full line-up, so that even a new player finds a weaker opponent.
        int heroCount = progress < .02f ? 3 : 5;
        var shuffledHeroes = PubUtils.DisTurb(heroes);
        foreach (var row in shuffledHeroes.Take(heroCount)) player.AddHero(row.id);
        InhabitantGrowth.Grow(player, pace, World.Age);

        // The strongest start up to 1500 points ahead. With some luck added, the places don't simply follow the strength.
        player.Part<Card>().scores[Arena.PointsBoard] = Arena.FirstPoints + (int)(progress * 1500) + dice.Range(-50, 50);
    }
}
