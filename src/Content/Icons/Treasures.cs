using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Icons;

/// <summary>The icons of stones, crystals and other collectable items.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; an icon reaches about one unit to each side. The points of a lathe are (radius, height).
/// A gloss holds for all following solids, until the next one is set. From a gloss of 2 on, parts glow.
/// </remarks>
internal static class Treasures
{
    public static void Gem(MeshBuilder b, Rgba color, float size = 1, int sides = 8)
    {
        b.Gloss = 1;
        b.Lathe(default, top: Rgba.Mix(color, Paint.White, .55f), bottom: color.Shade(.75f), sides, (0, -.95f * size), (.80f * size, .18f * size),
            (.80f * size, .26f * size), (.50f * size, .55f * size), (0, .58f * size));
    }

    /// <summary>A sack of gems, fuller with each step.</summary>
    public static void Gems(MeshBuilder b, int step)
    {
        b.Gloss = .1f;
        Rgba cloth = step switch { 1 => 0x6AC0F0, 2 => 0xB07AE0, _ => 0xF2604A };
        b.Lathe(new(0, -.1f, 0), top: cloth, bottom: cloth.Shade(.7f), depthRatio: .95f, sides: 18, (.38f, -.78f), (.72f, -.66f), (.80f, -.30f),
            (.66f, .12f), (.46f, .26f), (.62f, .40f), (.55f, .42f));
        b.Ring(new(0, .16f, 0), radius: .47f, tubeRadius: .06f, Paint.Gold, faces: (18, 6));
        Rgba[] colors = [0x3FB8FF, 0xFF6A9A, 0x8AE8A0];
        for (int i = 0; i < 2 + step * 2; i++)
            b.At(Size(.30f) * Roll(i * .9f) * Move(Cos(i * 2.4f) * .36f, .44f + .13f * (i % 3), Sin(i * 2.4f) * .30f + .05f), () =>
                Gem(b, colors[i % 3], sides: 6));
    }

    public static void Heart(MeshBuilder b, Rgba color, float size = .8f)
    {
        b.Gloss = 1;
        b.Plate(default, Outline.Heart(size, corners: 30), halfDepth: .20f, bevel: .07f, color, edgeColor: color.Shade(.72f), dome: .16f);
    }

    /// <summary>A glowing ball in a golden ring.</summary>
    public static void Orb(MeshBuilder b, Rgba color, Action? sign = null)
    {
        b.Gloss = 2.0f;
        b.Ball(default, radius: new(.62f), color, faces: (18, 12), shade: .25f);
        b.Gloss = .9f;
        b.At(Pitch(.5f) * Roll(.4f), () => b.Ring(default, radius: .84f, tubeRadius: .07f, Paint.Gold, faces: (30, 6)));
        if (sign != null) b.At(Move(0, 0, .60f), sign);
    }

    /// <summary>A hexagonal stone with a sign on it.</summary>
    public static void Stone(MeshBuilder b, Rgba color, Vector2[] sign, Rgba? signColor = null) =>
        Stone(b, color, () => b.Plate(default, sign, halfDepth: .07f, bevel: .03f, signColor ?? Paint.White));

    public static void Stone(MeshBuilder b, Rgba color, Action sign)
    {
        b.Gloss = .8f;
        b.Plate(default, Outline.Oval(corners: 6, .86f, .86f), halfDepth: .24f, bevel: .16f, color, edgeColor: color.Shade(.62f));
        b.Gloss = .3f;
        b.At(Move(0, 0, .22f), sign);
    }

    /// <summary>A cluster of crystals.</summary>
    public static void Crystals(MeshBuilder b, Rgba color, int count = 4)
    {
        b.Gloss = 1;
        (float X, float Y, float Radius, float Height, float Turn)[] all = [(0, -.2f, .34f, 1.15f, 0), (-.42f, -.35f, .24f, .72f, .42f),
            (.44f, -.35f, .26f, .80f, -.40f), (.12f, -.45f, .18f, .55f, -.15f)];
        // The outer ones stand further in front (x * x).
        foreach (var (x, y, radius, height, turn) in all.Take(count))
            b.At(Roll(turn) * Move(x, y, x * x), () => b.Lathe(default, top: Rgba.Mix(color, Paint.White, .6f), bottom: color.Shade(.8f), sides: 6,
                (radius * .3f, -.35f), (radius, height * .15f), (radius * .8f, height * .6f), (0, height)));
    }

