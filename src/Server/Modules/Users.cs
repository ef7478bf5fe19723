using System.Globalization;

namespace Toybox.Server;

/// <summary>The players' profiles, for themselves and for others: names, avatars, levels.</summary>
public sealed class Users : Module
{
    private const int LongestName = 12;
    private const string Taken = "这个名字已经有人用了";

    /// <summary>
    /// The last name that each player has chosen. His public card is updated only after the change is stored, which is too late to notice a
    /// second call with the same name at the same moment.
    /// </summary>
    private readonly Dictionary<long, string> newest = [];

    public override int Order => -100;

    public override void NewAccount(Player player)
    {
        player.Profile.displayName = "旅人" + player.Uid;
        player.Profile.avatar = PubUtils.ToInt(Tables.globalParCfg[(int)E_GLOBALPAR.默认头像].parameter);
    }

    [Call("user.Account")]
    private ServerAccount Account(Player player)
    {
        var card = new Card();
        card.Fill(player);
        var user = World.UserOf(card, named: player.ReadOnly<Profile>().named);
        user.username = player.Name;
        return new() { user = user };
    }

    [Call("user.Users")]
    private List<ServerUser> Some(Player player, UserIds request)
    {
        Refusal.If(request.ids.Length > 100, "一次查询的玩家太多");
        return [.. request.ids.Where(id => id != null && World.People.ContainsKey(id)).Select(id => World.UserOf(World.People[id]))];
    }

    [Call("wallet.mylevelexp")]
    private LevelAndExperience Level(Player player) => new(player.ReadOnly<Profile>().level, player.ReadOnly<Profile>().experience);

    [Call("user.PlayerAvatarList")]
    private List<HttpAvatarInfo> Avatars(Player player) =>
        [.. Tables.playerHeadCfg.cfgData.Select(row => new HttpAvatarInfo { avatarId = row.id, unlock = Owns(player, row) ? 1 : 0 })];

    [Call("user.UpdateAvatarUrlRpc")]
    private void ChooseAvatar(Player player, AvatarChoice request)
    {
        var row = Tables.playerHeadCfg.getItem(request.newAvatarUrl);
        Refusal.If(row.id == 0, "没有这个头像");
        Refusal.If(!Owns(player, row), "头像尚未解锁");
        player.Profile.avatar = row.id;
    }

    [Call("user.UpdateDisplayName")]
    private void Rename(Player player, NewName request)
    {
        string name = request.newName.Trim();
        Refusal.If(name.Length == 0, "名字不能为空");
        Refusal.If(name.Length > LongestName, $"名字最多{LongestName}个字");
        Refusal.If(name.Any(IsUnseen), "名字里有不能使用的字符");
        // Perhaps the answer to the first attempt was lost.
        if (name == player.ReadOnly<Profile>().displayName && player.ReadOnly<Profile>().named) return;
        Refusal.If(IsTaken(name, player), Taken);
        if (player.ReadOnly<Profile>().named)
        {
            var cost = (rewardItem)Tables.globalParCfg[(int)E_GLOBALPAR.改名消耗].Parameter!;
            player.Pay(cost.id, cost.count);
        }
        lock (newest)
        {
            Refusal.If(IsTaken(name, player), Taken);
            newest[player.Id] = name;
        }
        player.Profile.displayName = name;
        player.Profile.named = true;
    }

    private bool IsTaken(string name, Player by)
    {
        lock (newest)
            return newest.Any(other => other.Key != by.Id && other.Value == name)
                || World.People.Values.Any(other => other.id != by.Id && other.name == name);
    }

    /// <summary>Invisible characters are refused, because with them a player could imitate another player's name.</summary>
    private static bool IsUnseen(char letter) => char.GetUnicodeCategory(letter) is UnicodeCategory.Control or UnicodeCategory.Format
        or UnicodeCategory.LineSeparator or UnicodeCategory.ParagraphSeparator or UnicodeCategory.PrivateUse or UnicodeCategory.OtherNotAssigned;

    private static bool Owns(Player player, PlayerHeadCfg row) => row.unlockType switch
    {
        0 => true,
        1 => player.Heroes.Any(hero => hero.heroId == row.unlockValue),
        2 => player.ReadOnly<Profile>().level >= row.unlockValue,
        _ => false,
    };

    private sealed record UserIds(string[] ids);
    private sealed record LevelAndExperience(int level, int experience);
    private sealed record AvatarChoice(string newAvatarUrl);
    private sealed record NewName(string newName);
}

public sealed partial class World
{
    /// <summary>The hours of each day in which an inhabitant is shown as online.</summary>
    private const int HoursAround = 9;

    /// <summary>A player as others see him.</summary>
    public ServerUser UserOf(Card card, FriendCoinStatus? coins = null, bool named = false)
    {
        string uid = card.id.ToString(CultureInfo.InvariantCulture);
        bool online = IsOnline(card);
        long left = LastOffline(card);
        var metadata = new UserMetaData
        {
            level = card.level, experience = card.experience, vipLv = card.vip, shortUid = (int)card.id, clubName = card.club, serverId = "1",
            online = new() { online = online, lastOnlineTime = Clock.Corrected(card.lastOnline), lastOfflineTime = left },
            profile = new() { personalSign = card.sign, CE = card.CE, named = named },
            friendCoinStatus = coins ?? new(),
        };
        return new()
        {
            id = uid, username = uid, display_name = card.name, avatar_url = card.avatar.ToString(CultureInfo.InvariantCulture), online = online,
            lang_tag = "zh", metadata = Json.Write(metadata), update_time = (left / 1000).ToString(CultureInfo.InvariantCulture),
        };
    }

    public bool IsOnline(Card card) => card.invented
        ? HoursSinceComing(card) < HoursAround
        : Accounts.ConnectionOf(card.id.ToString(CultureInfo.InvariantCulture)) != null;

    private long HoursSinceComing(Card invented) => (invented.id * 7 + Clock.UtcNow.Hour) % 24;

    private long LastOffline(Card card)
    {
        const long HourMs = 3_600_000;
        if (!card.invented) return Clock.Corrected(card.lastOffline);
        long hoursAway = (HoursSinceComing(card) + 24 - HoursAround) % 24;
        return (Clock.Now / HourMs - hoursAway) * HourMs;
    }
}
