namespace Toybox.Content.Figures;

/// <summary>How a monster dies.</summary>
internal enum Fall { Back, Side, Melt }

/// <summary>
/// The key poses of all animations, by the name of the clip. Each key begins with its time in seconds; between two keys the figure moves
/// smoothly. A joint that a key doesn't name stays as in "Wait". Angles are pitch, yaw and roll in radians; a negative pitch lifts an arm to
/// the front.
/// </summary>
internal static class Poses
{
    /// <summary>How the arms hang in "Wait". All other angles are 0 there.</summary>
    private static readonly (int Joint, Vector3 Angles)[] Rest = [(Limb.ArmL, new(-.12f, 0, .04f)), (Limb.ArmR, new(-.25f, 0, -.12f))];

    /// <summary>When a dying figure has reached the ground, in seconds from the start of "Death".</summary>
    private const float LiesFrom = .50f;

    public static readonly PoseBook Book = new()
    {
        Life = Breathe,
        ["Wait"] = [Key(0)],
        // Drops from above and presents itself.
        ["Show"] =
        [
            Key(0, move: new(0, 2.6f, 0), squash: 1.12f, armL: new(-2.4f, 0, .5f), armR: new(-2.4f, 0, -.5f)),
            Key(.28f, squash: .78f, armL: new(.5f, 0, .9f), armR: new(.5f, 0, -.9f), head: new(.25f, 0, 0)),
            Key(.45f, move: new(0, .12f, 0), squash: 1.08f, armR: new(-2.5f, 0, -.3f), weapon: 1.9f, head: new(-.15f, .2f, 0)),
            Key(.85f, armR: new(-2.6f, 0, -.35f), weapon: 1.9f, armL: new(-.3f, 0, .5f), head: new(-.12f, .2f, .08f)),
            Key(1.2f),
        ],
        // Is hit.
        ["BeAttack"] =
        [
            Key(0),
            Key(.08f, move: new(0, 0, -.10f), turn: new(-.32f, 0, 0), squash: .90f, head: new(-.35f, 0, .12f), armL: new(-.9f, 0, .7f),
                armR: new(-.9f, 0, -.7f), legL: -.5f),
            Key(.30f),
        ],
        // Runs to the opponent, and leaps back to its own place.
        ["Jump"] = [Running(0, stride: -.9f), Running(.16f, stride: .9f), Running(.32f, stride: -.9f)],
        ["JumpB"] =
        [
            Key(0, turn: new(.1f, 0, 0), squash: .85f, legL: -.5f, legR: -.5f),
            Key(.20f, move: new(0, .75f, 0), turn: new(-.28f, 0, 0), squash: 1.06f, legL: -.9f, legR: -.5f, armL: new(-.6f, 0, 1.0f),
                armR: new(-.6f, 0, -1.0f), back: .5f),
            Key(.40f, squash: .88f, armL: new(.2f, 0, .6f), armR: new(.2f, 0, -.6f)),
        ],
        ["Attack"] =
        [
            Key(0),
            Key(.22f, move: new(0, 0, -.14f), turn: new(-.12f, -.75f, 0), squash: .94f, armR: new(-2.75f, 0, -.35f), handR: -.5f, weapon: 1.6f,
                armL: new(-.7f, 0, .2f), head: new(.05f, .55f, 0)),
            Key(.32f, move: new(0, .05f, .34f), turn: new(.28f, .85f, 0), squash: 1.05f, armR: new(-.55f, 0, .25f), handR: -.1f, weapon: 1.3f,
                armL: new(.8f, 0, .4f), head: new(-.15f, -.6f, 0), legR: -.7f, legL: .5f, back: .8f),
            Key(.48f, move: new(0, 0, .34f), turn: new(.22f, .95f, 0), squash: .97f, armR: new(-.30f, 0, .35f), weapon: 1.5f,
                armL: new(.7f, 0, .4f), head: new(-.12f, -.65f, 0), legR: -.6f, legL: .5f),
            Key(.75f),
        ],
        ["Shoot"] =
        [
            Key(0),
            Key(.30f, turn: new(-.08f, -.9f, 0), squash: .97f, armL: new(-1.55f, .9f, 0), armR: new(-1.5f, -.2f, 0), head: new(0, .85f, 0)),
            Key(.42f, move: new(0, 0, -.06f), turn: new(-.16f, -.95f, 0), squash: 1.03f, armL: new(-1.6f, .95f, 0), armR: new(-1.2f, -.9f, 0),
                head: new(0, .9f, 0)),
            Key(.80f),
        ],
        ["Cast"] =
        [
            Key(0),
            Key(.35f, move: new(0, .10f, 0), turn: new(-.10f, 0, 0), squash: 1.06f, armR: new(-2.6f, 0, .12f), weapon: 2.3f,
                armL: new(-2.2f, 0, .45f), head: new(-.28f, 0, 0), back: .5f),
            Key(.62f, move: new(0, .16f, 0), turn: new(-.12f, 0, 0), squash: 1.08f, armR: new(-2.75f, 0, .10f), weapon: 2.5f,
                armL: new(-2.5f, 0, .4f), head: new(-.30f, 0, 0), back: .6f),
            Key(.72f, move: new(0, 0, .12f), turn: new(.26f, 0, 0), squash: .92f, armR: new(-1.35f, 0, .1f), weapon: 1.9f,
                armL: new(-1.3f, 0, .2f), head: new(.05f, 0, 0), back: .9f),
            Key(1.1f),
        ],
        ["Ultimate"] =
        [
            Key(0),
            Key(.30f, turn: new(.2f, 0, 0), squash: .80f, armR: new(.6f, 0, -.5f), armL: new(.6f, 0, .5f), head: new(.2f, 0, 0)),
            Key(.62f, move: new(0, 1.1f, 0), turn: new(-.15f, 0, 0), squash: 1.10f, armR: new(-2.9f, 0, -.1f), weapon: 1.8f,
                armL: new(-2.6f, 0, .5f), head: new(-.3f, 0, 0), legL: -.8f, legR: .4f, back: 1.2f),
            Key(1.0f, move: new(0, 1.2f, 0), turn: new(-.2f, 0, 0), squash: 1.08f, armR: new(-3.0f, 0, -.1f), weapon: 1.5f,
                armL: new(-2.6f, 0, .5f), head: new(-.3f, 0, 0), legL: -.9f, legR: .4f, back: 1.3f),
            Key(1.14f, move: new(0, 0, .3f), turn: new(.4f, .5f, 0), squash: .80f, armR: new(-.4f, 0, .1f), weapon: 1.5f, armL: new(.9f, 0, .6f),
                head: new(-.2f, -.3f, 0), legR: -.9f, back: 1.4f),
            Key(1.7f),
        ],
        ["Death"] =
        [
            Key(0),
            Key(.18f, move: new(0, .25f, -.15f), turn: new(-.5f, 0, 0), squash: 1.05f, armL: new(-1.8f, 0, .9f), armR: new(-1.8f, 0, -.9f),
                head: new(-.4f, 0, 0)),
            Lying(LiesFrom, sunk: 0),
            Lying(2.2f, sunk: .05f),
        ],
        ["Victory"] =
        [
            Key(0, squash: .85f, armL: new(.4f, 0, .4f), armR: new(.4f, 0, -.4f)),
            Key(.22f, move: new(0, .55f, 0), squash: 1.08f, armL: new(-2.6f, 0, .55f), weapon: 2.1f, armR: new(-2.8f, 0, -.45f),
                head: new(-.15f, 0, .1f), legL: -.7f, legR: -.2f),
            Key(.44f, squash: .85f, armL: new(-2.2f, 0, .6f), weapon: 2.0f, armR: new(-2.6f, 0, -.5f)),
            Key(.66f, move: new(0, .28f, 0), squash: 1.06f, armL: new(-2.5f, 0, .55f), weapon: 2.1f, armR: new(-2.7f, 0, -.45f),
                head: new(-.12f, 0, -.1f), legR: -.5f),
            Key(.90f, squash: .85f, armL: new(-2.2f, 0, .6f), weapon: 2.0f, armR: new(-2.6f, 0, -.5f)),
        ],
    };

