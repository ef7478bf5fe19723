using Toybox.Content.Figures.Parts;
using Toybox.Content.Kit;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Figures.Monsters;

/// <summary>A round bat with a friendly face.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a hero is 1.8 units high. Gloss and joint hold for all following solids, until they are
/// set again. Solids without ink have no dark outline.
/// </remarks>
internal static class Bat
{
    public static void Add(MeshBuilder b, MonsterPaint paint)
    {
        b.Joint = Limb.Torso;
        b.Gloss = .15f;
        // Body and belly.
        b.Ball(new(0, 1.0f, 0), radius: new(.42f, .40f, .38f), paint.Main, roundness: .95f, faces: (18, 12), shade: .2f);
        b.Ball(new(0, .82f, .16f), radius: new(.26f, .22f, .24f), paint.Light, faces: (12, 8), shade: .1f);
        Face.Add(b, new(0, 1.06f, .355f), size: .95f, gap: .175f, paint.Eye, paint.Dark, Mood.Merry, mouth: false);
        b.WithoutInk(() =>
        {
            // The open mouth with two fangs.
            b.Ball(new(0, .90f, .395f), radius: new(.09f, .05f, .02f), 0x7A2034, faces: (9, 6), shade: 0);
            for (int side = -1; side <= 1; side += 2)
                b.Horn(new(.05f * side, .925f, .41f), bend: new(.05f * side, .88f, .42f), tip: new(.05f * side, .83f, .41f), radius: .026f,
                    Paint.White, faces: (5, 3));
        });
        for (int side = -1; side <= 1; side += 2)
        {
            b.Gloss = .1f;
            // The ear, its inner side, and a foot.
            b.Horn(new(.22f * side, 1.28f, 0), bend: new(.36f * side, 1.50f, 0), tip: new(.42f * side, 1.74f, 0), radius: .10f, paint.Main,
                faces: (9, 6), flatness: 1.9f, rootExtra: .01f, tipColor: paint.Dark);
            b.Horn(new(.23f * side, 1.32f, .08f), bend: new(.34f * side, 1.46f, .08f), tip: new(.38f * side, 1.62f, .06f), radius: .05f,
                paint.Light, faces: (7, 4), flatness: 1.9f, rootExtra: .01f);
            b.Ball(new(.14f * side, .60f, .10f), radius: new(.07f, .06f, .10f), paint.Dark, faces: (8, 5));
        }
        for (int side = -1; side <= 1; side += 2)
        {
            b.Joint = Limb.Arm(side);
            b.Gloss = .2f;
            // The wing: its skin, built on the right and mirrored for the other side, and the bone along its edge.
            var wing = Outline.FromXY(0, -.10f, .20f, -.06f, .34f, -.26f, .52f, -.10f, .70f, -.22f, .86f, .0f, 1.02f, .44f, .60f, .46f, .22f, .34f);
            // Plates are built around a point that sees the whole outline.
            var middle = new Vector2(.46f, .14f) * new Vector2(side, 1);
            if (side < 0) wing = Outline.Mirrored(wing);
            b.At(Yaw(-.25f * side) * Move(.30f * side + middle.X, .92f + middle.Y, -.08f), () =>
                b.Plate(default, [.. wing.Select(p => p - middle)], halfDepth: .03f, bevel: .02f, paint.Accent, edgeColor: paint.Dark));
            b.Horn(new(.30f * side, 1.0f, -.05f), bend: new(.64f * side, 1.40f, .02f), tip: new(1.26f * side, 1.36f, .24f), radius: .06f,
                paint.Main, faces: (7, 6));
        }
    }
}
