/*
 * Builds the ground of the town's two areas as meshes, the garden objects on them, the bridge and
 * a far island, and gives the places of the clouds and far islands. Each mesh method creates its
 * own builder for the wanted detail, lets the private helpers add to it, and returns the result.
 * The methods can be called in any order, because they share only constants and read-only tables.
 * Ground and garden are separate meshes, so their heights and outlines must be changed together.
 */
using Toybox.Content.Kit;
using Toybox.Content.Scenes.Battlefields;
using static System.MathF;
using static Toybox.Content.Scenes.Town.Details;

namespace Toybox.Content.Scenes.Town;

/// <summary>
/// The ground of the town's two areas (west and east) with its plants, the bridge between them, and everything that floats around them.
/// </summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a person is 1 unit high. The points of a lathe are (radius, height). A gloss holds for
/// all following solids, until the next one is set. Solids with a gloss of -1 never shine.
/// </remarks>
internal static class Districts
{
    /// <summary>The x coordinate of the middle of the eastern area; that of the western one is 0.</summary>
    public const float East = 17;

    /// <summary>The heights of the two terraces above the lowest ground.</summary>
    private const float Terrace = .85f, High = 1.7f;
    private static readonly Rgba Grass = 0x86CF56, LightGrass = 0x9BDD66, JadeGrass = 0x7CCB6A, LightJade = 0x92D97A, Rock = 0xC9A27E,
        PaleRock = 0xEBD3B0, StepStone = 0xF6EBD6;

    // The seeds for the random places of flowers and grass.
    private const uint WestSeed = 1, EastSeed = 2;

    /// <summary>
    /// X and Z are coordinates in the town. Y must be the height of the ground at that place,
    /// because nothing looks it up: after a terrace is moved, its trees would float or sink.
    /// </summary>
    private static readonly (float X, float Y, float Z, float Size, Growth Kind, Rgba Color)[] WestTrees =
    [
        (-5, Terrace, -4.6f, 1.15f, Growth.Round, Leaf), (-4.4f, Terrace, -6.6f, 1, Growth.Cone, Fir),
        (4.8f, Terrace, -5.2f, 1.15f, Growth.Round, Blossom),
        (4, High, -7.6f, .9f, Growth.Cone, Fir), (-3.6f, High, -8, 1, Growth.Round, Blossom), (3.3f, High, -9, .8f, Growth.Round, Leaf),
        (-5.4f, 0, 5.8f, .9f, Growth.Cone, Fir), (5.2f, 0, 8.2f, 1.15f, Growth.Round, Leaf), (4.2f, 0, 9.9f, .85f, Growth.Round, Blossom),
        (-2.4f, 0, 10.3f, .95f, Growth.Round, Leaf), (-5.3f, 0, 2.2f, .8f, Growth.Cone, Fir), (5.6f, 0, 1.9f, .8f, Growth.Cone, Fir),
        (2.2f, 0, 8.6f, .6f, Growth.Round, Blossom), (-1.9f, Terrace, 1.7f, .5f, Growth.Round, Blossom),
        (2, Terrace, 1.75f, .5f, Growth.Round, Blossom),
    ];

    /// <summary>
    /// X already contains the offset of the eastern area, unlike the lamps and the meadow, which
    /// add it themselves: 12.3 is 4.7 to the left of its middle.
    /// </summary>
    private static readonly (float X, float Y, float Z, float Size, Growth Kind, Rgba Color)[] EastTrees =
    [
        (12.3f, Terrace, -5.2f, 1.1f, Growth.Cone, Fir), (21.8f, Terrace, -4.6f, 1.1f, Growth.Round, Leaf),
        (20.6f, Terrace, -7, 1.2f, Growth.Cone, Fir),
        (13.3f, High, -9.2f, .9f, Growth.Round, Leaf), (19, High, -9.4f, .85f, Growth.Round, Blossom), (22.3f, 0, 8.6f, .9f, Growth.Round, Leaf),
        (21.4f, 0, 2, .7f, Growth.Cone, Fir), (12, 0, 1.6f, .75f, Growth.Cone, Fir), (13, 0, 9.4f, .95f, Growth.Round, Blossom),
        (18.6f, 0, 10, .8f, Growth.Round, Leaf), (15.2f, 0, 8.2f, .55f, Growth.Round, Blossom),
    ];

