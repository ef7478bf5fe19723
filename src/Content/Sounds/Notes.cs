using System.Reflection;

namespace Toybox.Content.Sounds;

/// <summary>Reads the files in the folder "Notes". Files are only read when they are needed, so that they don't delay the game's start.</summary>
internal static class Notes
{
    private static readonly Lazy<Dictionary<string, Recipe>> drums = new(() => Blocks("sound", "drums.txt").Select(Recipe.Read)
        .ToDictionary(drum => drum.Name));
    private static readonly Lazy<Dictionary<string, string>> phrases = new(ReadPhrases);

    public static IReadOnlyDictionary<string, Recipe> Drums => drums.Value;
    public static IEnumerable<Score> Music => MusicBlocks.Select(Read);
    public static IEnumerable<List<NoteLine>> MusicBlocks => Blocks("piece", "town.txt", "road.txt", "fight.txt", "jingles.txt");
    public static IEnumerable<List<NoteLine>> EffectBlocks => Blocks("sound", "effects.txt");
    public static IEnumerable<NoteLine> Voices => Lines("voices.txt");

    public static Score Read(List<NoteLine> piece) => Score.Read(piece, phrases.Value);

    private static Dictionary<string, string> ReadPhrases()
    {
        var found = new Dictionary<string, string>();
        foreach (var line in Lines("themes.txt"))
            found[line.Word] = found.TryGetValue(line.Word, out string? before) ? before + " " + line.Rest : line.Rest;
        return found;
    }

    /// <summary>The parts of files that each begin with a certain word.</summary>
    private static IEnumerable<List<NoteLine>> Blocks(string head, params string[] files)
    {
        foreach (string file in files)
        {
            List<NoteLine>? block = null;
            foreach (var line in Lines(file))
            {
                if (line.Word == head)
                {
                    if (block != null) yield return block;
                    block = [];
                }
                (block ?? throw line.Wrong($"the first line begins with \"{head}\".")).Add(line);
            }
            if (block != null) yield return block;
        }
    }

    /// <summary>The lines of a file, without comments (a line, or its end, after "# ").</summary>
    private static List<NoteLine> Lines(string file)
    {
        using var stream = Assembly.GetExecutingAssembly().GetManifestResourceStream("notes/" + file)
            ?? throw new FileNotFoundException("There is no notes file " + file);
        using var reader = new StreamReader(stream);
        var lines = new List<NoteLine>();
        for (int number = 1; reader.ReadLine() is { } text; number++)
            if (NoteLine.Parse(file, number, text) is { } line) lines.Add(line);
        return lines;
    }
}
