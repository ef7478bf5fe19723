using Toybox.Content.Kit;

namespace Toybox.Content.Scenes;

/// <summary>The things around the heroes: the toy box, the table that it stands on, toys and clouds.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer. A surface is given by functions of u (across) and v (up), both from 0 to 1. A gloss holds
/// for all following solids, until the next one is set. Solids with a gloss of -1 never shine.
/// </remarks>
public static partial class FirstScene
{
    private static readonly Rgba Lacquer = 0x6F58BC, DarkLacquer = 0x4A3690, Lining = 0xC8384A, Silk = 0xE2564F;

    /// <summary>An open toy box. Its lid stands at the back, so that its lining frames the heroes.</summary>
    private static MeshData ToyBox(float detail)
    {
        const float HalfWidth = 2.42f, HalfDepth = 1.35f, Height = 1.3f, HalfWall = .12f;
        var b = new MeshBuilder(detail) { Gloss = .5f };
        // Front, back and sides.
        b.Box(new(0, Height / 2, HalfDepth), half: new(HalfWidth, Height / 2, HalfWall), Lacquer);
        b.Box(new(0, Height / 2, -HalfDepth), half: new(HalfWidth, Height / 2, HalfWall), DarkLacquer);
        foreach (float side in new[] { -1f, 1f }) b.Box(new(side * HalfWidth, Height / 2, 0), half: new(HalfWall, Height / 2, HalfDepth), Lacquer);
        b.Gloss = 0;
        // The floor.
        b.Box(new(0, .12f, 0), half: new(HalfWidth - .1f, .08f, HalfDepth - .1f), Lining);
        b.Gloss = .85f;
        // The golden rim, corners and studs.
        foreach (float front in new[] { -1f, 1f })
            b.Box(new(0, Height, front * HalfDepth), half: new(HalfWidth + .14f, .09f, HalfWall + .05f), Paint.Gold);
        foreach (float side in new[] { -1f, 1f })
        {
            b.Box(new(side * HalfWidth, Height, 0), half: new(HalfWall + .05f, .09f, HalfDepth), Paint.Gold);
            b.Box(new(side * (HalfWidth - .05f), Height / 2, HalfDepth + .06f), half: new(.16f, Height / 2, .1f), Paint.Gold);
            b.Bead(new(side * (HalfWidth - .05f), Height, HalfDepth + .15f), radius: .15f, 0xFFD978);
            b.Bead(new(side * (HalfWidth - .05f), .14f, HalfDepth + .15f), radius: .13f, 0xFFD978);
        }
        b.Box(new(0, .07f, HalfDepth + .06f), half: new(HalfWidth, .09f, .1f), Paint.Gold);
        // The game's emblem: a star on a red shield.
        b.Plate(new(0, .68f, HalfDepth + .16f), Outline.Oval(corners: 28, .62f, .52f), halfDepth: .05f, bevel: .03f, Paint.Gold);
        b.Plate(new(0, .68f, HalfDepth + .22f), Outline.Oval(corners: 28, .52f, .42f), halfDepth: .04f, bevel: .02f, Lining, dome: .05f);
        b.Plate(new(0, .68f, HalfDepth + .30f), Outline.Star(5, outer: .34f, inner: .17f), halfDepth: .05f, bevel: .03f, 0xFFD24A, dome: .06f);
        b.At(Place.Pitch(-.20f) * Place.Move(0, Height, -HalfDepth), () => Lid(b, halfWidth: HalfWidth + .06f));
        return b.Build();
    }

