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

    // The owner's data that strengthens all of his heroes.
    public HttpSyncInfo? sync;
    public List<HttpBeastInfo> beasts = [];
    public HttpGrowRoadInfo? growRoad;

    /// <summary>Builds the heroes by position, with the stats that they have for their owner, whoever asks.</summary>
    public List<RoleInfo?> Build(CfgMgr tables)
    {
        var owner = new Owner(this);
        return heros.ConvertAll(uid => owner.Role(uid) is { } hero ? new RoleInfo(hero, owner, tables) : null);
    }

    private sealed class Owner(FormationInfo lineUp) : IPlayerState
    {
        public int? StageId => null;
        public HttpSyncInfo? Sync => lineUp.sync;
        public IReadOnlyList<HttpBeastInfo>? Beasts => lineUp.beasts;
        public HttpGrowRoadInfo? GrowRoad => lineUp.growRoad;

        public HttpRoleInfo? Role(string uid) => lineUp.heroInfo.Find(hero => hero.id == uid);
        public HttpEquipInfo? Equip(string uid) => lineUp.heroInfo.SelectMany(hero => hero.equipments ?? []).FirstOrDefault(piece => piece.id == uid);
        public HttpRuneInfo? Rune(string uid) => lineUp.heroInfo.SelectMany(hero => hero.runesDetail ?? []).FirstOrDefault(rune => rune.id == uid);
    }
}

/// <summary>The result of a fight against another player's defence.</summary>
public sealed record ChallengeInfo(string enemyUid, bool success);

/// <summary>Both sides of a fight, as they were at that time; stored as <see cref="IntegralFrightRecord.data"/> in the fight history.</summary>
public sealed class BattleFrightData
{
    public ChallengePlayerInfo? attack, defense;
    public string? frightData;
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
    [StoredTime] public long createTime;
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
