namespace Toybox.Server;

/// <summary>What one call wants to have on disk: all of it or nothing.</summary>
internal sealed class Changes(long account)
{
    public readonly List<(string Name, byte[]? Data)> Parts = [];
    public readonly List<Action<Database>> Others = [];

    /// <summary>What happens once everything is on the disk.</summary>
    public readonly List<Action> After = [];

    /// <summary>Hears at once whether everything is in the file, on any thread. It may yet have to reach the disk.</summary>
    public Action<bool>? Written;

    public long Account => account;
    public bool Any => Parts.Count + Others.Count > 0;

    /// <summary>More has happened than that the client has acknowledged notices.</summary>
    public bool HasEffect => Others.Count + After.Count > 0 || Parts.Exists(part => part.Name != "notices");

    /// <summary>A part of the account; nothing removes it.</summary>
    public void Put(string name, byte[]? data) => Parts.Add((name, data));

    /// <summary>Rows of other tables.</summary>
    public void Also(Action<Database> change) => Others.Add(change);
}
