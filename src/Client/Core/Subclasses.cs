namespace Toybox.Client;

/// <summary>Finds classes that take part in the game without being registered anywhere.</summary>
internal static class Subclasses
{
    /// <summary>A new instance of every public class of the client that derives from T and needs no arguments.</summary>
    public static IEnumerable<T> OneOfEach<T>() =>
        typeof(Subclasses).Assembly.GetExportedTypes()
            .Where(static type => !type.IsAbstract && type.IsSubclassOf(typeof(T)) && type.GetConstructor(Type.EmptyTypes) != null)
            .Select(static type => (T)Activator.CreateInstance(type)!);
}
