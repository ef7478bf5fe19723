using Toybox.Content.Kit;
using static System.MathF;

namespace Toybox.Content.Figures.Parts;

/// <summary>The horns and ears of heroes.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a hero is 1.8 units high. Gloss and joint hold for all following solids, until they are
/// set again.
/// </remarks>
internal static class HornParts
{
    public static void Add(MeshBuilder b, HeroLook look)
    {
        for (int side = -1; side <= 1; side += 2)
        {
            AddEar(b, look, side);
            AddHorn(b, look.Horns, side);
        }
    }

    private static void AddHorn(MeshBuilder b, Horns kind, int side)
    {
        b.Joint = Limb.Hair;
        b.Gloss = .35f;
        if (kind == Horns.Bull)
            b.Horn(new(.30f * side, 1.66f, .02f), bend: new(.66f * side, 1.72f, .05f), tip: new(.58f * side, 2.08f, .10f), radius: .115f,
                Paint.Ivory, faces: (9, 7), tipColor: 0xD09A6A);
    }

    private static void AddEar(MeshBuilder b, HeroLook look, int side)
    {
        var (skin, hair) = (look.Paint.Skin, look.Paint.Hair);
        // Human ears move with the head. Those of animals stand on the hair and sway with it.
        b.Joint = look.Ears is Ears.Round or Ears.Pointed ? Limb.Head : Limb.Hair;
        b.Gloss = .1f;
        switch (look.Ears)
        {
            case Ears.Round when b.HasSmallParts:
                b.Ball(new(.47f * side, 1.20f, -.02f), radius: new(.07f, .10f, .06f), skin.Shade(.97f), faces: (10, 6));
                break;
            case Ears.Pointed:
                b.Horn(new(.42f * side, 1.20f, 0), bend: new(.60f * side, 1.22f, -.02f), tip: new(.74f * side, 1.40f, -.08f), radius: .07f, skin,
                    faces: (7, 4), flatness: 1.6f);
                break;
            case Ears.Fox:
                b.Horn(new(.28f * side, 1.62f, -.02f), bend: new(.40f * side, 1.86f, 0), tip: new(.47f * side, 2.06f, -.02f), radius: .10f, hair,
                    faces: (9, 6), flatness: 2.0f, rootExtra: .01f, tipColor: hair.Shade(.62f));
                b.Horn(new(.30f * side, 1.66f, .08f), bend: new(.38f * side, 1.80f, .09f), tip: new(.43f * side, 1.94f, .06f), radius: .05f,
                    0xFFE0D0, faces: (7, 4), flatness: 1.9f, rootExtra: .01f);
                break;
            case Ears.Bear:
                b.Ball(new(.38f * side, 1.74f, -.04f), radius: new(.17f, .17f, .09f), hair, faces: (12, 8));
                b.Ball(new(.38f * side, 1.73f, .03f), radius: new(.10f, .10f, .05f), 0xFFD0B8, faces: (10, 6));
                break;
        }
    }
}
