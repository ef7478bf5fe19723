/*
 * Models the sites of the expedition's map by adding solids to the mesh builder that the caller
 * passes in. MazePictures draws an island first and then calls Add with the same builder, which
 * picks the method for the kind. Signpost is put on an island in the same way but without Add, and
 * VisitedFlag gets a picture of its own. The builder carries the state from step to step, so the
 * order matters: a gloss set for one solid stays for those after it.
 */
using Toybox.Content.Icons;
using Toybox.Content.Kit;
using Toybox.Content.Scenes.Battlefields;
using static System.MathF;
using static Toybox.Content.Kit.Place;
using static Toybox.Content.Scenes.Town.Details;

namespace Toybox.Content.Scenes.Maze;

/// <summary>
/// The sites on the islands of the expedition, such as a camp or a shop. They are placed towards the back, because the guards stand in front.
/// </summary>
/// <remarks>
/// X points to the right, y up and z to the viewer. The points of a lathe are (radius, height). A surface is given by functions of u (across)
/// and v (up), both from 0 to 1. A gloss holds for all following solids, until the next one is set.
/// </remarks>
internal static class MazeSites
{
    public static void Add(MeshBuilder b, ExploreMapType kind)
    {
        // The island was drawn with the same builder and changed its gloss, which sites that begin
        // without setting one would inherit. A kind without a case, such as the default that
        // MazePictures passes for an empty island, adds nothing.
        b.Gloss = 0;
        switch (kind)
        {
            case ExploreMapType.Monster: GuardCamp(b); break;
            case ExploreMapType.Elite: Fort(b); break;
            // A survivor who can be hired.
            case ExploreMapType.Camo: Cage(b); break;
            case ExploreMapType.Hospital: Hospital(b); break;
            // Fallen heroes come back to life here.
            case ExploreMapType.Cemetery: Shrine(b); break;
            case ExploreMapType.Treasure: Treasure(b); break;
            // A chest with a trap.
            case ExploreMapType.Treasure1: Trap(b); break;
            case ExploreMapType.Shop: Stall(b); break;
            case ExploreMapType.Boss: Castle(b); break;
        }
    }

    /// <summary>The flag on islands where the party has already been.</summary>
    public static void VisitedFlag(MeshBuilder b) => b.At(Move(-.2f, 0, -.2f), () => Growths.Flag(b, height: 2.3f, 0xFFC83C, size: 1.7f));

    /// <summary>A camp with a signpost. It isn't a site of the expedition, but the picture of the screen where heroes are sent on errands.</summary>
    public static void Signpost(MeshBuilder b)
    {
        // Signpost isn't reached through Add, so the tent starts with the gloss that the island
        // left behind.
        b.At(Move(-.35f, 0, -.3f), () => Tent(b, 0x4AA0F0));
        Post(b, .72f, 0, .4f, height: 1.55f, radius: .07f, Timber);
        var arrow = Outline.FromXY(-.4f, -.14f, .26f, -.14f, .46f, 0, .26f, .14f, -.4f, .14f);
        // The post's front is at z .47 and the boards begin at about .46, so they touch it without
        // a gap. They are shifted by .08 to either side of the post's x of .72.
        b.Plate(new(.8f, 1.3f, .5f), arrow, halfDepth: .04f, bevel: .02f, 0xFFD24A);
        b.Plate(new(.64f, .92f, .5f), Outline.Mirrored(arrow), halfDepth: .04f, bevel: .02f, 0xF28AA0);
        Campfire(b, x: -.3f, z: .8f);
    }

    private static void GuardCamp(MeshBuilder b)
    {
        b.At(Move(0, 0, -.5f), () => Tent(b, 0xF2863C));
        // Three pointed stakes on each side, in a slanted row that opens to the front: x is .82,
        // .96 and 1.1 while z is -.2, 0 and .2.
        foreach (int side in BothSides)
            for (int i = 0; i < 3; i++)
                b.Lathe(new(side * (.82f + .14f * i), 0, -.2f + .2f * i), top: Plank, bottom: Timber, sides: 7, (.09f, 0), (.09f, .42f), (0, .6f));
    }

