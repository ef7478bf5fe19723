/*
 * Builds the catalogue of monster figures, from which callers get one Figure for each colour
 * variant, beast and boss. All yields them in turn; most kinds have a local function that fixes
 * shape, pivots, poses and portrait values, and leaves key, paint and sometimes size to the
 * variant. These functions and the single monsters go through Make, which wraps the build method
 * in a MeshModel and turns the MonsterJoints into a Rig. Pivots and solids are written separately,
 * so whoever moves a limb in a build method must also move its pivot here.
 */
using Toybox.Content.Kit;

namespace Toybox.Content.Figures.Monsters;

/// <summary>The main colour of a monster, a light second one, a dark one, one that stands out, and that of its eyes.</summary>
internal readonly record struct MonsterPaint(Rgba Main, Rgba Light, Rgba Dark, Rgba Accent, Rgba Eye);

/// <summary>The pivots of a monster's moving parts: the points that they turn around.</summary>
/// <param name="Arms">The pivot of the left arm, front leg or wing.</param>
/// <param name="Legs">The pivot of the left leg or hind leg.</param>
internal readonly record struct MonsterJoints(Vector3 Head, Vector3 Arms, Vector3 Legs, Vector3 Tail)
{
    /// <summary>The same joints in the same order as those of heroes (see <see cref="Limb"/>), so that the same poses fit.</summary>
    public Rig ToRig()
    {
        // Only X changes sign, as the body is symmetric about x = 0: the front leg pivot (.20,
        // .42, .30) of OnFour gives (-.20, .42, .30) for the other side.
        static Vector3 Right(Vector3 left) => left with { X = -left.X };
        // Parents are named by Limb values, so a joint's place in this list has to agree with
        // Limb; note that both legs come before the feet, while each arm is followed by its hand.
        // Hands, weapon and off-hand share the pivot of their arm, and feet that of their leg, so
        // a monster's limb has no separate elbow or knee point. The tail pivot goes to "Back", the
        // joint that the wolf's tail is built on.
        return new(
            new("Root", Parent: -1, default), new("Torso", Limb.Root, default), new("Head", Limb.Torso, Head), new("Hair", Limb.Head, Head),
            new("ArmL", Limb.Torso, Arms), new("HandL", Limb.ArmL, Arms), new("ArmR", Limb.Torso, Right(Arms)), new("HandR", Limb.ArmR, Right(Arms)),
            new("LegL", Limb.Root, Legs), new("LegR", Limb.Root, Right(Legs)), new("FootL", Limb.LegL, Legs), new("FootR", Limb.LegR, Right(Legs)),
            new("Back", Limb.Torso, Tail), new("Weapon", Limb.HandR, Right(Arms)), new("OffHand", Limb.HandL, Arms),
            new("Skirt", Limb.Root, default));
    }
}

/// <summary>All monsters, beasts and bosses. The first argument of each is the key of its model.</summary>
internal static class MonsterBook
{
    // The joints of the usual bodies: on four legs, on two, and without legs.
    private static readonly MonsterJoints OnFour = new(Head: new(0, .80f, .20f), Arms: new(.20f, .42f, .30f), Legs: new(.20f, .42f, -.30f),
        Tail: new(0, .60f, -.50f));
    /// <summary>
    /// These fit the golem: its head box is centred at 1.40 with a half height of .25, so the head
    /// turns around its lower edge at 1.15, and the leg pivot at .32 lies just below the top of the
    /// leg box at .33.
    /// </summary>
    private static readonly MonsterJoints OnTwo = new(Head: new(0, 1.15f, 0), Arms: new(.60f, 1.05f, 0), Legs: new(.24f, .32f, 0),
        Tail: new(0, .80f, -.20f));
    /// <summary>
    /// The head pivot lies inside the body: a slime's leaves start at .90 but turn around .60, so
    /// they sway with a longer lever.
    /// </summary>
    private static readonly MonsterJoints Lump = new(Head: new(0, .60f, 0), Arms: new(.38f, .70f, 0), Legs: new(.2f, .1f, 0),
        Tail: new(0, .5f, -.3f));

