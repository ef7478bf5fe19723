namespace Toybox.Config;

public class FriendCoinCount
{
    public int maxReceiveCount;
    public int receiveCount;
}

public class ReceiveFriendCoin
{
    public int count;
    public string uid = "";
}

public class MailInfo
{
    public int id;
    public string senderUid = "";
    public string senderName = "";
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

public class RankTypeInfo
{
    public int id;
    public string name = "";
    public RankPlayerInfo topPlayer = new();
}

public class RankInfos
{
    public RankPlayerInfo playerInfo = new();
    public List<RankPlayerInfo> rankInfo = [];
}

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
    public string uid = "";
    public string username = "";
    public string num = "";
    public RankHeroInfo? hero;
    public HttpPhantomInfo? playerInfo;
}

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
