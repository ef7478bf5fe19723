namespace Toybox.Client;

/// <summary>A city of the globe, and its data, with the rotation of the globe that shows it.</summary>
public sealed record CityNode(SceneObject city, EarthInfo? info);

/// <summary>The globe of the story, with a city for each chapter: turns to a city automatically, or is turned by touch.</summary>
public sealed partial class EarthControl : SceneComponent
{
    private const float TurnSeconds = 2;

    /// <summary>How far the player can turn the globe, in degrees.</summary>
    private const float MaxTilt = 50, MaxTurn = 30;

    // Set by the scene "Earth". The children of CityNode and effBox are named by the number of their chapter.
    // The field CityNode is the parent of all cities; the record of the same name describes one city.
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
            if (effBox!.Find($"{i}") is not { } anchor) continue;
            anchor.Active = false;
            effNodes[i] = anchor;
        }
    }

    /// <summary>Turns to the city of a chapter, if it has one. Chapter 0 has the city of chapter 1.</summary>
    /// <param name="chapter"><see cref="ReachedChapter"/> for the one that the player has reached.</param>
    public void CheckChapter(int chapter, bool isTween)
    {
        // ReachedChapter is negative. "curCity" is the stage that the player has reached.
        if (chapter < 0) chapter = curCity?.chapter ?? 1;
        var city = cityNodes.GetValueOrDefault(Math.Max(1, chapter))?.info;
        if (city != null) OnEarthRotate(city.rotation.X, city.rotation.Y, city.rotation.Z, isTween);
    }

    /// <summary>Turns the globe to these angles, in degrees.</summary>
    /// <param name="isTween">False to turn it at once, without an animation.</param>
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
        var turn = new Vector3(ShortestTurn(x - from.X), ShortestTurn(y - from.Y), ShortestTurn(z - from.Z));
        tweener = Tween.Run(0, 1, TurnSeconds, progress => sphere.WorldAngles = from + turn * progress)
            .With(Ease.QuadInOut).Done(ClearTweener);
    }

    /// <summary>Turns the globe by touch, in degrees. The tilt is limited to one side, the rotation to both.</summary>
    public void DoRotation(float moveX, float moveY)
    {
        if (sphere == null) return;
        // Nothing above the sphere is rotated, so these are also its angles in the world.
        var now = sphere.Angles;
        // Angles come as 0 to 360, but the limits need -180 to 180.
        float x = now.X > 180 ? now.X - 360 : now.X;
        float z = now.Z > 180 ? now.Z - 360 : now.Z;
        sphere.Angles = new(Math.Clamp(x - moveY, 0, MaxTilt), 0, Math.Clamp(z - moveX, -MaxTurn, MaxTurn));
    }

    public void ClearTweener()
    {
        tweener?.Kill();
        tweener = null;
    }

    /// <summary>The same turn as an angle between -180 and 180.</summary>
    private static float ShortestTurn(float degrees) => MathF.IEEERemainder(degrees, 360);

    protected override void OnDestroyed() => ClearTweener();
}
