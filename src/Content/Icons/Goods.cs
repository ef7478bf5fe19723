using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Icons;

/// <summary>The icons of sweets, parcels, puppets and other things of the toy shop.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; an icon reaches about one unit to each side. The points of a lathe are (radius, height).
/// A gloss holds for all following solids, until the next one is set. From a gloss of 2 on, parts glow. Solids without ink have no dark
/// outline.
/// </remarks>
internal static class Goods
{
    public static void JellyBeans(MeshBuilder b)
    {
        b.Gloss = 1;
        (float X, float Y, float Turn, Rgba Color)[] beans = [(.06f, .46f, .3f, 0x6AC8F8), (-.42f, -.06f, -.9f, 0xFFD23F),
            (.44f, -.12f, 1.0f, 0x7AE08A), (0, -.50f, -.15f, 0xFF6A8A)];
        foreach (var (x, y, turn, color) in beans)
            b.At(Roll(turn) * Move(x, y, -y * .6f), () =>
            {
                b.Tube(color, sides: 12, [.. Enumerable.Range(-3, 7).Select(k => (new Vector3(k * .09f, k * k * .012f, 0), .26f))]);
                for (int side = -1; side <= 1; side += 2) b.Bead(new(.27f * side, .108f, 0), radius: .26f, color, faces: (14, 10));
            });
    }

    public static void Bell(MeshBuilder b) => b.At(Roll(.3f), () =>
    {
        b.Gloss = .9f;
        b.Lathe(default, top: 0xFFE27A, bottom: 0xE0A02C, sides: 22, (.70f, -.58f), (.70f, -.48f), (.52f, -.28f), (.44f, .16f), (.30f, .40f),
            (0, .48f));
        b.Bead(new(.08f, -.68f, 0), radius: .18f, 0xB8681A);
        b.At(Pitch(PI / 2) * Move(0, .66f, 0), () => b.Ring(default, radius: .18f, tubeRadius: .06f, Paint.Gold, faces: (16, 6)));
        b.Gloss = .1f;
        b.Ring(new(0, -.24f, 0), radius: .50f, tubeRadius: .05f, 0xE0403C, faces: (20, 6));
        for (int side = -1; side <= 1; side += 2)
            b.Horn(new(0, .50f, .1f), bend: new(.44f * side, .72f, .1f), tip: new(.70f * side, .30f, .1f), radius: .11f, 0xE0403C, faces: (8, 5));
    });

    public static void TornPage(MeshBuilder b) => b.At(Roll(-.15f), () =>
    {
        b.Gloss = 0;
        b.Plate(default, Outline.FromXY(-.60f, -.50f, -.36f, -.74f, -.16f, -.56f, .08f, -.80f, .30f, -.52f, .60f, -.62f, .60f, .80f, -.60f, .80f),
            halfDepth: .04f, bevel: .02f, Paint.Paper);
        b.Plate(new(0, .36f, .04f), Outline.Star(6, outer: .28f, inner: .16f), halfDepth: .03f, bevel: .02f, 0x7A4AD0);
        b.WithoutInk(() =>
        {
            for (int i = 0; i < 2; i++) b.Box(new(0, -.08f - i * .20f, .04f), half: new(.40f, .035f, .02f), 0xB8905A, bevel: .01f);
        });
    });

    /// <summary>A wok with a broken-off piece next to it.</summary>
    public static void BrokenWok(MeshBuilder b)
    {
        // A disc without a slice: from a point near its middle along the rest of the rim.
        Vector2[] Disc(float radius) =>
            [new(.10f, .10f), .. Enumerable.Range(0, 19).Select(k => new Vector2(Cos(1.3f + k * .29f), Sin(1.3f + k * .29f)) * radius)];
        b.Gloss = .7f;
        b.Plate(default, Disc(.70f), halfDepth: .10f, bevel: .06f, 0x6A6E88, edgeColor: 0x3A3A52);
        b.Plate(new(0, 0, .06f), Disc(.52f), halfDepth: .06f, bevel: .02f, 0x45465E);
        b.Plate(new(.62f, .58f, 0), Outline.FromXY(-.30f, -.28f, .30f, -.18f, .16f, .12f, -.12f, .32f), halfDepth: .09f, bevel: .05f, 0x6A6E88,
            edgeColor: 0x3A3A52);
        b.Gloss = .2f;
        b.Tube(Paint.Wood, sides: 8, (new(-.46f, -.46f, 0), .09f), (new(-.90f, -.90f, 0), .12f));
    }