    private static void Tent(MeshBuilder b, Rgba cloth)
    {
        const int Panels = 10;
        for (int i = 0; i < Panels; i++)
        {
            // The functions below capture this copy, because i is one variable shared by all
            // rounds of the loop.
            int panel = i;
            // Each panel covers a tenth of the circle. The sine pulls the cloth inwards between
            // the ground and the top: halfway up the radius is .76 * .5 * .75 + .02 = .305, where
            // a straight cone would have .4. The .02 keeps the tip from shrinking to a point.
            b.Surface(faces: (2, 4), (u, v) => OnCircle(-(panel + u) * 2 * PI / Panels, .76f * (1 - v) * (1 - .25f * Sin(v * PI)) + .02f,
                v * 1.35f), (_, v) => (panel % 2 == 0 ? cloth : Cream).Shade(.88f + .15f * v), scaled: false);
        }
        // The entrance leans back with the cloth and stays just in front of it. Its tip ends at a
        // height of about .56 and z .41, where the tent's radius is about .36. A change to the
        // tent's curve needs a new angle here.
        b.At(Pitch(-.58f) * Move(0, .04f, .75f), () => b.Plate(default, Outline.FromXY(-.22f, 0, .22f, 0, 0, .62f), halfDepth: .02f, bevel: .01f,
            0x5A3050));
        // The flag starts .1 below the tent's tip at 1.35, so its pole is rooted in the cloth.
        b.At(Move(0, 1.25f, 0), () => Growths.Flag(b, height: .45f, Vermilion, size: .6f));
    }

    private static void Fort(MeshBuilder b)
    {
        b.Box(new(0, .55f, -.62f), half: new(.62f, .55f, .2f), 0x8A7CB0, bevel: .05f);
        // The wall's front is at z -.42, so half of the gate's depth stands out from it.
        b.Box(new(0, .36f, -.42f), half: new(.28f, .36f, .03f), 0x3A2650, bevel: .02f);
        foreach (int side in BothSides)
        {
            b.Drum(new(side * .72f, 0, -.55f), radius: .32f, topRadius: .27f, height: 1.15f, DarkStone);
            b.Gloss = .8f;
            // The last point closes the bowl with a nearly flat top at 1.15 + .17 = 1.32, which is
            // where the flame starts.
            b.Lathe(new(side * .72f, 1.15f, -.55f), top: 0x8A4AD0, bottom: 0x5A2EA0, sides: 12, (.2f, 0), (.37f, .16f), (.01f, .17f));
            Flame(b, side * .72f, 1.32f, -.55f, size: .16f);
        }
        b.At(Size(.42f) * Move(0, 1.32f, -.42f), () => Signs.Skull(b, Paint.Ivory));
    }

    private static void Cage(MeshBuilder b)
    {
        b.Drum(default, radius: .74f, topRadius: .7f, height: .16f, Timber, sides: 18);
        // A figure in a straw hat that waves for help.
        b.Ball(new(0, .42f, 0), radius: new(.27f, .3f, .24f), 0x4AA0F0);
        b.Bead(new(0, .9f, .04f), radius: .3f, 0xFFD9B8, faces: (14, 10));
        b.Tube(0xFFD9B8, sides: 7, (new(.2f, .55f, .1f), .07f), (new(.44f, .8f, .2f), .08f), (new(.46f, .9f, .2f), .01f));
        b.Lathe(new(0, 1.08f, -.06f), top: 0xFFE08A, bottom: 0xE0B050, sides: 14, (.34f, 0), (.01f, .22f));
        foreach (int side in BothSides) b.Bead(new(side * .11f, .96f, .31f), radius: .04f, Paint.Ink, faces: (8, 6));
        b.Gloss = .8f;
        for (int i = 0; i < 8; i++)
        {
            // The half step puts the first bar at 22.5 degrees, so that no bar stands exactly in
            // front of the face.
            float turn = (i + .5f) * PI / 4;
            // The bars start at .1, inside the floor that is .16 high, and meet at 1.78, where the
            // golden ball hides their ends.
            b.Horn(OnCircle(turn, .64f, .1f), bend: OnCircle(turn, .86f, 1.75f), tip: OnCircle(turn, .02f, 1.78f), radius: .04f, Paint.SteelEdge,
                faces: (6, 8), rootExtra: .04f);
        }
        b.Bead(new(0, 1.86f, 0), radius: .13f, Paint.Gold);
        b.Box(new(0, .3f, .7f), half: new(.14f, .13f, .06f), Paint.Gold, bevel: .04f);
    }

