using Toybox.Content.Kit;
using static System.MathF;

namespace Toybox.Content.Scenes.Town;

/// <summary>Parts that many buildings share: posts, lamps, steps, doors, windows, roof ridges.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a person is 1 unit high. The points of a lathe are (radius, height). A gloss holds for
/// all following solids, until the next one is set. From a gloss of 2 on, parts glow.
/// </remarks>
internal static class Details
{
    public static readonly Rgba Cream = 0xFFF1D6, Stone = 0xD8D2E4, DarkStone = 0xA9A2C4, PaleStone = 0xEDE8F6,
        Timber = 0xA8683A, DarkTimber = 0x7A4A2B,
        Plank = 0xC98A4E, LightPlank = 0xD99A5E, Vermilion = 0xE0503C, WindowLight = 0xFFD98A, Leaf = 0x58B868, Fir = 0x3FA878, Blossom = 0xF7A8C8;

    /// <summary>Factors for the coordinates of things that stand on the left and on the right.</summary>
    public static readonly int[] BothSides = [-1, 1];

    public static void Post(MeshBuilder b, float x, float y, float z, float height, float radius, Rgba color) =>
        b.Lathe(new(x, y, z), top: color, bottom: color.Shade(.8f), sides: 8, (radius, 0), (radius * .85f, height));

    public static void Lamp(MeshBuilder b, float x, float y, float z, Rgba light)
    {
        b.Gloss = .1f;
        Post(b, x, y, z, height: .75f, radius: .05f, DarkTimber);
        b.Gloss = 2.15f;
        b.Ball(new(x, y + .88f, z), radius: new(.14f, .16f, .14f), light, roundness: .9f, faces: (8, 6), shade: .25f);
        b.Gloss = .5f;
        b.Lathe(new(x, y + 1, z), top: Paint.Gold, bottom: Paint.Gold, sides: 8, (.16f, 0), (.02f, .11f));
        b.Gloss = 0;
    }

    /// <summary>Steps that rise away from the viewer.</summary>
    /// <param name="z">The place of the lowest step.</param>
    public static void Steps(MeshBuilder b, float x, float bottom, float top, float z, float halfWidth, Rgba color, int count = 4)
    {
        for (int i = 0; i < count; i++)
            b.Box(new(x, bottom + (top - bottom) * (i + .5f) / count - .06f, z - i * .30f),
                half: new(halfWidth, (top - bottom) / count * .5f + .06f, .20f), color, bevel: .04f);
    }

    /// <summary>A door in the middle of a front wall, with light behind it.</summary>
    /// <param name="y">The height of its threshold.</param>
    public static void Door(MeshBuilder b, float y, float z, float halfWidth, float height, Rgba light)
    {
        b.Box(new(0, y + height / 2, z), half: new(halfWidth + .07f, height / 2 + .06f, .05f), Timber, bevel: .03f);
        b.Gloss = 2;
        b.Box(new(0, y + height / 2 - .02f, z + .03f), half: new(halfWidth - .02f, height / 2 - .04f, .04f), light, bevel: .02f);
        b.Gloss = 0;
    }

    public static void Window(MeshBuilder b, float x, float y, float z, float size)
    {
        b.Box(new(x, y, z), half: new(size * 1.2f, size * 1.2f, .04f), Timber, bevel: .02f);
        b.Gloss = 2.1f;
        b.Box(new(x, y, z + .03f), half: new(size * .9f, size * .9f, .03f), WindowLight, bevel: .02f);
        b.Gloss = 0;
        if (!b.HasSmallParts) return;
        b.Box(new(x, y, z + .06f), half: new(.02f, size * .9f, .015f), Timber, bevel: .005f);
        b.Box(new(x, y, z + .06f), half: new(size * .9f, .02f, .015f), Timber, bevel: .005f);
    }

    /// <summary>The golden horns along the hips of a swept roof, and its ridge.</summary>
    public static void Ridge(MeshBuilder b, Vector3 at, float halfX, float halfZ, float height, float halfRidge, float cornerLift, Rgba color)
    {
        foreach (int x in BothSides)
            foreach (int z in BothSides)
                b.Horn(at + new Vector3(x * halfRidge, height + .02f, 0),
                    bend: at + new Vector3(x * (halfX + halfRidge) * .5f, height * .34f, z * halfZ * .46f),
                    tip: at + new Vector3(x * halfX, cornerLift + .10f, z * halfZ), radius: .075f, color, faces: (6, 5), rootExtra: .06f);
        if (halfRidge > .05f)
            b.Tube(color, sides: 6, (at + new Vector3(-halfRidge - .1f, height + .08f, 0), .09f),
                (at + new Vector3(halfRidge + .1f, height + .08f, 0), .09f));
    }

    public static void Flame(MeshBuilder b, float x, float y, float z, float size)
    {
        b.Gloss = 2.2f;
        b.Horn(new(x, y, z), bend: new(x + .5f * size, y + 1.6f * size, z), tip: new(x, y + 3.3f * size, z), radius: size, 0xFF8A2C, faces: (7, 5),
            tipColor: 0xFFE27A);
        b.Gloss = 0;
    }

    /// <param name="turn">In radians, from the right towards the viewer.</param>
    public static Vector3 OnCircle(float turn, float radius, float y = 0) => new(Cos(turn) * radius, y, Sin(turn) * radius);
}
