namespace Toybox.Scenes;

/// <summary>All scenes of the gallery, by name: every class that derives from <see cref="GalleryScene"/>.</summary>
public static class SceneBook
{
    public static IReadOnlyList<GalleryScene> All { get; } =
    [
        .. typeof(SceneBook).Assembly.GetTypes()
            .Where(static type => !type.IsAbstract && typeof(GalleryScene).IsAssignableFrom(type))
            .Select(static type => (GalleryScene)Activator.CreateInstance(type)!).OrderBy(static scene => scene.Name, StringComparer.Ordinal),
    ];

    /// <summary>For each name, the scene of exactly this name or, if there is none, all scenes whose names contain it.</summary>
    public static IReadOnlyList<GalleryScene> Find(IReadOnlyCollection<string> names, bool all = false) =>
        all ? All : [.. names.SelectMany(Find).Distinct()];

    private static IEnumerable<GalleryScene> Find(string name)
    {
        var exact = All.FirstOrDefault(scene => scene.Name.Equals(name, StringComparison.OrdinalIgnoreCase));
        return exact != null ? [exact] : All.Where(scene => scene.Name.Contains(name, StringComparison.OrdinalIgnoreCase));
    }
}
