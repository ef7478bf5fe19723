using Toybox.Content.Kit;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Figures.Parts;

/// <summary>Eyes, brows, cheeks and mouth, for heroes and monsters alike. Faces have no dark outline ("ink").</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a hero is 1.8 units high. A gloss holds for all following solids, until the next one is
/// set.
/// </remarks>
internal static class Face
{
    /// <param name="at">The point between the eyes, on the skin.</param>
    /// <param name="gap">The distance from there to each eye.</param>
    /// <param name="curve">How far the eyes are turned sideways; more for a rounder head.</param>
    public static void Add(MeshBuilder b, Vector3 at, float size, float gap, Rgba eye, Rgba brow, Mood mood = Mood.Calm,
        bool cheeks = true, bool mouth = true, float curve = .42f)
    {
        float gloss = b.Gloss;
        var (browTurn, browHeight, browThickness) = mood switch
        {
            Mood.Angry => (.38f, .145f, .026f),
            Mood.Merry => (-.10f, .195f, .018f),
            _ => (.14f, .175f, .018f),
        };
        b.Gloss = 0;
        b.WithoutInk(() =>
        {
            for (int side = -1; side <= 1; side += 2)
            {
                b.At(Yaw(side * curve) * Move(at.X + side * gap, at.Y, at.Z), () => Eye(b, size, eye));
                var browAt = Move(at.X + side * (gap + .005f), at.Y + browHeight * size, at.Z + .005f * size);
                b.At(Roll(side * browTurn) * Yaw(side * curve * .95f) * browAt, () =>
                    b.Ball(default, radius: new Vector3(.085f, browThickness, .03f) * size, brow, roundness: .8f, faces: (8, 5), shade: 0));
                if (cheeks)
                    b.At(Yaw(side * curve * 1.62f) * Move(at.X + side * (gap + .10f * size), at.Y - .13f * size, at.Z - .063f * size), () =>
                        b.Ball(default, radius: new Vector3(.060f, .032f, .012f) * size, 0xFFAE9C, faces: (8, 5), shade: 0));
            }
            if (!mouth) return;
            var smile = mood == Mood.Merry ? new Vector3(.055f, .032f, .012f) : new Vector3(.036f, .015f, .012f);
            b.Ball(new(at.X, at.Y - .145f * size, at.Z + .007f * size), radius: smile * size, mood == Mood.Merry ? 0x8E2A34 : 0xA8433C,
                faces: (8, 5), shade: 0);
        });
        b.Gloss = gloss;
    }

    /// <summary>From back to front: the dark outline, the iris, and one or two highlights.</summary>
    private static void Eye(MeshBuilder b, float size, Rgba color)
    {
        b.Ball(default, radius: new Vector3(.088f, .128f, .035f) * size, Paint.Ink, faces: (12, 8), shade: 0);
        b.Ball(new Vector3(0, -.035f, .020f) * size, radius: new Vector3(.062f, .078f, .026f) * size, color, faces: (10, 6), shade: -.5f);
        b.Ball(new Vector3(-.026f, .052f, .034f) * size, radius: new Vector3(.030f, .036f, .016f) * size, Paint.White, faces: (8, 5), shade: 0);
        if (b.HasSmallParts)
            b.Ball(new Vector3(.026f, -.06f, .036f) * size, radius: new Vector3(.015f, .018f, .014f) * size, Paint.White, faces: (6, 4), shade: 0);
    }
}
