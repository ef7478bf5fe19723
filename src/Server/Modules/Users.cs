using System.Globalization;
using System.Text;

namespace Toybox.Server;

/// <summary>The players' profiles, for themselves and for others: names, avatars, levels.</summary>
public sealed class Users : Module
{
    private const int LongestName = 12, MaxCharsPerLetter = 4, MaxUsersRequested = 100;
    private const string NameIsTaken = "这个名字已经有人用了";

    /// <summary>
    /// The last name that each player has chosen. His public card is updated only after the change is stored, which is too late to notice a
    /// second call with the same name at the same moment.
    /// </summary>
    private readonly Dictionary<long, string> newestNames = [];

    /// <summary>Runs before all other modules, so that they find a profile.</summary>
    public override int Order => -100;

    public override void NewAccount(Player player)
    {
        player.Profile.displayName = "旅人" + player.Uid;
        player.Profile.avatar = PubUtils.ToInt(Tables.globalParCfg[(int)E_GLOBALPAR.默认头像].parameter);
    }

    [Call("user.Account")]
    private ServerAccount Account(Player player)
    {
        // Not the public card, because that gets the changes of this call only after it.
        var card = new Card();
        card.Update(player);
        var user = World.UserOf(card, hasChosenName: player.ReadOnly<Profile>().named);
        // Others see the user id here. Only the player himself gets his login name.
        user.username = player.Name;
        return new() { user = user };
    }

    [Call("user.Users")]
    private List<ServerUser> ByIds(Player player, UsersRequest request)
    {
        Refusal.If(request.ids.Length > MaxUsersRequested, "一次查询的玩家太多");
        return [.. request.ids.Where(id => id != null && World.People.ContainsKey(id)).Select(id => World.UserOf(World.People[id]))];
    }

    [Call("wallet.mylevelexp")]
    private LevelAndExperience Level(Player player) => new(player.ReadOnly<Profile>().level, player.ReadOnly<Profile>().experience);

    [Call("user.PlayerAvatarList")]
    private List<HttpAvatarInfo> Avatars(Player player) =>
        [.. Tables.playerHeadCfg.cfgData.Select(row => new HttpAvatarInfo { avatarId = row.id, unlock = HasUnlocked(player, row) ? 1 : 0 })];

    [Call("user.UpdateAvatarUrlRpc")]
    private void ChooseAvatar(Player player, AvatarRequest request)
    {
        var row = Tables.playerHeadCfg.getItem(request.newAvatarUrl);
        Refusal.If(row.id == 0, "没有这个头像");
        Refusal.If(!HasUnlocked(player, row), "头像尚未解锁");
        player.Profile.avatar = row.id;
    }

    [Call("user.UpdateDisplayName")]
    private void Rename(Player player, RenameRequest request)
    {
        string name = request.newName.Trim();
        Refusal.If(Shown(name).Length == 0, "名字不能为空");
        // Counted as in the field in which the player types the name. An emoji, for example, consists of several chars. But a letter can also
        // carry hundreds of accents, so the chars are limited, too.
        Refusal.If(new StringInfo(name).LengthInTextElements > LongestName || name.Length > LongestName * MaxCharsPerLetter,
            $"名字最多{LongestName}个字");
        Refusal.If(name.EnumerateRunes().Any(IsInvisible), "名字里有不能使用的字符");
        bool hasChosenName = player.ReadOnly<Profile>().named;
        // The player already has this name. Perhaps the answer to his first attempt was lost, so he doesn't pay again.
        if (hasChosenName && name == player.ReadOnly<Profile>().displayName) return;
        Refusal.If(IsTaken(name, player), NameIsTaken);
        // The first choice is free.
        if (hasChosenName)
        {
            // For this row, "Parameter" is a price.
            var cost = (rewardItem)Tables.globalParCfg[(int)E_GLOBALPAR.改名消耗].Parameter!;
            player.Pay(cost);
        }
        lock (newestNames)
        {
            // Checked again, because another player may have taken the name meanwhile.
            Refusal.If(IsTaken(name, player), NameIsTaken);
            newestNames[player.Id] = name;
        }
        player.Profile.displayName = name;
        player.Profile.named = true;
    }

    /// <summary>Whether another player than this one has the name, or one that looks the same.</summary>
    private bool IsTaken(string name, Player player)
    {
        string shown = Shown(name);
        lock (newestNames)
            return newestNames.Any(other => other.Key != player.Id && Shown(other.Value) == shown)
                || World.People.Values.Any(other => other.id != player.Id && Shown(other.name) == shown);
    }

