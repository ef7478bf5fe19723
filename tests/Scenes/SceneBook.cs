namespace Toybox.Scenes;

/// <summary>All gallery scenes.</summary>
public static class SceneBook
{
    public static IReadOnlyList<GalleryScene> All { get; } =
    [
        .. typeof(SceneBook).Assembly.GetTypes()
            .Where(static type => !type.IsAbstract && typeof(GalleryScene).IsAssignableFrom(type))
            .Select(static type => (GalleryScene)Activator.CreateInstance(type)!).OrderBy(static scene => scene.Name, StringComparer.Ordinal),
    ];

    /// <summary>The scene of exactly this name, or all that have it in their names.</summary>
    public static IReadOnlyList<GalleryScene> Find(IReadOnlyCollection<string> names, bool all = false)
    {
        if (all) return All;
        return [.. names.SelectMany(name => All.Where(scene => scene.Name.Equals(name, StringComparison.OrdinalIgnoreCase)) is var exact
            && exact.Any()
            ? exact : All.Where(scene => scene.Name.Contains(name, StringComparison.OrdinalIgnoreCase))).Distinct()];
    }
}
