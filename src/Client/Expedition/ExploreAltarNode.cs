using Toybox.Client;

namespace Main;

/// <summary>One island of the map, with its guard, and with the party's leader when the party is there.</summary>
public partial class ExploreAltarNode
{
    private const int FloorsInZone = 3, Zones = 4;
    private const float FigureScale = 58, FigureMargin = 24;

    public ExploreMapInfo mapInfo = new();
    public int floor;
    public SceneObjectHost? wrapper;

    private SceneObjectHost? leader;

    private static NetworkExplore Service => NetworkExplore.inst;

    /// <summary>The page of the controller "status".</summary>
    public static string StatusOf(ExploreMapInfo node)
    {
        if (Service.CanEnter(node)) return "Current";
        if (node.floor <= Service.curFloor) return node.nodeInfo is { passed: true } ? "Complete" : "Miss";
        return node.floor == Service.curFloor + 1 && Service.CurrentNode?.LeadsTo(node) != true ? "Miss" : "NoArrived";
    }

    public void Init(ExploreMapInfo mapInfo, int floor)
    {
        this.mapInfo.onRefresh -= RefreshInfo;
        (this.mapInfo, this.floor) = (mapInfo, floor);
        mapInfo.onRefresh += RefreshInfo;
        RefreshInfo();
    }

    public void RefreshInfo()
    {
        string status = StatusOf(mapInfo);
        bool hasParty = Service.CurrentNode == mapInfo;
        m_type.selectedIndex = mapInfo.type;
        m_status.SelectedPage = status;
        // Treasure, survivors and merchants have left their island once the party has been there.
        bool isBare = status == "Complete" && mapInfo.nodeInfo is ExploreTreasureInfo or ExploreSurvivorInfo or ExploreMerchantInfo;
        m_island.Url = $"maze_island{Math.Min(Zones, floor / FloorsInZone + 1)}_{(isBare ? 0 : mapInfo.type)}";
        m_party.SelectedPage = hasParty ? "YES" : "NO";
        Stand(ref wrapper, m_wrapper, status is "Current" or "Complete" ? GuardModel() : null, facing: 213);
        Stand(ref leader, m_leader, hasParty ? LeaderModel() : null, facing: 147);
    }

    public override void Dispose()
    {
        mapInfo.onRefresh -= RefreshInfo;
        base.Dispose();
    }

    private string? GuardModel()
    {
        if (mapInfo.nodeInfo is not ExploreMonsterInfo { enemyInfo.Length: > 0 } monsters) return null;
        int hero = monsters.bossId > 0 ? monsters.bossId : ExploreMonster.HeroesOf(monsters).First(static id => id != 0);
        return UsefulStuff.toRoleCfg(hero).mod;
    }

    private static string? LeaderModel() =>
        Service.httpRoleInfos.OrderByDescending(static hero => Service.httpRoleStatusInfos[hero].alive)
            .ThenByDescending(static hero => hero.CE).FirstOrDefault()?.cfg.mod;

    /// <summary>A place without a figure is hidden, so that nothing is rendered for it.</summary>
    private static void Stand(ref SceneObjectHost? holder, UiGraph place, string? model, float facing)
    {
        place.visible = model != null;
        if (holder?.Content?.Name == model) return;
        Effects.Clear(holder);
        if (model == null) return;
        holder ??= new(place, FigureMargin);
        var figure = AssetCatalog.Current.Make(model);
        // Scales giants down so that they fit on an island.
        float tall = figure.Find("Blood")?.Position.Y ?? 0;
        figure.Scale = new(FigureScale / Math.Max(1, tall / 2.5f));
        figure.Angles = new(25, facing, facing > 180 ? 15 : -15);
        figure.Position = new(0, -place.height * .35f, 200);
        figure.Get<RoleModControl>()?.playAnimation("Wait");
        holder.Content = figure;
    }
}
