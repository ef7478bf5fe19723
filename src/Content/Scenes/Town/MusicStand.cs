using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Scenes.Town.Details;

namespace Toybox.Content.Scenes.Town;

/// <summary>A round stage with a giant horn that plays records. Its four columns dance to the music.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a person is 1 unit high. The points of a lathe are (radius, height). A gloss holds for
/// all following solids, until the next one is set. From a gloss of 2 on, parts glow.
/// </remarks>
internal static class MusicStand
{
    public static void Add(MeshBuilder b)
    {
        b.Gloss = .1f;
        // Two round steps with lights around.
        b.Drum(default, radius: 1.85f, topRadius: 1.78f, height: .22f, 0xF28AA0, sides: 28, bevel: .05f);
        b.Drum(new(0, .22f, 0), radius: 1.50f, topRadius: 1.44f, height: .16f, Cream, sides: 26, bevel: .05f);
        b.Gloss = 2.1f;
        for (int i = 0; i < 10; i++)
            b.Ball(OnCircle(i * PI / 5, 1.66f, .26f), radius: new(.07f), i % 2 == 0 ? 0xFFE27A : 0x9AF0FF, faces: (6, 4), shade: 0);
        b.Gloss = .15f;
        // The record player: case, golden lid, record and its label.
        b.Box(new(0, .66f, -.1f), half: new(.62f, .28f, .52f), 0xB8683A, bevel: .06f);
        b.Gloss = .5f;
        b.Box(new(0, .95f, -.1f), half: new(.68f, .04f, .58f), Paint.Gold, bevel: .02f);
        b.Drum(new(.05f, .99f, -.05f), radius: .42f, topRadius: .42f, height: .05f, 0x3A2E4E, sides: 20, bevel: .01f);
        b.Drum(new(.05f, 1.03f, -.05f), radius: .14f, topRadius: .14f, height: .03f, 0xF2574A, sides: 12, bevel: .01f);
        b.Gloss = .9f;
        // The bent pipe to the horn.
        b.Tube(Paint.Gold, sides: 9, (new(-.35f, 1, -.45f), .07f), (new(-.42f, 1.35f, -.55f), .08f), (new(-.32f, 1.75f, -.45f), .11f),
            (new(-.10f, 2, -.15f), .17f));
        b.At(Place.Pitch(1.02f) * Place.Yaw(.32f) * Place.Move(-.12f, 1.98f, -.18f), () => Horn(b));
    }

    private static void Horn(MeshBuilder b)
    {
        b.Lathe(default, top: 0xFFE08A, bottom: Paint.Gold, sides: 22, (.13f, -.1f), (.20f, .22f), (.34f, .50f), (.60f, .74f), (.92f, .86f));
        b.Gloss = .3f;
        b.Lathe(default, top: 0xE0703C, bottom: 0xB84A2C, sides: 22, (.92f, .86f), (.58f, .78f), (.30f, .54f), (.16f, .24f), (0, .05f));
        b.Gloss = .8f;
        b.Ring(new(0, .86f, 0), radius: .92f, tubeRadius: .055f, 0xFFE9A0, faces: (22, 5));
    }

    /// <summary>One of the columns that dance, one unit high.</summary>
    public static MeshData Column(Rgba color, float detail)
    {
        var b = new MeshBuilder(detail) { Gloss = 2.05f };
        b.Box(new(0, .5f, 0), half: new(.11f, .5f, .11f), color, bevel: .03f);
        return b.Build();
    }

    public static MeshData Note(Rgba color, float detail)
    {
        var b = new MeshBuilder(detail) { Gloss = .5f };
        b.At(Place.Roll(.3f), () => b.Ball(default, radius: new(.17f, .12f, .08f), color, faces: (8, 6)));
        b.Box(new(.14f, .30f, 0), half: new(.03f, .32f, .03f), color, bevel: .01f);
        b.Horn(new(.14f, .60f, 0), bend: new(.36f, .52f, 0), tip: new(.34f, .26f, 0), radius: .05f, color, faces: (5, 4));
        return b.Build();
    }
}
