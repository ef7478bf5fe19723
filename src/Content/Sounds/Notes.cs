using System.Reflection;

namespace Toybox.Content.Sounds;

/// <summary>
/// Reads the text files with music, short sounds and voices in the folder "Notes". Drums and phrases are only read when a sound
/// needs them, so that they don't delay the game's start.
/// </summary>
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

    /// <summary>The tunes that several pieces quote, by name.</summary>
    private static Dictionary<string, string> ReadPhrases()
    {
        var tunes = new Dictionary<string, string>();
        // A tune can go on in further lines with the same name.
        foreach (var line in Lines("themes.txt"))
            tunes[line.Word] = tunes.TryGetValue(line.Word, out string? before) ? before + " " + line.Rest : line.Rest;
        return tunes;
    }

    /// <summary>Splits files into blocks. Each begins with a line whose first word is the given one, such as "piece" or "sound".</summary>
    private static IEnumerable<List<NoteLine>> Blocks(string firstWord, params string[] files)
    {
        foreach (string file in files)
        {
            List<NoteLine>? block = null;
            foreach (var line in Lines(file))
            {
                if (line.Word == firstWord)
                {
                    if (block != null) yield return block;
                    block = [];
                }
                (block ?? throw line.Wrong($"the first line begins with \"{firstWord}\".")).Add(line);
            }
            if (block != null) yield return block;
        }
    }

    /// <summary>The lines of a file, without empty ones and comments, which begin with "# ".</summary>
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
