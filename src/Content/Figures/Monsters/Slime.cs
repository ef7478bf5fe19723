using Toybox.Content.Figures.Parts;
using Toybox.Content.Kit;

namespace Toybox.Content.Figures.Monsters;

/// <summary>A slime: a drop of jelly with a face.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a hero is 1.8 units high. The points of a lathe are (radius, height). Gloss and joint
/// hold for all following solids, until they are set again. From a gloss of 2 on, parts glow. Solids without ink have no dark outline.
/// </remarks>
internal static class Slime
{
    /// <summary>The accent colour that only the king of the slimes (boss7) has.</summary>
    private static readonly Rgba KingsGold = 0xF2C04A;

    public static void Add(MeshBuilder b, MonsterPaint paint)
    {
        b.Joint = Limb.Torso;
        b.Gloss = 1;
        b.Lathe(default, top: paint.Main, bottom: paint.Dark, depthRatio: .95f, sides: 26, (.50f, 0), (.72f, .02f), (.78f, .12f), (.74f, .34f),
            (.60f, .62f), (.40f, .82f), (.18f, .93f), (0, .95f));
        b.Gloss = .6f;
        for (int i = 0; i < 5; i++)
            b.Ball(new(MathF.Cos(i * 1.3f) * .74f, .07f, MathF.Sin(i * 1.3f) * .70f), radius: new(.17f, .10f, .17f), paint.Main.Shade(.85f),
                faces: (10, 6));
        b.WithoutInk(() =>
        {
            b.Gloss = 2;
            b.Ball(new(-.34f, .74f, .36f), radius: new(.09f, .05f, .05f), Paint.White, faces: (8, 6), shade: 0);
        });
        Face.Add(b, new(0, .50f, .645f), size: 1.15f, gap: .21f, paint.Eye, paint.Dark.Shade(.8f), curve: .30f);
        b.Joint = Limb.Head;
        b.Gloss = .2f;
        // The king wears a crown, the others two leaves.
        if (paint.Accent == KingsGold)
        {
            b.At(Place.Size(.95f) * Place.Move(0, .93f, 0), () => HatParts.Crown(b, paint.Eye));
            return;
        }
        b.Horn(new(0, .90f, 0), bend: new(0, 1.1f, 0), tip: new(.06f, 1.16f, 0), radius: .04f, paint.Accent, faces: (6, 4));
        for (int side = -1; side <= 1; side += 2)
            b.Horn(new(.03f, 1.10f, 0), bend: new(.2f * side, 1.28f, .02f), tip: new(.36f * side, 1.16f, .04f), radius: .05f, paint.Light,
                faces: (8, 5), flatness: 2.0f);
    }
}
