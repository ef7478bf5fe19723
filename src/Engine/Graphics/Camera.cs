namespace Toybox.Engine;

/// <summary>
/// A camera that looks along its object's +z axis. The game shows the picture of <see cref="Main"/>: the enabled camera with the highest
/// depth, and among equal ones the one that was enabled last.
/// </summary>
public sealed class Camera : SceneComponent
{
    /// <summary>Objects on this layer are not drawn by any camera of the world.</summary>
    public const int HiddenLayer = 10;

    public static Camera? Main => GameContext.Current.Get<Cameras>().Main;

    // The shape of the normal canvas. On a taller one, more is visible above and below, but the same amount at the sides.
    private const float UsualHeightPerWidth = 1280 / 720f;

    /// <summary>Vertical, in degrees, on a canvas of the usual height.</summary>
    public float FieldOfView { get; set; } = 60;
    public float Near { get; set; } = .3f;
    public float Far { get; set; } = 1000;
    public int LayerMask { get; set; } = ~(1 << HiddenLayer);
    public int Depth { get; set; }
    public SceneLook Look { get; set; } = new();

    public Lens Lens
    {
        get
        {
            var screen = GameScreen.Current;
            float taller = MathF.Max(1, screen.Height / screen.Width / UsualHeightPerWidth);
            // Half of a degree in radians, because the tangent needs half of the viewing angle.
            const float HalfDegree = MathF.PI / 360;
            float view = taller == 1 ? FieldOfView : MathF.Atan(MathF.Tan(FieldOfView * HalfDegree) * taller) / HalfDegree;
            return Lens.Perspective(Object.WorldPosition, Object.Forward, Object.Up, view, screen.Width / screen.Height, Near, Far);
        }
    }

    /// <summary>
    /// The position of a point on the canvas, in pixels from the lower left corner. z is the distance; it is negative behind the camera.
    /// </summary>
    public Vector3 WorldToScreen(Vector3 point)
    {
        var screen = GameScreen.Current;
        Vector3 seen = Lens.Project(point);
        return new((seen.X + 1) / 2 * screen.Width, (seen.Y + 1) / 2 * screen.Height, seen.Z);
    }

    /// <summary>The ray from the camera through a point on the canvas, in pixels from the lower left corner.</summary>
    public Ray ScreenRay(Vector2 point)
    {
        var screen = GameScreen.Current;
        return Lens.Through(point.X / screen.Width * 2 - 1, point.Y / screen.Height * 2 - 1);
    }

    protected override void OnEnabled() => GameContext.Current.Get<Cameras>().Enabled.Add(this);
    protected override void OnDisabled() => GameContext.Current.Get<Cameras>().Enabled.Remove(this);

    private sealed class Cameras
    {
        public readonly List<Camera> Enabled = [];

        public Camera? Main
        {
            get
            {
                Camera? best = null;
                foreach (var camera in Enabled)
                    if (best == null || camera.Depth >= best.Depth) best = camera;
                return best;
            }
        }
    }
}
