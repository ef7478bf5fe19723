namespace Toybox.Content.Kit;

/// <summary>
/// Takes pictures of places for the interface: from so far away that there is hardly any perspective, in the town's light, with outlines of the
/// same width at every size.
/// </summary>
public static class Diorama
{
    /// <summary>The usual width of outlines.</summary>
    public const float InkPixels = 1.9f;

    /// <summary>From the eye to the middle of the picture.</summary>
    private const float Distance = 30;

    /// <param name="reach">From the middle of the picture to its upper edge.</param>
    /// <param name="view">The direction from the middle to the eye.</param>
    /// <param name="ink">The width of the outlines in pixels.</param>
    public static Photo Take(int width, int height, float reach, Action<MeshBuilder> add, Vector3 middle, Vector3 view, float ink = InkPixels) =>
        new(width, height, () =>
        {
            var b = new MeshBuilder();
            add(b);
            return [new(b.Build(), Matrix4x4.Identity)];
        })
        {
            Eye = middle + view * Distance,
            Target = middle,
            FieldOfView = 2 * MathF.Atan(reach / Distance) * 180 / MathF.PI,
            // The engine wants the width of outlines relative to their distance.
            Look = new() { Sun = new(-.45f, .78f, .55f), Ink = ink * 2 * reach / height / Distance },
        };
}
