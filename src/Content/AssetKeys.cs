using System.Text.RegularExpressions;

namespace Toybox.Content;

/// <summary>Reads the list "AssetKeys" beside this file.</summary>
public sealed partial class AssetKeys : IAssetKeys
{
    private readonly Dictionary<string, HashSet<string>> keys = [];

    /// <param name="heroes">The row ids that "&lt;hero&gt;" is replaced by.</param>
    public AssetKeys(string text, IEnumerable<int> heroes)
    {
        string kind = "";
        var families = new List<(string kind, string key)>();
        foreach (string line in text.Split('\n').Select(line => line.TrimEnd()).Where(line => line.Length > 0 && !line.TrimStart().StartsWith('#')))
        {
            if (!char.IsWhiteSpace(line[0]))
            {
                keys.TryAdd(kind = line, []);
                continue;
            }
            // The keys end at two spaces; the rest of the line is a comment.
            foreach (string key in Separator().Split(line.Trim().Split("  ")[0]).SelectMany(Expand))
                if (key.Contains('<')) families.Add((kind, key));
                else keys[kind].Add(key);
        }
        var models = keys.GetValueOrDefault("model", []);
        foreach (var (of, family) in families)
            keys[of].UnionWith(family.Contains("<model>")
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

    /// <summary>Expands the first {1..6} or {a,b}, then the rest.</summary>
    private static IEnumerable<string> Expand(string key)
    {
        int open = key.IndexOf('{'), close = key.IndexOf('}');
        if (open < 0) return [key];
        string inner = key[(open + 1)..close];
        string[] ends = inner.Split("..");
        IEnumerable<string> choices = ends.Length == 2
            ? Enumerable.Range(int.Parse(ends[0]), int.Parse(ends[1]) - int.Parse(ends[0]) + 1).Select(i => $"{i}")
            : inner.Split(',');
        return choices.SelectMany(choice => Expand(key[..open] + choice + key[(close + 1)..]));
    }

    [GeneratedRegex(", +")]
    private static partial Regex Separator();
}
