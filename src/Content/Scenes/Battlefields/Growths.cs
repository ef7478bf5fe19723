using Toybox.Content.Kit;
using static System.MathF;

namespace Toybox.Content.Scenes.Battlefields;

/// <summary>Trees and other tall objects around a court.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer. The points of a lathe are (radius, height). A surface is given by functions of u (across)
/// and v (up), both from 0 to 1. A gloss holds for all following solids, until the next one is set. From a gloss of 2 on, parts glow.
/// </remarks>
internal static class Growths
{
    /// <param name="size">A factor; the objects are between 1 and 2 units high.</param>
    public static void Add(MeshBuilder b, Growth kind, Rgba color, float x, float z, float size)
    {
        b.Gloss = 0;
        b.At(Place.Size(size) * Place.Move(x, 0, z), () =>
        {
            switch (kind)
            {
                case Growth.Round: Round(b, color); break;
                case Growth.Cone: Cone(b, color, snow: null); break;
                case Growth.SnowCone: Cone(b, color, snow: Paint.White); break;
                case Growth.Cactus: Cactus(b, color); break;
                case Growth.Crystal: Crystal(b, color); break;
                case Growth.Pillar: Pillar(b, color); break;
                case Growth.Mushroom: Mushroom(b, color); break;
                case Growth.Lantern: Lantern(b, color); break;
            }
        });
        b.Gloss = 0;
    }

    /// <summary>A pole with a flag that waves to the right.</summary>
    /// <param name="size">A factor on the cloth.</param>
    public static void Flag(MeshBuilder b, float height, Rgba color, float size)
    {
        b.Drum(default, radius: .045f, topRadius: .035f, height, Paint.DarkWood, sides: 6);
        b.Gloss = .7f;
        b.Bead(new(0, height + .05f, 0), radius: .09f, Paint.Gold, faces: (8, 6));
        b.Gloss = 0;
        // The cloth gets narrower and lower towards its free end, and is drawn from both sides.
        Vector3 At(float u, float v) =>
            new(.03f + u * .62f * size, height - .06f - v * .42f * size * (1 - u * .6f) - u * .12f * size, .07f * Sin(u * 5));
        b.Surface(faces: (6, 2), (u, v) => At(u, 1 - v), (u, _) => color.Shade(1 - .18f * u), scaled: false);
        b.Surface(faces: (6, 2), (u, v) => At(1 - u, 1 - v) - new Vector3(0, 0, .01f), (_, _) => color.Shade(.82f), scaled: false);
    }

    /// <summary>A tree with a round crown.</summary>
    private static void Round(MeshBuilder b, Rgba color)
    {
        b.Lathe(default, top: Paint.Wood, bottom: Paint.DarkWood, sides: 8, (.15f, 0), (.10f, .2f), (.09f, .7f));
        b.Ball(new(0, 1.05f, 0), radius: new(.58f, .52f, .58f), color, faces: (14, 9), shade: .35f);
        b.Ball(new(.34f, .84f, .16f), radius: new(.36f, .32f, .36f), color.Shade(.95f), faces: (11, 7), shade: .35f);
        b.Ball(new(-.30f, .92f, .18f), radius: new(.34f, .30f, .34f), color.Shade(1.06f), faces: (11, 7), shade: .35f);
    }

    /// <summary>A fir tree.</summary>
    private static void Cone(MeshBuilder b, Rgba color, Rgba? snow)
    {
        b.Drum(default, radius: .10f, topRadius: .08f, height: .5f, Paint.DarkWood, sides: 7);
        for (int i = 0; i < 3; i++)
        {
            float wide = .62f - .15f * i;
            var at = new Vector3(0, .35f + i * .42f, 0);
            b.Lathe(at, top: color.Shade(1.08f), bottom: color.Shade(.78f), sides: 11, (.10f, .02f), (wide, 0), (wide - .04f, .06f), (.10f, .62f),
                (0, .64f));
            if (snow is { } white)
                b.Lathe(at + new Vector3(0, .20f, 0), top: white, bottom: white.Shade(.92f), sides: 11, (wide * .74f, 0), (wide * .76f, .05f),
                    (.13f, .43f), (0, .47f));
        }
    }

