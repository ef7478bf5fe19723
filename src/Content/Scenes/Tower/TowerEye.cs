using Toybox.Content.Kit;

namespace Toybox.Content.Scenes.Tower;

/// <summary>
/// The camera of the tower's shaft. It moves into the current cabin; then, behind a white flash, the battlefield with its own camera takes over.
/// </summary>
/// <param name="land">What is visible of the battlefield, without its seats and its camera.</param>
internal sealed class TowerEye(SceneObject eye, Material flash, SceneObject shaft, SceneObject land) : SceneComponent
{
    // The animator's states while nothing moves; the names are given.
    private const string InShaft = "A", OnField = "B";
    private const double ReturnSeconds = .7, FlashSeconds = .4;

    // The camera's poses in front of the shaft and in the cabin.
    private static readonly (Vector3 Eye, Vector3 Target) Outside = (new(0, 34, 142), new(0, 17, 0)), Inside = (new(0, 11, 32), new(0, 7, 0));

    private static readonly ClipSet Clips = new(InShaft,
        new Clip(InShaft, Length: .1), new(OnField, FlashSeconds),
        new(TowerPlan.Dive, TowerPlan.DiveSeconds) { Next = OnField }, new(TowerPlan.Return, ReturnSeconds) { Next = InShaft });

    public static void Make(SceneObject shaft, SceneObject land)
    {
        var rig = new SceneObject(TowerPlan.CameraRig);
        var eye = new SceneObject("Camera", rig);
        eye.Add(new Camera
        {
            // Of all active cameras, only the one with the highest depth is used. The battlefield's is always active, and has the depth 1.
            FieldOfView = 35, Near = 10, Far = 260, Depth = 2,
            // Ink: the width of the dark outlines, as a share of the distance to the camera.
            Look = new SceneLook
            {
                Sky = [new(0, 0x463888), new(1, 0x30266C)],
                Sun = new(-.40f, .62f, .85f), SunColor = new(1.12f, 1.04f, 1), ShadeColor = new(.70f, .60f, .95f), Ink = .0013f,
            },
        });
        // The material covers the whole picture, whatever the size of the mesh is.
        var b = new MeshBuilder();
        b.Surface(faces: (1, 1), (u, v) => new(u - .5f, v - .5f, 0), (_, _) => Paint.White);
        var flash = new Material(MaterialKind.Veil).With(Material.Color, Vector4.Zero);
        new SceneObject("Flash", rig).Add(new MeshRenderer(b.Build()) { Ink = false, Material = flash });
        rig.Add(new Animator(Clips));
        rig.Add(new TowerEye(eye, flash, shaft, land));
    }

    protected override void OnWake() => OnFrame();

    protected override void OnFrame()
    {
        var animator = Object.Get<Animator>()!;
        float share = (float)animator.NormalizedTime;
        // How far the camera is inside the cabin, and how strong the flash is.
        var (inside, white) = animator.State switch
        {
            TowerPlan.Dive => (share * share, (share - .7f) / .3f),
            OnField => (1, 1 - share),
            TowerPlan.Return => ((1 - share) * (1 - share), 1 - 2 * share),
            _ => (0f, 0f),
        };
        land.Active = animator.State == OnField;
        eye.Active = shaft.Active = !land.Active;
        eye.WorldPosition = Vector3.Lerp(Outside.Eye, Inside.Eye, inside);
        eye.LookAt(Vector3.Lerp(Outside.Target, Inside.Target, inside));
        flash.SetColor(Material.Color, new(.90f, .86f, 1, Math.Clamp(white, 0, 1)));
    }
}
