using Toybox.Content.Kit;

namespace Toybox.Content.Scenes.Town;

/// <summary>Houses of the town as pictures, for the heads of their screens.</summary>
public static class HousePictures
{
    private const int Width = 640, Height = 480;

    public static Photo? Find(string name) => name switch
    {
        "house_shop" => Take(ShopHouse.Add, middle: 1.95f, reach: 2.35f, rise: .2f),
        "house_arena" => Take(ArenaRing.Add, middle: 1.1f, reach: 2.75f, rise: .42f),
        _ => null,
    };

    /// <param name="middle">The height of the point that the camera looks at.</param>
    /// <param name="reach">The distance from the centre of the picture to its upper edge.</param>
    /// <param name="rise">How steeply the camera looks down.</param>
    private static Photo Take(Action<MeshBuilder> house, float middle, float reach, float rise) =>
        Diorama.Take(Width, Height, reach, house, new(0, middle, 0), Vector3.Normalize(new(0, rise, 1)));
}