    public static MeshData West(float detail)
    {
        var b = new MeshBuilder(detail);
        Land.Island(b, 0, 0, 1.2f, halfX: 6.1f, halfZ: 10.4f, depth: 6.5f, seed: 1, Grass, Rock, sides: 44);
        // The depth of .9 is slightly more than the .85 between two levels, so the foot of a
        // terrace sinks .05 into the ground below and leaves no gap.
        Land.Island(b, 0, Terrace, -2.9f, halfX: 5.7f, halfZ: 5.6f, depth: .9f, seed: 3, LightGrass, PaleRock, sides: 36, lip: .03f);
        Land.Island(b, 0, High, -6.7f, halfX: 4.1f, halfZ: 3.1f, depth: .9f, seed: 5, Grass, PaleRock, sides: 30, lip: .03f);
        // The points are (x, z). This path leads from the plaza to the lower steps; the side paths
        // end in front of buildings, so they have to follow when a position in Building.All
        // changes.
        Land.Path(b, y: 0, halfWidth: .62f, (0, 9.4f), (.2f, 7.5f), (0, 4.5f), (0, 3.4f));
        Land.Path(b, y: 0, halfWidth: .42f, (.1f, 6.5f), (1.3f, 6.4f), (2.6f, 6.1f));
        Land.Path(b, y: 0, halfWidth: .42f, (.1f, 5.6f), (-1.2f, 5.4f), (-2.6f, 5.2f));
        Land.Path(b, Terrace, halfWidth: .55f, (0, 2.2f), (0, 0), (0, -2.4f), (0, -3.4f));
        Land.Path(b, Terrace, halfWidth: .40f, (0, .6f), (1.4f, .7f), (3, .5f));
        Land.Path(b, Terrace, halfWidth: .40f, (0, .3f), (-1.5f, .5f), (-3.2f, .4f));
        Plaza(b, middle: 0);
        return b.Build();
    }

    /// <summary>The objects on the ground. They have outlines, and the ground has none.</summary>
    public static MeshData WestGarden(float detail)
    {
        var b = new MeshBuilder(detail);
        // Three steps up to each terrace. They end below its edge, because the terrace itself is the fourth.
        Steps(b, x: 0, bottom: 0, top: .64f, z: 3.65f, halfWidth: .72f, StepStone, count: 3);
        // The top is again .64 above the bottom: .85 + .64 = 1.49. The remaining .21 up to the
        // high terrace is about one more step of .64 / 3.
        Steps(b, x: 0, Terrace, top: 1.49f, z: -2.85f, halfWidth: .72f, StepStone, count: 3);
        Pond(b, x: -4, z: 8.3f);
        foreach (var (x, z) in ((float, float)[])[(-.95f, 3.9f), (.95f, 3.9f), (-.95f, -2.5f), (.95f, -2.5f), (-.85f, 9.4f), (1, 9.2f)])
            Lamp(b, x, z < 0 ? Terrace : 0, z, light: 0xFFE08A);
        Plant(b, WestTrees);
        Meadow(b, middle: 0, WestSeed);
        return b.Build();
    }

