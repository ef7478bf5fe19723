namespace Toybox.Client;

/// <summary>For what joins the game by existing.</summary>
internal static class Subclasses
{
    /// <summary>A new instance of every public class of the client that derives from T and needs no arguments.</summary>
    public static IEnumerable<T> OneOfEach<T>() =>
        typeof(Subclasses).Assembly.GetExportedTypes()
            .Where(static type => !type.IsAbstract && type.IsSubclassOf(typeof(T)) && type.GetConstructor(Type.EmptyTypes) != null)
            .Select(static type => (T)Activator.CreateInstance(type)!);
}