    private static void Lid(MeshBuilder b, float halfWidth)
    {
        const float Height = 3.5f;
        b.Gloss = .5f;
        b.Box(new(0, Height / 2, -.1f), half: new(halfWidth, Height / 2, .12f), Lacquer);
        b.Gloss = 0;
        b.Box(new(0, Height / 2, .03f), half: new(halfWidth - .22f, Height / 2 - .22f, .03f), Lining);
        // Rays of lighter silk from behind the heroes.
        for (int i = 0; i < 9; i++)
        {
            float turn = (i - 4) * .36f;
            b.At(Place.Roll(turn) * Place.Move(0, .5f, .07f), () =>
                b.Plate(Vector3.Zero, Outline.FromXY(-.03f, .5f, .03f, .5f, .17f, 2.25f, -.17f, 2.25f), halfDepth: .012f, bevel: .004f, Silk));
        }
        b.Gloss = .85f;
        foreach (float side in new[] { -1f, 1f })
            b.Box(new(side * (halfWidth - .1f), Height / 2, .06f), half: new(.11f, Height / 2, .09f), Paint.Gold);
        b.Box(new(0, Height - .1f, .06f), half: new(halfWidth, .11f, .09f), Paint.Gold);
        foreach (float side in new[] { -1f, 1f }) b.Bead(new(side * (halfWidth - .1f), Height - .1f, .16f), radius: .17f, 0xFFD978);
    }

    /// <summary>Planks that run towards the viewer.</summary>
    private static MeshData Table(float detail)
    {
        var b = new MeshBuilder(detail) { Gloss = -1 };
        Rgba[] wood = [0xEDBE84, 0xE7B378, 0xF0C48C, 0xE9B87E];
        for (int i = -7; i <= 7; i++)
        {
            int plank = i;
            // 8 keeps the index positive.
            var color = wood[(i + 8) % wood.Length];
            b.Surface(faces: (1, 1), (u, v) => new(plank * 1.5f + u * 1.47f - .73f, 0, 12 - v * 22), (_, v) =>
                color.Shade(1.04f - v * .1f));
        }
        // The dark ground between the planks.
        b.Surface(faces: (1, 1), (u, v) => new(-12 + u * 24, -.03f, 12 - v * 22), (_, _) => 0xB9804E);
        return b.Build();
    }

    private static MeshData Clouds(float detail)
    {
        var b = new MeshBuilder(detail) { Gloss = -1 };
        foreach (var (x, y, z, size) in new[] { (-4.6f, 3.2f, -14f, 1.5f), (5.4f, 4.6f, -16f, 1.7f),
            (-5.8f, 7.4f, -18f, 1.2f), (3.2f, 8.2f, -18f, 1.0f) })
            for (int i = 0; i < 5; i++)
                b.Ball(new(x + (i - 2) * size * .62f, y + (i % 2 == 0 ? 0 : .3f) * size, z),
                    radius: new Vector3(.62f, .5f, .4f) * size * (1.15f - MathF.Abs(i - 2) * .2f), Paint.White, shade: .08f);
        return b.Build();
    }

    /// <summary>The toys that were already taken out of the box.</summary>
    private static MeshData Toys(float detail)
    {
        var b = new MeshBuilder(detail) { Gloss = .4f };
        b.At(Place.Yaw(.5f) * Place.Move(-1.9f, .34f, 3.4f), () => b.Box(default, half: new(.34f, .34f, .34f), 0x5FB8F5, bevel: .07f));
        b.At(Place.Yaw(-.3f) * Place.Move(-1.15f, .3f, 4.2f), () => b.Box(default, half: new(.3f, .3f, .3f), 0xFFC23C, bevel: .06f));
        b.Ball(new(1.75f, .42f, 3.6f), radius: new(.42f), 0xEE5A4A);
        b.At(Place.Roll(.3f) * Place.Move(1.75f, .42f, 3.6f), () => b.Ring(Vector3.Zero, radius: .41f, tubeRadius: .05f, Paint.White));
        b.At(Place.Pitch(-1.2f) * Place.Yaw(.4f) * Place.Move(.7f, .16f, 4.7f), () =>
            b.Plate(Vector3.Zero, Outline.Star(5, outer: .36f, inner: .19f), halfDepth: .1f, bevel: .05f, 0xFFD24A, dome: .05f));
        return b.Build();
    }
}
