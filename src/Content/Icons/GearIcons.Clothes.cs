/*
 * Builds the armour, shoe and speed icons out of simple solids on a mesh builder. Armour and Boots
 * pick a drawing method from a table by grade; that method usually calls a shared base such as
 * Vest, Boot or Slipper and then adds its own details. The builder's gloss is the state that all
 * of them share: a base sets it and leaves it set, so details drawn afterwards inherit it unless
 * they set their own. Details are placed to fit the measures of the bases, so the two must be
 * changed together.
 */
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Icons;

/// <summary>The icons for armour and shoes, by grade: the toys that the table "equip" names.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; an icon reaches about one unit to each side. A gloss holds for all following solids,
/// until the next one is set. Solids without ink have no dark outline.
/// </remarks>
internal static partial class GearIcons
{
    /// <summary>
    /// The position is the grade minus one, so the order matters: Cardboard is grade 1 and Robe is
    /// grade 6.
    /// </summary>
    private static readonly Action<MeshBuilder>[] ArmourByGrade = [Cardboard, ButtonMail, Rattan, Glaze, DragonScales, Robe];
    private static readonly Action<MeshBuilder>[] ShoesByGrade = [RagShoes, SpringBoot, PinwheelBoot, Skate, CloudBoot, CloudShoe];

    /// <summary>
    /// Runs from the lower left corner counter-clockwise, mirrored about x = 0. The point (0, .42)
    /// cuts the neckline, and those at x = ±.48 draw in the armholes.
    /// </summary>
    private static readonly Vector2[] VestShape =
        Outline.FromXY(-.58f, -.74f, .58f, -.74f, .62f, .10f, .48f, .30f, .52f, .72f, .24f, .78f, 0, .42f, -.24f, .78f, -.52f, .72f, -.48f,
            .30f, -.62f, .10f);

    /// <summary>
    /// Grades run from 1 to 6; any other number is outside the table and throws.
    /// </summary>
    public static void Armour(MeshBuilder b, int grade) => ArmourByGrade[grade - 1](b);
    public static void Boots(MeshBuilder b, int grade) => ShoesByGrade[grade - 1](b);

    /// <summary>The icon for speed.</summary>
    public static void WingedBoot(MeshBuilder b)
    {
        Boot(b, 0xB898F0, cuff: 0xF28AF0);
        // The feet of the feathers lie only .06 apart but the tips .24, so they spread like a fan:
        // the tips are at heights .16, .40 and .64.
        for (int i = 0; i < 3; i++)
            b.Horn(new(-.30f, .02f + i * .06f, .30f), bend: new(-.62f, .06f + i * .14f, .32f), tip: new(-.92f, .16f + i * .24f, .30f),
                radius: .07f, Paint.White, faces: (7, 4), flatness: 2.2f);
    }

    private static void Cardboard(MeshBuilder b)
    {
        Vest(b, 0xD8A468, gloss: 0);
        b.Box(new(0, -.42f, .04f), half: new(.62f, .09f, .14f), 0xF2E0B0, bevel: .02f);
        for (int side = -1; side <= 1; side += 2)
            b.Plate(new(.20f * side, .04f, .16f), Outline.FromXY(-.05f, -.24f, .05f, -.24f, .05f, .02f, .15f, .02f, 0, .22f, -.15f, .02f, -.05f,
                .02f), halfDepth: .02f, bevel: .01f, 0xD8402E);
    }

    private static void ButtonMail(MeshBuilder b)
    {
        Vest(b, 0x5FAE6A, gloss: .1f);
        Rgba[] colors = [0xF2503C, 0xFFD23F, 0x4AA0F0, 0xFF8AC0];
        // The integer operations i % 2 and i / 2 give column and row: x is -.27 or .27, y is .08
        // or -.44.
        for (int i = 0; i < 4; i++) SewnButton(b, new(i % 2 * .54f - .27f, .08f - i / 2 * .52f, .17f), radius: .24f, colors[i]);
        for (int side = -1; side <= 1; side += 2) SewnButton(b, new(.58f * side, .58f, .14f), radius: .28f, 0xF8EAD0);
    }

