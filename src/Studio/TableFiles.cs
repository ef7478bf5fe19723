using Toybox.Content;

namespace Toybox.Studio;

/// <summary>Reads the tables from their current source files, so that changes take effect without a build.</summary>
internal static class TableFiles
{
    private const string Folder = "src/Content/Tables";

    /// <summary>Outside the project's folder there are no source files. Then the tables are those of the last build.</summary>
    public static TableSources Read() => Directory.Exists(Folder)
        ? new(Directory.EnumerateFiles(Folder, "*.txt", SearchOption.AllDirectories)
            .Select(file => (Path.GetRelativePath(Folder, file).Replace('\\', '/'), File.ReadAllText(file))))
        : new();
}
