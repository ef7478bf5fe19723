/*
 * Builds the helmet icons, one method per grade, from turned profiles, rings, beads and plates.
 * Helmet picks the method by grade and tilts the result as a whole. Brim and Circlet are shared
 * finishing parts that change the builder's gloss and don't restore it, so the order of drawing
 * decides which parts shine or glow.
 */
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Icons;

/// <summary>The icons for helmets, by grade: the toys that the table "equip" names.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; an icon reaches about one unit to each side. The points of a lathe are (radius, height).
/// A gloss holds for all following solids, until the next one is set. From a gloss of 2 on, parts glow. Solids without ink have no dark
/// outline.
/// </remarks>
internal static partial class GearIcons
{
    /// <summary>
    /// In order of grade, from 1 for PencilCap to 6 for StarCrown; Helmet subtracts one, and a
    /// grade outside that range throws.
    /// </summary>
    private static readonly Action<MeshBuilder>[] HelmetsByGrade = [PencilCap, Thimble, Walnut, Bulb, PhoenixCrown, StarCrown];

    public static void Helmet(MeshBuilder b, int grade) => b.At(Roll(-.12f), () => HelmetsByGrade[grade - 1](b));

    private static void PencilCap(MeshBuilder b)
    {
        b.Gloss = .5f;
        b.Lathe(default, top: 0xFFD23F, bottom: 0xF2A21F, sides: 8, (.62f, -.70f), (.62f, -.05f));
        b.Gloss = .1f;
        // Each section starts slightly below the end of the previous one (-.06 against -.05, then
        // .60 against .62), so no gap shows between them.
        b.Lathe(default, top: 0xF8DDB0, bottom: 0xE8B880, sides: 16, (.60f, -.06f), (.20f, .62f));
        b.Lathe(default, top: 0x4A3A5E, bottom: 0x4A3A5E, sides: 16, (.21f, .60f), (0, .96f));
        Brim(b, y: -.68f, radius: .64f, 0xFF8AA0);
    }

    private static void Thimble(MeshBuilder b)
    {
        b.Gloss = .9f;
        b.Lathe(default, top: Paint.Steel, bottom: Paint.SteelEdge, sides: 24, (.68f, -.60f), (.54f, .42f), (.42f, .62f), (.20f, .72f), (0, .74f));
        b.WithoutInk(() =>
        {
            for (int row = 0; row < 4; row++)
                for (int i = 0; i < 14; i++)
                {
                    // The dents lie on the wall, which gets narrower above.
                    float y = -.22f + row * .19f, radius = .565f - y * .137f, angle = (i + row % 2 * .5f) * Tau / 14;
                    // The wall narrows by .14 over a height of 1.02, hence .137. The centres lie
                    // about .03 inside it: at y = -.22 the radius is .595 and the wall is at .628.
                    // So only the caps of the beads stand out. Adjust both numbers if the profile
                    // changes.
                    b.Bead(new(Sin(angle) * radius, y, Cos(angle) * radius), radius: .062f, 0x7E8CAA, faces: (7, 5));
                }
        });
        Brim(b, y: -.58f, radius: .68f, Paint.Gold);
    }

    private static void Walnut(MeshBuilder b)
    {
        b.Gloss = .2f;
        b.Lathe(default, top: 0xD09A5A, bottom: 0xA86E3A, sides: 22, (.76f, -.46f), (.80f, -.10f), (.68f, .28f), (.40f, .56f), (0, .74f));
        for (int ridge = -3; ridge <= 3; ridge++)
        {
            // The ridge is an angle around the nut, at most 1.44 to each side, so all seven lie on
            // the front half. The middle one is thicker and straight, as the seam.
            float side = ridge * .48f, thick = ridge == 0 ? .085f : .045f;
            b.Tube(ridge == 0 ? 0xE0B070 : 0x8A5630, sides: 6, [.. Enumerable.Range(0, 11).Select(k =>
            {
                // The height angle ends at 1.35, short of the top at about 1.57. Adding the ridge
                // number to the sine gives each side ridge a different wobble.
                float up = -.45f + k * .18f, turn = side + (ridge == 0 ? 0 : .10f * Sin(k * 1.9f + ridge));
                return (new Vector3(Sin(turn) * Cos(up) * .79f, Sin(up) * .78f - .08f, Cos(turn) * Cos(up) * .79f), thick);
            })]);
        }
        Brim(b, y: -.46f, radius: .76f, 0x4AA0F0);
    }

