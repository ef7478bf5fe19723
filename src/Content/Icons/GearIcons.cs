/*
 * Builds the weapon icons from simple solids that are added to a MeshBuilder. GradeWeapon picks a
 * method by grade, and that method models its weapon upright, with the tip towards +y; the turn
 * into the diagonal is applied around it. DiagonalWeapon does the same for a weapon from
 * Weapons.Add. The gloss on the builder is shared state: Grip and Shaft set their own and leave it
 * behind, so the order of calls decides how each solid shines.
 */
using Toybox.Content.Figures;
using Toybox.Content.Figures.Parts;
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Icons;

/// <summary>
/// The icons for gear, here weapons. Each shows the item that the table "equip" names. The lists are ordered by grade, from 1 to 6.
/// </summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; an icon reaches about one unit to each side. A gloss holds for all following solids,
/// until the next one is set. From a gloss of 2 on, parts glow. Solids without ink have no dark outline.
/// </remarks>
internal static partial class GearIcons
{
    /// <summary>Colours for a hero's weapon or shield in an icon.</summary>
    public static readonly HeroPaint PlainPaint = new(0xFFD9B8, 0x5A3A28, 0x3F7BE0, 0xF5F0E6, 0xF2503C, 0xF2503C, 0x3BA3F0);

    /// <summary>
    /// Read at grade - 1, so the order here is the order of the grades.
    /// </summary>
    private static readonly Action<MeshBuilder>[] WeaponsByGrade = [WoodenSword, TinSword, DaggerAxe, FishSword, StarSpear, SkyAxe];

    /// <summary>
    /// The turn of -.75 radians, about 43 degrees clockwise, brings a tip at (0, 1) to about (.68,
    /// .73), the upper right. A grade outside 1 to 6 fails with an index out of range.
    /// </summary>
    public static void GradeWeapon(MeshBuilder b, int grade) => b.At(Roll(-.75f), () => WeaponsByGrade[grade - 1](b));

    /// <summary>A hero's weapon, placed diagonally across the picture.</summary>
    /// <param name="turn">In radians, counter-clockwise.</param>
    /// <param name="y">Where its grip is before it is turned.</param>
    public static void DiagonalWeapon(MeshBuilder b, Weapon kind, float size, float turn, float y) =>
        b.At(Size(size) * Move(0, y, 0) * Roll(turn), () => Weapons.Add(b, kind, PlainPaint));

    private static void WoodenSword(MeshBuilder b)
    {
        b.Gloss = .15f;
        // The blade runs from y -.30 to .92. Its lower edge ends inside the guard, which spans
        // -.46 to -.26, and so does the upper end of the grip at -.42.
        b.Plate(new(0, .26f, 0), Outline.FromXY(-.22f, -.56f, .22f, -.56f, .24f, .40f, .16f, .58f, 0, .66f, -.16f, .58f, -.24f, .40f),
            halfDepth: .08f, bevel: .06f, 0xE8B270, edgeColor: 0xB87A3E);
        b.WithoutInk(() => b.Box(new(0, .22f, .07f), half: new(.02f, .42f, .02f), 0xB87A3E, bevel: .01f));
        b.Box(new(0, -.36f, 0), half: new(.44f, .10f, .13f), Paint.Wood, bevel: .07f);
        Grip(b, top: -.42f, bottom: -.86f, wrap: 0xC88A4E, pommel: Paint.Wood);
    }

    private static void TinSword(MeshBuilder b)
    {
        b.Gloss = .9f;
        b.Plate(new(0, .36f, 0), Outline.FromXY(-.21f, -.68f, .21f, -.68f, .24f, .42f, 0, .82f, -.24f, .42f), halfDepth: .05f, bevel: .04f,
            Paint.Steel, edgeColor: 0x8E9AB0);
        b.Box(new(.02f, .30f, .04f), half: new(.15f, .16f, .03f), 0xE0503C, bevel: .02f);
        foreach (float y in (float[])[-.12f, .64f]) b.Bead(new(0, y, .06f), radius: .055f, 0x8E9AB0);
        // Pitch comes before Move, so the round guard tilts about its own centre and then goes
        // down to the hilt. Untilted it would be seen edge-on; at .55 radians its radius of .42
        // shows as about .22 of height.
        b.At(Pitch(.55f) * Move(0, -.38f, 0), () =>
        {
            b.Drum(default, radius: .42f, topRadius: .42f, height: .07f, Paint.SteelEdge, sides: 22, bevel: .02f);
            b.Ring(new(0, .06f, 0), radius: .42f, tubeRadius: .045f, Paint.Steel, faces: (22, 6));
        });
        Grip(b, top: -.40f, bottom: -.92f, wrap: 0x3F9A6A, pommel: Paint.Steel);
    }

    private static void DaggerAxe(MeshBuilder b)
    {
        Shaft(b, 0xA8402E, top: .98f);
        b.Gloss = .8f;
        b.Plate(new(-.22f, .56f, 0), Outline.FromXY(-.74f, -.10f, -.10f, -.20f, .10f, -.62f, .30f, -.62f, .30f, .20f, -.40f, .18f),
            halfDepth: .10f, bevel: .07f, 0x62B89A, edgeColor: 0x2F7A6A);
        b.Box(new(.28f, .60f, 0), half: new(.24f, .13f, .07f), 0x62B89A, bevel: .03f);
        foreach (float y in (float[])[.12f, .38f, .64f]) b.Bead(new(-.02f, y, .11f), radius: .055f, Paint.Gold);
    }

