using System.Text.Json.Serialization;

namespace Toybox.Config;

/// <summary>The kinds of nodes: fights, survivors to hire (Camo), healing, revival, chests, a merchant, and the boss of a floor.</summary>
public enum ExploreMapType { Monster = 1, Elite, Camo, Hospital, Cemetery, Treasure, Treasure1, Shop, Boss }

/// <summary>A run through the expedition map; floor 0 is where it starts.</summary>
public class HttpExploreInfo
{
    /// <summary>The party's node; 0 before it has entered the first one.</summary>
    public int curMapNodeId;
    [StoredTime(DaysAhead = ExpeditionRules.Days)] public long expireAt;
    /// <summary>The status of each of the player's heroes.</summary>
    public List<ExploreHeroInfo> heros = [];
    public List<HttpHireHeros> hireHeros = [];
    /// <summary>The nodes of each floor.</summary>
    public List<ExploreMapInfo[]> map = [];
}

/// <summary>A hero of another player who was hired for the run.</summary>
public class HttpHireHeros
{
    public HttpRoleInfo heroInfo = new();
    public ExploreHeroInfo heroStatus = new();
}

/// <summary>The status of a hero or a monster in the run.</summary>
public class ExploreHeroInfo
{
    public string id = "";
    public int hp;

    /// <summary>0 is dead. A monster has -1 until it has been fought.</summary>
    public int curHp;

    public bool alive;
    /// <summary>The party's blessings, as rows of "GameBuffInfo".</summary>
    public List<int> buffs = [];
    /// <summary>Has no effect; it is only copied.</summary>
    public List<int> passive = [];

    /// <summary>Screens and fighters hold on to a status, so it is updated in place.</summary>
    public void CopyFrom(ExploreHeroInfo other) =>
        (hp, curHp, alive, buffs, passive) = (other.hp, other.curHp, other.alive, other.buffs, other.passive);
}

/// <summary>A node of the map, which leads to one or two nodes of the next floor.</summary>
public class ExploreMapInfo
{
    public int id;
    public int type;
    public int leftNodeId, rightNodeId;

    /// <summary>The event as JSON; empty while the node is hidden.</summary>
    public string nodeEvent = "";

    // Not sent: the client and the server set the floor, and only the client uses the other two.
    [JsonIgnore] public int floor;
    [JsonIgnore] public ExploreNodeInfo? nodeInfo;
    [JsonIgnore] public Action? onRefresh;

    public bool LeadsTo(ExploreMapInfo next) => next.id == leftNodeId || next.id == rightNodeId;

    /// <summary>The event in the class of the node's type; null while it is hidden, or of an unknown type.</summary>
    public ExploreNodeInfo? ReadEvent() => string.IsNullOrEmpty(nodeEvent) ? null : (ExploreMapType)type switch
    {
        ExploreMapType.Monster or ExploreMapType.Elite or ExploreMapType.Boss => Json.Read<ExploreMonsterInfo>(nodeEvent),
        ExploreMapType.Camo => Json.Read<ExploreSurvivorInfo>(nodeEvent),
        ExploreMapType.Hospital or ExploreMapType.Cemetery => Json.Read<ExploreNodeInfo>(nodeEvent),
        ExploreMapType.Treasure or ExploreMapType.Treasure1 => Json.Read<ExploreTreasureInfo>(nodeEvent),
        ExploreMapType.Shop => Json.Read<ExploreMerchantInfo>(nodeEvent),
        _ => null,
    };
}

/// <summary>What happens at a node. The derived classes add what only some types have.</summary>
public class ExploreNodeInfo
{
    public int nodeId;
    public int type;
    public string name = "";
    /// <summary>The event is over, and the party can go on.</summary>
    public bool passed;
    /// <summary>The party went on without dealing with the event.</summary>
    public bool skiped;
    /// <summary>After a fight: the player has chosen a blessing.</summary>
    public bool buffReceived;
    public bool allowSkip;
}

public class ExploreMonsterInfo : ExploreNodeInfo
{
    /// <summary>The enemies, written as <see cref="LineUp"/> describes it.</summary>
    public string enemyInfo = "";
    public int bossId;
    /// <summary>The blessings from which the player can choose one after the fight.</summary>
    public List<int> buffList = [];
    public List<HttpResultItem> fightRewards = [];
    public List<HttpResultItem> skipRewards = [];

    /// <summary>By position of the line-up; an empty position has no health.</summary>
    public List<ExploreHeroInfo> enemyHp = [];

    public bool IsBeaten() => enemyHp.TrueForAll(static enemy => enemy.curHp == 0);
}

public class ExploreSurvivorInfo : ExploreNodeInfo
{
    public List<HttpRoleInfo> heros = [];
}

public class ExploreTreasureInfo : ExploreNodeInfo
{
    public List<HttpResultItem> rewards = [];
    public string description = "";
}

public class ExploreMerchantInfo : ExploreNodeInfo
{
    public ShopInfo shop = new();
}

/// <summary>What a trapped chest has done to the party.</summary>
public class ExploreTreasureResult
{
    public const int Poison = 1, Pitfall = 2, Faint = 3;

    /// <summary>0 when the trap wasn't triggered.</summary>
    public int trapType;

    public List<ExploreHeroInfo> heroStatus = [];
}

/// <summary>The survivor whom the player has hired.</summary>
public class ReqExploreSurvivorInfo
{
    public ExploreHeroInfo heroStatus = new();
    public HttpRoleInfo heroInfo = new();
}

/// <summary>How a fight at a node has ended, or that the node is given up.</summary>
public class DoMonsterInfo
{
    public int nodeId;
    public bool skip;
    public Dictionary<string, int>? heroHp;
    public List<ExploreHeroInfo>? enemyHp;
}
