using Toybox.Content.Figures;
using Toybox.Content.Figures.Parts;
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Icons;

/// <summary>The icons for gear. Each shows the item that the table "equip" names. The lists are ordered by grade.</summary>
internal static partial class GearIcons
{
    public static readonly HeroPaint Plain = new(0xFFD9B8, 0x5A3A28, 0x3F7BE0, 0xF5F0E6, 0xF2503C, 0xF2503C, 0x3BA3F0);

    private static readonly Action<MeshBuilder>[] Arms = [WoodenSword, TinSword, DaggerAxe, FishSword, StarSpear, SkyAxe];

    public static void GradeWeapon(MeshBuilder b, int grade) => b.At(Roll(-.75f), () => Arms[grade - 1](b));

    /// <summary>A hero's weapon, placed diagonally across the picture.</summary>
    public static void Held(MeshBuilder b, Weapon kind, float size, float turn, float down) =>
        b.At(Size(size) * Move(0, down, 0) * Roll(turn), () => Weapons.Add(b, kind, Plain));

    private static void WoodenSword(MeshBuilder b)
    {
        b.Gloss = .15f;
        b.Plate(new(0, .26f, 0), Outline.Of(-.22f, -.56f, .22f, -.56f, .24f, .40f, .16f, .58f, 0, .66f, -.16f, .58f, -.24f, .40f),
            .08f, .06f, 0xE8B270, 0xB87A3E);
        b.WithoutInk(() => b.Box(0, .22f, .07f, .02f, .42f, .02f, 0xB87A3E, .01f));
        b.Box(0, -.36f, 0, .44f, .10f, .13f, Paint.Wood, .07f);
        Grip(b, -.42f, -.86f, 0xC88A4E, Paint.Wood);
    }

    private static void TinSword(MeshBuilder b)
    {
        b.Gloss = .9f;
        b.Plate(new(0, .36f, 0), Outline.Of(-.21f, -.68f, .21f, -.68f, .24f, .42f, 0, .82f, -.24f, .42f), .05f, .04f, Paint.Steel, 0x8E9AB0);
        b.Box(.02f, .30f, .04f, .15f, .16f, .03f, 0xE0503C, .02f);
        foreach (float y in (float[])[-.12f, .64f]) b.Bead(0, y, .06f, .055f, 0x8E9AB0);
        b.At(Pitch(.55f) * Move(0, -.38f, 0), () =>
        {
            b.Drum(default, .42f, .42f, .07f, Paint.SteelEdge, 22, .02f);
            b.Ring(new(0, .06f, 0), .42f, .045f, Paint.Steel, 22, 6);
        });
        Grip(b, -.40f, -.92f, 0x3F9A6A, Paint.Steel);
    }

    private static void DaggerAxe(MeshBuilder b)
    {
        Shaft(b, 0xA8402E, .98f);
        b.Gloss = .8f;
        b.Plate(new(-.22f, .56f, 0), Outline.Of(-.74f, -.10f, -.10f, -.20f, .10f, -.62f, .30f, -.62f, .30f, .20f, -.40f, .18f), .10f,
            .07f, 0x62B89A, 0x2F7A6A);
        b.Box(.28f, .60f, 0, .24f, .13f, .07f, 0x62B89A, .03f);
        foreach (float y in (float[])[.12f, .38f, .64f]) b.Bead(-.02f, y, .11f, .055f, Paint.Gold);
    }

    private static void FishSword(MeshBuilder b)
    {
        b.Gloss = 1;
        b.Plate(new(0, .40f, 0),
            Outline.Of(-.10f, -.66f, .10f, -.66f, .28f, -.16f, .32f, .22f, .20f, .58f, 0, .84f, -.20f, .58f, -.32f, .22f, -.28f, -.16f),
            .06f, .05f, 0xE4F0FF, 0x8AA8D8, .05f);
        b.Plate(new(.34f, .30f, 0), Outline.Of(-.12f, -.24f, .20f, -.28f, .08f, .10f, -.12f, .24f), .03f, .02f, 0x6AB8F8);
        b.Plate(new(0, -.32f, 0), Outline.Of(-.48f, -.26f, 0, -.08f, .48f, -.26f, .14f, .14f, -.14f, .14f), .07f, .04f, 0x6AB8F8);
        b.Bead(-.02f, .86f, .10f, .075f, Paint.Ink);
        b.WithoutInk(() =>
        {
            for (int i = 0; i < 3; i++)
                b.At(Size(.20f) * Roll(PI) * Move(0, .14f + i * .22f, .11f), () => b.Plate(default, Signs.Chevron, .05f, .02f, 0x8AA8D8));
        });
        Grip(b, -.40f, -.92f, 0x7A4AD0, Paint.Steel);
    }

    private static void StarSpear(MeshBuilder b)
    {
        Shaft(b, 0x3F5AC8, .4f);
        b.Gloss = 1;
        b.Plate(new(0, .80f, 0), Outline.Of(0, -.40f, .24f, -.14f, 0, .52f, -.24f, -.14f), .05f, .04f, Paint.Steel, Paint.SteelEdge, .06f);
        b.Plate(new(0, .30f, .06f), Outline.Star(5, .42f, .20f), .09f, .05f, 0xFFD94A, 0xE0962C, .05f);
        b.Gloss = .2f;
        for (int s = -1; s <= 1; s += 2) b.Horn(new(0, .12f, 0), new(.26f * s, -.06f, 0), new(.22f * s, -.50f, 0), .12f, 0xF2503C, 8, 5);
    }

    private static void SkyAxe(MeshBuilder b)
    {
        Shaft(b, 0x6E2A4A, 1);
        Vector2[] blade = Outline.Of(-.38f, -.16f, -.06f, -.26f, .14f, -.56f, .34f, -.30f, .40f, 0, .34f, .30f, .14f, .56f, -.06f, .26f, -.38f, .16f);
        b.Gloss = 1;
        b.Plate(new(.46f, .44f, 0), blade, .09f, .08f, 0xFFE27A, 0xE0962C);
        b.Plate(new(-.40f, .44f, 0), Signs.Small(Outline.Mirrored(blade), .8f), .09f, .08f, 0xFFE27A, 0xE0962C);
        b.Box(0, .44f, 0, .18f, .24f, .15f, Paint.Gold, .06f);
        b.Gloss = 2;
        b.Bead(0, .44f, .15f, .13f, 0xF2403C);
    }

    private static void Grip(MeshBuilder b, float top, float bottom, Rgba wrap, Rgba pommel)
    {
        b.Gloss = .2f;
        b.Tube(wrap, 10, 1, (new(0, bottom, 0), .10f), (new(0, top, 0), .10f));
        b.Bead(0, bottom, 0, .15f, pommel);
    }

    private static void Shaft(MeshBuilder b, Rgba color, float top)
    {
        b.Gloss = .4f;
        b.Tube(color, 10, 1, (new(0, -1, 0), .085f), (new(0, top, 0), .085f));
        b.Bead(0, -1, 0, .13f, Paint.Gold);
        b.Bead(0, top, 0, .11f, Paint.Gold);
    }
}
