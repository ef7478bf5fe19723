using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Scenes.Town.Details;

namespace Toybox.Content.Scenes.Town;

/// <summary>A pagoda of stacked drums, with a lift before it.</summary>
internal static class HighTower
{
    private const int Floors = 5;
    private static readonly Rgba Eaves = 0x1F6E88;
    private static readonly Vector2[] Pane = Outline.Of(-.17f, -.32f, .17f, -.32f, .17f, .16f, 0, .35f, -.17f, .16f);

    public static readonly Vector3 Lamp = new(0, 9.5f, 0);

    public static void Add(MeshBuilder b)
    {
        b.Gloss = .05f;
        b.Drum(default, 2.1f, 2, .32f, Stone, 24, .06f);
        Steps(b, 0, 0, .32f, 2.25f, .6f, PaleStone, 2);
        float y = .32f;
        for (int floor = 0; floor < Floors; floor++)
        {
            float radius = 1.42f - floor * .135f, height = 1.34f - .05f * floor;
            b.Gloss = .05f;
            b.Lathe(new(0, y, 0), 0xF0ECFF, 0xB8B0E0, 1, 20, (radius, 0), (radius * .97f, height));
            b.Gloss = 2.1f;
            // Only the windows that can be seen; the lift runs before the middle one.
            foreach (int side in (int[])[0, 1, 3, 4])
            {
                float turn = side * PI / 4;
                b.At(Place.Yaw(PI / 2 - turn) * Place.Move(Round(turn, radius * .97f, y + height * .48f)),
                    () => b.Plate(default, Pane, .05f, .02f, floor % 2 == 1 ? WindowLight : 0x8AF0FF, 0x5A4AA8));
            }
            b.Gloss = .12f;
            y += height;
            b.Roof(new(0, y - .10f, 0), radius + .40f, radius + .40f, .40f, floor % 2 == 0 ? 0x2FB5A8 : 0x38A0D8, 0, .14f, 24, 4,
                Eaves, radius * .80f, .8f);
            y += .12f;
        }
        b.Roof(new(0, y + .05f, 0), .95f, .95f, 1.25f, 0x2FB5A8, 0, .15f, 24, 5, Eaves, .05f, .8f);
        b.Gloss = .9f;
        b.Ring(new(0, y + 1.45f, 0), .20f, .05f, Paint.Gold, 14, 5);
        b.Horn(new(0, y + 1.9f, 0), new(0, y + 2.2f, 0), new(0, y + 2.5f, 0), .08f, Paint.Gold, 6, 3);
        b.Gloss = 2.25f;
        b.Bead(0, y + 1.75f, 0, .24f, 0x9AF6FF, 12, 8, 0);
        b.Gloss = .7f;
        foreach (int side in Sides) b.Tube(Paint.Gold, 6, 1, (new(.38f * side, .3f, 2.02f), .05f), (new(.38f * side, y - .3f, 1.30f), .05f));
        b.Gloss = 0;
    }

    /// <summary>The cabin that goes up and down on the golden rails.</summary>
    public static MeshData Lift(float detail)
    {
        var b = new MeshBuilder(detail) { Gloss = .3f };
        b.Box(0, 0, 0, .34f, .40f, .28f, Vermilion, .06f);
        b.Gloss = 2.1f;
        b.Box(0, .02f, .26f, .22f, .24f, .04f, WindowLight, .02f);
        b.Gloss = .8f;
        b.Roof(new(0, .40f, 0), .46f, .40f, .28f, Paint.Gold, 0, .05f, 14, 3);
        return b.Build();
    }

    /// <summary>Where the cabin is at a moment of game time. It rests at both ends.</summary>
    public static Matrix4x4 LiftAt(float time)
    {
        float way = Math.Clamp(.5f - .75f * Cos(time * .45f), 0, 1);
        return Place.Pitch(-.08f) * Place.Move(0, 1.1f + way * 4.6f, 2.02f - way * .52f);
    }
}
