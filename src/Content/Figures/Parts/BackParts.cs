/*
 * Builds what a hero carries or wears on the back, as solids added to a MeshBuilder that the
 * caller owns. Add puts everything on the back joint and picks one builder by the hero's look; the
 * builders change the gloss but not the joint. Paired parts are built twice through OnBothSides,
 * with a side of -1 or 1 that is multiplied into x positions and into turns. Negative z lies
 * behind the hero, and in a product such as Pitch * Move the solid is first turned around its own
 * origin and then moved into place.
 */
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Figures.Parts;

/// <summary>Capes, wings, tails and loads on the backs of heroes. They are wide enough to be visible from the front too.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a hero is 1.8 units high. The points of a lathe are (radius, height). Gloss and joint
/// hold for all following solids, until they are set again. From a gloss of 2 on, parts glow.
/// </remarks>
internal static class BackParts
{
    /// <summary>
    /// A value of look.Back without a case adds no solids. The joint stays on Limb.Back afterwards,
    /// so the caller has to set joint and gloss again before it adds other parts.
    /// </summary>
    public static void Add(MeshBuilder b, HeroLook look)
    {
        var (back, trim, hair) = (look.Paint.Back, look.Paint.Trim, look.Paint.Hair);
        b.Joint = Limb.Back;
        // The cape, the feather wings, the bat wings and the walls of the book box set no gloss of
        // their own and rely on this value.
        b.Gloss = 0;
        switch (look.Back)
        {
            case Back.Cape:
                // The profile runs upwards from the hem. Its first point has a radius of only .02,
                // which all but closes the underside, and the depth ratio turns the widest radius
                // of .45 into a depth of about .13. The origin is at the neck, so the pitch swings
                // the hem away from the hero.
                b.At(Pitch(.22f) * Move(0, .80f, -.17f), () => b.Lathe(default, top: back, bottom: back.Shade(.7f), depthRatio: .28f, sides: 16,
                    (.02f, -.66f), (.44f, -.65f), (.45f, -.62f), (.38f, -.40f), (.30f, -.2f), (.22f, 0), (.10f, .05f)));
                break;
            case Back.FeatherWings: OnBothSides(side => Feathers(b, back, trim, side, size: 1)); break;
            case Back.SmallWings: OnBothSides(side => Feathers(b, back, trim, side, size: .62f)); break;
            case Back.BatWings: OnBothSides(side => BatWing(b, back, side)); break;
            case Back.ButterflyWings: OnBothSides(side => ButterflyWing(b, back, trim, side)); break;
            case Back.Ribbon: Ribbon(b, back); break;
            // One flag stands on the positive side only, whereas Flags puts two on each side, four
            // in all.
            case Back.Flag: Flags(b, back, side: 1, count: 1); break;
            case Back.Flags: OnBothSides(side => Flags(b, back, side, count: 2)); break;
            // Tails take the hair colour, so they match the head; the back colour paints just
            // their tips.
            case Back.Tail: Tails(b, hair, back, count: 1); break;
            case Back.Tails: Tails(b, hair, back, count: 9); break;
            case Back.Drums: Drums(b, back, trim); break;
            case Back.Gourd: Gourd(b, back, trim); break;
            case Back.BookBox: BookBox(b, back, trim); break;
            case Back.Quiver: Quiver(b, back); break;
            case Back.SpiderArms: OnBothSides(side => SpiderArms(b, back, trim, side)); break;
            case Back.Mountain: Mountain(b); break;
            case Back.Basket: Basket(b); break;
            case Back.Paints: Paints(b); break;
            case Back.Stars: Stars(b); break;
        }
    }

    /// <summary>
    /// The negative side comes first. Gloss set for it still holds when the second call starts, so
    /// a builder that needs a certain gloss has to set it itself.
    /// </summary>
    private static void OnBothSides(Action<int> add)
    {
        add(-1);
        add(1);
    }