    private static void SewnButton(MeshBuilder b, Vector3 at, float radius, Rgba color)
    {
        b.Gloss = .7f;
        b.Plate(at, Outline.Oval(corners: 18, radius, radius), halfDepth: .05f, bevel: .04f, color);
        b.WithoutInk(() =>
        {
            // The four dots lie .07 from the middle in x and y, whatever the radius of the button.
            // They are centred just below its front face, at .05, so that they show.
            for (int i = 0; i < 4; i++)
                b.Bead(new(at.X + i % 2 * .14f - .07f, at.Y + i / 2 * .14f - .07f, at.Z + .04f), radius: .036f, Paint.Ink, faces: (6, 4));
        });
    }

    private static void Rattan(MeshBuilder b)
    {
        Vest(b, 0xA8763A, gloss: .1f);
        // A chessboard of wide and tall balls looks woven. The wide ones reach .15 to each side
        // with centres only .22 apart, so they run over the tall ones between them, and they are
        // also .01 thicker.
        for (int row = 0; row < 5; row++)
            for (int i = 0; i < 5; i++)
                b.Ball(new(-.44f + i * .22f, -.60f + row * .21f, .15f), radius: (row + i) % 2 == 0 ? new(.15f, .085f, .07f)
                    : new(.085f, .14f, .06f), (row + i) % 2 == 0 ? 0xF0CC7A : 0xD8A850, roundness: .7f, faces: (8, 6));
        Shoulders(b, 0xF0CC7A, trim: 0x6FB84A);
    }

    private static void Glaze(MeshBuilder b)
    {
        Vest(b, 0x5AD8D0, gloss: 1);
        Rgba[] panes = [0x9AF0E8, 0x6AB8F8, 0xC8A0F8, 0xFFB0D8, 0x7AE8B0, 0xFFE9A0];
        // The transforms apply from left to right: out from the centre, around it, then onto the
        // chest. Moved out by .33, the point at -.29 ends .04 from the centre, so all six panes
        // point inwards without touching there.
        for (int i = 0; i < 6; i++)
            b.At(Move(0, .33f, 0) * Roll(i * Tau / 6) * Move(0, -.16f, .15f), () =>
                b.Plate(default, Outline.FromXY(0, -.29f, .25f, .15f, -.25f, .15f), halfDepth: .04f, bevel: .03f, panes[i]));
        Shoulders(b, 0x9AF0E8, trim: Paint.Gold);
    }

    private static void DragonScales(MeshBuilder b)
    {
        Vest(b, 0x2F8A6A, gloss: .8f);
        // Rows have 4, 3, 4 and 3 scales, centred by the subtraction: x starts at -.435 in even
        // rows and at -.29 in odd ones, which puts scales over the gaps below. A scale is .36 high
        // but rows are .24 apart, and each row lies .025 further forward, so its tips cover the
        // tops of the row below.
        for (int row = 0; row < 4; row++)
            for (int i = 0; i < 4 - row % 2; i++)
                b.Plate(new((i - (3 - row % 2) / 2f) * .29f, -.56f + row * .24f, .15f + row * .025f), Outline.FromXY(0, -.22f, .15f, -.04f, .15f,
                    .14f, -.15f, .14f, -.15f, -.04f), halfDepth: .03f, bevel: .025f, row % 2 == 0 ? 0x4AC890 : 0x8AE8A8);
        Shoulders(b, Paint.Gold, trim: 0xF2503C);
        for (int side = -1; side <= 1; side += 2)
            b.Horn(new(.64f * side, .68f, 0), bend: new(.88f * side, .80f, 0), tip: new(.92f * side, 1.06f, 0), radius: .11f, Paint.Ivory,
                faces: (8, 5));
    }

