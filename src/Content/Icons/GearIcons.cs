using Toybox.Content.Figures;
using Toybox.Content.Figures.Parts;
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Icons;

/// <summary>Weapons, helmets, armour and boots in six grades.</summary>
internal static class GearIcons
{
    public static readonly HeroPaint Plain = new(0xFFD9B8, 0x5A3A28, 0x3F7BE0, 0xF5F0E6, 0xF2503C, 0xF2503C, 0x3BA3F0);

    // Leather, bronze, steel, violet, gold, flame: the metal and the trimming of each grade.
    private static readonly (Rgba Metal, Rgba Trim)[] Grades = [(0xC08A5A, 0x8E9AB0), (0x6FC08A, 0xF2E0A8), (0x9AC0F0, 0x4AD0F0), (0xB898F0, 0xF28AF0), (0xFFC85A, 0xF2503C), (0xFF7A5A, 0xFFE27A)];

    private static readonly (Weapon Kind, float Size, float Turn, float Down)[] WeaponByGrade =
        [(Weapon.KnottedStaff, 1.25f, -.65f, -.40f), (Weapon.Bow, 1.5f, -.6f, 0), (Weapon.Sword, 1.75f, -.75f, -.62f), (Weapon.Staff, 1.2f, -.65f, -.42f), (Weapon.Glaive, 1.15f, -.65f, -.52f), (Weapon.FireSpear, 1.15f, -.65f, -.52f)];

    public static void GradeWeapon(MeshBuilder b, int grade)
    {
        var (kind, size, turn, down) = WeaponByGrade[grade - 1];
        Held(b, kind, size, turn, down, Plain with { Trim = Grades[grade - 1].Trim });
    }

    /// <summary>A weapon that lies across the picture.</summary>
    public static void Held(MeshBuilder b, Weapon kind, float size, float turn, float down, HeroPaint? paint = null) =>
        b.At(Size(size) * Move(0, down, 0) * Roll(turn), () => Weapons.Add(b, kind, paint ?? Plain));

    public static void Helmet(MeshBuilder b, int grade) => b.At(Move(0, -.15f, 0), () =>
    {
        var (metal, trim) = Grades[grade - 1];
        b.Gloss = grade == 1 ? .2f : .9f;
        b.Lathe(default, metal, metal.Shade(.74f), 1, 24, (.66f, -.42f), (.72f, -.36f), (.72f, -.05f), (.66f, .22f), (.48f, .46f), (.25f, .58f), (0, .62f));
        b.Gloss = .8f;
        b.Lathe(default, Paint.Gold, Paint.Gold.Shade(.85f), 1, 24, (.70f, -.12f), (.76f, -.10f), (.755f, .04f), (.71f, .06f));
        b.Plate(new(0, .16f, .72f), Outline.Of(0, -.30f, .13f, -.05f, .10f, .26f, 0, .38f, -.10f, .26f, -.13f, -.05f), .05f, .04f, trim);
        b.Gloss = 0;
        b.Box(0, -.27f, .62f, .44f, .08f, .12f, Paint.Ink, .03f);
        if (grade >= 3) b.Horn(new(0, .50f, .25f), new(0, 1.15f, .05f), new(0, .55f, -.85f), .24f, trim, 10, 9);
        b.Gloss = .5f;
        for (int s = -1; s <= 1 && grade >= 4; s += 2)
            if (grade == 6) Wing(b, s, .66f, .10f, Paint.White);
            else b.Horn(new(.66f * s, .1f, 0), new(1.05f * s, .15f, 0), new(1.0f * s, .62f, .05f), .15f, Paint.Ivory, 9, 6, 1, .02f, 0xE0B070);
    });

    public static void Armour(MeshBuilder b, int grade)
    {
        var (metal, trim) = Grades[grade - 1];
        b.Gloss = grade == 1 ? .2f : .9f;
        b.Ball(new(0, -.05f, 0), new(.56f, .62f, .36f), metal, .72f, 22, 14, .3f);
        b.Gloss = .8f;
        b.Plate(new(0, .10f, .36f), Outline.Star(grade < 3 ? 4 : grade < 5 ? 5 : 8, .26f, .13f), .06f, .04f, trim, null, .04f);
        b.Box(0, -.48f, 0, .56f, .08f, .37f, Paint.Gold, .04f);
        for (int s = -1; s <= 1; s += 2)
        {
            b.Gloss = grade == 1 ? .2f : .9f;
            b.Ball(new(.66f * s, .36f, 0), new(.32f, .26f, .32f), metal, .85f, 16, 10, .3f);
            b.Gloss = .8f;
            b.Ring(new(.67f * s, .22f, 0), .30f, .05f, Paint.Gold, 18, 5);
            if (grade >= 4) b.Horn(new(.72f * s, .56f, 0), new(.92f * s, .74f, 0), new(.98f * s, 1.02f, 0), .11f, trim, 8, 5);
            else b.Ball(new(.70f * s, .62f, 0), new(.08f), trim, 1, 8, 6);
            b.Gloss = .6f;
            b.Box(.27f * s, -.70f, .05f, .24f, .20f, .28f, metal.Shade(.85f), .05f);
        }
        b.Gloss = .1f;
        b.Ring(new(0, .52f, 0), .24f, .09f, trim, 18, 7);
    }

    public static void Boots(MeshBuilder b, int grade)
    {
        var (metal, trim) = Grades[grade - 1];
        for (int s = 1; s >= -1; s -= 2)
            b.At(Yaw(.9f) * Move(.22f * s, 0, -.30f * s), () =>
            {
                b.Gloss = .4f;
                b.Lathe(new(0, -.3f, 0), metal, metal.Shade(.8f), 1, 16, (.24f, -.2f), (.26f, .1f), (.30f, .72f));
                b.Ball(new(0, -.46f, .20f), new(.27f, .24f, .46f), metal, .85f, 16, 10, .3f);
                b.Gloss = .1f;
                b.Box(0, -.70f, .16f, .27f, .07f, .46f, Paint.Leather, .04f);
                b.Gloss = .8f;
                b.Lathe(new(0, .42f, 0), trim, trim, 1, 16, (.28f, -.08f), (.36f, -.05f), (.37f, .10f), (.30f, .12f));
                if (grade >= 4) Wing(b, 1, .20f, .0f, Paint.White, .62f);
            });
    }

    private static void Wing(MeshBuilder b, int s, float x, float y, Rgba color, float size = 1)
    {
        for (int i = 0; i < 3; i++)
            b.Horn(new(x * s, y + i * .06f, 0), new((x + .38f * size) * s, y + (.12f + i * .14f) * size, -.10f), new((x + .46f * size) * s, y + (.24f + i * .26f) * size, -.20f), .06f, color, 7, 4, 2.2f);
    }
}
