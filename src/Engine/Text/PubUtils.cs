using System.Globalization;

namespace Toybox.Engine;

/// <summary>
/// Small helpers for numbers, times, angles and cell texts. Not a static class, so that upper layers can add their own helpers under the same
/// name, with <c>extension(PubUtils)</c>.
/// </summary>
public abstract class PubUtils
{
    private PubUtils() { }

    /// <param name="times">Milliseconds of game time.</param>
    public static Task Delay(int times) => GameTask.Delay(times);

    /// <summary>The signed angle in degrees from one 2D direction to another, in the shorter direction.</summary>
    public static float angle(Vector2 vec1, Vector2 vec2)
    {
        float a1 = MathF.Atan2(vec1.Y, vec1.X) * 180 / MathF.PI;
        float a2 = MathF.Atan2(vec2.Y, vec2.X) * 180 / MathF.PI;
        bool areOnSameSide = a1 * a2 >= 0;
        if (areOnSameSide) return a2 - a1;
        float d = MathF.Abs(a1) + MathF.Abs(a2);
        if (a1 > a2) d = -d;
        if (d > 180) d -= 360;
        if (d < -180) d += 360;
        return d;
    }

    /// <summary>The angle in degrees; negative if the turn is clockwise when seen from the tip of the up vector.</summary>
    public static float angle(Vector3 fromVector, Vector3 toVector, Vector3 upVector)
    {
        float result = Unsigned(fromVector, toVector);
        return Vector3.Dot(upVector, Vector3.Cross(fromVector, toVector)) < 0 ? -result : result;
    }

    /// <summary>The angle seen along n; its sign comes from the world's up axis.</summary>
    public static float AngleSigned(Vector3 v1, Vector3 v2, Vector3 n)
    {
        // Only what is at right angles to n counts.
        Vector3 p1 = v1 - Project(v1, n), p2 = v2 - Project(v2, n);
        float result = Unsigned(p1, p2);
        return Vector3.Dot(Vector3.UnitY, Vector3.Cross(p1, p2)) < 0 ? -result : result;
    }

    private static Vector3 Project(Vector3 v, Vector3 n)
    {
        float length = n.LengthSquared();
        return length < 1e-15f ? Vector3.Zero : n * (Vector3.Dot(v, n) / length);
    }

    /// <summary>The angle in degrees, from 0 to 180.</summary>
    private static float Unsigned(Vector3 a, Vector3 b)
    {
        float lengths = MathF.Sqrt(a.LengthSquared() * b.LengthSquared());
        return lengths < 1e-15f ? 0 : MathF.Acos(Math.Clamp(Vector3.Dot(a, b) / lengths, -1, 1)) * 180 / MathF.PI;
    }

    /// <summary>Local time of a Unix time stamp in 13 digits (milliseconds) or 10 (seconds).</summary>
    public static DateTime ConvertToDateTime(string timestamp) => timestamp.Length switch
    {
        13 => Local(double.Parse(timestamp, CultureInfo.InvariantCulture)),
        10 => Local(double.Parse(timestamp, CultureInfo.InvariantCulture) * 1000),
        _ => DateTime.MinValue,
    };

    /// <summary>The same from its first ten digits, in whole seconds.</summary>
    public static DateTime GetTime(string timeStamp) =>
        Local(long.Parse(timeStamp.Length > 10 ? timeStamp[..10] : timeStamp, CultureInfo.InvariantCulture) * 1000.0);

    private static DateTime Local(double ms) =>
        TimeZoneInfo.ConvertTime(DateTimeOffset.UnixEpoch.AddMilliseconds(ms), GameClock.Current.Zone).DateTime;

    public static long TimeStamp() => GameClock.Current.UtcNow.ToUnixTimeMilliseconds();

    /// <summary>Splits a number into a short number and its unit. Numbers with four digits already use 万.</summary>
    public static string?[] SimplifyNum(long value)
    {
        string text = value.ToString(CultureInfo.InvariantCulture);
        return (text.Length / 4) switch
        {
            0 => [text, ""],
            1 => [Short(value / 10000f), "万"],
            2 => [Short(value / 100000000f), "亿"],
            3 => [Short(value / 1e12f), "万亿"],
            4 => [Short(value / 1e16f), "京"],
            _ => [null, null],
        };

        static string Short(float number) => number.ToString("0.00", CultureInfo.InvariantCulture);
    }

    /// <summary>The same angles within one full turn.</summary>
    public static Vector3 Regular(Vector3 vector) => new(vector.X % 360, vector.Y % 360, vector.Z % 360);

    public static float ToPercent(int value) => value / 100f;
    public static int ToInt(string value) => int.Parse(value, NumberStyles.Integer, CultureInfo.InvariantCulture);
    public static float ToFloat(string value) => float.Parse(value, NumberStyles.Float, CultureInfo.InvariantCulture);

    public static Vector3 ToVector3(float[] value)
    {
        if (value.Length == 1)
        {
            Log.Warning($"转换数组到Vector3失败:{value[0].ToString(CultureInfo.InvariantCulture)}");
            return Vector3.Zero;
        }
        return new(value[0], value[1], value.Length > 2 ? value[2] : 0);
    }

    public static float ComputeAttribute(ComputeType type, float value, float param) => type switch
    {
        ComputeType.Percent => value * param,
        ComputeType.Add => value + param,
        ComputeType.Reduce => value - param,
        _ => value,
    };

    /// <summary>Shuffles the list itself ("disturbs" it), and returns it.</summary>
    public static List<T> DisTurb<T>(List<T> list)
    {
        var dice = Dice.Global;
        for (int i = list.Count - 1; i > 0; i--)
        {
            int other = dice.Range(0, i + 1);
            (list[i], list[other]) = (list[other], list[i]);
        }
        return list;
    }

    /// <summary>The object's component of this class, which is added if there is none.</summary>
    public static T Component<T>(SceneObject gameObject) where T : SceneComponent, new() =>
        gameObject.Get<T>() ?? gameObject.Add<T>();

    public static void OnSetMaterialFloat(IEnumerable<Material> materials, float v, string name)
    {
        foreach (var material in materials) material.SetFloat(name, v);
    }

    public static void OnSetMaterialColor(IEnumerable<Material> materials, Vector4 v, string name)
    {
        foreach (var material in materials) material.SetColor(name, v);
    }

    public static void ClearEffect(SceneObject? gameObject)
    {
        if (!gameObject.IsNullOrDestroyed()) gameObject.Destroy();
    }
}

public enum ComputeType { Percent = 1, Add = 2, Reduce = 3 }
