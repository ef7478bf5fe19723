using System.Reflection;
using Toybox.Scenes;

namespace Toybox.Studio;

/// <summary>All gallery scenes, which live with the tests.</summary>
internal static class SceneBook
{
    private static readonly string[] Homes = ["Toybox.UiKit.Tests", "Toybox.Client.Tests"];

    public static IReadOnlyList<GalleryScene> All { get; } =
    [
        .. Homes.SelectMany(static home => Assembly.Load(home).GetTypes())
            .Where(static type => !type.IsAbstract && typeof(GalleryScene).IsAssignableFrom(type))
            .Select(static type => (GalleryScene)Activator.CreateInstance(type)!).OrderBy(static scene => scene.Name, StringComparer.Ordinal),
    ];

    /// <summary>The scene of exactly this name, or all that have it in their names.</summary>
    public static IReadOnlyList<GalleryScene> Find(IReadOnlyCollection<string> names, bool all = false)
    {
        if (all) return All;
        return [.. names.SelectMany(name => All.Where(scene => scene.Name.Equals(name, StringComparison.OrdinalIgnoreCase)) is var exact && exact.Any()
            ? exact : All.Where(scene => scene.Name.Contains(name, StringComparison.OrdinalIgnoreCase))).Distinct()];
    }
}