    /// <summary>
    /// The size scales the reach of the feathers but not their roots, so small wings start at the
    /// same place on the back as large ones.
    /// </summary>
    private static void Feathers(MeshBuilder b, Rgba color, Rgba tip, int side, float size)
    {
        for (int i = 0; i < 5; i++)
        {
            // The feathers fan out from top to bottom and get shorter: at size 1 the first has a
            // turn of 1.05 and a length of 1.02, the last a turn of -.39 and a length of .54.
            float turn = 1.05f - i * .36f, length = (1.02f - i * .12f) * size;
            var root = new Vector3(.12f * side, .78f - i * .035f, -.22f);
            // The tip uses an angle .35 lower than the bend, and the bend is lifted by .14, so
            // each feather arches and then droops. The radius shrinks less than the length: at
            // size .62 it is still 77 percent of the full one, which keeps small feathers from
            // becoming thin.
            b.Horn(root, bend: root + new Vector3(side * Cos(turn) * length * .6f, Sin(turn) * length * .5f + .14f, -.12f),
                tip: root + new Vector3(side * Cos(turn - .35f) * length, Sin(turn - .35f) * length, -.16f), radius: .05f * (.4f + .6f * size),
                color, flatness: 3.1f, rootExtra: .01f, tipColor: Rgba.Mix(color.Shade(.85f), tip, .25f));
        }
    }

    private static void BatWing(MeshBuilder b, Rgba color, int side)
    {
        // The points describe the wing of the positive side, from the root along the scalloped
        // lower edge to the tip and back along the top.
        var skin = Outline.FromXY(0, 0, .25f, .02f, .38f, -.14f, .55f, -.02f, .72f, -.16f, .88f, .02f, .98f, .50f, .60f, .52f, .25f, .36f);
        if (side < 0) skin = Outline.Mirrored(skin);
        // Plates are built around a point that sees the whole outline.
        var middle = new Vector2(.48f * side, .22f);
        b.At(Yaw(-.35f * side) * Move(.08f * side, .74f, -.24f), () =>
        {
            // Skin and bone are both shifted by the same middle, which already carries the sign of
            // the side. The bone therefore still starts at the root of the outline; a shift of
            // only one would pull them apart.
            b.Plate(default, [.. skin.Select(p => p - middle)], halfDepth: .025f, bevel: .015f, color);
            b.Horn(-new Vector3(middle, 0), bend: new(.35f * side - middle.X, .42f - middle.Y, 0),
                tip: new(1.0f * side - middle.X, .54f - middle.Y, 0), radius: .055f, color.Shade(.7f), faces: (7, 6));
        });
    }

    private static void ButterflyWing(MeshBuilder b, Rgba color, Rgba spot, int side)
    {
        // An oval is already centred on its origin, so it needs no shift like that of the bat
        // wing. Turn and yaw change sign with the side, which makes the two wings mirror images.
        void Wing(float x, float y, float radiusX, float radiusY, float turn) =>
            b.At(Roll(turn * side) * Yaw(-.30f * side) * Move(x * side, y, -.30f), () =>
        {
            b.Plate(default, Outline.Oval(corners: 18, radiusX, radiusY), halfDepth: .025f, bevel: .015f, color, edgeColor: color.Shade(.65f));
            // The spot is centred in the wing but .01 thicker on each face (.035 against .025), so
            // it shows in front and behind instead of vanishing inside.
            b.Plate(new(0, 0, 0), Outline.Oval(corners: 12, radiusX * .55f, radiusY * .55f), halfDepth: .035f, bevel: .01f, spot);
        });
        b.Gloss = .3f;
        Wing(x: .58f, y: 1.12f, radiusX: .30f, radiusY: .50f, turn: -.75f);
        Wing(x: .46f, y: .48f, radiusX: .22f, radiusY: .34f, turn: -2.1f);
    }

