namespace Toybox.Engine;

/// <summary>Files that only their owner can read. On Windows, the folder that they lie in sees to that.</summary>
public static class PrivateFile
{
    public const UnixFileMode Mode = UnixFileMode.UserRead | UnixFileMode.UserWrite;

    private const UnixFileMode Owner = Mode | UnixFileMode.UserExecute;

    /// <summary>Takes away what others may do with the file, or creates it. Where the disk knows no such rights, it stays as it is.</summary>
    public static void Secure(string path)
    {
        if (OperatingSystem.IsWindows()) return;
        try
        {
            if (!File.Exists(path))
                new FileStream(path, new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write, UnixCreateMode = Mode }).Dispose();
            else if (File.GetUnixFileMode(path) is var mode && (mode & ~Owner) != 0) File.SetUnixFileMode(path, mode & Owner);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // Whoever goes on to use the file finds out what is wrong with it.
        }
    }
}
