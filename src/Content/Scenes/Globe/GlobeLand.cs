using Toybox.Content.Kit;
using static System.MathF;

namespace Toybox.Content.Scenes.Globe;

/// <summary>
/// The sea and the land of the globe in the story's map, with everything that grows there. Only the side that the player can see has land. A
/// place is given by its direction from the middle of the globe, which is the origin.
/// </summary>
/// <remarks>
/// X points to the right, y up and z to the viewer. The points of a lathe are (radius, height). A surface is given by functions of u (across)
/// and v (up), both from 0 to 1. A gloss holds for all following solids, until the next one is set. Solids with a gloss of -1 never shine.
/// </remarks>
internal static class GlobeLand
{
    public const float Radius = 3.2f;
    private const float Degree = PI / 180;

    /// <summary>The point of the globe that the camera looks at, as a direction from its middle.</summary>
    public static readonly Vector3 Front = new(0, Sin(46 * Degree), Cos(46 * Degree));

    /// <summary>The middle of the land, and directions across it.</summary>
    private static readonly Vector3 Middle = new(0, Sin(1.25f), Cos(1.25f)), Side = Vector3.UnitX, Along = Vector3.Cross(Middle, Vector3.UnitX);

    /// <summary>The position of a city, calculated from the globe's rotation in its table row (in degrees).</summary>
    public static Vector3 CityAt(Vector3 turned) =>
        Vector3.Transform(Front, Matrix4x4.CreateRotationX(-turned.X * Degree) * Matrix4x4.CreateRotationZ(-turned.Z * Degree));

    /// <summary>The height of the land above sea level as a share of the radius; negative under water.</summary>
    public static float Height(Vector3 direction, Vector3[] cities)
    {
        // Three layers of noise: the shape of the continents, bays, and small details.
        float land = Noise.At(direction * 2.3f + new Vector3(7, 3, 1)) * .62f
            + Noise.At(direction * 5.1f + new Vector3(2, 9, 4)) * .26f + Noise.At(direction * 11) * .12f;
        // Cities stand on hills, so that they are never under water.
        foreach (var city in cities) land += .30f * Exp(-Vector3.DistanceSquared(direction, city) * 55);
        land -= .53f;
        bool isSea = land < 0;
        // The land has two levels: a plain and a plateau.
        return isSea ? land * .9f : .035f * Noise.SmoothStep(0, .05f, land) + .03f * Noise.SmoothStep(.10f, .16f, land);
    }

    /// <summary>
    /// The transformation of an object on the globe. Objects lean towards the upper edge of the picture, like those in a pop-up book.
    /// </summary>
    /// <param name="height">Above sea level, as a share of the radius.</param>
    /// <param name="turn">In radians.</param>
    public static Matrix4x4 PlaceOn(Vector3 direction, float size, float height = 0, float turn = 0, float lean = .75f)
    {
        var north = Vector3.Normalize(Vector3.Cross(direction, Vector3.UnitX));
        var up = Vector3.Normalize(direction + north * lean);
        // Down the globe, which is roughly towards the viewer.
        var front = direction * .3f - north;
        var right = Vector3.Normalize(Vector3.Cross(up, front));
        var forward = Vector3.Cross(right, up);
        var at = direction * (Radius * (1 + height));
        return Place.Size(size) * Place.Yaw(turn)
            * new Matrix4x4(right.X, right.Y, right.Z, 0, up.X, up.Y, up.Z, 0, forward.X, forward.Y, forward.Z, 0, at.X, at.Y, at.Z, 1);
    }

    public static MeshData Sea(float detail)
    {
        var b = new MeshBuilder(detail) { Gloss = .25f };
        b.Ball(default, radius: new(Radius * .998f), 0x58C4F4, faces: (64, 40), shade: 0, bottomColor: 0x3A86E8);
        return b.Build();
    }

    public static MeshData Land(float detail, Vector3[] cities)
    {
        var b = new MeshBuilder(detail) { Gloss = -1 };
        b.Surface(faces: (150, 84), (u, v) =>
        {
            // 1 - u instead of u, so that the front of the surface looks outwards.
            var direction = Spot(1 - u, v);
            return direction * (Radius * (1 + Height(direction, cities)));
        }, (u, v) =>
        {
            var direction = Spot(1 - u, v);
            float height = Height(direction, cities), climate = Climate(direction);
            bool isBeach = height < .022f, isPlain = height < .05f;
            if (isBeach) return 0xFBE6AE;
            return isPlain ? InClimate(mild: 0x86D05A, hot: 0xF6D98A, cold: 0xEAF4FF) : InClimate(mild: 0x5FB854, hot: 0xF2BE72, cold: 0xC4DCF8);

            Rgba InClimate(Rgba mild, Rgba hot, Rgba cold) =>
                Rgba.Mix(Rgba.Mix(mild, hot, Noise.SmoothStep(.60f, .64f, climate)), cold, 1 - Noise.SmoothStep(.23f, .27f, climate));
        });
        return b.Build();
    }

