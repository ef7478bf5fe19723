using System.Globalization;

namespace Toybox.Config;

// Random numbers, flight curves, and helpers for objects.
public abstract partial class UsefulStuff
{
    /// <summary>A random number from min to max, both included.</summary>
    public static int rnd(int min, int max) => Dice.Global.Range(min, max + 1);

    /// <summary>Nothing calls it. Shuffles: moves the cards into a new list in random order; the given list is empty afterwards.</summary>
    public static List<int> makePack(List<int> cards)
    {
        List<int> pack = PubUtils.DisTurb(new List<int>(cards));
        cards.Clear();
        return pack;
    }

    /// <summary>A point on an arc whose highest point is in the middle.</summary>
    public static Vector3 Parabola(Vector3 start, Vector3 end, float height, float t)
    {
        var point = Vector3.Lerp(start, end, Math.Clamp(t, 0, 1));
        // 4 * (t - t²) is 0 at both ends and 1 in the middle.
        return point with { Y = point.Y + 4 * height * (t - t * t) };
    }

    public static Vector2 Parabola(Vector2 start, Vector2 end, float height, float t)
    {
        var point = Vector2.Lerp(start, end, Math.Clamp(t, 0, 1));
        return point with { Y = point.Y + 4 * height * (t - t * t) };
    }

    /// <summary>Puts an object and everything under it on a layer.</summary>
    public static void ChangeLayer(SceneObject? transform, int layer)
    {
        if (transform is null) return;
        foreach (var child in transform.Children) ChangeLayer(child, layer);
        transform.Layer = layer;
    }

    /// <summary>A new object with the same public properties; objects in them are shared.</summary>
    public static T DeepCloneObject<T>(T t) where T : new()
    {
        object copy = new T();
        foreach (var property in typeof(T).GetProperties().Where(property => property.CanRead && property.CanWrite))
        {
            object? value = property.GetValue(t);
            var type = Nullable.GetUnderlyingType(property.PropertyType) ?? property.PropertyType;
            property.SetValue(copy, value is IConvertible ? Convert.ChangeType(value, type, CultureInfo.InvariantCulture) : value);
        }
        return (T)copy;
    }

    /// <summary>A public field by name; nothing where there is none.</summary>
    public static T? GetPublicField<T>(object instance, string fieldName) =>
        instance.GetType().GetField(fieldName)?.GetValue(instance) is { } value ? (T)value : default;
}
