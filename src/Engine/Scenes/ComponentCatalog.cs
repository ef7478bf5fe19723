using System.Collections;
using System.Globalization;
using System.Reflection;

namespace Toybox.Engine;

/// <summary>
/// Components by name, so that scenes and templates can carry classes of the game without knowing them. Whoever owns a
/// class registers it; <see cref="SceneData.Add(SceneObject, string, ValueTuple{string, object?}[])"/> puts it on an object.
/// </summary>
public sealed class ComponentCatalog
{
    private readonly Dictionary<string, Func<SceneComponent>> known = [];

    public static ComponentCatalog Current => GameContext.Current.Get<ComponentCatalog>();

    public void Add<T>(string? name = null) where T : SceneComponent, new() => known[name ?? typeof(T).Name] = () => new T();

    /// <summary>All components of a part of the program that can be made without values, under their class names.</summary>
    public void AddAll(Assembly assembly)
    {
        foreach (var type in assembly.GetTypes())
            if (type.IsSubclassOf(typeof(SceneComponent)) && !type.IsAbstract && type.GetConstructor(Type.EmptyTypes) != null)
                known[type.Name] = () => (SceneComponent)Activator.CreateInstance(type)!;
    }

    public bool Has(string name) => known.ContainsKey(name);

    internal SceneComponent? Make(string name) => known.TryGetValue(name, out var make) ? make() : null;
}

/// <summary>What a scene says about its components: class and members by name.</summary>
public static class SceneData
{
    /// <summary>
    /// Adds a component by its name and sets its members before it wakes. An object given for a component member means
    /// that component of it; a list fills arrays and lists; text and numbers fill enums. Without the part of the program
    /// that owns the class, nothing is added.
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

    private static object? Fit(object? value, Type wanted)
    {
        if (value == null || wanted.IsInstanceOfType(value)) return value;
        if (value is SceneObject o && typeof(SceneComponent).IsAssignableFrom(wanted)) return o.Components.FirstOrDefault(wanted.IsInstanceOfType);
        if (value is IEnumerable many and not string && ItemOf(wanted) is { } item)
        {
            var fitting = many.Cast<object?>().Select(one => Fit(one, item)).ToArray();
            var array = Array.CreateInstance(item, fitting.Length);
            fitting.CopyTo(array, 0);
            return wanted.IsArray || wanted.IsInstanceOfType(array) ? array : Activator.CreateInstance(wanted, array);
        }
        if (wanted.IsEnum) return value is string name ? Enum.Parse(wanted, name) : Enum.ToObject(wanted, value);
        return Convert.ChangeType(value, Nullable.GetUnderlyingType(wanted) ?? wanted, CultureInfo.InvariantCulture);
    }

    private static Type? ItemOf(Type wanted) =>
        wanted.IsArray ? wanted.GetElementType() : wanted.IsGenericType ? wanted.GetGenericArguments()[0] : null;
}
