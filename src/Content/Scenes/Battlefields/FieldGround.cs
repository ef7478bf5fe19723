using Toybox.Content.Effects;
using Toybox.Content.Kit;
using static System.MathF;

namespace Toybox.Content.Scenes.Battlefields;

/// <summary>The court on which a battle is fought, and everything around it.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer, in metres; a fighter is about 4 metres high. The points of a lathe are (radius, height).
/// A surface is given by functions of u (across) and v (up), both from 0 to 1. Solids with a gloss of -1 never shine.
/// </remarks>
internal static class FieldGround
{
    // The places of trees and other tall objects. Kind is the index in the growths of the field's look.
    private static readonly (float X, float Z, float Size, int Kind)[] TallObjects =
    [
        (-11.5f, -21, 4.2f, 0), (-7.2f, -25.5f, 4.6f, 1), (-3.3f, -27.5f, 3.9f, 0), (3.6f, -27, 4.4f, 2), (7.8f, -25, 4.3f, 1),
        (11.8f, -21.5f, 4.4f, 0), (.2f, -31.5f, 5, 1), (-10.5f, -31, 5.2f, 2), (10.8f, -31, 5, 0), (-5.4f, -35, 5.2f, 0), (5.4f, -35, 5.2f, 1),
        (-12.4f, -9, 3.4f, 2), (12.6f, -7, 3.4f, 1), (-12.7f, 9, 3.2f, 1), (12.8f, 11, 3.3f, 0), (-15.5f, 1, 3.8f, 0), (15.6f, 3, 3.8f, 2),
        (-13.5f, 19, 3.6f, 0), (13.6f, 21, 3.6f, 1), (-15.6f, -15, 4.2f, 1), (15.8f, -14, 4.2f, 0), (-8.5f, 25.5f, 3.2f, 1), (8.2f, 26.5f, 3.3f, 0),
        (-2.5f, 28.5f, 3, 2), (3.4f, 29, 3, 1), (-16, -27, 5, 0), (16, -27, 5, 1), (-13, -38, 5.5f, 1), (12, -39, 5.5f, 2), (0, -40, 5.8f, 0),
    ];

    /// <summary>The z coordinate of the middle between the two sides.</summary>
    private const float Middle = -.4f;

    /// <summary>The flat parts: meadow, court, lines and emblem.</summary>
    public static MeshData Court(FieldLook look, float detail)
    {
        var b = new MeshBuilder(detail) { Gloss = -1 };
        if (look.Floats) Island(b, look);
        else b.Surface(faces: (4, 6), (u, v) => new(-38 + u * 76, -.05f, 50 - v * 116), (_, v) => v > .75f ? look.Ground.Shade(.92f) : look.Ground);
        Oval(b, y: 0, x: 9.6f, z: 21.6f, roundness: .55f, look.Meadow, look.Meadow);
        Oval(b, y: .05f, x: 8.6f, z: 20.6f, roundness: .5f, look.Court, look.Court.Shade(.93f));
        // Two lines across the court, and the emblem in a circle between them.
        foreach (int side in (int[])[1, -1])
            b.Surface(faces: (1, 1), (u, v) => new(-8.1f + 16.2f * u, .09f, Middle + side * 1.7f + (.5f - v) * .34f), (_, _) => look.Lines);
        b.Lathe(new(0, .10f, Middle), top: look.Lines, bottom: look.Lines, sides: 32, (2.7f, 0), (2.35f, .01f));
        var dark = look.Court.Shade(.86f);
        b.Lathe(new(0, .11f, Middle), top: dark, bottom: dark, sides: 28, (2.35f, 0), (.01f, .01f));
        b.At(Place.Pitch(-PI / 2) * Place.Move(0, .10f, Middle), () =>
            b.Plate(default, Outline.Star(4, outer: 2, inner: .75f, turn: PI / 4), halfDepth: .05f, bevel: .02f, look.Emblem));
        return b.Build();
    }

    /// <summary>The objects around the court.</summary>
    public static MeshData Things(FieldLook look, float detail)
    {
        var b = new MeshBuilder(detail);
        // Stones around the court.
        for (int i = 0; i < 34; i++)
        {
            var at = OnRim(turn: i / 34f * Tau + .05f, x: 9.1f, z: 21.1f, roundness: .5f);
            b.Ball(at with { Y = .18f }, radius: new(.52f + .14f * (i % 3), .36f + .1f * (i % 2), .5f),
                i % 2 == 0 ? look.Stone : look.Stone.Shade(.92f), roundness: .75f, faces: (10, 6), shade: .35f);
        }
        var dice = new Dice(7);
        // Bushes, flowers and tufts of grass on both sides.
        for (int i = 0; i < 44; i++)
        {
            float x = (i % 2 == 0 ? 1 : -1) * (10.4f + dice.Value() * (look.Floats ? 1.2f : 3.5f)), z = -20 + dice.Value() * 44;
            if (i % 4 == 0)
                b.Ball(new(x, .5f, z), radius: new(1.1f + i % 5 * .12f, .95f, 1), i % 8 == 0 ? look.Flowers[^1] : look.Bush, faces: (12, 7),
                    shade: .4f);
            else if (i % 4 == 1)
                b.Ball(new(x, .2f, z), radius: new(.24f, .18f, .24f), look.Flowers[i / 4 % look.Flowers.Length], faces: (8, 5), shade: 0);
            else
                for (int k = 0; k < 3; k++)
                    b.Horn(new(x + k * .22f, 0, z), bend: new(x + k * .26f, .4f, z), tip: new(x + k * .45f - .3f, .85f, z), radius: .15f,
                        look.Grass, faces: (5, 3));
        }
        foreach (var (x, z, size, kind) in TallObjects)
        {
            bool isBeyondIsland = look.Floats && (Abs(x) > 13 || z < -28 || z > 24), isInStands = look.HasStands && z < -24;
            if (isBeyondIsland || isInStands) continue;
            var (growth, color) = look.Growths[kind];
            Growths.Add(b, growth, color, x, z, size);
        }
        if (look.HasStands) Stands(b);
        // Red flags behind the enemies, blue ones behind the player.
        foreach (int side in (int[])[-1, 1])
        {
            b.At(Place.Size(2.2f) * Place.Move(9.6f * side, 0, -20), () => Growths.Flag(b, height: 2.4f, 0xF2574A, size: 1.3f));
            b.At(Place.Size(2.2f) * Place.Move(9.7f * side, 0, 17.5f), () => Growths.Flag(b, height: 2, 0x3F86E8, size: 1.2f));
        }
        return b.Build();
    }

