namespace Toybox.Client;

public enum BattleStatus { Ready, Battle }

/// <summary>The camera of a battlefield: a pose for each phase, shaking, and the dark mask during ultimates.</summary>
public sealed class BattleCameraControl : SceneComponent
{
    private const double MoveSeconds = 1, ShakeSeconds = .5;
    private const float BelowTurnOrder = 164;

    private sealed class Instance
    {
        public BattleCameraControl? Now;
    }

    // Rotation and position relative to the camera rig.
    private static readonly (Vector3 Turn, Vector3 Place) GlobalReady = (new(3.8f, -180, 0), new(0, 7.5f, 102)),
        FormationReady = (new(0, -180, 0), new(0, -5, 90)), GlobalBattle = (new(-3.34f, -180, 0), new(.25f, .97f, 71)),
        BossBattle = (new(-3.34f, -180, 0), new(0, 1, 69.7f));

    private Vector3 place, shake;
    private Tween? shaking;

    public BlackMaskControl? maskControl { get; private set; }
    public Camera Eye { get; private set; } = null!;

    /// <summary>Moves the camera of the current battlefield to the pose for a phase.</summary>
    public static void onChangeStatus(BattleStatus status) => GameContext.Current.Get<Instance>().Now?.OnChangeStatus(status);

    public static void onShock(float level) => GameContext.Current.Get<Instance>().Now?.DoShock(level);

    protected override void OnWake()
    {
        Eye = Object.Get<Camera>()!;
        place = Object.Position;
        if (FieldEffects.Ins.Show("BlackScr", Object, isHeld: true) is not { } shroud) return;
        (shroud.Position, shroud.Angles) = (new(0, 0, 2), new(-90, 0, 0));
        maskControl = shroud.Get<BlackMaskControl>();
    }

    protected override void OnEnabled() => GameContext.Current.Get<Instance>().Now = this;

    protected override void OnDisabled()
    {
        var current = GameContext.Current.Get<Instance>();
        if (current.Now == this) current.Now = null;
        Tween.KillAll(this);
    }

    /// <summary>Converts a point of the field to canvas coordinates, from the upper left corner. Ignores camera shake.</summary>
    public Vector2 ToCanvas(Vector3 point)
    {
        var seen = Eye.WorldToScreen(point + Vector3.TransformNormal(shake, Object.Parent?.World ?? Matrix4x4.Identity));
        return new(seen.X, GameScreen.Current.Height - seen.Y);
    }

    public void OnChangeStatus(BattleStatus status)
    {
        shaking?.Kill(complete: true);
        Tween.KillAll(this);
        var pose = PoseIn(status);
        var (fromTurn, fromPlace) = (Object.Rotation, place);
        var toTurn = Rotations.FromAngles(pose.Turn);
        Tween.Run(0, 1, MoveSeconds, k =>
        {
            Object.Rotation = Quaternion.Slerp(fromTurn, toTurn, k);
            place = Vector3.Lerp(fromPlace, pose.Place, k);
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
        return new(lens, world.Translation, BelowTurnOrder);
    }

    private static (Vector3 Turn, Vector3 Place) PoseIn(BattleStatus status) => (status, StartMgr.inst.stage) switch
    {
        (BattleStatus.Battle, E_BATTLE_STAGE.Boss) => BossBattle,
        (BattleStatus.Battle, _) => GlobalBattle,
        (_, E_BATTLE_STAGE.Formation) => FormationReady,
        _ => GlobalReady,
    };

    public void DoShock(float level)
    {
        shaking?.Kill(complete: true);
        shaking = Tween.Run(0, 1, ShakeSeconds, k =>
        {
            float left = (1 - k) * (1 - k) * level;
            shake = new(MathF.Sin(k * 47) * left, MathF.Cos(k * 59) * left, 0);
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
    private const float Dark = .8f;
    private static readonly Vector3 Color = new(.07f, .03f, .15f);

    private Material? material;
    private Tween? tweener;

    protected override void OnWake() => material = Object.Get<MeshRenderer>()?.Material;

    public void On() => FadeTo(Dark, null);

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
