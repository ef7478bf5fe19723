namespace Toybox.Config;

/// <summary>A player in the arena (竞技场): the opponent's card, and the player's own.</summary>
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
    /// <summary>Combat power.</summary>
    public int CE;
    public int todayFightCount;
    public int totalFightCount;
    public int rank;
    /// <summary>Nothing reads it.</summary>
    public int coinCount;
    public int freeChallengeCount;
    public FormationInfo? formation;
}

/// <summary>
/// A line-up with its heroes. <see cref="formationId"/> counts the layouts from 0, unlike the one in <see cref="HttpFormationData"/>.
/// </summary>
public class FormationInfo
{
    /// <summary>An <see cref="E_BATTLE_STAGE"/>.</summary>
    public int battlefieldId;
    public int formationId;
    /// <summary>The heroes' uids by seat.</summary>
    public List<string> heros = [];
    /// <summary>Nothing reads it.</summary>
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
    /// <summary>Nothing reads it.</summary>
    public string? frightData;
}

/// <summary>The arena as its screen shows it: the season, the player, the opponents to choose from, and the chests.</summary>
public class AllIntegralInfo
{
    /// <summary>The number and the name of the season, and when it ends (in milliseconds since 1970).</summary>
    public string id = "";
    public string name = "";
    public long endTime;
    public ChallengePlayerInfo playerInfo = new();
    public List<ChallengePlayerInfo> challengeList = [];
    public List<FightRewardItem> fightReward = [];
}

/// <summary>A chest of the season, for a number of fights.</summary>
public class FightRewardItem
{
    /// <summary>How many fights it needs.</summary>
    public int totalFightCount;
    public List<HttpResultItem> rewards = [];
    /// <summary>The player has fought often enough to claim it.</summary>
    public bool valid;
    public bool received;
}

/// <summary>What a fight in the arena has changed: points and rank before and after.</summary>
public class ChallengeCallBack
{
    public int newPoint;
    public int newRank;
    /// <summary>The points before the fight; "rank" is the rank before it.</summary>
    public int point;
    public int pointChange;
    public int rank;
    public int rankChange;
    public int totalFightCount;
    public int freeChallengeCount;
    public List<HttpResultItem> rewards = [];
    public bool success;
}

/// <summary>An entry of the fight history. "Fright" is a misspelt "fight".</summary>
public class IntegralFrightRecord
{
    public string attackUid = "";
    /// <summary>Nothing reads it: both line-ups are in <see cref="data"/>.</summary>
    public FormationInfo attackFormation = new();
    public string defendUid = "";
    /// <summary>Nothing reads it.</summary>
    public FormationInfo defendFormation = new();
    public bool success;
    public int pointChange;
    /// <summary>A <see cref="BattleFrightData"/> as JSON.</summary>
    public string data = "";
    [StoredTime] public long createTime;
}

/// <summary>The leaderboard of the arena.</summary>
public class IntegralRankInfo
{
    public int likeCountLeft;
    public List<ChallengePlayerInfo> rankList = [];
}

/// <summary>The result of a like: how many the other player has now, and how many the player can still give today.</summary>
public class IntegralLikeInfo
{
    public int likeCount;
    public int likeCountLeft;
}