    private static void Ribbon(MeshBuilder b, Rgba color)
    {
        b.Gloss = .1f;
        b.Tube(color, sides: 7, flatness: .35f, [.. Enumerable.Range(0, 15).Select(i =>
        {
            // The turn runs from -.9 to PI + .9, which leads the ribbon up one side, over the top
            // at PI / 2 and down the other. The sine of t * 14 adds a small wave. Abs(Cos(turn))
            // brings the sides forward, and the radius swells from about .04 at the ends to about
            // .08 in the middle.
            float t = i / 14f, turn = -.9f + t * (PI + 1.8f);
            return (new Vector3(Cos(turn) * .72f, .62f + Sin(turn) * .98f + .05f * Sin(t * 14), -.34f + .16f * Abs(Cos(turn))),
                .075f * (.5f + Sin(t * PI) * .6f));
        })]);
    }

    private static void Flags(MeshBuilder b, Rgba color, int side, int count)
    {
        // The poles of one side share a foot and lean outwards by .30 and .72, so the second flag
        // clears the first.
        for (int i = 0; i < count; i++)
            b.At(Roll(-side * (.30f + .42f * i)) * Move(.07f * side, .78f, -.26f), () =>
            {
                // The gloss has to be set for each flag, because the cloth of the one before has
                // put it back to 0.
                b.Gloss = .3f;
                b.Tube(Paint.Gold, sides: 6, (default, .02f), (new(0, 1.34f, 0), .018f));
                b.Ball(new(0, 1.38f, 0), radius: new(.045f, .07f, .045f), Paint.Gold, faces: (6, 5));
                b.Gloss = 0;
                // The inner edge of the pennant is at .18 - .16 = .02, right at the pole. For the
                // other side the x values change sign and the last two points also swap places, so
                // that both outlines run anticlockwise.
                b.Plate(new(.18f * side, 1.10f, 0), side > 0 ? Outline.FromXY(-.16f, -.17f, .36f, 0, -.16f, .17f)
                    : Outline.FromXY(.16f, -.17f, .16f, .17f, -.36f, 0), halfDepth: .02f, bevel: .012f, color);
            });
    }

    private static void Tails(MeshBuilder b, Rgba color, Rgba tip, int count)
    {
        b.Gloss = .1f;
        // In the fan below, a single tail would get a turn of 0 and stand straight up behind the
        // hero, so it has a curve of its own out to one side.
        if (count == 1)
        {
            b.Horn(new(.04f, .40f, -.22f), bend: new(.86f, .30f, -.66f), tip: new(.78f, 1.16f, -.44f), radius: .22f, color, faces: (9, 8),
                tipColor: tip);
            return;
        }
        // In two rows, so that each tip shows.
        for (int i = 0; i < count; i++)
        {
            // Nine tails get turns from -1.6 to 1.6 around the upright middle one. Odd ones reach
            // only .80 as far and end .10 further back, which makes the second row.
            float turn = (i - (count - 1) / 2f) * .40f, far = i % 2 == 0 ? 1 : .80f;
            b.Horn(new(0, .42f, -.22f), bend: new(Sin(turn) * .90f, .72f + Cos(turn) * .50f, -.70f), tip: new(Sin(turn) * 1.34f * far,
                .86f + Cos(turn) * 1.42f * far, -.42f - .10f * (i % 2)), radius: .21f, color, faces: (7, 7), tipColor: tip);
        }
    }

    private static void Drums(MeshBuilder b, Rgba skin, Rgba trim)
    {
        b.Gloss = .5f;
        // A ring lies flat by default; the quarter turn stands it upright behind the hero.
        b.At(Pitch(PI / 2) * Move(0, 1.20f, -.50f), () => b.Ring(default, radius: .86f, tubeRadius: .035f, Paint.Gold, faces: (28, 6)));
        for (int i = 0; i < 6; i++)
        {
            // The six drums sit at angles up to 1.8 to each side of the top, which leaves the ring
            // open at the bottom. Their centres use the ring's radius of .86 and its centre at
            // 1.20, so these numbers belong together.
            float turn = PI / 2 + (i - 2.5f) * .72f;
            b.At(Pitch(PI / 2) * Move(Cos(turn) * .86f, 1.20f + Sin(turn) * .86f, -.50f), () =>
            {
                b.Gloss = .2f;
                b.Lathe(default, top: skin, bottom: skin.Shade(.8f), sides: 12, (.14f, -.09f), (.18f, 0), (.14f, .09f));
                // The drumhead starts at the rim of the body (.14, .09) and closes it almost to a
                // point. Only this end has one, as the quarter turn points it to the viewer.
                b.Lathe(default, top: Paint.Ivory, bottom: Paint.Ivory, sides: 12, (.14f, .09f), (.001f, .10f));
                b.Gloss = .6f;
                b.Ball(new(0, .10f, 0), radius: new(.05f, .015f, .05f), trim, faces: (8, 4));
            });
        }
    }

