namespace Toybox.Client;

/// <summary>The phase of a battle: arranging the line-up, or fighting.</summary>
public enum BattleStatus { Ready, Battle }

/// <summary>The camera of a battlefield: a pose for each phase, shaking, and the dark mask during ultimates.</summary>
public sealed class BattleCameraControl : SceneComponent
{
    private const double MoveSeconds = 1, ShakeSeconds = .5;
    /// <summary>The lower edge of the turn order on the screen, in pixels, with some room below it.</summary>
    private const float TurnOrderBottom = 164;

    /// <summary>Stored in the <see cref="GameContext"/> and not in a static field, because tests run several games at once.</summary>
    private sealed class Instance
    {
        public BattleCameraControl? Current;
    }

    // The poses: rotation in degrees and position, both relative to the camera's parent. "Global" ones are for all modes without their own.
    private static readonly (Vector3 Turn, Vector3 Place) GlobalReady = (new(3.8f, -180, 0), new(0, 7.5f, 102)),
        FormationReady = (new(0, -180, 0), new(0, -5, 90)), GlobalBattle = (new(-3.34f, -180, 0), new(.25f, .97f, 71)),
        BossBattle = (new(-3.34f, -180, 0), new(0, 1, 69.7f));

    /// <summary>The camera's position without shaking, and what shaking adds to it.</summary>
    private Vector3 place, shake;
    private Tween? shaking;

    /// <summary>The mask that darkens the field during ultimates.</summary>
    public BlackMaskControl? maskControl { get; private set; }
    public Camera Eye { get; private set; } = null!;

    /// <summary>Moves the camera of the current battlefield to the pose for a phase.</summary>
    public static void onChangeStatus(BattleStatus status) => GameContext.Current.Get<Instance>().Current?.OnChangeStatus(status);

    /// <summary>Shakes the camera of the current battlefield.</summary>
    /// <param name="level">How far it moves at first, in units of the field.</param>
    public static void onShock(float level) => GameContext.Current.Get<Instance>().Current?.DoShock(level);

    protected override void OnWake()
    {
        Eye = Object.Get<Camera>()!;
        place = Object.Position;
        // The mask is a plane directly in front of the camera.
        if (FieldEffects.Ins.Show("BlackScr", Object, isHeld: true) is not { } mask) return;
        mask.Position = new(0, 0, 2);
        mask.Angles = new(-90, 0, 0);
        maskControl = mask.Get<BlackMaskControl>();
    }

    protected override void OnEnabled() => GameContext.Current.Get<Instance>().Current = this;

    protected override void OnDisabled()
    {
        var instance = GameContext.Current.Get<Instance>();
        if (instance.Current == this) instance.Current = null;
        Tween.KillAll(this);
    }

    /// <summary>Converts a point of the field to canvas coordinates, from the upper left corner. Ignores camera shake.</summary>
    public Vector2 ToCanvas(Vector3 point)
    {
        // The point moves together with the shaking camera, so it stays at the same place of the screen.
        var shakeInWorld = Vector3.TransformNormal(shake, Object.Parent?.World ?? Matrix4x4.Identity);
        var fromLowerLeft = Eye.WorldToScreen(point + shakeInWorld);
        return new(fromLowerLeft.X, GameScreen.Current.Height - fromLowerLeft.Y);
    }

    /// <summary>Moves the camera to the pose for a phase.</summary>
    public void OnChangeStatus(BattleStatus status)
    {
        shaking?.Kill(complete: true);
        Tween.KillAll(this);
        var pose = PoseIn(status);
        var (fromTurn, fromPlace) = (Object.Rotation, place);
        var toTurn = Rotations.FromAngles(pose.Turn);
        Tween.Run(0, 1, MoveSeconds, progress =>
        {
            Object.Rotation = Quaternion.Slerp(fromTurn, toTurn, progress);
            place = Vector3.Lerp(fromPlace, pose.Place, progress);
            Object.Position = place + shake;
        }).With(Ease.QuadInOut).On(this);
    }

    /// <summary>What the camera sees from its final pose for a phase.</summary>
    public FieldView ViewIn(BattleStatus status)
    {
        var pose = PoseIn(status);
        var world = Matrix4x4.CreateFromQuaternion(Rotations.FromAngles(pose.Turn)) * Matrix4x4.CreateTranslation(pose.Place) * Object.Parent!.World;
        Vector3 forward = Vector3.TransformNormal(Vector3.UnitZ, world), up = Vector3.TransformNormal(Vector3.UnitY, world);
        var lens = Lens.Perspective(world.Translation, forward, up, Eye.FieldOfView, (float)Canvas.Width / Canvas.LowestHeight, Eye.Near, Eye.Far);
        return new(lens, world.Translation, TurnOrderBottom);
    }

    private static (Vector3 Turn, Vector3 Place) PoseIn(BattleStatus status) => (status, StartMgr.inst.stage) switch
    {
        (BattleStatus.Battle, E_BATTLE_STAGE.Boss) => BossBattle,
        (BattleStatus.Battle, _) => GlobalBattle,
        (_, E_BATTLE_STAGE.Formation) => FormationReady,
        _ => GlobalReady,
    };

    /// <summary>Shakes the camera, less and less.</summary>
    public void DoShock(float level)
    {
        shaking?.Kill(complete: true);
        shaking = Tween.Run(0, 1, ShakeSeconds, progress =>
        {
            float strength = (1 - progress) * (1 - progress) * level;
            // Different frequencies, so that the movement doesn't look regular.
            shake = new(MathF.Sin(progress * 47) * strength, MathF.Cos(progress * 59) * strength, 0);
            Object.Position = place + shake;
        }).Done(() =>
        {
            shake = default;
            Object.Position = place;
        });
    }
}

/// <summary>Darkens the field during an ultimate; the fighters who take part stay bright.</summary>
public sealed class BlackMaskControl : SceneComponent
{
    /// <summary>The opacity of the mask.</summary>
    private const float Dark = .8f;
    private static readonly Vector3 Color = new(.07f, .03f, .15f);

    private Material? material;
    private Tween? tweener;

    protected override void OnWake() => material = Object.Get<MeshRenderer>()?.Material;

    /// <summary>Darkens the field.</summary>
    public void On() => FadeTo(Dark, done: null);

    /// <summary>Makes the field bright again.</summary>
    /// <param name="cleared">Called when the field is bright again, unless it was darkened again before that.</param>
    public void Off(Action? cleared = null) => FadeTo(0, cleared);

    private void FadeTo(float alpha, Action? done)
    {
        tweener?.Kill();
        if (material == null) return;
        float from = material.GetColor(Material.Color).W;
        tweener = Tween.Run(from, alpha, .3, now => material.SetColor(Material.Color, new(Color, now))).With(Ease.Linear).Done(done);
    }

    protected override void OnDestroyed() => tweener?.Kill();
}
