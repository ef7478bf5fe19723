using System.Collections;
using System.Reflection;

namespace Toybox.Server;

/// <summary>Finds all fields that are marked with [StoredTime] in stored state, so that their times can be corrected.</summary>
internal static class StoredTimes
{
    private static readonly Lock Gate = new();

    /// <summary>The results of <see cref="FieldsOf"/>.</summary>
    private static readonly Dictionary<Type, FieldInfo[]> Known = [];

    /// <summary>The parts of an account that contain such fields. Declared last, because finding them needs the two fields above.</summary>
    public static readonly Type[] Parts = [.. typeof(StoredTimes).Assembly.GetTypes()
        .Where(static type => type.IsDefined(typeof(PartAttribute)) && FieldsOf(type).Length > 0)];

    /// <summary>Replaces each marked value in an object, and in all that it contains, with the result of the function.</summary>
    public static void Change(object? state, Func<long, StoredTimeAttribute, long> change)
    {
        if (state is IDictionary dictionary) state = dictionary.Values;
        if (state is IEnumerable list)
        {
            foreach (object? element in list) Change(element, change);
            return;
        }
        if (state == null) return;
        foreach (var field in FieldsOf(state.GetType()))
        {
            object? value = field.GetValue(state);
            var mark = field.GetCustomAttribute<StoredTimeAttribute>();
            if (mark == null) Change(value, change);
            else if (value != null)
            {
                long changed = change(Convert.ToInt64(value, provider: null), mark);
                // Some fields are an int, others a long.
                field.SetValue(state, Convert.ChangeType(changed, value.GetType(), provider: null));
            }
        }
    }

    /// <summary>The fields that are marked, or whose type contains marked fields.</summary>
    private static FieldInfo[] FieldsOf(Type type)
    {
        lock (Gate)
        {
            if (Known.TryGetValue(type, out var fields)) return fields;
            // Entered before the search, because a type may contain fields of its own type.
            Known[type] = [];
            return Known[type] = [.. type.GetFields()
                .Where(static field => !field.IsStatic && (field.IsDefined(typeof(StoredTimeAttribute)) || ContainsTimes(field.FieldType)))];
        }
    }

    private static bool ContainsTimes(Type type)
    {
        if (type.IsArray) return ContainsTimes(type.GetElementType()!);
        if (type.IsGenericType) return Array.Exists(type.GetGenericArguments(), ContainsTimes);
        bool isOurClass = type.IsClass && type.Namespace?.StartsWith("Toybox", StringComparison.Ordinal) == true;
        return isOurClass && FieldsOf(type).Length > 0;
    }
}
