using System.Text.Json.Serialization;

namespace Toybox.Config;

public enum ExploreMapType { Monster = 1, Elite, Camo, Hospital, Cemetery, Treasure, Treasure1, Shop, Boss }

/// <summary>A run through the expedition map; floor 0 is where it starts.</summary>
public class HttpExploreInfo
{
    public int curMapNodeId;
    public long expireAt;
    public List<ExploreHeroInfo> heros = [];
    public List<HttpHireHeros> hireHeros = [];
    public List<ExploreMapInfo[]> map = [];
}

public class HttpHireHeros
{
    public HttpRoleInfo heroInfo = new();
    public ExploreHeroInfo heroStatus = new();
}

/// <summary>How a hero or a monster fares in the run.</summary>
public class ExploreHeroInfo
{
    public string id = "";
    public int hp;
    public int curHp;
    public bool alive;
    public List<int> buffs = [];
    public List<int> passive = [];
}

public class ExploreMapInfo
{
    public int id;
    public int type;
    public int leftNodeId, rightNodeId;

    /// <summary>The event as JSON; empty while the node is hidden.</summary>
    public string nodeEvent = "";

    [JsonIgnore] public int floor;
    [JsonIgnore] public ExploreNodeInfo? nodeInfo;
    [JsonIgnore] public Action? onRefresh;
}

public class ExploreNodeInfo
{
    public int nodeId;
    public int type;
    public string name = "";
    public bool passed;
    public bool skiped;
    public bool buffReceived;
    public bool allowSkip;
}

public class ExploreMonsterInfo : ExploreNodeInfo
{
    public string enemyInfo = "";
    public int bossId;
    public List<int> buffList = [];
    public List<HttpResultItem> fightRewards = [];
    public List<HttpResultItem> skipRewards = [];
    public List<ExploreHeroInfo> enemyHp = [];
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