    /// <summary>
    /// The name without the invisible signs that come with some emojis. They can follow any letter, and the game doesn't draw them. So a space
    /// beside them is at the end of what players see.
    /// </summary>
    private static string Shown(string name) => string.Concat(name.Where(letter => letter is not (>= '\uFE00' and <= '\uFE0F'))).Trim();

    /// <summary>Invisible characters are refused, because with them a player could imitate another player's name.</summary>
    private static bool IsInvisible(Rune letter) => Rune.GetUnicodeCategory(letter) is UnicodeCategory.Control or UnicodeCategory.Format
        or UnicodeCategory.LineSeparator or UnicodeCategory.ParagraphSeparator or UnicodeCategory.PrivateUse or UnicodeCategory.OtherNotAssigned
        // These count as letters, but are blank. Players copy them to have no name.
        || letter.Value is 0x34F or 0x115F or 0x1160 or 0x2800 or 0x3164 or 0xFFA0;

    /// <summary>Some avatars are free, others need a hero or a player level.</summary>
    private static bool HasUnlocked(Player player, PlayerHeadCfg row)
    {
        const int Free = 0, NeedsHero = 1, NeedsPlayerLevel = 2;
        return row.unlockType switch
        {
            Free => true,
            NeedsHero => player.Heroes.Any(hero => hero.heroId == row.unlockValue),
            NeedsPlayerLevel => player.ReadOnly<Profile>().level >= row.unlockValue,
            _ => false,
        };
    }

    private sealed record UsersRequest(string[] ids);
    private sealed record LevelAndExperience(int level, int experience);

    /// <param name="newAvatarUrl">The id of the avatar's row.</param>
    private sealed record AvatarRequest(string newAvatarUrl);

    private sealed record RenameRequest(string newName);
}

// Players as others see them. Inhabitants, the players whom the server has invented, are shown as online for some hours every day.
public sealed partial class World
{
    /// <summary>The hours of each day in which an inhabitant is shown as online.</summary>
    private const int HoursOnline = 9;

    /// <summary>A player as others see him.</summary>
    /// <param name="coins">Today's gifts between him and the player who asks, if they are friends.</param>
    /// <param name="hasChosenName">Only needed when a player asks about himself.</param>
    public ServerUser UserOf(Card card, FriendCoinStatus? coins = null, bool hasChosenName = false)
    {
        string uid = card.id.ToString(CultureInfo.InvariantCulture);
        bool online = IsOnline(card);
        long lastOffline = LastOffline(card);
        var metadata = new UserMetaData
        {
            level = card.level, experience = card.experience, vipLv = card.vip, shortUid = (int)card.id, clubName = card.club, serverId = "1",
            online = new() { online = online, lastOnlineTime = Clock.Corrected(card.lastOnline), lastOfflineTime = lastOffline },
            profile = new() { personalSign = card.IsInhabitant() ? Inhabitants.Sign : card.sign, CE = card.CE, named = hasChosenName },
            friendCoinStatus = coins ?? new(),
        };
        // "update_time" is when the player last went offline, in seconds.
        return new()
        {
            id = uid, username = uid, display_name = card.name, avatar_url = card.avatar.ToString(CultureInfo.InvariantCulture), online = online,
            lang_tag = "zh", metadata = Json.Write(metadata), update_time = (lastOffline / 1000).ToString(CultureInfo.InvariantCulture),
        };
    }

    public bool IsOnline(Card card) => card.IsInhabitant()
        ? HoursSinceOnline(card) < HoursOnline
        : Accounts.ConnectionOf(card.id.ToString(CultureInfo.InvariantCulture)) != null;

    /// <summary>
    /// The full hours since an inhabitant last came online. He does so every day at the same time. The factor 7 spreads their times over
    /// the day.
    /// </summary>
    private long HoursSinceOnline(Card inhabitant) => (inhabitant.id * 7 + Clock.UtcNow.Hour) % 24;

    private long LastOffline(Card card)
    {
        const long HourMs = 3_600_000;
        if (!card.IsInhabitant()) return Clock.Corrected(card.lastOffline);
        long hoursSinceOffline = (HoursSinceOnline(card) + 24 - HoursOnline) % 24;
        long currentHour = Clock.Now / HourMs;
        return (currentHour - hoursSinceOffline) * HourMs;
    }
}