    private static void Bulb(MeshBuilder b)
    {
        b.Gloss = .9f;
        b.Lathe(default, top: 0xB898F0, bottom: 0x7A5AC8, sides: 22, (.72f, -.80f), (.70f, -.50f), (.54f, -.24f), (.24f, -.10f), (0, -.08f));
        for (int i = 0; i < 2; i++) b.Ring(new(0, -.08f + i * .11f, 0), radius: .20f, tubeRadius: .065f, Paint.Steel, faces: (16, 6));
        Brim(b, y: -.78f, radius: .72f, Paint.Gold);
        // Must come after Brim, which sets the gloss to .6; otherwise the glass and rays wouldn't
        // glow.
        b.Gloss = 2;
        b.Lathe(default, top: 0xFFF6B8, bottom: 0xFFD23F, sides: 20, (.20f, .06f), (.26f, .22f), (.44f, .44f), (.46f, .66f), (.30f, .90f), (0, .98f));
        for (int ray = 0; ray < 4; ray++)
        {
            // Two rays to each side, one level and one slanted. Normalizing gives both the same
            // length, from .60 to .82 around the middle of the glass.
            var along = new Vector3(ray < 2 ? -1 : 1, ray % 2 * .7f, 0);
            b.Tube(0xFFD23F, sides: 6, (new Vector3(0, .54f, 0) + Vector3.Normalize(along) * .60f, .05f),
                (new Vector3(0, .54f, 0) + Vector3.Normalize(along) * .82f, .05f));
        }
    }

    private static void PhoenixCrown(MeshBuilder b)
    {
        // The first move puts the foot of the feather at the origin, so the feathers fan out
        // around one point at y = -.40. The circlet reaches up to -.36 and hides it. Outer
        // feathers lie further back.
        for (int i = -2; i <= 2; i++)
            b.At(Move(0, .62f, 0) * Roll(i * .42f) * Move(0, -.40f, -.06f * Abs(i)), () =>
            {
                b.Gloss = .4f;
                b.Plate(default, Outline.FromXY(0, -.62f, .16f, -.10f, .21f, .26f, 0, .66f, -.21f, .26f, -.16f, -.10f), halfDepth: .04f,
                    bevel: .03f, i % 2 == 0 ? 0xF2503C : 0xFF9A3C);
                b.Ball(new(0, .24f, .04f), radius: new(.10f, .15f, .04f), 0xFFE27A, faces: (10, 6));
            });
        Circlet(b, metal: 0xFFC85A, jewel: 0x4AD0C0);
    }

    private static void StarCrown(MeshBuilder b)
    {
        b.Gloss = .3f;
        b.Ball(new(0, -.22f, 0), radius: new(.58f, .62f, .58f), 0x7A3AD0);
        b.Gloss = .9f;
        for (int i = -2; i <= 2; i++)
        {
            // The foot lies on a circle of radius .62. Scaling by 1.25 leans the tip outwards but
            // also lowers it: the middle tip ends at -.50 + 1.05 = .55, the others at .28.
            Vector3 foot = new(Sin(i * .7f) * .62f, -.40f, Cos(i * .7f) * .62f), tip = foot * 1.25f + new Vector3(0, i == 0 ? 1.05f : .78f, 0);
            b.Horn(foot, bend: (foot + tip) / 2, tip, radius: .15f, Paint.Gold, faces: (8, 4));
            b.Plate(tip, Outline.Star(5, outer: i == 0 ? .36f : .21f, inner: i == 0 ? .17f : .10f), halfDepth: .05f, bevel: .03f, 0xFFF0A0,
                edgeColor: 0xE0962C);
        }
        Circlet(b, metal: Paint.Gold, jewel: 0xC07AF8);
    }

    private static void Circlet(MeshBuilder b, Rgba metal, Rgba jewel)
    {
        b.Gloss = .9f;
        b.Drum(new(0, -.74f, 0), radius: .62f, topRadius: .68f, height: .38f, metal, sides: 22);
        Brim(b, y: -.72f, radius: .63f, metal);
        // Makes the jewels glow and stays set, so both crowns draw their circlet last.
        b.Gloss = 2;
        for (int i = -1; i <= 1; i++) b.Bead(new(Sin(i * .7f) * .65f, -.50f, Cos(i * .7f) * .65f), radius: i == 0 ? .14f : .09f, jewel);
    }

    private static void Brim(MeshBuilder b, float y, float radius, Rgba color)
    {
        b.Gloss = .6f;
        b.Ring(new(0, y, 0), radius, tubeRadius: .11f, color, faces: (24, 7));
    }
}
