namespace Toybox.Server;

/// <summary>The changes that one call stores: either all of them or none.</summary>
internal sealed class Changes(long account)
{
    /// <summary>The account of changes that only concern other tables.</summary>
    public const long NoAccount = 0;

    /// <summary>The account's changed records as JSON; null for a removed one.</summary>
    public readonly List<(string Name, byte[]? Data)> Parts = [];

    /// <summary>Changes of other tables.</summary>
    public readonly List<Action<Database>> Others = [];

    /// <summary>Actions that run once everything is safely on disk.</summary>
    public readonly List<Action> AfterCommit = [];

    /// <summary>
    /// Called on any thread as soon as the changes are written to the file or have failed. The argument says whether they are stored. They
    /// may not be flushed to disk yet.
    /// </summary>
    public Action<bool>? OnWritten;

    /// <summary>Calls <see cref="OnWritten"/>.</summary>
    public void ReportWritten(bool isStored) => OnWritten?.Invoke(isStored);

    public long Account => account;
    public bool Any => Parts.Count + Others.Count > 0;

    /// <summary>
    /// True if the call did more than remove notices that the client has seen. Otherwise a repeated call can simply run again, so its reply
    /// isn't stored.
    /// </summary>
    public bool HasEffect => Others.Count + AfterCommit.Count > 0 || Parts.Exists(part => part.Name != "notices");

    /// <summary>Stores a part of the account; null removes it.</summary>
    public void Put(string name, byte[]? data) => Parts.Add((name, data));

    /// <summary>Adds changes to other tables.</summary>
    public void AddDatabaseChange(Action<Database> change) => Others.Add(change);
}