    private static void FishSword(MeshBuilder b)
    {
        b.Gloss = 1;
        b.Plate(new(0, .40f, 0), Outline.FromXY(-.10f, -.66f, .10f, -.66f, .28f, -.16f, .32f, .22f, .20f, .58f, 0, .84f, -.20f, .58f, -.32f, .22f,
            -.28f, -.16f), halfDepth: .06f, bevel: .05f, 0xE4F0FF, edgeColor: 0x8AA8D8, dome: .05f);
        b.Plate(new(.34f, .30f, 0), Outline.FromXY(-.12f, -.24f, .20f, -.28f, .08f, .10f, -.12f, .24f), halfDepth: .03f, bevel: .02f, 0x6AB8F8);
        // The tail fin doubles as the guard: it spans y -.58 to -.18 and hides where the blade,
        // from -.26 up, meets the grip, which ends at -.40.
        b.Plate(new(0, -.32f, 0), Outline.FromXY(-.48f, -.26f, 0, -.08f, .48f, -.26f, .14f, .14f, -.14f, .14f), halfDepth: .07f, bevel: .04f,
            0x6AB8F8);
        b.Bead(new(-.02f, .86f, .10f), radius: .075f, Paint.Ink);
        b.WithoutInk(() =>
        {
            for (int i = 0; i < 3; i++)
                b.At(Size(.20f) * Roll(PI) * Move(0, .14f + i * .22f, .11f), () =>
                    b.Plate(default, Signs.Chevron, halfDepth: .05f, bevel: .02f, 0x8AA8D8));
        });
        Grip(b, top: -.40f, bottom: -.92f, wrap: 0x7A4AD0, pommel: Paint.Steel);
    }

    private static void StarSpear(MeshBuilder b)
    {
        Shaft(b, 0x3F5AC8, top: .4f);
        b.Gloss = 1;
        b.Plate(new(0, .80f, 0), Outline.FromXY(0, -.40f, .24f, -.14f, 0, .52f, -.24f, -.14f), halfDepth: .05f, bevel: .04f, Paint.Steel,
            edgeColor: Paint.SteelEdge, dome: .06f);
        // The star's middle at y .30 hides the joint at .40, where the shaft ends and the point
        // begins.
        b.Plate(new(0, .30f, .06f), Outline.Star(5, outer: .42f, inner: .20f), halfDepth: .09f, bevel: .05f, 0xFFD94A, edgeColor: 0xE0962C,
            dome: .05f);
        b.Gloss = .2f;
        for (int side = -1; side <= 1; side += 2)
            b.Horn(new(0, .12f, 0), bend: new(.26f * side, -.06f, 0), tip: new(.22f * side, -.50f, 0), radius: .12f, 0xF2503C, faces: (8, 5));
    }

    private static void SkyAxe(MeshBuilder b)
    {
        Shaft(b, 0x6E2A4A, top: 1);
        // The cutting edge is at the right, up to x .40. Placed at .46, the blade begins at .08;
        // the mirrored copy at .8 of the size ends near -.10. The golden block reaches .18 to each
        // side and so covers both inner ends.
        Vector2[] blade = Outline.FromXY(-.38f, -.16f, -.06f, -.26f, .14f, -.56f, .34f, -.30f, .40f, 0, .34f, .30f, .14f, .56f, -.06f, .26f, -.38f,
            .16f);
        b.Gloss = 1;
        b.Plate(new(.46f, .44f, 0), blade, halfDepth: .09f, bevel: .08f, 0xFFE27A, edgeColor: 0xE0962C);
        b.Plate(new(-.40f, .44f, 0), Signs.Scaled(Outline.Mirrored(blade), size: .8f), halfDepth: .09f, bevel: .08f, 0xFFE27A, edgeColor: 0xE0962C);
        b.Box(new(0, .44f, 0), half: new(.18f, .24f, .15f), Paint.Gold, bevel: .06f);
        // Has to come last: from 2 on solids glow, and the blades would too if they followed.
        b.Gloss = 2;
        b.Bead(new(0, .44f, .15f), radius: .13f, 0xF2403C);
    }

    /// <summary>
    /// Changes the gloss to .2 for whatever follows, so the blade comes before it. Only the bottom
    /// gets a bead; the upper end has to be hidden by a guard.
    /// </summary>
    private static void Grip(MeshBuilder b, float top, float bottom, Rgba wrap, Rgba pommel)
    {
        b.Gloss = .2f;
        b.Tube(wrap, sides: 10, (new(0, bottom, 0), .10f), (new(0, top, 0), .10f));
        b.Bead(new(0, bottom, 0), radius: .15f, pommel);
    }

    private static void Shaft(MeshBuilder b, Rgba color, float top)
    {
        b.Gloss = .4f;
        b.Tube(color, sides: 10, (new(0, -1, 0), .085f), (new(0, top, 0), .085f));
        b.Bead(new(0, -1, 0), radius: .13f, Paint.Gold);
        b.Bead(new(0, top, 0), radius: .11f, Paint.Gold);
    }
}