    /// <summary>A white robe with the sign of yin and yang.</summary>
    private static void Robe(MeshBuilder b)
    {
        b.Gloss = .3f;
        // Each sleeve is tilted around its own middle and then moved aside; the gold hem is drawn
        // in the same space and so follows the tilt.
        for (int side = -1; side <= 1; side += 2)
            b.At(Roll(.5f * side) * Move(.66f * side, .18f, -.06f), () =>
            {
                b.Box(default, half: new(.28f, .48f, .12f), 0x6A4AC8, bevel: .08f, taper: .7f);
                b.Box(new(0, -.46f, 0), half: new(.31f, .07f, .14f), Paint.Gold, bevel: .04f);
            });
        Vest(b, 0xF8F2E8, gloss: .3f);
        b.Box(new(0, -.70f, 0), half: new(.62f, .08f, .18f), Paint.Gold, bevel: .04f);
        b.Plate(new(0, -.10f, .15f), Outline.Oval(corners: 24, .44f, .44f), halfDepth: .04f, bevel: .02f, Paint.Gold);
        b.WithoutInk(() =>
        {
            // Two drops, each with a half circle, a round head, and a dot in the other colour.
            foreach (var (turn, color, dotColor) in ((float, Rgba, Rgba)[])[(0, Paint.White, 0x3A2A6A), (PI, 0x3A2A6A, Paint.White)])
                b.At(Roll(turn) * Move(0, -.10f, .19f), () =>
                {
                    // Half a disc of radius .38. The -.15 in the outline and the .15 in the
                    // position cancel out, so its straight edge lies on x = 0; change both
                    // together.
                    b.Plate(new(.15f, 0, 0),
                        [.. Enumerable.Range(0, 13).Select(k => new Vector2(Sin(k * PI / 12) * .38f - .15f, -Cos(k * PI / 12) * .38f))],
                        halfDepth: .02f, bevel: .005f, color);
                    // The head has half the radius of the drop and lies .015 higher, so that it
                    // covers part of the other drop's half and bends the border into an S.
                    b.Plate(new(0, .19f, .015f), Outline.Oval(corners: 16, .19f, .19f), halfDepth: .02f, bevel: .005f, color);
                    b.Bead(new(0, .19f, .03f), radius: .055f, dotColor);
                });
        });
    }

    private static void Vest(MeshBuilder b, Rgba color, float gloss)
    {
        // Stays set after the return, so callers that want another gloss for their details set it
        // after this call.
        b.Gloss = gloss;
        // The front face lies at z = .15, which is why the details of the armours are placed
        // around that depth.
        b.Plate(default, VestShape, halfDepth: .15f, bevel: .08f, color, edgeColor: color.Shade(.7f));
    }

    private static void Shoulders(MeshBuilder b, Rgba color, Rgba trim)
    {
        // Sets no gloss, so the pads shine like whatever was drawn before them. The trim shares
        // the tilt of its pad.
        for (int side = -1; side <= 1; side += 2)
            b.At(Roll(-.5f * side) * Move(.60f * side, .56f, 0), () =>
            {
                b.Ball(default, radius: new(.32f, .22f, .28f), color, roundness: .85f, shade: .3f);
                b.Ring(new(0, -.10f, 0), radius: .29f, tubeRadius: .05f, trim, faces: (18, 5));
            });
    }

    private static void RagShoes(MeshBuilder b)
    {
        b.At(Move(.22f, .62f, -.4f), () => Slipper(b, cloth: 0x4A8AE0, patch: 0xFFD23F));
        b.At(Move(-.14f, 0, .2f), () => Slipper(b, cloth: 0xE0604C, patch: 0x8ED87A));
    }

    private static void SpringBoot(MeshBuilder b)
    {
        Boot(b, 0x5FBE6A, cuff: 0xF2E0A8);
        b.Gloss = .9f;
        // Ten points make a turn, so 31 points make three. The coil starts at y = -.56, within the
        // sole, and ends at -1.10.
        foreach (float x in (float[])[-.28f, .40f])
            b.Tube(Paint.Steel, sides: 6,
                [.. Enumerable.Range(0, 31).Select(k => (new Vector3(x + Cos(k * Tau / 10) * .18f, -.56f - k * .018f, Sin(k * Tau / 10) * .18f),
                    .045f))]);
    }

    private static void PinwheelBoot(MeshBuilder b)
    {
        Boot(b, 0x5A9AE8, cuff: Paint.White);
        Rgba[] vanes = [0xF2503C, 0xFFD23F, 0x5FD07A, 0xFF8AC0];
        // The first move puts the corner (-.13, -.22) of the vane at the origin, so the vanes turn
        // around that corner and meet at the hub, which the bead then covers.
        for (int i = 0; i < 4; i++)
            b.At(Move(.13f, .22f, 0) * Roll(i * PI / 2 + .3f) * Move(-.30f, .04f, .38f), () =>
                b.Plate(default, Outline.FromXY(-.13f, -.22f, .20f, 0, -.13f, .36f), halfDepth: .03f, bevel: .02f, vanes[i]));
        b.Bead(new(-.30f, .04f, .44f), radius: .08f, Paint.Gold);
    }