    private static void Cactus(MeshBuilder b, Rgba color)
    {
        b.Ball(new(0, .55f, 0), radius: new(.26f, .68f, .26f), color, roundness: .9f, faces: (12, 9), shade: .3f);
        foreach (int side in (int[])[-1, 1])
        {
            float high = side > 0 ? .55f : .40f;
            b.Tube(color, sides: 8, (new(side * .18f, high, 0), .11f), (new(side * .46f, high, 0), .12f), (new(side * .50f, high + .16f, 0), .12f),
                (new(side * .48f, high + .42f, 0), .10f), (new(side * .48f, high + .47f, 0), .01f));
        }
        b.Ball(new(0, 1.25f, 0), radius: new(.14f, .09f, .14f), 0xFF7AA0, faces: (9, 5), shade: 0);
    }

    private static void Crystal(MeshBuilder b, Rgba color)
    {
        b.Gloss = 1;
        // The last one is small and stands in front.
        foreach (var (x, z, lean, height, radius) in ((float, float, float, float, float)[])[(0, 0, .05f, 1.35f, .30f),
            (.34f, 0, -.35f, .85f, .22f), (-.32f, 0, .38f, .95f, .22f), (.08f, .34f, -.1f, .55f, .20f)])
            b.At(Place.Roll(lean) * Place.Move(x, 0, z), () => b.Lathe(default, top: Rgba.Mix(color, Paint.White, .7f),
                bottom: color.Shade(.72f), sides: 6, (radius * .6f, -.1f), (radius, height * .3f), (radius * .8f, height * .72f), (0, height)));
        b.Gloss = 0;
        b.Ball(new(0, .05f, .1f), radius: new(.55f, .18f, .45f), 0x8A7CC0, roundness: .75f, faces: (10, 6), shade: .35f);
    }

    private static void Pillar(MeshBuilder b, Rgba color)
    {
        b.Box(new(0, .08f, 0), half: new(.30f, .08f, .30f), 0xF3E8D8, bevel: .04f);
        b.Drum(new(0, .15f, 0), radius: .20f, topRadius: .17f, height: .95f, color, sides: 12);
        b.Box(new(0, 1.15f, 0), half: new(.28f, .07f, .28f), 0xF3E8D8, bevel: .04f);
        b.Gloss = .8f;
        b.Bead(new(0, 1.36f, 0), radius: .17f, Paint.Gold);
    }

    private static void Mushroom(MeshBuilder b, Rgba color)
    {
        b.Lathe(default, top: 0xFFF0E0, bottom: 0xC8A8C8, sides: 10, (.20f, 0), (.13f, .3f), (.15f, .75f));
        b.Gloss = .5f;
        b.Lathe(new(0, .62f, 0), top: color, bottom: color.Shade(.8f), sides: 16, (.14f, .04f), (.60f, 0), (.62f, .10f), (.48f, .36f),
            (.22f, .52f), (0, .56f));
        b.Gloss = 2.1f;
        for (int i = 0; i < 5; i++)
            b.Bead(new(Cos(i * 1.257f) * .42f, .92f, Sin(i * 1.257f) * .42f), radius: .09f, 0xFFF0C8, faces: (7, 5), shade: 0);
    }

    private static void Lantern(MeshBuilder b, Rgba color)
    {
        b.Drum(default, radius: .10f, topRadius: .07f, height: 1.3f, 0xB8402E, sides: 8);
        b.Box(new(.18f, 1.28f, 0), half: new(.36f, .04f, .05f), 0xB8402E, bevel: .02f);
        b.Gloss = 2.05f;
        b.Ball(new(.42f, .92f, 0), radius: new(.24f, .26f, .24f), color, roundness: .9f, faces: (12, 8), shade: .2f);
        b.Gloss = .8f;
        foreach (float y in (float[])[.68f, 1.14f])
            b.Drum(new(.42f, y, 0), radius: .12f, topRadius: .12f, height: .06f, Paint.Gold, sides: 9, bevel: .01f);
    }
}
