using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Scenes.Town.Details;

namespace Toybox.Content.Scenes.Town;

/// <summary>A wooden dock and the balloon that waits there for adventures.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a person is 1 unit high. The points of a lathe are (radius, height). A surface is given
/// by functions of u (across) and v (up), both from 0 to 1. A gloss holds for all following solids, until the next one is set.
/// </remarks>
internal static class BalloonDock
{
    /// <summary>The colours of the balloon's strips.</summary>
    private static readonly Rgba[] Strips = [0xF2574A, 0xFFF1D6, 0xFFB83C];

    public static void Add(MeshBuilder b)
    {
        b.Gloss = .05f;
        // The floor on four posts, with steps and two crates.
        b.Box(new(0, .55f, 0), half: new(1.25f, .08f, 1.05f), Plank, bevel: .03f);
        for (int i = -2; i < 3; i++) b.Box(new(i * .48f, .64f, 0), half: new(.21f, .03f, 1.05f), i % 2 == 0 ? LightPlank : Plank, bevel: .01f);
        foreach (int x in BothSides)
            foreach (int z in BothSides) Post(b, 1.15f * x, -.6f, .95f * z, height: 1.75f, radius: .09f, DarkTimber);
        Steps(b, x: 1.7f, bottom: 0, top: .6f, z: .25f, halfWidth: .42f, Plank, count: 3);
        b.Box(new(-.75f, .86f, -.62f), half: new(.22f, .20f, .22f), 0xE0A85E, bevel: .03f);
        b.Box(new(-.30f, .82f, -.70f), half: new(.17f, .16f, .17f), 0xB8784A, bevel: .03f);
    }

    /// <summary>The balloon alone; the floor of its basket is the origin.</summary>
    public static MeshData Balloon(float detail)
    {
        var b = new MeshBuilder(detail) { Gloss = .3f };
        // The balloon, of twelve strips from bottom to top.
        for (int i = 0; i < 12; i++)
        {
            int strip = i;
            b.Surface(faces: (2, 12), (u, v) =>
            {
                // Up to .42 of its height the balloon widens; above, it is half an ellipsoid.
                float turn = -(strip + u) / 12 * 2 * PI, low = Math.Clamp(v / .42f, 0, 1);
                float radius = v < .42f ? .32f + 1.58f * low * low * (3 - 2 * low) : 1.9f * Sqrt(Max(0, 1 - Pow((v - .42f) / .58f, 2)));
                return OnCircle(turn, radius * (1 + .025f * Sin(u * PI)), 1.55f + 3.7f * v);
            }, (_, v) => Strips[strip % 3].Shade(.80f + .26f * v));
        }
        b.Gloss = .7f;
        // The ring at its mouth, the basket with ropes and sandbags, and the flame.
        b.Ring(new(0, 1.55f, 0), radius: .32f, tubeRadius: .06f, Paint.Gold, faces: (14, 5));
        b.Gloss = .1f;
        b.Lathe(default, top: Plank, bottom: 0x8A5A32, sides: 14, (.34f, 0), (.46f, .10f), (.50f, .55f));
        b.Lathe(default, top: DarkTimber, bottom: DarkTimber, sides: 14, (.50f, .55f), (.40f, .50f), (.36f, .12f), (0, .10f));
        b.Ring(new(0, .56f, 0), radius: .48f, tubeRadius: .06f, DarkTimber, faces: (14, 5));
        for (int i = 0; i < 6; i++) b.Tube(0xE8D0A0, sides: 4, (OnCircle(i * PI / 3, .46f, .56f), .02f), (OnCircle(i * PI / 3, .32f, 1.55f), .02f));
        foreach (int side in BothSides) b.Ball(new(.50f * side, .22f, .22f), radius: new(.13f, .17f, .13f), 0xD9B87A, faces: (7, 5));
        Flame(b, 0, .9f, 0, size: .11f);
        b.Gloss = .6f;
        // A star on the front.
        b.Plate(new(0, 3.25f, 1.86f), Outline.Star(5, outer: .55f, inner: .25f), halfDepth: .06f, bevel: .03f, Paint.White, edgeColor: Paint.Gold);
        return b.Build();
    }

    public static Matrix4x4 Sway(float time) =>
        Place.Yaw(.1f * Sin(time * .5f)) * Place.Roll(.02f * Sin(time * .8f)) * Place.Move(0, .18f * Sin(time), 0);
}
