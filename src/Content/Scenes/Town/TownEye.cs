using Toybox.Content.Kit;

namespace Toybox.Content.Scenes.Town;

/// <summary>
/// Moves the town's camera. The animator of its rig says where it is: "A" over the western area, "B" over the eastern one, "AtoB" and "BtoA"
/// on the way between them, "backA" and "backB" on the way back from a building, or on the flight to a building.
/// </summary>
internal sealed class TownEye : SceneComponent
{
    // In seconds.
    private const double AreaFlight = 1, Return = .6;

    /// <summary>How far the camera moves up and back in the middle of a flight between the areas.</summary>
    private static readonly Vector3 Arc = new(0, 3, 6);

    private static readonly (Vector3 Eye, Vector3 Target) West = (new(-1.6f, 23.5f, 31), new(.05f, 1.55f, -.5f)),
        East = (new(Districts.East + 1.6f, 23.5f, 31), new(Districts.East - .05f, 2.2f, -.6f));

    /// <summary>Where the flights to the buildings end, by state. Calculated from West and East, which must be defined above.</summary>
    private static readonly Dictionary<string, (Vector3 Eye, Vector3 Target)> Houses =
        Building.All.Where(house => house.Flight != null).ToDictionary(house => house.Flight!.Value.State, EndOfFlight);

    /// <summary>
    /// The states and the methods that they call. The speed of the flights between the areas is set by "SpeedCtrl", so that the player can stop
    /// them and play them backwards.
    /// </summary>
    public static readonly ClipSet Clips = new("A",
    [
        new Clip("A", Length: .1, Loop: false, new ClipEvent(0, "inA")), new Clip("B", Length: .1, Loop: false, new ClipEvent(0, "inB")),
        new Clip("AtoB", AreaFlight, Loop: false, new(0, "AtoBStart"), new(AreaFlight, "AtoBComplete")) { Next = "B", SpeedParameter = "SpeedCtrl" },
        new Clip("BtoA", AreaFlight, Loop: false, new(0, "BtoAStart"), new(AreaFlight, "BtoAComplete")) { Next = "A", SpeedParameter = "SpeedCtrl" },
        new Clip("backA", Return) { Next = "A" }, new Clip("backB", Return) { Next = "B" },
        .. Building.All.Where(house => house.Flight != null).Select(house => new Clip(house.Flight!.Value.State, house.Flight.Value.Seconds)),
    ])
    {
        // State and trigger: what "backA" and "backB" do while the camera is over an area instead of at a building.
        Triggers = new() { ["A/backA"] = "A", ["B/backA"] = "BtoA", ["B/backB"] = "B", ["A/backB"] = "AtoB" },
    };

    /// <summary>The camera's pose now, and at the start of the current state.</summary>
    private (Vector3 Eye, Vector3 Target) now = West, from = West;
    private string state = "";
    private Animator? animator;

    /// <summary>The camera's object.</summary>
    public SceneObject? Camera { get; set; }

    /// <summary>The two areas. Only the visible one is active; during a flight between them, both are.</summary>
    public (SceneObject West, SceneObject East)? Areas { get; set; }

    /// <summary>Covers the picture while the camera dives into a house.</summary>
    public Material? Flash { get; set; }

    /// <summary>The camera keeps the direction in which it looks at the area, and comes closer to the building.</summary>
    private static (Vector3 Eye, Vector3 Target) EndOfFlight(Building house)
    {
        var (state, _, target, distance) = house.Flight!.Value;
        var at = Vector3.Transform(target, house.Place);
        var (eye, middle) = state[0] == 'A' ? West : East;
        return (at + Vector3.Normalize(eye - middle) * distance, at);
    }

    protected override void OnWake()
    {
        animator = Object.Get<Animator>();
        MoveCamera();
    }

    protected override void OnFrame() => MoveCamera();

    private void MoveCamera()
    {
        if (animator == null || Camera.IsNullOrDestroyed()) return;
        if (state != animator.State) Enter(animator.State);
        // The share of the state's time that has passed, and the same for a flight that slows down at its end.
        float share = (float)animator.NormalizedTime, slowing = 1 - (1 - share) * (1 - share);
        now = state switch
        {
            "A" => West,
            "B" => East,
            "AtoB" => Between(West, East, share),
            "BtoA" => Between(East, West, share),
            "backA" => Mix(from, West, slowing),
            "backB" => Mix(from, East, slowing),
            _ => Mix(from, Houses[state], share * share),
        };
        Camera.WorldPosition = now.Eye;
        Camera.LookAt(now.Target);
        // The flash is brightest on arrival and disappears soon after, because some screens show the building.
        float white = 0;
        if (Houses.ContainsKey(state))
        {
            float sinceArrival = (float)animator.Age - (float)animator.Clip.Length;
            white = MathF.Min((share - .8f) / .2f, 1 - sinceArrival / .3f);
        }
        Flash?.SetColor(Material.Color, new(1, 1, 1, Math.Clamp(white, 0, 1)));
    }

    private void Enter(string next)
    {
        (state, from) = (next, now);
        if (Areas is not { } areas) return;
        bool isBetweenAreas = state is "AtoB" or "BtoA";
        // The states of flights to buildings begin with the area: "Ato1", "Bto1".
        bool isInWest = state == "A" || state.StartsWith("Ato", StringComparison.Ordinal);
        bool isInEast = state == "B" || state.StartsWith("Bto", StringComparison.Ordinal);
        areas.West.Active = !isInEast || isBetweenAreas;
        areas.East.Active = !isInWest || isBetweenAreas;
    }

    private static (Vector3, Vector3) Between((Vector3 Eye, Vector3 Target) a, (Vector3 Eye, Vector3 Target) b, float share)
    {
        var (eye, target) = Mix(a, b, .5f - .5f * MathF.Cos(share * MathF.PI));
        // In the middle of the flight the camera is further away, and shows the sky and the bridge.
        return (eye + Arc * MathF.Sin(share * MathF.PI), target);
    }

    private static (Vector3 Eye, Vector3 Target) Mix((Vector3 Eye, Vector3 Target) a, (Vector3 Eye, Vector3 Target) b, float share) =>
        (Vector3.Lerp(a.Eye, b.Eye, share), Vector3.Lerp(a.Target, b.Target, share));

    /// <summary>Makes the rig with the animator, and the camera as its child.</summary>
    public static SceneObject Make(SceneObject parent, SceneObject west, SceneObject east)
    {
        var rig = new SceneObject("CameraRig", parent);
        var eye = new SceneObject("Camera", rig);
        eye.Add(new Camera
        {
            FieldOfView = 31.5f, Near = 2, Far = 260,
            // Ink: the width of the dark outlines, as a share of the distance to the camera.
            Look = new SceneLook
            {
                Sky = [new(0, 0xC9D8FF), new(.18f, 0xA6C8FF), new(.6f, 0x78AEF6), new(1, 0x5E93EA)],
                Sun = new(-.52f, .66f, .62f), SunColor = new(1.16f, 1.10f, 1), ShadeColor = new(.78f, .70f, .92f), ShadowFloor = .16f,
                Ink = .0011f, FogAmount = .35f,
                Shadows = new(Center: new(Districts.East / 2, 0, 0), HalfSize: 17.5f, Depth: 60),
            },
        });
        // The components of the client. The second one has the methods that the clips call.
        eye.Add("CameraControl");
        // The material covers the whole picture, whatever the size of the mesh is.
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
