using System.Globalization;
using System.Text.Json;

namespace Toybox.Engine;

/// <summary>Where the settings of this computer are kept between runs.</summary>
public interface IPreferenceStore
{
    bool TryGet(string key, [MaybeNullWhen(false)] out string value);
    void Set(string key, string value);
    void Delete(string key);
    void DeleteAll();
    void Save();
}

/// <summary>Keeps the settings only until the game ends, as tests need it.</summary>
public sealed class MemoryPreferences : IPreferenceStore
{
    private readonly Dictionary<string, string> values = [];

    public bool TryGet(string key, [MaybeNullWhen(false)] out string value) => values.TryGetValue(key, out value);
    public void Set(string key, string value) => values[key] = value;
    public void Delete(string key) => values.Remove(key);
    public void DeleteAll() => values.Clear();
    public void Save() { }
}

/// <summary>
/// Stores the settings in a JSON file that only its owner can read. The file is replaced as a whole, so after a crash it is either the old
/// or the new one. Several games on one computer can share it.
/// </summary>
public sealed class FilePreferences : IPreferenceStore
{
    /// <summary>How long the game may stand still while another program holds the file.</summary>
    private const int MaxWaitMs = 500;

    private readonly string path;
    private Dictionary<string, string> values = [];
    private (DateTime Written, long Length) known;
    private bool isUnreadable;

    public FilePreferences(string path)
    {
        this.path = path;
        Refresh();
    }

    public bool TryGet(string key, [MaybeNullWhen(false)] out string value)
    {
        if (values.TryGetValue(key, out value)) return true;
        // Only a missing value makes it read the file again: another game may have added it.
        Refresh();
        return values.TryGetValue(key, out value);
    }

    public void Set(string key, string value)
    {
        Refresh();
        if (values.TryGetValue(key, out var old) && old == value) return;
        values[key] = value;
        Save();
    }

    public void Delete(string key)
    {
        Refresh();
        if (values.Remove(key)) Save();
    }

    public void DeleteAll()
    {
        // What other games have written is deleted as well, so there is no need to read it first.
        values.Clear();
        Save();
    }

    public void Save()
    {
        // While the file can't be read, because of another program or wrong permissions, it must not be replaced.
        if (isUnreadable) return;
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path))!);
            string next = path + ".new";
            using (var file = PrivateFile.Create(next)) Write(file);
            Replace(next);
            known = Present();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"{Path.GetFileName(path)} can't be saved: {e.Message}");
        }
    }

    /// <summary>
    /// Tries it again for a moment: virus scanners open each new file, and Windows doesn't move a file that another program has open.
    /// </summary>
    private void Replace(string next)
    {
        if (!SpinWait.SpinUntil(TryMove, MaxWaitMs)) File.Move(next, path, overwrite: true);

        bool TryMove()
        {
            try
            {
                File.Move(next, path, overwrite: true);
                return true;
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                return false;
            }
        }
    }

    // Written without the serializer, because that takes longer to initialise than the rest of the game's start.
    private void Write(Stream file)
    {
        using var writer = new Utf8JsonWriter(file);
        writer.WriteStartObject();
        foreach (var (key, value) in values) writer.WriteString(key, value);
        writer.WriteEndObject();
    }

    private static Dictionary<string, string> Read(string text)
    {
        using var document = JsonDocument.Parse(text);
        if (document.RootElement.ValueKind != JsonValueKind.Object) throw new JsonException("It holds no names with values.");
        Dictionary<string, string> read = [];
        foreach (var entry in document.RootElement.EnumerateObject())
            read[entry.Name] = entry.Value.ValueKind == JsonValueKind.String
                ? entry.Value.GetString()!
                : throw new JsonException($"{entry.Name} is no text.");
        return read;
    }

    private (DateTime, long) Present() => new FileInfo(path) is { Exists: true } file ? (file.LastWriteTimeUtc, file.Length) : default;

    /// <summary>Reads changes that another game has written since.</summary>
    private void Refresh()
    {
        try
        {
            var present = Present();
            if (present == known && !isUnreadable) return;
            // If the file was deleted, the values stay, and the next change writes them all.
            if (present != default) values = Read(File.ReadAllText(path));
            (known, isUnreadable) = (present, false);
        }
        catch (Exception e) when (e is JsonException or InvalidOperationException)
        {
            Log.Warning($"{Path.GetFileName(path)} can't be read and starts anew; the old one is kept beside it: {e.Message}");
            Guard.Run("keeping " + Path.GetFileName(path), () => File.Move(path, path + ".damaged", true));
            (known, isUnreadable) = (Present(), false);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            if (!isUnreadable) Log.Warning($"{Path.GetFileName(path)} can't be read: {e.Message}");
            isUnreadable = true;
        }
    }
}

/// <summary>The settings of this computer, by key. They are kept between runs if the host has set a store that does so.</summary>
public static class Preferences
{
    private static IPreferenceStore Store =>
        GameContext.Current.Find<IPreferenceStore>() ?? GameContext.Current.Set<IPreferenceStore>(new MemoryPreferences());

    public static void SetInt(string key, int value) => Store.Set(key, value.ToString(CultureInfo.InvariantCulture));
    public static void SetFloat(string key, float value) => Store.Set(key, value.ToString("R", CultureInfo.InvariantCulture));
    public static void SetString(string key, string value) => Store.Set(key, value);

    public static int GetInt(string key, int defaultValue = 0) =>
        Store.TryGet(key, out var text) && int.TryParse(text, CultureInfo.InvariantCulture, out int value) ? value : defaultValue;

    public static float GetFloat(string key, float defaultValue = 0) =>
        Store.TryGet(key, out var text) && float.TryParse(text, CultureInfo.InvariantCulture, out float value) ? value : defaultValue;

    public static string GetString(string key, string defaultValue = "") => Store.TryGet(key, out var text) ? text : defaultValue;

    public static bool HasKey(string key) => Store.TryGet(key, out _);
    public static void DeleteKey(string key) => Store.Delete(key);
    public static void DeleteAll() => Store.DeleteAll();
    public static void Save() => Store.Save();
}
