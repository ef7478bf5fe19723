namespace Toybox.Client;

/// <summary>Finds classes that take part in the game without being registered anywhere.</summary>
internal static class Subclasses
{
    /// <summary>A new instance of every public class of the client that derives from T and needs no arguments.</summary>
    public static IEnumerable<T> OneOfEach<T>()
    {
        var types = typeof(Subclasses).Assembly.GetExportedTypes().Where(static type => type.IsSubclassOf(typeof(T)));
        var creatableTypes = types.Where(static type => !type.IsAbstract && type.GetConstructor(Type.EmptyTypes) != null);
        return creatableTypes.Select(static type => (T)Activator.CreateInstance(type)!);
    }
}