    private static void Gourd(MeshBuilder b, Rgba color, Rgba trim)
    {
        b.At(Roll(-.45f) * Move(.06f, .84f, -.44f), () =>
        {
            b.Gloss = .5f;
            b.Ball(new(0, -.16f, 0), radius: new(.38f, .35f, .30f), color, faces: (14, 9), shade: .3f);
            // The two bulbs overlap: the lower one reaches up to .19 and the upper one down to
            // .08. The cord at .13 covers the seam between them.
            b.Ball(new(0, .30f, 0), radius: new(.23f, .22f, .20f), color, faces: (12, 8), shade: .2f);
            b.Gloss = .1f;
            b.Ring(new(0, .13f, 0), radius: .21f, tubeRadius: .05f, trim, faces: (16, 6));
            b.Drum(new(0, .48f, 0), radius: .08f, topRadius: .07f, height: .13f, Paint.Leather, sides: 9, bevel: .02f);
        });
    }

    /// <summary>A wandering scholar's box of bamboo with scrolls and a little roof.</summary>
    private static void BookBox(MeshBuilder b, Rgba color, Rgba trim)
    {
        b.Box(new(0, .78f, -.40f), half: new(.30f, .38f, .17f), color, bevel: .04f);
        b.Gloss = .3f;
        // The boards are .015 larger than the box in width and depth, so they stand out as bands
        // instead of sinking into its walls.
        for (int i = 0; i < 3; i++) b.Box(new(0, .52f + .24f * i, -.40f), half: new(.315f, .025f, .185f), Paint.DarkWood, bevel: .01f);
        b.Roof(new(0, 1.30f, -.36f), halfX: .46f, halfZ: .36f, height: .26f, trim, halfRidge: .10f, cornerLift: .08f, faces: (16, 3));
        // The scrolls start at 1.08, inside the box, whose top is at 1.16, so their lower ends
        // stay hidden; they spread slightly towards the top.
        for (int i = -1; i <= 1; i++) b.Tube(Paint.Paper, sides: 7, (new(.17f * i, 1.08f, -.40f), .065f), (new(.19f * i, 1.40f, -.38f), .065f));
    }

    private static void Quiver(MeshBuilder b, Rgba color)
    {
        b.At(Roll(-.5f) * Move(-.06f, .78f, -.34f), () =>
        {
            b.Gloss = .2f;
            b.Drum(new(0, -.42f, 0), radius: .12f, topRadius: .16f, height: .78f, color, sides: 12, bevel: .03f);
            b.Ring(new(0, .34f, 0), radius: .15f, tubeRadius: .035f, Paint.Gold, faces: (14, 5));
            for (int i = 0; i < 4; i++)
            {
                // Steps of 1.6 are close to a quarter turn, so the four arrows stand around the
                // middle. At the top, x grows by 1.6 while z stays, which fans them out sideways
                // only.
                float x = Cos(i * 1.6f) * .07f, z = Sin(i * 1.6f) * .07f;
                b.Tube(Paint.Wood, sides: 5, (new(x, .30f, z), .016f), (new(x * 1.6f, .68f, z), .016f));
                b.Plate(new(x * 1.6f, .70f, z), Outline.FromXY(-.055f, -.10f, .055f, -.10f, .055f, .08f, 0, .14f, -.055f, .08f), halfDepth: .02f,
                    bevel: .01f, i % 2 == 0 ? Paint.White : Paint.Red);
            }
        });
    }