    /// <summary>
    /// This is an iterator, so nothing below runs until the result is enumerated, and each new
    /// enumeration makes new figures and models. Callers that need the same instances again have to
    /// keep them.
    /// </summary>
    public static IEnumerable<Figure> All()
    {
        // These three pose books are shared by several kinds below, so a change to one alters the
        // movement of them all; "heavy", for instance, serves the golems, boss3 and boss5. Kinds
        // with a rhythm of their own call Poses.For themselves.
        var crawling = Poses.For(arms: .35f, turns: .6f, fall: Fall.Melt);
        var running = Poses.For(arms: .40f, turns: .7f, fall: Fall.Side);
        var heavy = Poses.For(arms: .75f, turns: .8f, fall: Fall.Back);

        // "head" is the middle of the head, for portraits; the joint "Head" is the point that the head turns around.
        Figure Make(string key, Action<MeshBuilder, MonsterPaint> build, MonsterPaint paint, MonsterJoints joints, PoseBook poses,
            float height, Vector3 head, float width, float size = 1) =>
            new(key, new MeshModel(key, detail =>
            {
                // Each build starts with a new builder, because gloss and joint persist in it and
                // would otherwise carry over from one build to the next.
                var b = new MeshBuilder(detail);
                build(b, paint);
                return b.Build();
            }), joints.ToRig(), poses)
            {
                // The portrait size ignores "size" and uses the unscaled body. A slime gets
                // max(1.1 * .45, .82) = .82; a wolf gets .6975, which is raised to .70; a dragon
                // gets 1.5, which is cut to 1.35.
                Height = height, Head = head, Width = width, Size = size,
                // Portraits of small monsters leave some room, and those of large ones show only the head.
                HeadSize = Math.Clamp(Math.Max(height * .45f, width), .70f, 1.35f),
            };

        // The local function hides the class of the same name inside this method, so the build
        // method has to be written as Monsters.Slime.Add. The same holds for the other kinds
        // below.
        Figure Slime(string key, MonsterPaint paint, float size = 1) =>
            Make(key, Monsters.Slime.Add, paint, Lump, crawling, height: 1.1f, head: new(0, .5f, 0), width: .82f, size);
        // For a slime, the light colour paints the leaves and the accent their stalk. An accent of
        // 0xF2C04A would bring the crown instead, so ordinary slimes must avoid it.
        yield return Slime("slime", new(0x9AF08A, 0xB8F06A, 0x3EA85A, 0x3EA85A, 0x2E9E5A), size: .95f);
        yield return Slime("slime_fire", new(0xFFB04A, 0xFFE27A, 0xE0482C, 0xF2502C, 0xC8302C), size: .95f);
        yield return Slime("slime_ice", new(0xD8F4FF, 0xFFFFFF, 0x6AB8F0, 0x4AA0E8, 0x2E7AD0), size: .95f);

        // The pivots of OnFour match the legs that the wolf builds with x .20, z .30 and height
        // .42, so each leg swings from its top. Change both together.
        Figure Wolf(string key, MonsterPaint paint, float size = 1) =>
            Make(key, Monsters.Wolf.Add, paint, OnFour, running, height: 1.55f, head: new(0, 1.08f, .34f), width: .60f, size);
        yield return Wolf("wolf", new(0x7C8FB8, 0xE6EEFA, 0x55668E, 0xE0413C, 0xFFC23C));
        yield return Wolf("wolf_snow", new(0xF0F6FF, 0xFFFFFF, 0x9AB4DC, 0x3F86E8, 0x4AC0F8));

        // "with" makes a changed copy, so the slimes keep their head pivot at .60.
        Figure Ghost(string key, MonsterPaint paint) =>
            Make(key, Monsters.Ghost.Add, paint, Lump with { Head = new(0, .9f, 0) }, crawling, height: 1.65f, head: new(0, 1.0f, 0), width: .55f);
        yield return Ghost("ghost", new(0xFFFFFF, 0xB9C4FF, 0x8E8CF0, 0x7AF0FF, 0x7A5CF0));
        yield return Ghost("ghost_dark", new(0xA88AD8, 0x7A5AB8, 0x3A2A68, 0xFF6A5A, 0xFF4A4A));

        // The portrait centre equals the centre of the head box in the golem's build method.
        Figure Golem(string key, MonsterPaint paint, float size = 1) =>
            Make(key, Monsters.Golem.Add, paint, OnTwo, heavy, height: 1.7f, head: new(0, 1.40f, .06f), width: .90f, size);
        yield return Golem("golem", new(0xA9A2C4, 0x7CC254, 0x7E769E, 0xFFB03C, 0xFFD24A), size: 1.05f);
        yield return Golem("golem_ice", new(0xA8DCF8, 0xFFFFFF, 0x5A9AD8, 0x7AF0FF, 0x2E6AC8), size: 1.05f);
        yield return Golem("golem_lava", new(0x5A4450, 0xF2602C, 0x3E2E3C, 0xFF7A2C, 0xFFC23C), size: 1.05f);

        Figure Bat(string key, MonsterPaint paint) =>
            Make(key, Monsters.Bat.Add, paint, new(Head: new(0, .8f, 0), Arms: new(.32f, .95f, -.05f), Legs: new(.14f, .5f, 0),
                Tail: new(0, .8f, -.3f)),
                Poses.For(arms: .6f, turns: .7f, fall: Fall.Back), height: 1.6f, head: new(0, 1.0f, 0), width: .50f);
        yield return Bat("bat", new(0x7A5AA8, 0xFFD0E0, 0x4A3478, 0xB08AE0, 0xFFD23C));
        yield return Bat("bat_red", new(0xC8404A, 0xFFD8B0, 0x7A2034, 0xFF8A5A, 0xFFE27A));

        Figure Crab(string key, MonsterPaint paint) =>
            Make(key, Monsters.Crab.Add, paint, new(Head: new(0, .5f, 0), Arms: new(.50f, .50f, .20f), Legs: new(.45f, .35f, 0),
                Tail: new(0, .4f, -.3f)),
                Poses.For(arms: .35f, turns: .5f, fall: Fall.Back), height: 1.2f, head: new(0, .68f, 0), width: .85f);
        yield return Crab("crab", new(0xF2683C, 0xFFD8A8, 0xB83A2C, 0xFFB04A, 0x3A7AD0));
        yield return Crab("crab_jade", new(0x3FB8A0, 0xE0FFE8, 0x1F7A7A, 0xF2C04A, 0xE0503C));

        yield return Make("beast1", Beasts.Phoenix, new(0xF25A3C, 0xFFD65A, 0xB03A2A, 0xFF9A3C, 0xF2603C),
            new(Head: new(0, .9f, 0), Arms: new(.38f, .74f, 0), Legs: new(.16f, .25f, 0), Tail: new(0, .50f, -.34f)),
            Poses.For(arms: .5f, turns: .7f, fall: Fall.Back),
            height: 1.5f, head: new(0, .78f, 0), width: .55f, size: 1.1f);
        // The tiger shares pivots and poses with the wolves, so tuning those for a wolf moves this
        // beast too.
        yield return Make("beast2", Beasts.Tiger, new(0xF6FAFF, 0xE0EAFA, 0x5F7EC8, 0x4FD0B0, 0x3FA8F0), OnFour, running, height: 1.55f,
            head: new(0, 1.02f, .16f), width: .60f, size: 1.1f);
        yield return Make("beast3", Beasts.Tortoise, new(0xA8D87A, 0x7AD8B8, 0x3E8E7A, 0xBFF6FF, 0x2FA5A0),
            OnFour with { Head = new(0, .4f, .4f) }, crawling, height: 1.35f, head: new(0, .62f, .62f), width: .80f, size: 1.15f);

        // Default pivots lie at the origin, on the ground between the feet, so whatever is built
        // on the leg, foot or back joints turns around that point.
        Figure Dragon(string key, MonsterPaint paint) =>
            Make(key, Monsters.Dragon.Add, paint, new(Head: new(0, 1.7f, .1f), Arms: new(.30f, 1.22f, .2f), Legs: default, Tail: default),
                Poses.For(arms: .35f, turns: .35f, fall: Fall.Side, moves: .6f), height: 3.1f, head: new(0, 2.05f, .18f), width: 1.5f, size: 1.35f);
        yield return Dragon("boss1", new(0xD8403A, 0xFFE2A0, 0x9A2430, 0xFFA03C, 0xFFC23C));
        yield return Dragon("boss2", new(0x3A8AE0, 0xE8F8FF, 0x2058A8, 0x8AE8FF, 0x7AF0FF));
        // Only the arm pivot differs from OnTwo: it rises from 1.05 to 1.30.
        yield return Make("boss3", Bosses.Ape, new(0xE0A030, 0xFFE4B8, 0x9A5A20, 0xD9302C, 0xFF5A2C), OnTwo with { Arms = new(.62f, 1.30f, 0) },
            heavy, height: 2.2f, head: new(0, 1.62f, .2f), width: 1.0f, size: 1.5f);
        yield return Make("boss4", Bosses.GhostKing, new(0xC8B8F0, 0x8A6AC8, 0x3A2468, 0x8AF0B0, 0x7AF08A), Lump with { Head = new(0, .9f, 0) },
            crawling, height: 2.1f, head: new(0, 1.05f, 0), width: .80f, size: 1.7f);
        yield return Make("boss5", Bosses.TreeElder, new(0x9A6A40, 0x7AC85A, 0x6A4426, 0xF7A8C8, 0x9AF06A),
            OnTwo with { Arms = new(.50f, 1.10f, 0) }, heavy, height: 2.7f, head: new(0, 1.20f, 0), width: 1.0f, size: 1.35f);
        // Arms and legs have the same x and y and opposite z, which gives four pivots in a
        // rectangle around the body.
        yield return Make("boss6", Bosses.Octopus, new(0x8A4AB8, 0xFFB8D0, 0x5A2A88, 0xF2C04A, 0xFFD23C),
            new(Head: new(0, .8f, 0), Arms: new(.45f, .5f, .2f), Legs: new(.45f, .5f, -.2f), Tail: new(0, .5f, -.4f)),
            Poses.For(arms: .3f, turns: .5f, fall: Fall.Melt),
            height: 2.0f, head: new(0, 1.15f, 0), width: 1.3f, size: 1.5f);
        // The king of the slimes. He wears his crown only because of his accent colour.
        yield return Slime("boss7", new(0xB08AF8, 0xFFD24A, 0x6A3AC8, 0xF2C04A, 0x5A2AB8), size: 2.3f);
        // This boss reuses the wolf's mesh code, pivots and poses; only key, paint and size set it
        // apart.
        yield return Wolf("boss8", new(0x3E4468, 0xC8E8FF, 0x262A48, 0x8AD8FF, 0x6AF0FF), size: 1.9f);
        yield return Golem("boss9", new(0xE8C060, 0xFFF0C0, 0xB08030, 0x4AE0F0, 0x4AF0FF), size: 1.8f);
        yield return Make("boss10", Bosses.Spider, new(0x4A3A5E, 0xE8483C, 0x2E2440, 0xB8F06A, 0xFF5A4A),
            new(Head: new(0, .75f, .45f), Arms: new(.30f, .65f, .2f), Legs: new(.30f, .65f, -.15f), Tail: new(0, .8f, -.4f)),
            Poses.For(arms: .3f, turns: .5f, fall: Fall.Back), height: 1.7f, head: new(0, .78f, .62f), width: 1.3f, size: 1.6f);
    }
}
