using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Scenes.Town.Details;

namespace Toybox.Content.Scenes.Town;

/// <summary>A stall with a striped awning and a giant coin on its ridge.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a person is 1 unit high. The points of a lathe are (radius, height). A surface is given
/// by functions of u (across) and v (up), both from 0 to 1. A gloss holds for all following solids, until the next one is set. From a gloss
/// of 2 on, parts glow.
/// </remarks>
internal static class ShopHouse
{
    private static readonly Rgba[] Flasks = [0xE0413C, 0x5AB4F0, 0x8CF06A, 0xFFC93F, 0xB86AF8, 0xFF8AD0];

    public static void Add(MeshBuilder b)
    {
        b.Gloss = 0;
        // Base, walls, corner posts and side windows.
        b.Box(new(0, .14f, 0), half: new(1.75f, .14f, 1.45f), Stone, bevel: .05f);
        b.Box(new(0, 1.05f, -.25f), half: new(1.35f, .85f, 1), Cream, bevel: .06f);
        foreach (int side in BothSides)
        {
            b.Box(new(1.33f * side, 1.05f, .74f), half: new(.10f, .86f, .10f), Timber, bevel: .03f);
            b.Box(new(1.33f * side, 1.05f, -1.22f), half: new(.10f, .86f, .10f), Timber, bevel: .03f);
            b.At(Place.Yaw(PI / 2 * side), () => Window(b, -.1f, 1.15f, 1.36f, size: .24f));
        }
        Counter(b);
        Awning(b);
        var roof = new Vector3(0, 1.96f, -.38f);
        b.Gloss = .1f;
        b.Roof(roof, halfX: 1.75f, halfZ: 1.15f, height: .95f, 0xF28A3C, halfRidge: .7f, cornerLift: .16f, faces: (28, 5), undersideColor: 0xB85A28);
        Ridge(b, roof, halfX: 1.75f, halfZ: 1.15f, height: .95f, halfRidge: .7f, cornerLift: .16f, 0xFFC46A);
        Coin(b);
        Goods(b);
    }

    private static void Counter(MeshBuilder b)
    {
        b.Gloss = 2;
        // The lit opening, the counter, and flasks on it.
        b.Box(new(0, 1.05f, .76f), half: new(1.05f, .48f, .02f), 0xFFD08A, bevel: .01f);
        b.Gloss = .1f;
        b.Box(new(0, .62f, 1.05f), half: new(1.25f, .10f, .34f), Timber, bevel: .04f);
        b.Box(new(0, .36f, 1.05f), half: new(1.15f, .22f, .26f), Plank, bevel: .04f);
        for (int i = 0; i < Flasks.Length; i++)
        {
            float x = -.95f + i * .35f;
            b.Gloss = 1;
            b.Ball(new(x, .82f, 1.08f), radius: new(.12f, .13f, .12f), Flasks[i], faces: (8, 6));
            b.Gloss = .1f;
            Post(b, x, .92f, 1.08f, height: .10f, radius: .045f, Cream);
        }
    }

    private static void Awning(MeshBuilder b)
    {
        const float StripeWidth = .375f;
        for (int i = 0; i < 8; i++)
        {
            float left = -4 * StripeWidth + i * StripeWidth;
            Rgba color = i % 2 == 0 ? 0xF2574A : Paint.White;
            // Each stripe ends in a round tongue.
            b.Surface(faces: (2, 5), (u, v) =>
            {
                float tongue = v > .85f ? (v - .85f) * 1.2f * (1 - Abs(u - .5f) * 1.6f) : 0;
                return new(left + (1 - u) * StripeWidth, 2.02f - .62f * v + .10f * Sin(v * PI) - tongue, .70f + .92f * Min(1, v / .9f));
            }, (_, v) => color.Shade(1.04f - .12f * v));
            // The underside.
            b.Surface(faces: (2, 2), (u, v) => new(left + u * StripeWidth, 1.98f - .62f * v, .69f + .90f * v), (_, _) => color.Shade(.7f));
        }
    }

    private static void Coin(MeshBuilder b)
    {
        b.Gloss = 0;
        b.Box(new(0, 2.76f, -.10f), half: new(.10f, .12f, .08f), Timber, bevel: .02f);
        b.At(Place.Move(0, 3.42f, -.10f), () =>
        {
            b.Gloss = .9f;
            b.Plate(default, Outline.Oval(corners: 26, .68f, .68f), halfDepth: .12f, bevel: .05f, Paint.Gold, edgeColor: 0xD8962C);
            b.Gloss = .6f;
            b.Plate(new(0, 0, .05f), Outline.Oval(corners: 24, .50f, .50f), halfDepth: .10f, bevel: .02f, 0xFFDA7A);
            b.Gloss = 0;
            b.Box(new(0, 0, .10f), half: new(.15f, .15f, .08f), 0xB8702C, bevel: .02f);
        });
    }

    private static void Goods(MeshBuilder b)
    {
        // Two crates and a barrel.
        b.Box(new(1.95f, .30f, .95f), half: new(.28f, .30f, .28f), Plank, bevel: .04f);
        b.Box(new(1.98f, .78f, .92f), half: new(.20f, .18f, .20f), LightPlank, bevel: .03f);
        b.Lathe(new(-2, 0, 1), top: Timber, bottom: DarkTimber, sides: 12, (.24f, 0), (.32f, .30f), (.25f, .62f), (.01f, .62f));
        b.Gloss = .6f;
        foreach (float y in (float[])[.18f, .46f]) b.Ring(new(-2, y, 1), radius: .29f, tubeRadius: .03f, Paint.Steel, faces: (12, 4));
        b.Gloss = 0;
    }
}