    private static void SpiderArms(MeshBuilder b, Rgba color, Rgba claw, int side)
    {
        b.Gloss = .5f;
        for (int i = 0; i < 2; i++)
        {
            // The first arm bends high, at 1.62, and the second low, at .92, but reaches .08
            // further, so all four remain visible beside the body.
            float y = i == 0 ? 1.62f : .92f, reach = i == 0 ? .98f : 1.06f;
            b.Tube(color, sides: 7, (new(.10f * side, .78f - .12f * i, -.24f), .055f), (new(.52f * side, y - .24f + .12f * i, -.44f), .07f),
                (new((reach - .10f) * side, y, -.34f), .062f), (new(reach * side, y - .30f, -.10f), .045f));
            // This ball sits on the third point of the tube and is thicker than it (.085 against
            // .062), so it covers the bend like a knuckle. The claw starts .02 above the tube's
            // end to leave no gap.
            b.Ball(new((reach - .10f) * side, y, -.34f), radius: new(.085f), claw, faces: (8, 6));
            b.Horn(new(reach * side, y - .28f, -.11f), bend: new((reach + .02f) * side, y - .44f, -.02f),
                tip: new((reach - .08f) * side, y - .56f, .10f), radius: .05f, claw, faces: (6, 4));
        }
    }

    /// <summary>Three peaks with snow and two trees, and the ropes that the hero carries them by.</summary>
    private static void Mountain(MeshBuilder b)
    {
        b.Gloss = .05f;
        foreach (var (x, z, radius, height) in ((float, float, float, float)[])[(0, -.52f, .50f, 1.30f), (-.38f, -.44f, .34f, .86f),
            (.40f, -.48f, .36f, .98f)])
        {
            // The rock stops at .68 of the height, with no top, because the snow covers it.
            b.Lathe(new(x, .52f, z), top: 0x8E82B8, bottom: 0x5E8A5A, depthRatio: .8f, sides: 8, (radius * .3f, -.06f), (radius, 0),
                (radius * .78f, height * .34f), (radius * .42f, height * .68f));
            // The snow begins a little lower than the rock ends (.66 against .68 of the height)
            // and a little wider (.44 against .42 of the radius), so it overhangs without a gap.
            // For the middle peak that is 1.378 against 1.404, with the summit at 1.82.
            b.Lathe(new(x, .52f, z), top: Paint.White, bottom: 0xE4ECFA, depthRatio: .8f, sides: 8, (radius * .44f, height * .66f),
                (radius * .22f, height * .88f), (0, height));
        }
        b.Ball(new(-.22f, .72f, -.22f), radius: new(.15f, .12f, .13f), 0x6AC05A, faces: (8, 6), shade: .3f);
        b.Ball(new(.30f, .70f, -.24f), radius: new(.13f, .11f, .12f), 0xF7A8C8, faces: (8, 6), shade: .3f);
        b.Gloss = .1f;
        b.Tube(0xD9AE5A, sides: 6, (new(-.24f, .84f, .10f), .035f), (new(-.28f, .90f, -.10f), .035f), (new(-.36f, .70f, -.30f), .035f));
        b.Tube(0xD9AE5A, sides: 6, (new(.24f, .84f, .10f), .035f), (new(.28f, .90f, -.10f), .035f), (new(.36f, .70f, -.30f), .035f));
    }