    /// <summary>The same clips for another kind of body.</summary>
    /// <param name="arms">How strongly its arms, front legs or wings move.</param>
    /// <param name="turns">How strongly the whole body turns and leans.</param>
    /// <param name="moves">How far it leaps.</param>
    public static PoseBook For(float arms, float turns, Fall fall, float moves = 1)
    {
        var book = new PoseBook { Life = Breathe };
        foreach (var (clip, keys) in Book.Clips)
            book[clip] = [.. keys.Select(key =>
            {
                var pose = new Pose { Move = key.Pose.Move * moves, Turn = key.Pose.Turn * turns, Squash = key.Pose.Squash };
                for (int i = 0; i < pose.Angles.Length; i++) pose.Angles[i] = key.Pose.Angles[i];
                // The meshes of other bodies are built with hanging arms, so only the difference from "Wait" is applied.
                foreach (int joint in (int[])[Limb.ArmL, Limb.ArmR, Limb.HandR]) pose.Angles[joint] = (pose.Angles[joint] - RestOf(joint)) * arms;
                // Other bodies hold no weapon.
                pose.Angles[Limb.Weapon] = default;
                bool isOnGround = clip == "Death" && key.Time >= LiesFrom;
                if (isOnGround) LieDown(pose, fall);
                return new PoseKey(key.Time, pose);
            })];
        return book;
    }

