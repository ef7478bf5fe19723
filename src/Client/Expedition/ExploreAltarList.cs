using Toybox.Client;

namespace Main;

/// <summary>One floor of the map, with the bridges from the floor below.</summary>
public partial class ExploreAltarList
{
    private const float NodeWidth = 210;

    // Where a bridge touches the upper and the lower island, from the top of the row.
    private const float Head = 238, Foot = 474;

    // Slanted bridges touch the islands beside their centres.
    private const float Inward = .24f;

    public ExploreMapInfo[] mapInfos = [];
    public int floor;
    public ExploreUI? exploreUI;

    private readonly List<(ExploreMapInfo From, ExploreMapInfo To, ExploreWay Bridge)> ways = [];

    public override void onStart() => m_list.RowTapped.Add(OnListItemClick);

    public void Init(ExploreMapInfo[] mapInfos, int floor)
    {
        (this.mapInfos, this.floor) = (mapInfos, floor);
        m_list.ColumnGap = GapOf(mapInfos.Length);
        m_list.Show<ExploreAltarNode, ExploreMapInfo>(mapInfos, (cell, node) => cell.Init(node, floor));
        foreach (var way in ways) way.Bridge.Dispose();
        ways.Clear();
        var below = floor > 0 ? NetworkExplore.inst.exploreInfo!.map[floor - 1] : [];
        foreach (var from in below)
            foreach (var to in mapInfos.Where(from.LeadsTo))
                ways.Add((from, to, AddBridge(MiddleOf(below, from), MiddleOf(mapInfos, to))));
        RefreshWays();
    }

    public void RefreshWays()
    {
        foreach (var (from, to, bridge) in ways)
            bridge.m_status.SelectedPage = IsMissed(from) || IsMissed(to) ? "Miss" : "Open";
    }

    private static bool IsMissed(ExploreMapInfo node) => ExploreAltarNode.StatusOf(node) == "Miss";

    private ExploreWay AddBridge(float fromX, float toX)
    {
        var bridge = ExploreWay.CreateInstance();
        var span = new Vector2((toX - fromX) * (1 - 2 * Inward), Foot - Head);
        bridge.pivot = new(.5f, .5f);
        bridge.SetPosition((fromX + toX - bridge.width) / 2, (Head + Foot - bridge.height) / 2);
        bridge.SetScale(.8f, span.Length() / bridge.height);
        bridge.Rotation = MathF.Atan2(span.X, span.Y) * 180 / MathF.PI;
        m_ways.AddChild(bridge);
        return bridge;
    }

    private float MiddleOf(ExploreMapInfo[] row, ExploreMapInfo node) =>
        width / 2 + (Array.IndexOf(row, node) - (row.Length - 1) / 2f) * (NodeWidth + GapOf(row.Length));

    private static float GapOf(int nodes) => nodes switch { 2 => 60, 3 => 30, _ => 0 };

    private void OnListItemClick(UiEventArgs args) => exploreUI?.Enter(((ExploreAltarNode)args.Data!).mapInfo).Forget("entering a node");
}
