using Toybox.Client;

namespace Main;

/// <summary>One floor of the expedition's map ("explore"): a row of islands, with the bridges from the floor below.</summary>
public partial class ExploreAltarList
{
    /// <summary>The width of an island, in canvas units.</summary>
    private const float NodeWidth = 210;

    /// <summary>Where a bridge touches the upper and the lower island, in canvas units from the top of the row.</summary>
    private const float BridgeTop = 238, BridgeBottom = 474;

    /// <summary>
    /// A slanted bridge doesn't reach the centres of the islands. At each end, it stops short of the centre by this share of the horizontal
    /// distance.
    /// </summary>
    private const float ShareToCentre = .24f;

    public ExploreMapInfo[] mapInfos = [];
    public int floor;
    public ExploreUI? exploreUI;

    /// <summary>The bridges from the floor below to this one.</summary>
    private readonly List<(ExploreMapInfo From, ExploreMapInfo To, ExploreWay Bridge)> ways = [];

    public override void onStart() => m_list.RowTapped.Add(OnListItemClick);

    public void Init(ExploreMapInfo[] mapInfos, int floor)
    {
        this.mapInfos = mapInfos;
        this.floor = floor;
        m_list.ColumnGap = GapOf(mapInfos.Length);
        m_list.Show<ExploreAltarNode, ExploreMapInfo>(mapInfos, (cell, node) => cell.Init(node, floor));
        foreach (var way in ways) way.Bridge.Dispose();
        ways.Clear();
        var floorBelow = floor > 0 ? NetworkExplore.inst.exploreInfo!.map[floor - 1] : [];
        foreach (var from in floorBelow)
            foreach (var to in mapInfos.Where(from.LeadsTo))
            {
                var bridge = AddBridge(MiddleOf(floorBelow, from), MiddleOf(mapInfos, to));
                ways.Add((from, to, bridge));
            }
        RefreshWays();
    }

    /// <summary>Fades the bridges that the party can't use any more.</summary>
    public void RefreshWays()
    {
        foreach (var (from, to, bridge) in ways)
            bridge.m_status.SelectedPage = IsMissed(from) || IsMissed(to) ? "Miss" : "Open";
    }

    private static bool IsMissed(ExploreMapInfo node) => ExploreAltarNode.StatusOf(node) == "Miss";

    /// <summary>Adds a bridge between two islands, and stretches and turns it so that it reaches from one to the other.</summary>
    private ExploreWay AddBridge(float fromX, float toX)
    {
        const float thickness = .8f;
        var bridge = ExploreWay.CreateInstance();
        var span = new Vector2((toX - fromX) * (1 - 2 * ShareToCentre), BridgeBottom - BridgeTop);
        bridge.pivot = new(.5f, .5f);
        bridge.SetPosition((fromX + toX - bridge.width) / 2, (BridgeTop + BridgeBottom - bridge.height) / 2);
        bridge.SetScale(thickness, span.Length() / bridge.height);
        // The picture shows an upright bridge, so the angle is measured from the vertical.
        bridge.Rotation = MathF.Atan2(span.X, span.Y) * 180 / MathF.PI;
        m_ways.AddChild(bridge);
        return bridge;
    }

    /// <summary>The horizontal centre of an island. A row is centred on the map.</summary>
    private float MiddleOf(ExploreMapInfo[] row, ExploreMapInfo node)
    {
        float placesFromCentre = Array.IndexOf(row, node) - (row.Length - 1) / 2f;
        return width / 2 + placesFromCentre * (NodeWidth + GapOf(row.Length));
    }

    /// <summary>The space between the islands of a floor: the fewer islands, the more space.</summary>
    private static float GapOf(int nodeCount) => nodeCount switch { 2 => 60, 3 => 30, _ => 0 };

    private void OnListItemClick(UiEventArgs args) => exploreUI?.Enter(((ExploreAltarNode)args.Data!).mapInfo).Forget("entering a node");
}