    private static Vector3 RestOf(int joint) => Rest.FirstOrDefault(entry => entry.Joint == joint).Angles;

    private static void LieDown(Pose pose, Fall fall)
    {
        switch (fall)
        {
            case Fall.Back:
                // As heroes do, only not quite as flat.
                pose.Turn = new(-1.45f, 0, 0);
                break;
            case Fall.Side:
                (pose.Turn, pose.Move, pose.Squash) = (new(0, 0, 1.45f), new(.3f, .25f, -.2f), 1);
                break;
            case Fall.Melt:
                (pose.Turn, pose.Move, pose.Squash) = (default, default, .30f);
                break;
        }
    }

    /// <summary>Breathing and other small movements, so that the figure looks alive even when nothing happens.</summary>
    private static void Breathe(Pose pose, float time)
    {
        // The second one is a quarter of a breath ahead of the first.
        float sway = MathF.Sin(time * 3), earlySway = MathF.Cos(time * 3);
        var angles = pose.Angles;
        angles[Limb.Torso] += new Vector3(.02f * sway, .03f * earlySway, 0);
        angles[Limb.Head] += new Vector3(.03f * earlySway, -.05f * sway, .04f * MathF.Sin(time * 1.5f));
        angles[Limb.Hair] += new Vector3(.02f * sway, 0, -.015f * earlySway);
        angles[Limb.ArmL] += new Vector3(.05f * sway, 0, .04f * sway);
        angles[Limb.ArmR] += new Vector3(-.06f * sway, 0, -.05f * sway);
        angles[Limb.Back] += new Vector3(.08f + .07f * MathF.Sin(time * 2.2f), 0, .03f * earlySway);
        pose.Lift = .012f * sway;
    }

    /// <param name="stride">The pitch of the left leg; the right one moves the other way.</param>
    private static PoseKey Running(float time, float stride) =>
        Key(time, move: new(0, stride > 0 ? .14f : 0, 0), turn: new(.30f, 0, 0), squash: stride > 0 ? 1.04f : 1, legL: stride, legR: -stride,
            armL: new(stride > 0 ? -.5f : 1.0f, 0, .3f), armR: new(.8f, 0, -.3f), head: new(-.2f, 0, 0), back: .9f);

    /// <param name="sunk">How much limper the body is than at first.</param>
    private static PoseKey Lying(float time, float sunk) =>
        Key(time, move: new(0, .22f - sunk * .4f, -.40f), turn: new(-1.5f, 0, 0), armL: new(-.4f, 0, 1.3f + sunk), armR: new(-.4f, 0, -1.3f - sunk),
            head: new(-.05f, 0, .2f + sunk), legL: -.3f, legR: -.1f);

    /// <param name="time">In seconds from the start of the clip.</param>
    /// <param name="move">Where the whole body is, relative to its place.</param>
    /// <param name="squash">Its height relative to the usual one.</param>
    /// <param name="handR">Like the following ones, only a pitch.</param>
    private static PoseKey Key(float time, Vector3 move = default, Vector3 turn = default, float squash = 1,
        Vector3? head = null, Vector3? armL = null, Vector3? armR = null, float handR = 0, float weapon = 0, float legL = 0, float legR = 0,
        float back = 0)
    {
        var pose = new Pose { Move = move, Turn = turn, Squash = squash };
        foreach (var (joint, angles) in Rest) pose.Angles[joint] = angles;
        pose.Angles[Limb.Head] = head ?? default;
        pose.Angles[Limb.ArmL] = armL ?? pose.Angles[Limb.ArmL];
        pose.Angles[Limb.ArmR] = armR ?? pose.Angles[Limb.ArmR];
        pose.Angles[Limb.HandR] = new(handR, 0, 0);
        pose.Angles[Limb.Weapon] = new(weapon, 0, 0);
        pose.Angles[Limb.LegL] = new(legL, 0, 0);
        pose.Angles[Limb.LegR] = new(legR, 0, 0);
        pose.Angles[Limb.Back] = new(back, 0, 0);
        return new(time, pose);
    }
}
