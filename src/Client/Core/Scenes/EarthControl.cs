namespace Toybox.Client;

/// <summary>A city of the globe, and the rotation that shows it.</summary>
public sealed record CityNode(SceneObject city, EarthInfo? info);

/// <summary>The globe: finds its cities, and turns to them automatically or by touch.</summary>
public sealed partial class EarthControl : SceneComponent
{
    private const float TurnSeconds = 2, MaxTilt = 50, MaxTurn = 30;

    // Set by the scene "Earth".
    public SceneObject? CityNode, effBox, cameraCenter, sphere;
    public Camera? earthCamera;
    public Animator? targetPathAni;

    /// <summary>Cities by chapter.</summary>
    public readonly Dictionary<int, CityNode> cityNodes = [];

    /// <summary>The anchors of effects by chapter.</summary>
    public readonly Dictionary<int, SceneObject> effNodes = [];

    /// <summary>The running animation that turns the globe to a city.</summary>
    public Tween? tweener { get; private set; }

    protected override void OnWake()
    {
        var rows = JsonManager.earthInfos;
        for (int i = 1; i <= (CityNode?.Children.Count ?? 0); i++)
            if (CityNode!.Find($"{i}") is { } city) cityNodes[i] = new(city, rows.Find(row => row.node == i));
        for (int i = 1; i <= (effBox?.Children.Count ?? 0); i++)
        {
            if (effBox!.Find($"{i}") is not { } place) continue;
            place.Active = false;
            effNodes[i] = place;
        }
    }

    /// <summary>Turns to the city of a chapter, if it has one; -1 means the chapter that the player has reached.</summary>
    public void CheckChapter(int chapter, bool isTween)
    {
        if (chapter < 0) chapter = curCity?.chapter ?? 1;
        if (cityNodes.GetValueOrDefault(Math.Max(1, chapter))?.info is { rotation: var turn }) OnEarthRotate(turn.X, turn.Y, turn.Z, isTween);
    }

    /// <summary>Angles in degrees.</summary>
    public void OnEarthRotate(float x, float y, float z, bool isTween)
    {
        ClearTweener();
        if (sphere == null) return;
        if (!isTween)
        {
            sphere.WorldAngles = new(x, y, z);
            return;
        }
        // Interpolates each angle separately, like dragging does, so that the player can stop the animation and drag on from there.
        var from = sphere.WorldAngles;
        var way = new Vector3(Short(x - from.X), Short(y - from.Y), Short(z - from.Z));
        tweener = Tween.Run(0, 1, TurnSeconds, k => sphere.WorldAngles = from + way * k).With(Ease.QuadInOut).Done(ClearTweener);
    }

    /// <summary>Turns the globe by touch, in degrees. The tilt is limited to 0..50, the rotation to 30 on either side.</summary>
    public void DoRotation(float moveX, float moveY)
    {
        if (sphere == null) return;
        var now = sphere.Angles;
        float x = now.X > 180 ? now.X - 360 : now.X, z = now.Z > 180 ? now.Z - 360 : now.Z;
        sphere.Angles = new(Math.Clamp(x - moveY, 0, MaxTilt), 0, Math.Clamp(z - moveX, -MaxTurn, MaxTurn));
    }

    public void ClearTweener()
    {
        tweener?.Kill();
        tweener = null;
    }

    private static float Short(float degrees) => MathF.IEEERemainder(degrees, 360);

    protected override void OnDestroyed() => ClearTweener();
}
