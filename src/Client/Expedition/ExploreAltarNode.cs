using Toybox.Client;

namespace Main;

/// <summary>One island of the expedition's map, with its guard, and with the party's leader when the party is there.</summary>
public partial class ExploreAltarNode
{
    /// <summary>The islands change their look after every third floor. There are pictures for four such zones.</summary>
    private const int FloorsInZone = 3, Zones = 4;

    /// <summary>Canvas units for one unit of a model, and how far a figure may extend beyond its place.</summary>
    private const float FigureScale = 58, FigureMargin = 24;

    /// <summary>The height of a normal figure, in the model's units. Taller figures are made smaller, so that they fit on an island.</summary>
    private const float NormalHeight = 2.5f;

    public ExploreMapInfo mapInfo = new();
    public int floor;

    /// <summary>Shows the guard.</summary>
    public SceneObjectHost? wrapper;

    private SceneObjectHost? leader;

    private static NetworkExplore Service => NetworkExplore.inst;

    /// <summary>
    /// The page of the controller "status": "Current" for a node that the party can enter, "Complete" for one that it has passed, "Miss" for one
    /// that it can't reach any more, and "NoArrived" for a later one.
    /// </summary>
    public static string StatusOf(ExploreMapInfo node)
    {
        if (Service.CanEnter(node)) return "Current";
        if (node.floor <= Service.curFloor) return node.nodeInfo is { passed: true } ? "Complete" : "Miss";
        bool isOnNextFloor = node.floor == Service.curFloor + 1;
        bool isReachable = Service.CurrentNode?.LeadsTo(node) == true;
        return isOnNextFloor && !isReachable ? "Miss" : "NoArrived";
    }

    public void Init(ExploreMapInfo mapInfo, int floor)
    {
        this.mapInfo.onRefresh -= RefreshInfo;
        this.mapInfo = mapInfo;
        this.floor = floor;
        mapInfo.onRefresh += RefreshInfo;
        RefreshInfo();
    }

    public void RefreshInfo()
    {
        string status = StatusOf(mapInfo);
        bool hasParty = Service.CurrentNode == mapInfo;
        m_type.selectedIndex = mapInfo.type;
        m_status.SelectedPage = status;
        m_island.Url = IslandPicture(status);
        m_party.SelectedPage = hasParty ? "YES" : "NO";
        bool showsGuard = status is "Current" or "Complete";
        ShowFigure(ref wrapper, m_wrapper, showsGuard ? GuardModel() : null, facing: 213);
        ShowFigure(ref leader, m_leader, hasParty ? LeaderModel() : null, facing: 147);
    }

    private string IslandPicture(string status)
    {
        int zone = Math.Min(Zones, floor / FloorsInZone + 1);
        // Treasure, survivors and merchants have left their island once the party has been there.
        bool isEmpty = status == "Complete" && mapInfo.nodeInfo is ExploreTreasureInfo or ExploreSurvivorInfo or ExploreMerchantInfo;
        const int emptyIsland = 0;
        return $"maze_island{zone}_{(isEmpty ? emptyIsland : mapInfo.type)}";
    }

    public override void Dispose()
    {
        mapInfo.onRefresh -= RefreshInfo;
        base.Dispose();
    }

    private string? GuardModel()
    {
        if (mapInfo.nodeInfo is not ExploreMonsterInfo { enemyInfo.Length: > 0 } monsters) return null;
        int guardId = monsters.bossId > 0 ? monsters.bossId : ExploreMonster.HeroesOf(monsters).First(static id => id != 0);
        return UsefulStuff.toRoleCfg(guardId).mod;
    }

    /// <summary>The model of the strongest living hero. If all are dead, that of the strongest one.</summary>
    private static string? LeaderModel() =>
        Service.httpRoleInfos.OrderByDescending(static hero => Service.httpRoleStatusInfos[hero].alive)
            .ThenByDescending(static hero => hero.CE).FirstOrDefault()?.cfg.mod;

    /// <summary>Shows a figure at a place on the island. An empty place is hidden, so that nothing is rendered for it.</summary>
    /// <param name="facing">The direction in which the figure looks, in degrees. At 180 it looks at the player.</param>
    private static void ShowFigure(ref SceneObjectHost? holder, UiGraph place, string? model, float facing)
    {
        place.visible = model != null;
        if (holder?.Content?.Name == model) return;
        Effects.Clear(holder);
        if (model == null) return;
        holder ??= new(place, FigureMargin);
        var figure = AssetCatalog.Current.Make(model);
        // "Blood" marks the place of the health bar, just above the head.
        float height = figure.Find("Blood")?.Position.Y ?? 0;
        figure.Scale = new(FigureScale / Math.Max(1, height / NormalHeight));
        // Tilted, because the player sees the islands from above.
        figure.Angles = new(25, facing, facing > 180 ? 15 : -15);
        // The feet are in the lower part of the place. The distance from the camera doesn't change the figure's size.
        const float distance = 200;
        figure.Position = new(0, -place.height * .35f, distance);
        figure.Get<RoleModControl>()?.playAnimation("Wait");
        holder.Content = figure;
    }
}
