namespace Toybox.Config;

/// <summary>How many friendship coins the player has received today, and the maximum.</summary>
public class FriendCoinCount
{
    public int maxReceiveCount;
    public int receiveCount;
}

/// <summary>The friendship coins that one friend has sent.</summary>
public class ReceiveFriendCoin
{
    public int count;
    public string uid = "";
}

/// <summary>A mail. The flags "rewarded" and "read" are 0 or 1.</summary>
public class MailInfo
{
    public int id;
    public string senderUid = "";
    public string senderName = "";
    /// <summary>Nothing reads it.</summary>
    public int mailType;
    [StoredTime] public long createTime;
    public int rewarded;
    public int read;
    public MailContent content = new();
}

public class MailContent
{
    public string title = "";
    public string content = "";
    public List<HttpResultItem> rewards = [];
}

// Leaderboards

/// <summary>A leaderboard with its first player, as the list of boards shows it.</summary>
public class RankTypeInfo
{
    public int id;
    public string name = "";
    public RankPlayerInfo topPlayer = new();
}

/// <summary>One leaderboard: the player's own row, and the best players.</summary>
public class RankInfos
{
    public RankPlayerInfo playerInfo = new();
    public List<RankPlayerInfo> rankInfo = [];
}

/// <summary>A row of a leaderboard.</summary>
public class RankPlayerInfo
{
    public string avatarUrl = "";
    public string displayName = "";
    public int likeCount;
    public bool likedByMe;
    public int level;
    public int rank;
    public int CE;
    public int score;
    /// <summary>Empty for a player who isn't on the board. "username" is the user id in any case.</summary>
    public string uid = "";
    public string username = "";
    /// <summary>Only in the race through the story: the stage as players know it, such as "3-12".</summary>
    public string num = "";
    /// <summary>Only on the boards of the camps: the player's strongest hero of that camp.</summary>
    public RankHeroInfo? hero;
    /// <summary>Only on the boards of the phantom realms: how far the player is there.</summary>
    public HttpPhantomInfo? playerInfo;
}

/// <summary>The hero whom a board of heroes shows for a player. The members are those of <see cref="HttpRoleInfo"/>.</summary>
public class RankHeroInfo
{
    public int CE;
    public int advance;
    public int awakeLevel;
    public int breakLevel;
    public int camp;
    public List<string> equipment = [];
    public List<object> equipments = [];
    public int heroId;
    public string id = "";
    public int level;
    public string name = "";
    public int quality;
    public List<string> runes = [];
    public List<object> runesDetail = [];
    public int star;
    public int sync;
}