    /// <summary>A basket with two hoops, herbs and fruits.</summary>
    private static void Basket(MeshBuilder b)
    {
        b.Gloss = .1f;
        // The last two points share the height .50, which gives the basket a flat rim turned
        // inwards.
        b.Lathe(new(0, .46f, -.44f), top: 0xE8BE6E, bottom: 0xC08A3E, depthRatio: .85f, sides: 14, (.05f, 0), (.22f, .01f), (.27f, .24f),
            (.30f, .50f), (.24f, .50f));
        // The hoops are squeezed by the basket's own depth ratio of .85 to follow its oval wall.
        // The squeeze comes before the move, so it leaves their distance behind the hero
        // unchanged.
        for (int i = 0; i < 2; i++)
            b.At(Size(1, 1, .85f) * Move(0, .62f + .20f * i, -.44f), () =>
                b.Ring(default, radius: .27f + .02f * i, tubeRadius: .025f, 0xA8702E, faces: (16, 5)));
        for (int i = 0; i < 6; i++)
        {
            // Steps of 1.05 spread six herbs over a full circle. Their roots at .90 are below the
            // rim at .96.
            float turn = i * 1.05f;
            b.Horn(new(Cos(turn) * .10f, .90f, Sin(turn) * .08f - .44f), bend: new(Cos(turn) * .16f, 1.18f, Sin(turn) * .12f - .44f),
                tip: new(Cos(turn) * .40f, 1.30f + .08f * (i % 2), Sin(turn) * .26f - .46f), radius: .055f, i % 2 == 0 ? 0x6AC85A : 0x9ADC6A,
                faces: (7, 5), flatness: 2.2f);
        }
        b.Ball(new(.14f, 1.02f, -.30f), radius: new(.09f), 0xFF7A8A, faces: (8, 6));
        b.Ball(new(-.12f, 1.04f, -.32f), radius: new(.08f), 0xFFD65A, faces: (8, 6));
    }

    /// <summary>Blots of paint that float round the painter.</summary>
    private static void Paints(MeshBuilder b)
    {
        b.Gloss = .9f;
        // One colour for each blot: the loop below counts to the same seven, so change both
        // together.
        int[] colors = [0xF2503C, 0xFF9A2C, 0xFFD94A, 0x6AD06A, 0x4AB4F8, 0x8A6AF0, 0xFF8AC0];
        for (int i = 0; i < 7; i++)
        {
            // The blots form an arch with the largest, .14, at the top; the outermost have a
            // radius of .104.
            float turn = PI / 2 + (i - 3) * .48f, radius = .14f - .012f * Abs(i - 3);
            var at = new Vector3(Cos(turn) * .94f, 1.06f + Sin(turn) * .98f, -.38f);
            b.Ball(at, radius: new(radius, radius * 1.1f, radius), colors[i], faces: (10, 7), shade: .15f);
            // The tail of a blot follows the tangent of the arch, (-sin, cos), so all of them seem
            // to swirl the same way round. It starts in the middle of the ball, which hides its
            // root.
            b.Horn(at, bend: at + new Vector3(-Sin(turn) * .12f, Cos(turn) * .12f, 0),
                tip: at + new Vector3(-Sin(turn) * .26f, Cos(turn) * .24f, 0), radius: radius * .7f, colors[i], faces: (7, 4));
        }
    }

    /// <summary>Seven stars on a ring of light.</summary>
    private static void Stars(MeshBuilder b)
    {
        b.Gloss = 2.05f;
        // The pitch is .12 short of a quarter turn, so the ring leans back at the top.
        b.At(Pitch(PI / 2 - .12f) * Move(0, 1.36f, -.50f), () => b.Ring(default, radius: .84f, tubeRadius: .022f, 0x9AD8FF, faces: (32, 5)));
        for (int i = 0; i < 7; i++)
        {
            float turn = PI / 2 + (i - 3) * .62f;
            // The stars follow that lean by hand: the ring's top lies .84 * sin(.12), or about
            // .10, further back, which is the .1 * Sin(turn) here. A new tilt or radius needs a
            // new factor. The plates themselves are only moved, not turned, so they keep facing
            // the viewer.
            b.At(Move(Cos(turn) * .84f, 1.36f + Sin(turn) * .84f, -.50f - .1f * Sin(turn)), () =>
                b.Plate(default, Outline.Star(5, outer: i % 2 == 0 ? .15f : .11f, inner: i % 2 == 0 ? .07f : .05f), halfDepth: .03f, bevel: .02f,
                    0xFFE27A));
        }
    }
}