    private static void Hospital(MeshBuilder b)
    {
        b.Box(new(0, .5f, -.2f), half: new(.68f, .5f, .5f), Cream, bevel: .05f);
        // The door and windows use z .3 because the wall's front is there: -.2 + .5. They must
        // move along with the box.
        Door(b, y: 0, z: .3f, halfWidth: .18f, height: .6f, WindowLight);
        foreach (int side in BothSides) Window(b, side * .45f, .5f, .3f, size: .1f);
        b.Gloss = .4f;
        b.Roof(new(0, .98f, -.2f), halfX: .92f, halfZ: .66f, height: .55f, 0x4FC88E, halfRidge: .3f, cornerLift: .16f);
        b.At(Size(.36f) * Move(0, 1.85f, -.1f), () => Treasures.Heart(b, 0xFF5A78, size: 1));
        b.Gloss = .5f;
        // The two balls overlap, since the lower one ends at .42 and the upper one begins at .35.
        // The neck starts at .62, inside the upper ball.
        b.Bead(new(.82f, .2f, .62f), radius: .22f, 0xF2A03C);
        b.Bead(new(.82f, .5f, .62f), radius: .15f, 0xF2A03C);
        b.Drum(new(.82f, .62f, .62f), radius: .05f, topRadius: .06f, height: .1f, Vermilion, sides: 8, bevel: .01f);
    }

    private static void Shrine(MeshBuilder b)
    {
        b.Drum(default, radius: .85f, topRadius: .8f, height: .14f, Stone, sides: 20);
        b.Drum(new(0, .14f, 0), radius: .58f, topRadius: .52f, height: .16f, PaleStone, sides: 20);
        // Reuses the model of the skill's icon, so a change to that icon also changes the shrine,
        // and its key must stay the same in both places.
        b.At(Size(.85f) * Move(0, 1.05f, 0), () => IconBook.Models["skill_revive"](b));
        foreach (int side in BothSides) Lamp(b, side * .95f, 0, .45f, 0xA8F0FF);
    }

    private static void Treasure(MeshBuilder b)
    {
        b.At(Size(.85f) * Yaw(-.3f) * Move(0, .62f, -.05f), () => Vessels.Chest(b, wood: 0xD9823A, metal: Paint.Gold));
        b.Gloss = .9f;
        // Each entry is x, z and the number of coins in the pile. Coins are .07 high but .08
        // apart, which leaves a thin gap between them, and the sine shifts them by up to .02 so
        // that the pile looks uneven.
        foreach (var (x, z, coins) in ((float, float, int)[])[(.8f, .55f, 4), (.5f, .8f, 2), (-.85f, .5f, 1)])
            for (int i = 0; i < coins; i++)
                b.Drum(new(x + .02f * Sin(i * 2), .03f + i * .08f, z), radius: .17f, topRadius: .17f, height: .07f, 0xFFD24A, sides: 12,
                    bevel: .015f);
    }

    private static void Trap(MeshBuilder b)
    {
        // Eyes and fangs are added inside the same transformation, so they keep their place on the
        // chest when its size or angle changes.
        b.At(Size(.85f) * Yaw(.25f) * Move(0, .62f, -.05f), () =>
        {
            Vessels.Chest(b, wood: 0x7A4AC0, metal: Paint.SteelEdge);
            foreach (int side in BothSides)
            {
                b.Bead(new(side * .26f, .34f, .42f), radius: .15f, 0xFFE27A);
                // The pupil reaches about .035 out of the eyeball; further back it would vanish
                // inside.
                b.Bead(new(side * .24f, .37f, .54f), radius: .06f, Paint.Ink, faces: (8, 6));
                b.Horn(new(side * .34f, 0, .57f), bend: new(side * .34f, -.15f, .62f), tip: new(side * .34f, -.34f, .6f), radius: .1f, Paint.White);
            }
        });
        b.Gloss = .8f;
        for (int i = 0; i < 9; i++) b.Lathe(OnCircle(i * 2 * PI / 9 + .2f, 1f), top: Paint.Steel, bottom: DarkStone, sides: 7, (.1f, 0), (0, .34f));
    }

