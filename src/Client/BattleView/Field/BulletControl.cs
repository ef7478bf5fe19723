namespace Toybox.Client;

/// <summary>The path of a projectile: a straight line, or a Bézier curve of the second or third degree.</summary>
public enum BulletType { None, Two, Three }

/// <summary>Moves a projectile to its target. The battle rules give the flight time, the template gives the curve.</summary>
public sealed class BulletControl : SceneComponent
{
    public BulletType bulletType;

    /// <summary>The control points to choose from, relative to the start, with the z axis towards the target.</summary>
    public Vector3[] SetPoints = [new(0, 20, 6.55f)];

    /// <summary>Indexes of the control points that are used.</summary>
    public int[] useIndex = [];
    /// <summary>Whether the control points are chosen at random instead.</summary>
    public bool isRandomPoint;

    private Vector3 start, end, control1, control2;

    /// <summary>Starts the flight.</summary>
    public void CheckUseBezier(Vector3 from, Vector3 to, double seconds)
    {
        (start, end) = (from, to);
        Object.WorldPosition = from;
        Object.LookAt(to);
        // ToWorld would scale the points with the projectile, but they are in units of the field.
        if (bulletType != BulletType.None) control1 = Object.ToWorld(ControlPoint(0) / Object.WorldScale);
        if (bulletType == BulletType.Three) control2 = Object.ToWorld(ControlPoint(1) / Object.WorldScale);
        var flight = Tween.Run(0, 1, seconds, MoveTo).With(Ease.Linear).On(this);
        // In the test bench the projectile stays visible, to show where it landed.
        if (!GameManager.isTest) flight.Done(Object.Destroy);
    }

    private Vector3 ControlPoint(int number)
    {
        int index = number < useIndex.Length ? useIndex[number] : number;
        if (isRandomPoint) index = Dice.Global.Range(0, SetPoints.Length);
        return SetPoints[Math.Clamp(index, 0, SetPoints.Length - 1)];
    }

    /// <param name="progress">The share of the flight time that has passed, 0 to 1.</param>
    private void MoveTo(float progress)
    {
        var point = bulletType switch
        {
            BulletType.Two => Bezier(start, control1, end, progress),
            BulletType.Three => Vector3.Lerp(Bezier(start, control1, control2, progress), Bezier(control1, control2, end, progress), progress),
            _ => Vector3.Lerp(start, end, progress),
        };
        // Looks in the direction in which it flies.
        Object.LookAt(point + (point - Object.WorldPosition));
        Object.WorldPosition = point;
    }

    private static Vector3 Bezier(Vector3 a, Vector3 b, Vector3 c, float progress) =>
        Vector3.Lerp(Vector3.Lerp(a, b, progress), Vector3.Lerp(b, c, progress), progress);

    protected override void OnDestroyed() => Tween.KillAll(this);
}
