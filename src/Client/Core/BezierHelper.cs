namespace Toybox.Client;

/// <summary>
/// Points and velocities on lines and on Bézier curves of the second power (three points) and the third (four points), for the
/// flight of projectiles. t goes from 0 at the first point to 1 at the last one. The methods that say so clamp t to that range; the
/// others continue the curve beyond its ends.
/// </summary>
public static class BezierHelper
{
    /// <summary>Clamps t.</summary>
    public static Vector3 GetPoint(Vector3 p0, Vector3 p1, float t) => Vector3.Lerp(p0, p1, Math.Clamp(t, 0, 1));

    /// <summary>Clamps t.</summary>
    public static Vector3 GetPoint_TwoPower(Vector3 p0, Vector3 p1, Vector3 p2, float t)
    {
        t = Math.Clamp(t, 0, 1);
        return Vector3.Lerp(Vector3.Lerp(p0, p1, t), Vector3.Lerp(p1, p2, t), t);
    }

    public static Vector3 GetVelocity_TwoPower(Vector3 p0, Vector3 p1, Vector3 p2, float t) =>
        2 * (1 - t) * (p1 - p0) + 2 * t * (p2 - p1);

    public static Vector3 GetPoint_ThreePower(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t)
    {
        Vector3 a = Vector3.Lerp(p0, p1, t), b = Vector3.Lerp(p1, p2, t), c = Vector3.Lerp(p2, p3, t);
        return Vector3.Lerp(Vector3.Lerp(a, b, t), Vector3.Lerp(b, c, t), t);
    }

    /// <summary>Clamps t.</summary>
    public static Vector3 GetVelocity_ThreePower(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t)
    {
        t = Math.Clamp(t, 0, 1);
        float u = 1 - t;
        return 3 * u * u * (p1 - p0) + 6 * u * t * (p2 - p1) + 3 * t * t * (p3 - p2);
    }
}