    private static void Stall(MeshBuilder b)
    {
        b.Box(new(0, .3f, .1f), half: new(.76f, .28f, .4f), Plank, bevel: .05f);
        foreach (int side in BothSides)
        {
            Post(b, side * .72f, 0, -.3f, height: 1.7f, radius: .05f, DarkTimber);
            // The quarter turn points the drum's lid at the viewer. Its height of .24 equals its
            // radius, so the rim just touches the ground.
            b.At(Pitch(PI / 2) * Move(side * .46f, .24f, .54f), () =>
                b.Drum(default, radius: .24f, topRadius: .24f, height: .08f, Timber, lidColor: LightPlank));
        }
        b.Gloss = .2f;
        // The strips are .29 wide and .29 apart, so they join without gaps from x -.87 to .87,
        // beyond the posts at .72.
        for (int i = 0; i < 6; i++)
        {
            Rgba cloth = i % 2 == 0 ? Vermilion : Paint.White;
            b.At(Pitch(.3f) * Move((i - 2.5f) * .29f, 1.62f, -.2f), () =>
            {
                b.Box(default, half: new(.145f, .04f, .45f), cloth, bevel: .02f);
                b.Ball(new(0, -.04f, .45f), radius: new(.145f, .14f, .05f), cloth, faces: (10, 6));
            });
        }
        b.At(Size(.28f) * Move(-.45f, .84f, .25f), () => Treasures.Gem(b, 0x3FB8FF));
        b.At(Size(.28f) * Move(.02f, .84f, .25f), () => Treasures.Egg(b, shell: 0xFFF0CC, spots: 0xF28AA0));
        b.At(Size(.26f) * Move(.48f, .84f, .25f), () => Treasures.Crystals(b, 0xB05CF0));
    }

    private static void Castle(MeshBuilder b)
    {
        b.Box(new(0, .65f, -.7f), half: new(.8f, .65f, .3f), 0x6A5A9A, bevel: .05f);
        Door(b, y: 0, z: -.4f, halfWidth: .3f, height: .85f, 0xFF7A5A);
        b.Gloss = .4f;
        b.Roof(new(0, 1.3f, -.7f), halfX: .85f, halfZ: .5f, height: .6f, 0xC8304A, halfRidge: .25f);
        foreach (int side in BothSides)
        {
            // The roofs before it and the previous tower's top leave a gloss of .4, so the walls
            // must be made matt again in each round.
            b.Gloss = 0;
            b.Drum(new(side * .98f, 0, -.4f), radius: .33f, topRadius: .28f, height: 1.3f, 0x8A7CB8);
            // At a height of .9 the tower has narrowed to a radius of about .295, which puts its
            // front at z -.105. The window's z lies slightly behind that, so it doesn't float in
            // front of the round wall.
            Window(b, side * .98f, .9f, -.12f, size: .08f);
            b.Gloss = .4f;
            b.Lathe(new(side * .98f, 1.3f, -.4f), top: 0xE8505A, bottom: 0xB0283C, sides: 12, (.42f, 0), (.16f, .3f), (.01f, .72f));
        }
        b.Gloss = .9f;
        b.Plate(new(0, 2.05f, -.65f), Outline.Star(5, outer: .24f, inner: .11f), halfDepth: .05f, bevel: .03f, Paint.Gold);
    }

    private static void Campfire(MeshBuilder b, float x, float z)
    {
        for (int i = 0; i < 6; i++)
        {
            // The circle is calculated around the origin and then shifted to the fire. The stones'
            // centres are .22 apart and the stones .16 wide, so they don't touch.
            var at = OnCircle(i * PI / 3, .22f, .06f);
            b.Bead(new(x + at.X, at.Y, z + at.Z), radius: .08f, DarkStone, faces: (8, 6));
        }
        Flame(b, x, .05f, z, size: .14f);
    }
}