    /// <summary>Ingots, more with each step.</summary>
    public static void Ingots(MeshBuilder b, Rgba metal, int count)
    {
        b.Gloss = .9f;
        (float Size, (float X, float Y, float Z)[] Places) pile = count switch
        {
            1 => (1.25f, [(0, 0, 0)]),
            2 => (1.05f, [(-.12f, -.22f, -.1f), (.10f, .20f, .12f)]),
            _ => (.82f, [(-.40f, -.28f, 0), (.40f, -.28f, 0), (0, .20f, .08f)]),
        };
        foreach (var (x, y, z) in pile.Places)
            b.At(Size(pile.Size) * Yaw(-.35f) * Pitch(.25f) * Move(x, y, z), () =>
            {
                b.Box(default, half: new(.52f, .18f, .28f), metal, bevel: .06f, shade: .2f, taper: .80f);
                b.Box(new(0, .17f, 0), half: new(.26f, .03f, .12f), metal.Shade(.85f), bevel: .01f);
            });
    }

    public static void Egg(MeshBuilder b, Rgba shell, Rgba spots)
    {
        b.Gloss = .8f;
        b.Lathe(new(0, -.1f, 0), top: Rgba.Mix(shell, Paint.White, .4f), bottom: shell.Shade(.9f), sides: 24, (0, -.78f), (.36f, -.72f),
            (.62f, -.38f), (.66f, -.05f), (.52f, .42f), (.28f, .72f), (0, .84f));
        b.Gloss = .3f;
        for (int i = 0; i < 7; i++)
        {
            float turn = i * 2.4f + .4f, y = -.45f + i * .16f, radius = .60f * Sqrt(1 - y * y * .9f);
            b.Ball(new(Sin(turn) * radius, y - .05f, Cos(turn) * radius), radius: new(.13f, .15f, .13f), spots, faces: (9, 7));
        }
        b.Ball(new(-.05f, .12f, .60f), radius: new(.17f, .20f, .08f), spots, faces: (10, 8));
    }

    /// <summary>A piece of a puzzle.</summary>
    public static void Shard(MeshBuilder b, Rgba color, Vector2[] sign)
    {
        b.Gloss = .5f;
        // The outline has notches on the left and below. The knobs on the opposite sides are separate solids.
        var outline = Outline.FromXY(-.62f, -.62f, -.20f, -.62f, -.12f, -.42f, 0, -.36f, .12f, -.42f, .20f, -.62f, .62f, -.62f, .62f, .62f,
            -.62f, .62f, -.62f, .20f, -.42f, .12f, -.36f, 0, -.42f, -.12f, -.62f, -.20f);
        b.At(Roll(.15f), () =>
        {
            b.Plate(default, outline, halfDepth: .15f, bevel: .06f, color, edgeColor: color.Shade(.78f));
            foreach (var knob in (Vector3[])[new(.78f, 0, 0), new(0, .78f, 0)])
                b.Plate(knob, Outline.Oval(corners: 16, .25f, .25f), halfDepth: .14f, bevel: .05f, color, edgeColor: color.Shade(.78f));
            b.Plate(new(.12f, .12f, .10f), sign, halfDepth: .09f, bevel: .05f, Paint.White, edgeColor: color.Shade(.85f), dome: .03f);
        });
    }

    /// <summary>A flat stone with a glowing sign.</summary>
    public static void Rune(MeshBuilder b, Rgba stone, Rgba glow, Vector2[] sign)
    {
        b.Gloss = .15f;
        b.Plate(default, Outline.FromXY(0, -.92f, .52f, -.66f, .72f, -.05f, .60f, .60f, .05f, .92f, -.55f, .70f, -.74f, .02f, -.48f, -.66f),
            halfDepth: .20f, bevel: .12f, stone, edgeColor: stone.Shade(.66f));
        b.Gloss = 2.15f;
        b.Plate(new(0, 0, .17f), sign, halfDepth: .06f, bevel: .02f, glow);
    }
}
