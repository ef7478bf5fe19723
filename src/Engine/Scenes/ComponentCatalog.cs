using System.Collections;
using System.Globalization;
using System.Reflection;

namespace Toybox.Engine;

/// <summary>
/// Components by name, so that scenes and templates can use classes of the game without a reference to them. The project that contains a
/// class registers it, and <see cref="SceneData.Add(SceneObject, string, ValueTuple{string, object?}[])"/> adds it to an object.
/// </summary>
public sealed class ComponentCatalog
{
    private readonly Dictionary<string, Func<SceneComponent>> known = [];
    private readonly List<(Assembly Assembly, string Namespace)> namespaces = [];

    public static ComponentCatalog Current => GameContext.Current.Get<ComponentCatalog>();

    public void Add<T>(string? name = null) where T : SceneComponent, new() => known[name ?? typeof(T).Name] = () => new T();

    /// <summary>Registers all components in the same assembly and namespace as this class, by their class names.</summary>
    public void AddAll(Type beside) => namespaces.Add((beside.Assembly, beside.Namespace!));

    internal SceneComponent? Make(string name) => Find(name)?.Invoke();

    private Func<SceneComponent>? Find(string name)
    {
        if (known.TryGetValue(name, out var make)) return make;
        foreach (var (assembly, space) in namespaces)
            if (assembly.GetType(space + "." + name) is { IsAbstract: false } type && type.IsSubclassOf(typeof(SceneComponent)))
                return known[name] = () => (SceneComponent)Activator.CreateInstance(type)!;
        return null;
    }
}

/// <summary>Adds components to scene objects by the names of classes and members.</summary>
public static class SceneData
{
    /// <summary>
    /// Adds a component by its name and sets its members before its OnWake. For a member that is a component, an object can be given, which
    /// stands for its component of that type. A list can fill arrays and lists; text and numbers can fill enums. If the program doesn't
    /// contain the class, nothing is added.
    /// </summary>
    public static SceneComponent? Add(this SceneObject o, string component, params (string Member, object? Value)[] data)
    {
        if (ComponentCatalog.Current.Make(component) is not { } made) return null;
        foreach (var (member, value) in data) Set(made, member, value);
        return o.Add(made);
    }

    private static void Set(SceneComponent component, string member, object? value)
    {
        const BindingFlags Any = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;
        var type = component.GetType();
        try
        {
            if (type.GetField(member, Any) is { } field) field.SetValue(component, Fit(value, field.FieldType));
            else if (type.GetProperty(member, Any) is { CanWrite: true } property) property.SetValue(component, Fit(value, property.PropertyType));
            else Log.Warning($"{type.Name} has no member \"{member}\", which its scene sets.");
        }
        catch (Exception e) when (e is ArgumentException or InvalidCastException or FormatException)
        {
            Log.Error(e, $"scene data {type.Name}.{member}");
        }
    }

    /// <summary>Converts a value to the type of the member that it is for.</summary>
    private static object? Fit(object? value, Type wanted)
    {
        if (value == null || wanted.IsInstanceOfType(value)) return value;
        if (value is SceneObject o && typeof(SceneComponent).IsAssignableFrom(wanted)) return o.Components.FirstOrDefault(wanted.IsInstanceOfType);
        if (value is IEnumerable many and not string && ElementTypeOf(wanted) is { } item)
        {
            var fitting = many.Cast<object?>().Select(one => Fit(one, item)).ToArray();
            var array = Array.CreateInstance(item, fitting.Length);
            fitting.CopyTo(array, 0);
            return wanted.IsArray || wanted.IsInstanceOfType(array) ? array : Activator.CreateInstance(wanted, array);
        }
        if (wanted.IsEnum) return value is string name ? Enum.Parse(wanted, name) : Enum.ToObject(wanted, value);
        return Convert.ChangeType(value, Nullable.GetUnderlyingType(wanted) ?? wanted, CultureInfo.InvariantCulture);
    }

    private static Type? ElementTypeOf(Type wanted)
    {
        if (wanted.IsArray) return wanted.GetElementType();
        return wanted.IsGenericType ? wanted.GetGenericArguments()[0] : null;
    }
}