    /// <param name="sign">Drawn on the front; if null, the ribbon runs across it.</param>
    public static void Parcel(MeshBuilder b, Rgba paper, Rgba ribbon, Action? sign = null) => b.At(Yaw(-.3f) * Pitch(.15f), () =>
    {
        b.Gloss = .3f;
        b.Box(new(0, -.24f, 0), half: new(.62f, .52f, .50f), paper, bevel: .05f);
        b.Box(new(0, .34f, 0), half: new(.69f, .14f, .57f), Rgba.Mix(paper, Paint.White, .2f), bevel: .05f);
        b.Gloss = .6f;
        b.Box(new(0, .34f, 0), half: new(.12f, .16f, .59f), ribbon, bevel: .02f);
        for (int side = -1; side <= 1; side += 2)
            b.At(Pitch(PI / 2) * Size(1.3f, .8f, 1) * Roll(.45f * side) * Move(.28f * side, .70f, 0), () =>
                b.Ring(default, radius: .19f, tubeRadius: .085f, ribbon, faces: (14, 6)));
        b.Bead(new(0, .56f, 0), radius: .13f, ribbon);
        if (sign == null) b.Box(new(0, -.24f, 0), half: new(.12f, .53f, .52f), ribbon, bevel: .02f);
        else b.At(Size(.42f) * Move(0, -.28f, .58f), sign);
    });

    /// <summary>A box with somebody peeking out.</summary>
    public static void VisitorBox(MeshBuilder b) => b.At(Yaw(-.25f), () =>
    {
        b.Gloss = .3f;
        b.Box(new(0, -.40f, 0), half: new(.66f, .42f, .50f), 0x9A6AE8, bevel: .05f);
        b.Box(new(0, .14f, 0), half: new(.56f, .20f, .42f), Paint.Ink, bevel: .05f);
        b.At(Roll(.16f) * Move(0, .48f, 0), () => b.Box(default, half: new(.74f, .13f, .56f), 0xC09AF8, bevel: .05f));
        b.Plate(new(0, -.40f, .50f), Outline.Star(5, outer: .28f, inner: .13f), halfDepth: .04f, bevel: .02f, Paint.Gold);
        b.Gloss = 2;
        for (int side = -1; side <= 1; side += 2) b.Ball(new(.08f + .20f * side, .17f, .44f), radius: new(.10f, .13f, .05f), 0xFFF0A0);
    });

    /// <summary>A flat case with a rune standing in it.</summary>
    public static void Casket(MeshBuilder b, Rgba wood, Action rune) => b.At(Pitch(.15f), () =>
    {
        b.Gloss = .5f;
        b.Box(new(0, .14f, -.42f), half: new(.78f, .50f, .07f), wood.Shade(.8f), bevel: .05f);
        b.Box(new(0, -.52f, 0), half: new(.80f, .24f, .44f), wood, bevel: .06f);
        b.Box(new(0, -.32f, 0), half: new(.83f, .05f, .47f), Paint.Gold, bevel: .03f);
        b.Bead(new(0, -.50f, .44f), radius: .10f, Paint.Gold);
        b.At(Size(.62f) * Move(0, .18f, .05f), rune);
    });

    /// <summary>A wooden puppet on strings, with the sign of its camp on its smock.</summary>
    public static void Puppet(MeshBuilder b, Rgba smock, Vector2[] sign, Rgba bar)
    {
        Rgba wood = 0xF0C088;
        b.Gloss = .3f;
        b.At(Roll(.10f) * Move(0, .96f, 0), () => b.Box(default, half: new(.80f, .07f, .07f), bar, bevel: .04f));
        b.Bead(new(0, .36f, 0), radius: .40f, wood, faces: (16, 12));
        b.Drum(new(0, -.66f, 0), radius: .46f, topRadius: .28f, height: .68f, smock, sides: 16);
        b.Plate(new(0, -.32f, .38f), Signs.Scaled(sign, size: .62f), halfDepth: .04f, bevel: .02f, Paint.White);
        for (int side = -1; side <= 1; side += 2)
        {
            Vector3 hand = new(.70f * side, .04f + .10f * side, 0);
            b.Tube(wood, sides: 8, (new(.24f * side, -.10f, 0), .09f), (hand, .08f));
            b.Bead(new(hand.X, hand.Y, 0), radius: .13f, wood);
            b.Tube(Paint.White, sides: 5, (hand, .018f), (new(.70f * side, .96f + .07f * side, 0), .018f));
            b.Bead(new(.20f * side, -.76f, .06f), radius: .15f, wood);
            b.Bead(new(.15f * side, .38f, .35f), radius: .06f, Paint.Ink);
        }
    }
}
