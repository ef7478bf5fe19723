using Toybox.Content.Kit;
using Toybox.Content.Scenes.Battlefields;
using Toybox.Content.Scenes.Town;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Scenes.Maze;

/// <summary>The floating islands of the expedition, from the meadow at the bottom to the crystals at the top.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer. The points of a lathe are (radius, height). A gloss holds for all following solids, until
/// the next one is set. Solids with a gloss of -1 never shine. Solids without ink have no dark outline.
/// </remarks>
internal static class MazeLand
{
    /// <summary>Zone 1 is at the bottom of the map.</summary>
    public const int Zones = 4;

    /// <summary>The colours and plants of the islands in a zone.</summary>
    /// <param name="Court">The free place in the middle.</param>
    /// <param name="Beads">The small balls along the front.</param>
    private sealed record Zone(Rgba Ground, Rgba Rock, Rgba Court, Growth TallPlant, Rgba TallColor, Growth LowPlant, Rgba LowColor, Rgba Beads);

    private static readonly Zone[] Looks =
    [
        new(0x8EDB5A, 0xC89A78, 0xF2DCA8, Growth.Cone, Details.Fir, Growth.Round, Details.Blossom, 0xFFF3A0),
        new(0xF5C872, 0xD0805A, 0xFFF0CC, Growth.Cactus, 0x58B868, Growth.Pillar, 0xF2905C, 0xE0703C),
        new(0xE8F2FF, 0x8AA8D8, 0xBFDCF8, Growth.SnowCone, 0x3F98A0, Growth.Crystal, 0x6AC8F8, 0xFFFFFF),
        new(0x9A7CE0, 0x6A5098, 0xD8C8F8, Growth.Mushroom, 0xF2609A, Growth.Crystal, 0x6AE8D8, 0xFFD98A),
    ];

    /// <summary>An island of the map. Its middle stays free for a site and its guards.</summary>
    public static void Island(MeshBuilder b, int zone)
    {
        var look = Looks[zone - 1];
        Land.Island(b, 0, 0, 0, halfX: 1.55f, halfZ: 1.38f, depth: 1.75f, seed: zone * 3, look.Ground, look.Rock, lip: .16f);
        b.Gloss = -1;
        b.WithoutInk(() => b.Lathe(new(0, 0, .1f), top: look.Court, bottom: look.Court.Shade(.9f), depthRatio: .9f, sides: 28, (1.08f, 0),
            (1.02f, .03f), (.01f, .035f)));
        Growths.Add(b, look.TallPlant, look.TallColor, x: -1.2f, z: -.62f, size: .72f);
        Growths.Add(b, look.LowPlant, look.LowColor, x: 1.22f, z: -.55f, size: .58f);
        foreach (float turn in (float[])[.2f, .62f, 2.5f, 2.95f])
            b.Bead(Details.OnCircle(turn, 1.27f, .05f), radius: .075f, look.Beads, faces: (8, 6));
    }

    /// <summary>A small island for decoration, which nobody can visit.</summary>
    public static void Islet(MeshBuilder b, int zone)
    {
        var look = Looks[zone - 1];
        Land.Island(b, 0, 0, 0, halfX: 1.1f, halfZ: .9f, depth: 1.45f, seed: zone, look.Ground, look.Rock, lip: .14f);
        Growths.Add(b, look.TallPlant, look.TallColor, x: -.35f, z: -.15f, size: 1.05f);
        Growths.Add(b, look.LowPlant, look.LowColor, x: .45f, z: .15f, size: .8f);
    }

    /// <summary>A rope bridge with planks, along the z axis.</summary>
    public static void Bridge(MeshBuilder b)
    {
        const int Planks = 11;
        const float HalfLength = 1.85f;
        b.Gloss = .1f;
        for (int i = 0; i < Planks; i++)
        {
            float z = (i / (Planks - 1f) * 2 - 1) * (HalfLength - .15f);
            Rgba wood = i % 2 == 0 ? 0xF0B878 : Details.LightPlank;
            b.At(Yaw(.05f * Sin(i * 2.4f)) * Move(0, 0, z), () => b.Box(default, half: new(.44f, .04f, .135f), wood, bevel: .03f));
        }
        foreach (int side in Details.BothSides)
        {
            b.Tube(Paint.Ivory, sides: 6, (new(side * .36f, .1f, -HalfLength), .04f), (new(side * .31f, .1f, 0), .04f),
                (new(side * .36f, .1f, HalfLength), .04f));
            foreach (int end in Details.BothSides) b.Bead(new(side * .38f, .15f, end * HalfLength), radius: .11f, Details.Vermilion);
        }
    }
}