    /// <summary>
    /// The offset of the eastern area is already in the vertices, so whoever places this mesh must
    /// not add it again.
    /// </summary>
    public static MeshData EastSide(float detail)
    {
        var b = new MeshBuilder(detail);
        Land.Island(b, East, 0, 1.2f, halfX: 6, halfZ: 10.2f, depth: 6.5f, seed: 7, JadeGrass, Rock, sides: 44);
        Land.Island(b, East, Terrace, -3.2f, halfX: 5.6f, halfZ: 5.8f, depth: .9f, seed: 9, LightJade, PaleRock, sides: 36, lip: .03f);
        Land.Island(b, East - .6f, High, -8, halfX: 3.6f, halfZ: 2.5f, depth: .9f, seed: 11, JadeGrass, PaleRock, sides: 30, lip: .03f);
        Land.Path(b, y: 0, halfWidth: .55f, (East, 9.3f), (East - .2f, 7.5f), (East, 4.6f), (East, 3.4f));
        Land.Path(b, y: 0, halfWidth: .40f, (East, 6.9f), (East + 1.6f, 7.2f), (East + 2.8f, 6.9f));
        Land.Path(b, y: 0, halfWidth: .40f, (East, 6), (East - 1.3f, 5.9f), (East - 2.4f, 5.6f));
        Plaza(b, East);
        return b.Build();
    }

    public static MeshData EastGarden(float detail)
    {
        var b = new MeshBuilder(detail);
        Steps(b, East, bottom: 0, top: .64f, z: 3.65f, halfWidth: .8f, StepStone, count: 3);
        foreach (var (x, z) in ((float, float)[])[(-1, 4.4f), (1, 4.4f), (-.9f, 9.2f), (.9f, 9.2f)]) Lamp(b, East + x, 0, z, light: 0x9AF0FF);
        Plant(b, EastTrees);
        Meadow(b, East, EastSeed);
        return b.Build();
    }

    /// <summary>
    /// The bridge reaches from x = 5.4 to 11.6, while the areas end at about 6.1 and 11, so both
    /// ends rest on the ground. Moving or resizing an area means adjusting these constants.
    /// </summary>
    public static MeshData Bridge(float detail)
    {
        // It runs along the x axis, and rises in the middle.
        const float From = 5.4f, Long = 6.2f, Z = 3.2f;
        var b = new MeshBuilder(detail) { Gloss = .05f };
        for (int i = 0; i < 15; i++)
        {
            // Divided by 14, not 15, so that the last plank gets exactly t = 1 and lies at the
            // eastern end.
            float t = i / 14f;
            // Each plank is first tilted around its own middle and then moved. The tilt goes from
            // .275 in the west through 0 at the top to -.275 in the east, and so follows the arch.
            b.At(Place.Roll((.5f - t) * .55f) * Place.Move(From + t * Long, .05f + Sin(t * PI) * .75f, Z), () =>
                b.Box(default, half: new(.19f, .06f, .72f), i % 2 == 0 ? LightPlank : Plank, bevel: .02f));
        }
        foreach (int side in BothSides)
        {
            // Rail, posts and planks repeat the same arch, Sin(t * PI) * .75. If it changes in one
            // of them, the others no longer fit.
            b.Tube(Vermilion, sides: 6,
                [.. Enumerable.Range(0, 9).Select(i => (new Vector3(From + i / 8f * Long, .60f + Sin(i / 8f * PI) * .75f, Z + .74f * side), .06f))]);
            for (int i = 0; i < 5; i++)
            {
                // Five posts at quarters of the length; they meet every second of the rail's nine
                // points.
                float t = i / 4f, x = From + t * Long, y = Sin(t * PI) * .75f;
                // Needed in every round, because the bead below leaves a gloss of .7 behind.
                b.Gloss = .05f;
                Post(b, x, y + .02f, Z + .74f * side, height: .72f, radius: .08f, Vermilion);
                b.Gloss = .7f;
                b.Bead(new(x, y + .80f, Z + .74f * side), radius: .10f, Paint.Gold, faces: (7, 5));
            }
        }
        return b.Build();
    }

