using System.Text.RegularExpressions;

namespace Toybox.Content;

/// <summary>
/// The keys of all images, models, scenes, sounds and so on, read from the list "AssetKeys" beside this file. The first lines of the list explain
/// its format.
/// </summary>
public sealed partial class AssetKeys : IAssetKeys
{
    /// <summary>By kind, such as "image".</summary>
    private readonly Dictionary<string, HashSet<string>> keys = [];

    /// <param name="heroes">The row ids that "&lt;hero&gt;" is replaced by.</param>
    public AssetKeys(string text, IEnumerable<int> heroes)
    {
        string kind = "";
        // Keys with "<hero>" or "<model>", which stand for one key of each hero or model. They are replaced at the end, when all models are known.
        var families = new List<(string Kind, string Key)>();
        var lines = text.Split('\n').Select(line => line.TrimEnd()).Where(line => line.Length > 0 && !line.TrimStart().StartsWith('#'));
        foreach (string line in lines)
        {
            // A line that isn't indented names the kind of the keys below.
            if (!char.IsWhiteSpace(line[0]))
            {
                kind = line;
                keys.TryAdd(kind, []);
                continue;
            }
            // The keys end at two spaces; the rest of the line is a comment.
            foreach (string key in Separator().Split(line.Trim().Split("  ")[0]).SelectMany(Expand))
                if (key.Contains('<')) families.Add((kind, key));
                else keys[kind].Add(key);
        }
        var models = keys.GetValueOrDefault("model", []);
        foreach (var (familyKind, family) in families)
            keys[familyKind].UnionWith(family.Contains("<model>")
                ? models.Select(model => family.Replace("<model>", model))
                : heroes.Select(id => family.Replace("<hero>", $"{id}")));
    }

    public static AssetKeys Load(IEnumerable<int> heroes)
    {
        using var reader = new StreamReader(typeof(AssetKeys).Assembly.GetManifestResourceStream("AssetKeys")!);
        return new(reader.ReadToEnd(), heroes);
    }

    public IEnumerable<string> Kinds => keys.Keys;
    public IReadOnlyCollection<string> Of(string kind) => keys.GetValueOrDefault(kind, []);
    public bool Has(string kind, string key) => Of(kind).Contains(key);

    /// <summary>Replaces "item{1..3}" or "{head,card}_1" by all keys that it stands for. One pair of braces at a time.</summary>
    private static IEnumerable<string> Expand(string key)
    {
        int open = key.IndexOf('{'), close = key.IndexOf('}');
        if (open < 0) return [key];
        string inner = key[(open + 1)..close];
        IEnumerable<string> choices = inner.Split(',');
        if (inner.Split("..") is [var from, var to])
        {
            int first = int.Parse(from), last = int.Parse(to);
            choices = Enumerable.Range(first, last - first + 1).Select(i => $"{i}");
        }
        return choices.SelectMany(choice => Expand(key[..open] + choice + key[(close + 1)..]));
    }

    // Keys are separated by a comma and a space; a comma alone separates the choices in braces.
    [GeneratedRegex(", +")]
    private static partial Regex Separator();
}
