using Toybox.Content.Figures.Parts;
using Toybox.Content.Kit;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Figures;

/// <summary>Builds the mesh of a hero: head and face here, the rest in the folder Parts.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a hero is 1.8 units high. Gloss and joint hold for all following solids, until they are
/// set again. From a gloss of 2 on, parts glow. Solids without ink have no dark outline.
/// </remarks>
internal static class HeroBuilder
{
    /// <summary>The position of the joint <see cref="Limb.Weapon"/>.</summary>
    private static readonly Vector3 RightHand = new(-.43f, .455f, .05f);

    public static MeshData Build(HeroLook look, float detail)
    {
        var b = new MeshBuilder(detail);
        AddHead(b, look);
        HairParts.Add(b, look);
        HatParts.Add(b, look);
        HornParts.Add(b, look);
        AddBeard(b, look);
        BodyParts.Add(b, look);
        BackParts.Add(b, look);
        b.Joint = Limb.Weapon;
        b.At(Weapons.TiltInHand(look.Weapon) * Move(RightHand), () => Weapons.Add(b, look.Weapon, look.Paint));
        b.Joint = Limb.OffHand;
        b.At(OffHands.PlaceInHand(look.OffHand), () => OffHands.Add(b, look.OffHand, look.Paint));
        return b.Build();
    }

    private static void AddHead(MeshBuilder b, HeroLook look)
    {
        var paint = look.Paint;
        b.Joint = Limb.Head;
        if (look.Muzzle is { } faceColor)
            b.Ball(new(0, 1.27f, 0), radius: new(.47f, .43f, .43f), outward => FurColor(outward, paint.Skin, faceColor), roundness: .92f,
                faces: (26, 16));
        else
        {
            b.Ball(new(0, 1.27f, 0), radius: new(.47f, .43f, .43f), paint.Skin, roundness: .92f, faces: (22, 14), shade: .06f);
            // Round cheeks and a chin.
            if (b.HasSmallParts) b.Ball(new(0, 1.13f, .05f), radius: new(.36f, .26f, .34f), paint.Skin, faces: (18, 10), shade: .05f);
        }
        Face.Add(b, new(0, 1.19f, .385f), size: 1, gap: .185f, paint.Eye, paint.Hair.Shade(.62f), look.Mood);
        if (look.ThirdEye)
            b.WithoutInk(() =>
            {
                b.Gloss = 2.1f;
                b.Ball(new(0, 1.335f, .435f), radius: new(.032f, .055f, .02f), paint.Trim, faces: (8, 6), shade: 0);
                b.Gloss = 0;
            });
        if (look.Tusks)
            b.WithoutInk(() =>
            {
                for (int side = -1; side <= 1; side += 2)
                    b.Horn(new(.06f * side, 1.03f, .385f), bend: new(.07f * side, 1.05f, .42f), tip: new(.075f * side, 1.10f, .40f), radius: .022f,
                        Paint.White, faces: (5, 3));
            });
        if (look.NoseRing)
        {
            b.Gloss = .9f;
            b.At(Pitch(MathF.PI / 2 - .2f) * Move(0, 1.095f, .455f), () =>
                b.Ring(default, radius: .055f, tubeRadius: .016f, Paint.Gold, faces: (14, 5)));
        }
        if (look.Mask) AddMask(b, paint.Trim);
        if (look.Halo) AddHalo(b);
    }

    /// <summary>The colour of a furry head in a direction from its centre: a light face, shaped like a heart, in dark fur.</summary>
    private static Rgba FurColor(Vector3 outward, Rgba fur, Rgba face)
    {
        bool isBack = outward.Z < 0;
        if (isBack) return fur;
        // An oval around each eye; together they look like a heart.
        float x = MathF.Abs(outward.X) - .30f, y = outward.Y + .12f;
        return Rgba.Mix(face, fur, (x * x / .22f + y * y / .36f - .75f) * 3);
    }

    /// <summary>A white mask with painted slits and a mark on its forehead, as in Chinese opera.</summary>
    private static void AddMask(MeshBuilder b, Rgba mark)
    {
        b.Gloss = .6f;
        b.Ball(new(0, 1.19f, .10f), radius: new(.42f, .35f, .39f), Paint.White, roundness: .92f, faces: (18, 12), shade: .08f);
        b.WithoutInk(() =>
        {
            for (int side = -1; side <= 1; side += 2)
            {
                b.At(Roll(-.30f * side) * Yaw(.40f * side) * Move(.185f * side, 1.21f, .455f), () =>
                    b.Ball(default, radius: new(.105f, .038f, .03f), Paint.Ink, faces: (10, 6), shade: 0));
                b.At(Roll(.9f * side) * Yaw(.45f * side) * Move(.22f * side, 1.08f, .445f), () =>
                    b.Ball(default, radius: new(.10f, .024f, .02f), mark, faces: (8, 5), shade: 0));
            }
            b.Ball(new(0, 1.34f, .475f), radius: new(.045f, .075f, .02f), mark, faces: (8, 6), shade: 0);
        });
    }

    private static void AddHalo(MeshBuilder b)
    {
        b.Gloss = 2.05f;
        b.At(Pitch(MathF.PI / 2 - .1f) * Move(0, 1.52f, -.52f), () =>
        {
            b.Ring(default, radius: .72f, tubeRadius: .04f, 0xFFE27A, faces: (30, 6));
            for (int i = 0; i < 8; i++)
                b.Ball(new(MathF.Cos(i * MathF.PI / 4) * .82f, 0, MathF.Sin(i * MathF.PI / 4) * .82f), radius: new(.045f), 0xFFF0B0, faces: (6, 4),
                    shade: 0);
        });
        b.Gloss = 0;
    }

    private static void AddBeard(MeshBuilder b, HeroLook look)
    {
        b.Joint = Limb.Head;
        b.Gloss = .2f;
        var color = look.Paint.Hair;
        for (int side = -1; side <= 1; side += 2)
            switch (look.Beard)
            {
                case Beard.Full:
                    // The middle lock exists only once.
                    if (side < 0)
                        b.Horn(new(0, 1.0f, .34f), bend: new(0, .86f, .46f), tip: new(0, .52f, .36f), radius: .15f, color, faces: (9, 6),
                            flatness: .7f);
                    b.Horn(new(.03f * side, 1.065f, .41f), bend: new(.14f * side, 1.05f, .43f), tip: new(.24f * side, .94f, .38f), radius: .045f,
                        color, faces: (6, 4));
                    b.Horn(new(.20f * side, 1.0f, .28f), bend: new(.22f * side, .88f, .36f), tip: new(.10f * side, .72f, .38f), radius: .10f,
                        color, faces: (7, 4), flatness: .7f);
                    break;
                case Beard.Moustache:
                    b.Horn(new(.02f * side, 1.075f, .41f), bend: new(.14f * side, 1.08f, .44f), tip: new(.26f * side, .98f, .37f), radius: .04f,
                        color, faces: (6, 4));
                    break;
                case Beard.Goatee:
                    if (side < 0) b.Horn(new(0, .97f, .38f), bend: new(0, .88f, .44f), tip: new(0, .76f, .40f), radius: .07f, color, faces: (7, 4));
                    b.Horn(new(.02f * side, 1.08f, .41f), bend: new(.12f * side, 1.06f, .43f), tip: new(.18f * side, .90f, .40f), radius: .03f,
                        color, faces: (6, 4));
                    break;
            }
    }
}
