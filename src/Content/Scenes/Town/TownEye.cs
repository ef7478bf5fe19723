using Toybox.Content.Kit;

namespace Toybox.Content.Scenes.Town;

/// <summary>Moves the town's camera: its position in each state of the rig, and the flights between them.</summary>
internal sealed class TownEye : SceneComponent
{
    private const double Glide = 1, Return = .6;
    private static readonly Vector3 Arc = new(0, 3, 6);

    private static readonly (Vector3 Eye, Vector3 Target) West = (new(-1.6f, 23.5f, 31), new(.05f, 1.55f, -.5f)),
        East = (new(Districts.East + 1.6f, 23.5f, 31), new(Districts.East - .05f, 2.2f, -.6f));

    private static readonly Dictionary<string, (Vector3 Eye, Vector3 Target)> Houses = Building.All.Where(house => house.Flight != null)
        .ToDictionary(house => house.Flight!.Value.State, house =>
    {
        var (state, _, target, distance) = house.Flight!.Value;
        var at = Vector3.Transform(target, house.Place);
        var (eye, middle) = state[0] == 'A' ? West : East;
        return (at + Vector3.Normalize(eye - middle) * distance, at);
    });

    /// <summary>The flights between the areas can be stopped, driven by hand and played backwards.</summary>
    public static readonly ClipSet Clips = new("A",
    [
        new Clip("A", .1, false, new ClipEvent(0, "inA")), new Clip("B", .1, false, new ClipEvent(0, "inB")),
        new Clip("AtoB", Glide, false, new(0, "AtoBStart"), new(Glide, "AtoBComplete")) { Next = "B", SpeedParameter = "SpeedCtrl" },
        new Clip("BtoA", Glide, false, new(0, "BtoAStart"), new(Glide, "BtoAComplete")) { Next = "A", SpeedParameter = "SpeedCtrl" },
        new Clip("backA", Return) { Next = "A" }, new Clip("backB", Return) { Next = "B" },
        .. Building.All.Where(house => house.Flight != null).Select(house => new Clip(house.Flight!.Value.State, house.Flight.Value.Seconds)),
    ])
    {
        Triggers = new() { ["A/backA"] = "A", ["B/backA"] = "BtoA", ["B/backB"] = "B", ["A/backB"] = "AtoB" },
    };

    private (Vector3 Eye, Vector3 Target) now = West, from = West;
    private string state = "";
    private Animator? animator;

    /// <summary>The camera's object.</summary>
    public SceneObject? Camera { get; set; }

    /// <summary>The two areas. Only the visible one is active; during a flight between them, both are.</summary>
    public (SceneObject West, SceneObject East)? Areas { get; set; }

    /// <summary>Covers the picture while the camera dives into a house.</summary>
    public Material? Flash { get; set; }

    protected override void OnWake()
    {
        animator = Object.Get<Animator>();
        Look();
    }

    protected override void OnFrame() => Look();

    private void Look()
    {
        if (animator == null || Camera.IsNullOrDestroyed()) return;
        if (state != animator.State) Enter(animator.State);
        float k = (float)animator.NormalizedTime;
        now = state switch
        {
            "A" => West,
            "B" => East,
            "AtoB" => Between(West, East, k),
            "BtoA" => Between(East, West, k),
            "backA" => Mix(from, West, 1 - (1 - k) * (1 - k)),
            "backB" => Mix(from, East, 1 - (1 - k) * (1 - k)),
            _ => Mix(from, Houses[state], k * k),
        };
        Camera.WorldPosition = now.Eye;
        Camera.LookAt(now.Target);
        // The flash is brightest on arrival and disappears soon after, because some screens show the building.
        float white = Houses.ContainsKey(state) ? MathF.Min((k - .8f) / .2f, 1 - ((float)animator.Age - (float)animator.Clip.Length) / .3f) : 0;
        Flash?.SetColor(Material.Color, new(1, 1, 1, Math.Clamp(white, 0, 1)));
    }

    private void Enter(string next)
    {
        (state, from) = (next, now);
        if (Areas is not { } areas) return;
        areas.West.Active = state != "B" && !state.StartsWith("Bto", StringComparison.Ordinal) || state == "BtoA";
        areas.East.Active = state != "A" && !state.StartsWith("Ato", StringComparison.Ordinal) || state == "AtoB";
    }

    private static (Vector3, Vector3) Between((Vector3 Eye, Vector3 Target) a, (Vector3 Eye, Vector3 Target) b, float k)
    {
        var (eye, target) = Mix(a, b, .5f - .5f * MathF.Cos(k * MathF.PI));
        // In the middle of the flight the camera is further away, and shows the sky and the bridge.
        return (eye + Arc * MathF.Sin(k * MathF.PI), target);
    }

    private static (Vector3 Eye, Vector3 Target) Mix((Vector3 Eye, Vector3 Target) a, (Vector3 Eye, Vector3 Target) b, float k) =>
        (Vector3.Lerp(a.Eye, b.Eye, k), Vector3.Lerp(a.Target, b.Target, k));

    public static SceneObject Make(SceneObject parent, SceneObject west, SceneObject east)
    {
        var rig = new SceneObject("CameraRig", parent);
        var eye = new SceneObject("Camera", rig);
        eye.Add(new Camera
        {
            FieldOfView = 31.5f, Near = 2, Far = 260,
            Look = new SceneLook
            {
                Sky = [new(0, 0xC9D8FF), new(.18f, 0xA6C8FF), new(.6f, 0x78AEF6), new(1, 0x5E93EA)],
                Sun = new(-.52f, .66f, .62f), SunColor = new(1.16f, 1.10f, 1), ShadeColor = new(.78f, .70f, .92f), ShadowFloor = .16f,
                    Ink = .0011f, FogAmount = .35f,
                Shadows = new(Center: new(Districts.East / 2, 0, 0), HalfSize: 17.5f, Depth: 60),
            },
        });
        eye.Add("CameraControl");
        var b = new MeshBuilder();
        b.Surface(faces: (1, 1), (u, v) => new(u - .5f, v - .5f, 0), (_, _) => Paint.White);
        var veil = new SceneObject("Flash", eye) { Position = new(0, 0, 4) }.Add(new MeshRenderer(b.Build())
        {
            Ink = false, Material = new Material(MaterialKind.Veil).With(Material.Color, new Vector4(1, 1, 1, 0)),
        });
        rig.Add(new Animator(Clips));
        rig.Add("CameraEventListener");
        rig.Add(new TownEye { Camera = eye, Flash = veil.Material, Areas = (west, east) });
        return rig;
    }
}