    /// <summary>Place and size of every cloud: a sea below, and some between and above the islands.</summary>
    public static IEnumerable<(Vector3 At, float Size)> Clouds()
    {
        // Created anew for each enumeration, with a fixed seed. Another order or number of draws
        // moves all the clouds that follow.
        var dice = new Dice(4);
        for (int i = 0; i < 26; i++)
        {
            float x = -22 + dice.Value() * 62, z = -34 + dice.Value() * 48;
            // With draws from 0 to 1, the height lies between -9 and -14, and 3 lower for z above
            // 0. That keeps the sea below the islands, whose depth is 6.5.
            yield return (new(x, -9 - dice.Value() * 5 - (z > 0 ? 3 : 0), z), 2 + dice.Value() * 2.2f);
        }
        foreach (var (x, y, z, size) in ((float, float, float, float)[])
            [(-7.5f, .5f, 8.5f, .8f), (8.6f, -2.2f, 8.4f, 1.1f), (24.6f, .6f, 7.4f, .9f), (-6.8f, 3.5f, -9, .9f), (7.6f, 2.8f, -11, 1),
                (23.5f, 4.2f, -11, 1), (9, -1, -4, .9f), (13.5f, 8, -16, 1.3f), (-3.5f, 8.2f, -18, 1.5f)])
            yield return (new(x, y, z), size);
    }

    /// <summary>
    /// FarIsland builds its mesh around the origin and knows nothing of these places and sizes;
    /// they have to be applied to the finished mesh.
    /// </summary>
    public static readonly (Vector3 At, float Size)[] FarIslands = [(new(-8.5f, -12, -48), .9f), (new(7.5f, -9, -56), .75f),
        (new(24.5f, -11, -50), .9f), (new(36, -10, -44), .9f)];

    /// <summary>A pale island in the haze.</summary>
    public static MeshData FarIsland(float detail)
    {
        // The haze is mixed into the colours themselves, so each colour of this mesh has to pass
        // through here, or it would stand out from the distance.
        static Rgba Far(Rgba color) => Rgba.Mix(color, 0xC4D6FF, .42f);
        var b = new MeshBuilder(detail);
        Land.Island(b, 0, 0, 0, halfX: 4.2f, halfZ: 3.2f, depth: 5, seed: 2, Far(0x9AD87A), Far(0xC0A0B0), sides: 22);
        Growths.Add(b, Growth.Round, Far(Leaf), x: 0, z: 0, size: 2.4f);
        Growths.Add(b, Growth.Round, Far(Blossom), x: 2, z: .6f, size: 1.7f);
        Growths.Add(b, Growth.Cone, Far(Fir), x: -2.1f, z: .2f, size: 2);
        return b.Build();
    }

    private static void Plant(MeshBuilder b, (float X, float Y, float Z, float Size, Growth Kind, Rgba Color)[] trees)
    {
        // Growths.Add takes only x and z, so the height of the ground comes from the move around
        // it.
        foreach (var tree in trees) b.At(Place.Move(0, tree.Y, 0), () => Growths.Add(b, tree.Kind, tree.Color, tree.X, tree.Z, tree.Size));
    }

    private static void Pond(MeshBuilder b, float x, float z)
    {
        b.Gloss = .9f;
        // The water is an oval of 1.15 by 1.15 * .75 = .86. The stones below stand on 1.22 by .93,
        // about .07 further out, and hide its edge; change both together.
        b.Lathe(new(x, .02f, z), top: 0x7AE0F0, bottom: 0x4AB8E8, depthRatio: .75f, sides: 22, (1.15f, 0), (.6f, .02f), (.01f, .02f));
        b.Gloss = 0;
        for (int i = 0; i < 11; i++)
            b.Ball(new(x + Cos(i * 2 * PI / 11) * 1.22f, .06f, z + Sin(i * 2 * PI / 11) * .93f), radius: new(.26f, .16f, .22f),
                i % 2 == 0 ? Stone : DarkStone, roundness: .8f, faces: (8, 5), shade: .3f);
    }