    /// <summary>A seat's tile: white frame, bright face, lighter middle.</summary>
    public static MeshData Tile(Rgba color)
    {
        var b = new MeshBuilder { Gloss = -1 };
        b.At(Place.Pitch(-PI / 2) * Place.Move(0, .12f, 0), () =>
        {
            b.Plate(default, Outline.Cushion(corners: 28, half: 2.25f), halfDepth: .10f, bevel: .06f, Paint.White, edgeColor: color.Shade(.7f));
            b.Plate(new(0, 0, .05f), Outline.Cushion(corners: 28, half: 1.95f), halfDepth: .08f, bevel: .03f, color);
            b.Plate(new(0, 0, .08f), Outline.Cushion(corners: 24, half: 1.35f), halfDepth: .06f, bevel: .02f, Rgba.Mix(color, Paint.White, .22f));
        });
        return b.Build();
    }

    /// <summary>A point on the edge of an oval around the middle of the field.</summary>
    /// <param name="x">Half the width; z is half the depth.</param>
    /// <param name="roundness">1 for an ellipse, less for a rounded rectangle.</param>
    private static Vector3 OnRim(float turn, float x, float z, float roundness) =>
        new(Sign(Cos(turn)) * Pow(Abs(Cos(turn)), roundness) * x, 0, Sign(Sin(turn)) * Pow(Abs(Sin(turn)), roundness) * z + Middle);

    private static void Oval(MeshBuilder b, float y, float x, float z, float roundness, Rgba inner, Rgba rim) =>
        b.Surface(faces: (44, 1), (u, v) => OnRim(-u * Tau, x: x * (1 - v), z: z * (1 - v), roundness) with { Y = y }, (_, v) =>
            v < .5f ? rim : inner);

    /// <summary>A piece of land in the sky, with clouds below.</summary>
    private static void Island(MeshBuilder b, FieldLook look)
    {
        Oval(b, y: -.05f, x: 13.4f, z: 26, roundness: .62f, look.Ground, look.Ground);
        // The rock below, which gets narrower.
        b.Surface(faces: (44, 3), (u, v) =>
        {
            var rim = OnRim(-u * Tau, x: 13.4f * (1 - .45f * v * v), z: 26 * (1 - .4f * v * v), roundness: .62f);
            return rim with { Y = -.05f - v * 7 };
        }, (_, v) => Rgba.Mix(look.Stone, 0xA890D8, v));
        // The clouds below.
        for (int i = 0; i < 26; i++)
        {
            float turn = i * Painting.GoldenAngle, distance = 17 + i % 5 * 5;
            var at = new Vector3(Cos(turn) * distance, -9 - i % 3 * 3, Sin(turn) * distance * 1.6f - 6);
            for (int k = 0; k < 3; k++)
                b.Ball(at + new Vector3((k - 1) * 3, k % 2, 0), radius: new(3.4f, 1.9f, 2.6f), Paint.White, faces: (10, 6), shade: 0,
                    bottomColor: 0xB9CBF4);
        }
    }

    /// <summary>Rows of cheering spectators behind the enemy.</summary>
    private static void Stands(MeshBuilder b)
    {
        Rgba[] crowd = [0xFF6A5A, 0xFFC23C, 0x6AD86A, 0x4AB4F8, 0xB86AF8, 0xFFFFFF];
        for (int row = 0; row < 4; row++)
        {
            float y = 1.4f + row * 1.7f, z = -26.5f - row * 3;
            b.Box(new(0, y / 2, z), half: new(20, y / 2, 1.5f), row % 2 == 0 ? 0xE8703C : 0xF6E0BE, bevel: .12f);
            for (int i = 0; i < 13; i++)
            {
                float x = -15 + i * 2.5f + row % 2 * 1.2f;
                var cloth = crowd[(i * 5 + row * 3) % crowd.Length];
                // Body, head and hair of a spectator.
                b.Ball(new(x, y + .7f, z), radius: new(.66f, .8f, .5f), cloth, faces: (8, 5));
                b.Ball(new(x, y + 1.9f, z), radius: new(.68f, .62f, .6f), 0xFFE0C4, roundness: .9f, faces: (9, 6));
                b.Ball(new(x, y + 2.35f, z - .3f), radius: new(.70f, .40f, .52f), cloth.Shade(.6f), roundness: .9f, faces: (8, 5));
            }
        }
    }
}
