namespace Toybox.Config;

public class ChallengePlayerInfo
{
    public string uid = "";
    public string username = "";
    public string displayName = "";
    public string avatarUrl = "";
    public int likeCount;
    public bool likedByMe;
    public int level;
    public int point;
    public int CE;
    public int todayFightCount;
    public int totalFightCount;
    public int rank;
    public int coinCount;
    public int freeChallengeCount;
    public FormationInfo? formation;
}

/// <summary>A line-up with its heroes. <see cref="formationId"/> counts the layouts from 0.</summary>
public class FormationInfo
{
    public int battlefieldId;
    public int formationId;
    public List<string> heros = [];
    public List<string> helpers = [];
    public List<HttpRoleInfo> heroInfo = [];
}

public class AllIntegralInfo
{
    public string id = "";
    public string name = "";
    public long endTime;
    public ChallengePlayerInfo playerInfo = new();
    public List<ChallengePlayerInfo> challengeList = [];
    public List<FightRewardItem> fightReward = [];
}

public class FightRewardItem
{
    public int totalFightCount;
    public List<HttpResultItem> rewards = [];
    public bool valid;
    public bool received;
}

public class ChallengeCallBack
{
    public int newPoint;
    public int newRank;
    public int point;
    public int pointChange;
    public int rank;
    public int rankChange;
    public int totalFightCount;
    public int freeChallengeCount;
    public List<HttpResultItem> rewards = [];
    public bool success;
}

public class IntegralFrightRecord
{
    public string attackUid = "";
    public FormationInfo attackFormation = new();
    public string defendUid = "";
    public FormationInfo defendFormation = new();
    public bool success;
    public int pointChange;
    public string data = "";
    public long createTime;
}

public class IntegralRankInfo
{
    public int likeCountLeft;
    public List<ChallengePlayerInfo> rankList = [];
}

public class IntegralLikeInfo
{
    public int likeCount;
    public int likeCountLeft;
}