    private static void Skate(MeshBuilder b)
    {
        Boot(b, 0xA878F0, cuff: 0xFF9AD8);
        b.Gloss = .7f;
        for (int i = 0; i < 3; i++)
        {
            // The wheels reach up to y = -.56, just into the sole. Their front is at z = .28,
            // where the steel hubs are centred.
            b.Plate(new(-.38f + i * .45f, -.76f, .18f), Outline.Oval(corners: 16, .20f, .20f), halfDepth: .10f, bevel: .05f, 0xFFB03C);
            b.Bead(new(-.38f + i * .45f, -.76f, .28f), radius: .07f, Paint.Steel);
        }
    }

    private static void CloudBoot(MeshBuilder b)
    {
        Boot(b, 0xF2603C, cuff: Paint.Gold);
        Cloud(b, Paint.White, y: -.70f);
    }

    private static void CloudShoe(MeshBuilder b)
    {
        // Scaling comes before the move, so the shoe is raised by the full .34.
        b.At(Size(.85f) * Move(0, .34f, 0), () => Slipper(b, cloth: 0xE03A4A, patch: Paint.Gold));
        Cloud(b, 0xFFD96A, y: -.32f);
        // The heel, rolled up like a cloud.
        b.Tube(0xFFD96A, sides: 8,
            [.. Enumerable.Range(0, 14).Select(k =>
                (new Vector3(-.80f - Sin(k * .45f) * (.34f - k * .016f), .02f - Cos(k * .45f) * (.38f - k * .018f), .1f), .15f - k * .007f))]);
    }

    private static void Cloud(MeshBuilder b, Rgba color, float y)
    {
        b.Gloss = .1f;
        // The balls at both ends (i = 0 and 4) are smaller, so the cloud tapers. Centres are .32
        // apart, less than two radii, so the balls merge.
        for (int i = 0; i < 5; i++) b.Bead(new(-.58f + i * .32f, y + i % 2 * .06f, .22f), radius: i % 4 == 0 ? .24f : .31f, color);
    }

    /// <summary>Seen from the side, with its toe to the right.</summary>
    private static void Boot(MeshBuilder b, Rgba color, Rgba cuff)
    {
        b.Gloss = .4f;
        // The position is the foot of the shaft: -.40 plus the height .96 gives .56, where the
        // cuff sits.
        b.Drum(new(-.24f, -.40f, 0), radius: .31f, topRadius: .35f, height: .96f, color, sides: 16);
        b.Ball(new(.14f, -.28f, 0), radius: new(.60f, .28f, .33f), color, roundness: .85f, shade: .3f);
        b.Box(new(.08f, -.50f, 0), half: new(.66f, .07f, .32f), Paint.Leather, bevel: .05f);
        b.Ring(new(-.24f, .56f, 0), radius: .35f, tubeRadius: .11f, cuff, faces: (18, 7));
    }

    private static void Slipper(MeshBuilder b, Rgba cloth, Rgba patch) => b.At(Pitch(.3f), () =>
    {
        b.Gloss = 0;
        b.Ball(new(0, -.22f, 0), radius: new(.72f, .28f, .32f), cloth, roundness: .75f, shade: .3f);
        b.Box(new(0, -.44f, 0), half: new(.74f, .07f, .32f), Paint.Ivory, bevel: .06f);
        // A flat ball in ink colour stands for the opening, and the ring around it is its rim.
        b.Ball(new(-.28f, .02f, 0), radius: new(.32f, .06f, .20f), Paint.Ink);
        b.Ring(new(-.28f, .04f, 0), radius: .27f, tubeRadius: .05f, Paint.Ivory, faces: (16, 5));
        b.At(Roll(.25f) * Move(.28f, -.18f, .28f), () => b.Box(default, half: new(.16f, .12f, .04f), patch, bevel: .02f));
    });
}
