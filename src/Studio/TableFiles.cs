using Toybox.Content;

namespace Toybox.Studio;

/// <summary>The tables as their files are now, so that a changed number counts without a build.</summary>
internal static class TableFiles
{
    private const string Folder = "src/Content/Tables";

    public static TableSources Read() => Directory.Exists(Folder)
        ? new(Directory.EnumerateFiles(Folder, "*.txt", SearchOption.AllDirectories)
            .Select(file => (Path.GetRelativePath(Folder, file).Replace('\\', '/'), File.ReadAllText(file))))
        : new();
}
