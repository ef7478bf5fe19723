using Toybox.Content.Kit;
using Toybox.Content.Scenes.Town;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Scenes.Maze;

/// <summary>
/// The pictures that make up the expedition's map. The flag is rendered from the same angle as the islands, so it fits on all of them.
/// </summary>
public static class MazePictures
{
    // In pixels: an island on the map, and a large picture of one place.
    private const int NodeWidth = 248, NodeHeight = 320, PlaceSize = 480;

    /// <summary>From the middle of an island's picture to its upper edge, in units of the 3D world.</summary>
    private const float NodeReach = 2.25f;

    /// <summary>The direction from the islands to the camera. Must be defined above the photos, which use it at once.</summary>
    private static readonly Vector3 View = Vector3.Normalize(new(0, .55f, .84f));

    private static readonly Dictionary<string, Photo> Photos = All().ToDictionary();

    public static void Register(PhotoBook book) => book.Add(name => Photos.GetValueOrDefault(name));

    private static IEnumerable<(string, Photo)> All()
    {
        for (int i = 1; i <= MazeLand.Zones; i++)
        {
            int zone = i;
            // Every island has one picture for each kind of site, and one (kind 0) without a site.
            foreach (var kind in Enum.GetValues<ExploreMapType>().Prepend(default))
                yield return ($"maze_island{zone}_{(int)kind}", Island(NodeWidth, NodeHeight, zone, b => MazeSites.Add(b, kind)));
            yield return ($"maze_islet{zone}", Take(width: 150, height: 190, reach: 1.9f, b => MazeLand.Islet(b, zone)));
        }
        foreach (var kind in Enum.GetValues<ExploreMapType>())
            yield return ($"maze_place{(int)kind}", Island(PlaceSize, PlaceSize, zone: 1, b => MazeSites.Add(b, kind)));
        yield return ("dispatch_camp", Island(PlaceSize, PlaceSize, zone: 1, MazeSites.Signpost));
        yield return ("maze_flag", Take(NodeWidth, NodeHeight, NodeReach, MazeSites.VisitedFlag));
        yield return ("maze_cloud", Take(width: 280, height: 130, reach: 1.15f, b => Land.Cloud(b, new(0, .05f, 0), size: 1), ink: 0));
        // The bridge is tilted until the camera sees it from above.
        yield return ("maze_bridge", Take(width: 80, height: 250, reach: 2, b => b.At(Pitch(.98f) * Move(0, .3f, 0), () => MazeLand.Bridge(b))));
    }

    private static Photo Island(int width, int height, int zone, Action<MeshBuilder> site) => Take(width, height, NodeReach, b =>
    {
        MazeLand.Island(b, zone);
        site(b);
    });

    /// <param name="reach">From the middle of the picture to its upper edge.</param>
    /// <param name="ink">The width of the dark outlines in pixels.</param>
    private static Photo Take(int width, int height, float reach, Action<MeshBuilder> add, float ink = Diorama.InkPixels) =>
        Diorama.Take(width, height, reach, add, new(0, .3f, 0), View, ink);
}
