namespace Toybox.Engine;

/// <summary>Files that only their owner can read. On Windows, the permissions of their folder already ensure that.</summary>
public static class PrivateFile
{
    public const UnixFileMode Mode = UnixFileMode.UserRead | UnixFileMode.UserWrite;

    /// <summary>All that the owner may be allowed to do. An existing file keeps these of its permissions.</summary>
    private const UnixFileMode OwnerMode = Mode | UnixFileMode.UserExecute;

    /// <summary>Creates a file, or empties it. No other game can open it until the stream is closed.</summary>
    public static FileStream Create(string path)
    {
        // On Linux, only "None" keeps others out.
        var options = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write, Share = FileShare.None };
        if (!OperatingSystem.IsWindows()) options.UnixCreateMode = Mode;
        return new(path, options);
    }

    /// <summary>Removes the permissions of other users, or creates the file. On a file system without such permissions, nothing changes.</summary>
    public static void Secure(string path)
    {
        if (OperatingSystem.IsWindows()) return;
        try
        {
            if (!File.Exists(path))
                new FileStream(path, new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write, UnixCreateMode = Mode }).Dispose();
            else
            {
                var mode = File.GetUnixFileMode(path);
                bool isOpenToOthers = (mode & ~OwnerMode) != 0;
                if (isOpenToOthers) File.SetUnixFileMode(path, mode & OwnerMode);
            }
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // Any problem with the file will show when it is used.
        }
    }
}
