/*
 * Builds the meshes that GlobeScene puts on the globe: a city picked by its number, a flag and a
 * cloud cover. Build lays a round base, picks roof colour and shape from the number, and hands one
 * MeshBuilder to the method for that shape. Village, Castle and Palace put their houses and towers
 * together from Hut, while Pagoda stacks its own storeys. Since they share the builder, a gloss
 * set in one method is still in force after it returns.
 */
using Toybox.Content.Kit;
using Toybox.Content.Scenes.Battlefields;
using Toybox.Content.Scenes.Town;
using static Toybox.Content.Scenes.Town.Details;

namespace Toybox.Content.Scenes.Globe;

/// <summary>The small cities on the story's globe, one for each chapter: four shapes in five colours.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer. The points of a lathe are (radius, height). A gloss holds for all following solids, until
/// the next one is set.
/// </remarks>
internal static class GlobeCity
{
    private static readonly Rgba[] Roofs = [0xF2604A, 0x3F86E8, 0xF2A03C, 0x7A5CD8, 0x2FB5A8];

    /// <summary>
    /// The number counts from 0 and must not be negative, as its remainder is an index into Roofs.
    /// Number 6 gives roof 1 and shape 2, a blue pagoda; a pair of shape and colour recurs only
    /// after 20 cities.
    /// </summary>
    public static MeshData Build(int number, float detail)
    {
        var b = new MeshBuilder(detail) { Gloss = .1f };
        // The top is at -.25 + .32 = .07, so walls that start at 0 stand a little inside the base
        // and leave no gap.
        b.Drum(new(0, -.25f, 0), radius: 1.25f, topRadius: 1.2f, height: .32f, 0xF6E6C4, sides: 16, bevel: .06f);
        var roof = Roofs[number % Roofs.Length];
        switch (number % 4)
        {
            case 0: Village(b, roof); break;
            case 1: Castle(b, roof); break;
            case 2: Pagoda(b, roof); break;
            default: Palace(b, roof); break;
        }
        return b.Build();
    }

    /// <summary>White, so that its material can colour it.</summary>
    public static MeshData Flag(float detail)
    {
        // All cities share this mesh; PathMarks colours each flag through its own material.
        var b = new MeshBuilder(detail);
        Growths.Flag(b, height: 1.3f, Paint.White, size: 1.3f);
        return b.Build();
    }

    /// <summary>The clouds that hide a city that isn't unlocked yet.</summary>
    public static MeshData Clouds(float detail)
    {
        var b = new MeshBuilder(detail);
        Land.Cloud(b, default, size: 1, seed: 3);
        Land.Cloud(b, new(.5f, .1f, .7f), size: .7f, balls: 3, seed: 5);
        return b.Build();
    }

    private static void Village(MeshBuilder b, Rgba roof)
    {
        Hut(b, x: 0, z: -.2f, size: 1.25f, roof, height: 1);
        Hut(b, x: -.70f, z: .30f, size: .85f, roof.Shade(1.1f));
        Hut(b, x: .70f, z: .25f, size: .9f, roof.Shade(.9f));
        Growths.Add(b, Growth.Round, Leaf, x: .1f, z: .75f, size: .55f);
    }

    private static void Castle(MeshBuilder b, Rgba roof)
    {
        foreach (int x in BothSides)
            foreach (int z in BothSides) Hut(b, x: .62f * x, z: .55f * z, size: .62f, roof, height: 1.7f);
        b.Box(new(0, .5f, 0), half: new(.58f, .5f, .52f), 0xF0ECFF, bevel: .05f);
        // The walls end at 1.75 * .95 = 1.66, well above the block and the corner towers, whose
        // walls end at 1.05.
        Hut(b, x: 0, z: 0, size: .95f, roof, height: 1.75f);
    }

    private static void Pagoda(MeshBuilder b, Rgba roof)
    {
        b.Gloss = .1f;
        // Storeys are .62 apart but walls only .5 high; the roof between them hides the gap.
        for (int i = 0; i < 3; i++)
        {
            b.Drum(new(0, .06f + i * .62f, 0), radius: .58f - .13f * i, topRadius: .55f - .13f * i, height: .5f, Cream, sides: 10, bevel: .03f);
            b.Roof(new(0, .50f + i * .62f, 0), halfX: .95f - .20f * i, halfZ: .95f - .20f * i, height: .34f, roof, cornerLift: .12f,
                faces: (16, 3), undersideColor: roof.Shade(.7f), halfTop: .2f);
        }
        b.Bead(new(0, 2, 0), radius: .12f, Paint.Gold, faces: (6, 5));
    }

    private static void Palace(MeshBuilder b, Rgba roof)
    {
        b.Gloss = .4f;
        // The domes come before the towers, because Hut changes the gloss.
        b.Ball(new(0, .55f, 0), radius: new(.62f), roof, faces: (12, 8), shade: .2f);
        b.Ball(new(0, 1.2f, 0), radius: new(.08f, .22f, .08f), Paint.Gold, faces: (6, 5));
        foreach (int side in BothSides) Hut(b, x: .85f * side, z: .2f, size: .55f, roof.Shade(1.1f), height: 1.6f);
    }

    /// <summary>
    /// The height is a multiple of size, not a length.
    /// </summary>
    private static void Hut(MeshBuilder b, float x, float z, float size, Rgba roof, float height = .8f)
    {
        b.Gloss = .05f;
        b.Drum(new(x, 0, z), radius: .34f * size, topRadius: .34f * size, height: height * size, Cream, sides: 10, bevel: .03f);
        b.Gloss = .15f;
        // The eaves reach .50 * size, beyond the wall's .34 * size, and the last radius of 0
        // closes the tip.
        b.Lathe(new(x, height * size, z), top: roof.Shade(1.1f), bottom: roof.Shade(.8f), sides: 11, (.10f, -.02f), (.50f * size, -.04f),
            (.48f * size, .04f), (.12f * size, .55f * size), (0, .62f * size));
    }
}
