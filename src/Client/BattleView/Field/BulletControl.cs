namespace Toybox.Client;

public enum BulletType { None, Two, Three }

/// <summary>Moves a projectile to its target. The battle rules give the flight time, the template gives the curve.</summary>
public sealed class BulletControl : SceneComponent
{
    public BulletType bulletType;

    /// <summary>Control points of the curve, relative to the start, looking at the target.</summary>
    public Vector3[] SetPoints = [new(0, 20, 6.55f)];

    /// <summary>Indexes of the control points that are used.</summary>
    public int[] useIndex = [];
    public bool isRandomPoint;

    private Vector3 start, end, p1, p2;

    public void CheckUseBezier(Vector3 from, Vector3 to, double seconds)
    {
        (start, end) = (from, to);
        Object.WorldPosition = from;
        Object.LookAt(to);
        if (bulletType != BulletType.None) p1 = Object.ToWorld(Point(0) / Object.WorldScale);
        if (bulletType == BulletType.Three) p2 = Object.ToWorld(Point(1) / Object.WorldScale);
        var flight = Tween.Run(0, 1, seconds, MoveTo).With(Ease.Linear).On(this);
        // In the test bench the projectile stays visible, to show where it landed.
        if (!GameManager.isTest) flight.Done(Object.Destroy);
    }

    private Vector3 Point(int number)
    {
        int index = isRandomPoint ? Dice.Global.Range(0, SetPoints.Length) : number < useIndex.Length ? useIndex[number] : number;
        return SetPoints[Math.Clamp(index, 0, SetPoints.Length - 1)];
    }

    private void MoveTo(float f)
    {
        var point = bulletType switch
        {
            BulletType.Two => Bezier(start, p1, end, f),
            BulletType.Three => Vector3.Lerp(Bezier(start, p1, p2, f), Bezier(p1, p2, end, f), f),
            _ => Vector3.Lerp(start, end, f),
        };
        Object.LookAt(point + (point - Object.WorldPosition));
        Object.WorldPosition = point;
    }

    private static Vector3 Bezier(Vector3 a, Vector3 b, Vector3 c, float f) => Vector3.Lerp(Vector3.Lerp(a, b, f), Vector3.Lerp(b, c, f), f);

    protected override void OnDestroyed() => Tween.KillAll(this);
}