    /// <summary>The round place in front.</summary>
    private static void Plaza(MeshBuilder b, float middle)
    {
        // Stays set for all that is added afterwards, so the plaza comes last in both grounds.
        b.Gloss = -1;
        b.Lathe(new(middle, .03f, 9.3f), top: 0xFBEFD2, bottom: 0xE8CE98, depthRatio: .8f, sides: 22, (1.25f, 0), (1.15f, .03f), (.02f, .03f));
        // The first disc ends at .03 + .03 = .06. This one starts at .065, just above it, so that
        // the two surfaces don't lie in the same plane and flicker.
        b.Lathe(new(middle, .065f, 9.3f), top: 0xFFC98A, bottom: 0xFFC98A, depthRatio: .8f, sides: 18, (.75f, 0), (.62f, .005f));
    }

    /// <summary>Flowers, grass, bushes and a fence.</summary>
    private static void Meadow(MeshBuilder b, float middle, uint seed)
    {
        b.Gloss = 0;
        Rgba[] petals = [0xFFFFFF, 0xFFD65A, 0xFF8AB0, 0xC79AF8];
        // The seed also tells which area this is. If the east got the same seed as the west, its
        // flowers and fence would leave a gap for a pond too.
        bool hasPond = seed == WestSeed;
        var dice = new Dice(seed);
        // Flowers, and every third time a tuft of grass.
        for (int i = 0; i < 46; i++)
        {
            // Both draws come before the tests, so a skipped round uses them up as well, and
            // changing a test doesn't move the other plants. Skipped rounds aren't repeated: 46 is
            // the upper limit.
            float x = -5.2f + dice.Value() * 10.4f, z = 3.6f + dice.Value() * 6.8f;
            // An ellipse inside the island's edge, about 4.8 by 8.7 around z = 1.2. For example,
            // (3, 6) gives .33 + .26 = .59 and stays; (4, 8) gives .59 + .53 = 1.12 and is
            // dropped.
            bool isOnPath = Abs(x) < .9f, isOutside = x * x / 27 + (z - 1.2f) * (z - 1.2f) / 88 > .86f;
            if (isOnPath || isOutside || hasPond && x < -2.6f && z > 7) continue;
            if (i % 3 != 0) b.Ball(new(middle + x, .07f, z), radius: new(.075f, .055f, .075f), petals[i % 4], faces: (5, 3), shade: 0);
            else
                for (int k = 0; k < 3; k++)
                    b.Horn(new(middle + x + k * .06f, 0, z), bend: new(middle + x + k * .07f, .12f, z),
                        tip: new(middle + x + k * .12f - .06f, .24f, z), radius: .04f, 0x5FB84A, faces: (4, 2));
        }
        // Bushes at the foot of the terrace, except at the steps.
        for (int i = 0; i < 9; i++)
        {
            // The angles run from .41 to 2.73, with i = 4 exactly at PI / 2, in the middle of the
            // steps. The test below drops i = 3, 4 and 5, since the neighbours are only .29 away;
            // six bushes remain.
            float turn = (i + .5f) / 9 * 2.6f + .27f;
            if (Abs(turn - PI / 2) < .33f) continue;
            b.Ball(new(middle + Cos(turn) * 5.1f, .10f, -2.9f + Sin(turn) * 5.75f), radius: new(.34f + .08f * (i % 2), .27f, .28f),
                i % 3 == 1 ? Blossom : 0x5FBF5A, faces: (8, 5), shade: .35f);
        }
        // The posts of the fence along the front.
        for (int i = 0; i < 15; i++)
        {
            // Pow gives NaN for a negative base with a broken exponent, hence the absolute value
            // with the sign put back. The exponent .8 bulges the curve out beyond an ellipse.
            // Below, the sine needs no such care, because the angle stays between .42 and 2.72,
            // where it is positive.
            float turn = .42f + i / 14f * 2.3f, x = Sign(Cos(turn)) * Pow(Abs(Cos(turn)), .8f) * 5.5f;
            // Leaves the front open at the pond. This limit and the one for the flowers are fixed
            // numbers, so they must follow if the pond is moved.
            if (hasPond && x < -2.5f) continue;
            b.Box(new(middle + x, .22f, 1.2f + Pow(Sin(turn), .8f) * 9.7f), half: new(.07f, .26f, .07f), Cream, bevel: .02f);
        }
    }
}