    /// <summary>Woods, mountains and ships.</summary>
    public static MeshData Things(float detail, Vector3[] cities)
    {
        // Built more coarsely, since they are small in the picture.
        var b = new MeshBuilder(detail * .55f);
        var dice = new Dice(12);
        // Reach: how far from the middle of the land, as a share of its radius.
        Vector3 RandomSpot(float reach) => Spot(dice.Value(), 1 - dice.Value() * reach);
        bool IsFree(Vector3 direction, float room) => Array.TrueForAll(cities, city => Vector3.Distance(city, direction) >= room);
        // Places that aren't suitable are left out, so there are more attempts than trees.
        for (int i = 0, trees = 0; i < 900 && trees < 130; i++)
        {
            var direction = RandomSpot(.75f);
            float height = Height(direction, cities), climate = Climate(direction);
            // The noise makes them stand together in woods.
            if (height is < .03f or > .10f || !IsFree(direction, room: .125f) || Noise.At(direction * 6) < .56f) continue;
            trees++;
            bool isCold = climate < .25f, isHot = climate > .62f, isFir = i % 3 == 0 || isCold, isBlossoming = i % 7 == 1;
            Rgba color = 0x58B868;
            if (isCold) color = 0xBFE0F0;
            else if (isFir) color = 0x3FA878;
            else if (isBlossoming) color = 0xF7A8C8;
            else if (isHot) color = 0xA8C85A;
            b.At(PlaceOn(direction, size: .075f + .025f * dice.Value(), height), () => Tree(b, color, isFir));
        }
        for (int i = 0, mountains = 0; i < 400 && mountains < 26; i++)
        {
            var direction = RandomSpot(.75f);
            float height = Height(direction, cities);
            if (height < .05f || !IsFree(direction, room: .15f) || Noise.At(direction * 3.3f + new Vector3(3, 1, 8)) < .57f) continue;
            mountains++;
            b.At(PlaceOn(direction, size: .20f + .12f * dice.Value(), height: height - .01f), () => Mountain(b));
        }
        for (int i = 0, ships = 0; i < 200 && ships < 12; i++)
        {
            var direction = RandomSpot(.6f);
            if (Height(direction, cities) > -.06f) continue;
            ships++;
            b.At(PlaceOn(direction, size: .10f, height: .004f, turn: dice.Value() * 2 - 1), () => Ship(b));
        }
        return b.Build();
    }

    /// <summary>From 0 (cold) to 1 (hot).</summary>
    private static float Climate(Vector3 direction) => Noise.At(direction * 1.7f + new Vector3(4, 4, 4));

    /// <summary>A direction to a point on the land: u runs around its centre, v from its edge to the centre.</summary>
    private static Vector3 Spot(float u, float v)
    {
        float distance = (1 - v) * 2, turn = -u * 2 * PI;
        return Vector3.Normalize(Middle * Cos(distance) + (Side * Cos(turn) + Along * Sin(turn)) * Sin(distance));
    }

    /// <summary>A simple tree of few faces, because there are many of them and they are small.</summary>
    private static void Tree(MeshBuilder b, Rgba color, bool isFir)
    {
        b.Gloss = 0;
        b.Horn(default, bend: new(0, .3f, 0), tip: new(0, .6f, 0), radius: .12f, Paint.DarkWood, faces: (4, 2));
        if (!isFir)
        {
            b.Ball(new(0, .95f, 0), radius: new(.55f, .52f, .55f), color, faces: (12, 9), shade: .35f);
            return;
        }
        for (int i = 0; i < 2; i++)
            b.Lathe(new(0, .3f + i * .5f, 0), top: color.Shade(1.08f), bottom: color.Shade(.78f), sides: 11, (.10f, .04f), (.60f - .17f * i, 0),
                (0, .85f));
    }

    private static void Mountain(MeshBuilder b)
    {
        b.Gloss = 0;
        foreach (var (x, z, size) in ((float, float, float)[])[(0, 0, 1), (.62f, .2f, .66f), (-.55f, .25f, .58f)])
        {
            b.Lathe(new(x, 0, z), top: 0xB49CD0, bottom: 0x8E78B8, sides: 12, (.62f * size, 0), (.30f * size, .62f * size));
            b.Lathe(new(x, 0, z), top: Paint.White, bottom: 0xE4ECFF, sides: 12, (.34f * size, .56f * size), (.16f * size, .88f * size),
                (0, 1.04f * size));
        }
    }

    private static void Ship(MeshBuilder b)
    {
        b.Gloss = .1f;
        b.Plate(new(0, .12f, 0), Outline.FromXY(-.9f, .22f, -.6f, -.2f, .6f, -.2f, .95f, .28f), halfDepth: .30f, bevel: .06f, 0xB8683A);
        b.Gloss = 0;
        b.Surface(faces: (4, 3), (u, v) => new(-.5f + u, .4f + v * 1.2f, .25f * Sin(v * PI)), (u, _) => Paint.White.Shade(1 - .1f * u));
        b.Surface(faces: (4, 3), (u, v) => new(.5f - u, .4f + v * 1.2f, .24f * Sin(v * PI)), (_, _) => 0xF2E0D0);
    }
}
