namespace Toybox.Content;

/// <summary>Reads one source file line by line. README.md describes the format.</summary>
internal sealed class SourceFile(TableSources sources, string name, string text)
{
    /// <summary>The table that headings refer to, and the one that the next columns belong to. "with" changes the second one temporarily.</summary>
    private SourceTable? main, table;
    private string place = "";
    private Names names = sources.Shared;

    // The rows of the current heading.
    private List<(int from, int to, int step)> ids = [], headingIds = [];
    private string headingPlace = "";
    private bool isForAll;
    private string? pattern;
    private List<Statement> statements = [];
    private readonly List<Statement> defaults = [];

    // The columns of a list with one row a line.
    private List<int>? heading;

    public void Read()
    {
        string key = Path.GetFileNameWithoutExtension(name);
        main = table = sources.Table(key);
        int lineNumber = 0;
        foreach (string line in text.Split('\n'))
        {
            place = $"{name}:{++lineNumber}";
            try
            {
                ReadLine(WithoutComment(line).Trim());
            }
            catch (FormulaException e)
            {
                sources.AddMistake(place, e.Message);
            }
        }
        FinishBlock();
    }

    public static string WithoutComment(string line)
    {
        if (line.AsSpan().TrimStart().StartsWith("#")) return "";
        int at = line.IndexOf(" # ", StringComparison.Ordinal);
        return at < 0 ? line : line[..at];
    }

    private void ReadLine(string line)
    {
        if (line.Length == 0) return;
        if (line[0] == '|') ContinueText(line[1..].Trim());
        else if (line[0] == '[') OpenBlock(line);
        else if (After("with ") is { } other) With(other.Split(' ', StringSplitOptions.RemoveEmptyEntries));
        else if (After("like ") is { } patterns) Like(patterns.Split(','));
        else if (After("table ") is { } key) OpenTable(key.Trim());
        else if (After("let ") is { } definition) Let(definition);
        else if (!TryReadCell(line)) ReadListLine(line);

        string? After(string word) => line.StartsWith(word, StringComparison.Ordinal) ? line[word.Length..] : null;
    }

    private void OpenTable(string key)
    {
        FinishBlock();
        defaults.Clear();
        main = table = Known(key);
    }

    /// <summary>Reads "column: text" or "column = formula". Returns false if the line is neither.</summary>
    private bool TryReadCell(string line)
    {
        int word = 0;
        while (word < line.Length && (char.IsLetterOrDigit(line[word]) || line[word] == '_')) word++;
        string rest = line[word..].TrimStart();
        if (word == 0 || char.IsAsciiDigit(line[0]) || rest is not [':' or '=', ..]) return false;
        NeedHeading();
        statements.Add(Cell(line[..word], rest[1..].Trim(), rest[0] == '='));
        return true;
    }

    /// <summary>Reads a line of a list: the names of its columns, or one row.</summary>
    private void ReadListLine(string line)
    {
        var cells = Split(line);
        if (main is not null && cells[0] == main.Def.KeyColumn.Name)
        {
            FinishBlock();
            table = main;
            heading = [.. cells.Select(Column)];
        }
        else if (heading is null) throw new FormulaException($"\"{line}\" was not understood");
        else ReadListRow(cells);
    }

    private SourceTable Table =>
        table ?? throw new FormulaException("a line such as \"table map\" must come first, because the file is not named after a table");

    private SourceTable Known(string key) => sources.Table(key) ?? throw new FormulaException($"there is no table \"{key}\"");

    private void NeedHeading()
    {
        if (ids.Count == 0 && !isForAll && pattern is null) throw new FormulaException("a heading such as [10001] must come first");
    }

    /// <summary>with TABLE 10: rows of another table, whose ids are those of the heading and 10 more.</summary>
    private void With(string[] words)
    {
        int more = 0;
        if (words.Length is 0 or > 2 || words.Length == 2 && !int.TryParse(words[1], out more))
            throw new FormulaException("\"with TABLE\" or \"with TABLE 10\" was expected");
        var other = Known(words[0]);
        var heading = headingIds;
        if (heading.Count == 0) throw new FormulaException("a heading such as [10001] must come first");
        FinishBlock();
        table = other;
        headingPlace = place;
        headingIds = heading;
        ids = heading.ConvertAll(range => (range.from + more, range.to + more, range.step));
    }

    /// <summary>Applies the lines of patterns. Names in these lines have the values that they have at this place.</summary>
    private void Like(string[] patterns)
    {
        NeedHeading();
        foreach (string name in patterns.Select(pattern => pattern.Trim()))
        {
            var lines = Table.Patterns.GetValueOrDefault(name)
                ?? throw new FormulaException($"the table {Table.Def.Key} has no pattern [{name}] before this line");
            statements.AddRange(lines.Select(line => line with { Names = names }));
        }
    }

    private int Column(string column)
    {
        int index = Table.IndexOf(column);
        return index >= 0 ? index
            : throw new FormulaException($"the table {Table.Def.Key} has no column \"{column}\" (it has {string.Join(", ", Table.Columns)})");
    }

    private Statement Cell(string column, string value, bool isFormula) =>
        new(Column(column), value, isFormula ? Formula.Parse(value) : Formula.Template(value), place, names);

    private void ContinueText(string more)
    {
        if (statements.Count == 0) throw new FormulaException("there is no text that goes on here");
        var last = statements[^1];
        string whole = last.Text + "\n" + more;
        statements[^1] = last with { Text = whole, Formula = Formula.Template(whole) };
    }

    private void Let(string line)
    {
        int equals = line.IndexOf('=');
        if (equals < 0) throw new FormulaException("\"let name = formula\" was expected");
        string[] words = line[..equals].Split('(', ')', ',').Select(part => part.Trim()).Where(part => part.Length > 0).ToArray();
        names = names.SetItem(words[0], (words[1..], Formula.Parse(line[(equals + 1)..].Trim())));
        if (TableSources.IsShared(name)) sources.Shared = names;
    }

    private void OpenBlock(string line)
    {
        FinishBlock();
        table = main;
        if (line[^1] != ']') throw new FormulaException("the heading has no \"]\" at its end");
        _ = Table;
        heading = null;
        headingPlace = place;
        string inner = line[1..^1].Trim();
        if (inner == "*") isForAll = true;
        else if (inner.Length > 0 && char.IsLetter(inner[0])) pattern = inner;
        else headingIds = ids = Ids(inner);
    }

    /// <summary>Parses ids such as "5", "1..255", "5..200 step 5" or "1, 4, 9".</summary>
    private static List<(int, int, int)> Ids(string text)
    {
        List<(int, int, int)> ids = [];
        foreach (string part in text.Split(','))
        {
            string[] range = part.Split("step");
            string[] ends = range[0].Split("..");
            if (!int.TryParse(ends[0], out int from) || !int.TryParse(ends[^1], out int to) || ends.Length > 2 || to < from)
                throw new FormulaException($"\"{part.Trim()}\" is no id and no range such as 1..255");
            int step = 1;
            if (range.Length > 1 && (!int.TryParse(range[1], out step) || step < 1))
                throw new FormulaException($"\"{part.Trim()}\" has no step above 0");
            ids.Add((from, to, step));
        }
        return ids;
    }

    private void ReadListRow(List<string> cells)
    {
        if (cells.Count > heading!.Count)
            throw new FormulaException($"the row has {cells.Count} cells for {heading.Count} columns (put a text with spaces into \"\")");
        ids = Ids(cells[0]);
        headingPlace = place;
        for (int i = 1; i < cells.Count; i++)
            if (cells[i] != "-")
                statements.Add(new(heading[i], cells[i], Formula.Template(cells[i]), place, names));
        FinishBlock();
    }

    /// <summary>Splits a line into cells at spaces. Quotes and braces keep text together.</summary>
    private static List<string> Split(string line)
    {
        List<string> cells = [];
        for (int at = 0; at < line.Length; at++)
        {
            if (char.IsWhiteSpace(line[at])) continue;
            int start = at;
            if (line[at] == '"')
            {
                at = line.IndexOf('"', at + 1);
                if (at < 0) throw new FormulaException("a text in \"\" has no end");
                cells.Add(line[(start + 1)..at]);
                continue;
            }
            for (; at < line.Length && !char.IsWhiteSpace(line[at]); at++)
                if (line[at] == '{')
                {
                    at = Formula.Closing(line, at);
                    if (at < 0) throw new FormulaException("a brace has no partner");
                }
            cells.Add(line[start..at]);
        }
        return cells;
    }

    private void FinishBlock()
    {
        if (isForAll) defaults.AddRange(statements);
        else if (pattern is not null) Table.Patterns[pattern] = statements;
        else if (ids.Count > 0) MakeRows();
        (isForAll, pattern, ids, headingIds, statements) = (false, null, [], [], []);
    }

    private void MakeRows()
    {
        bool isRange = ids.Count > 1 || ids[0].from != ids[0].to;
        int position = 0;
        foreach (var (from, to, step) in ids)
            for (int id = from; id <= to; id += step)
            {
                position++;
                if (!Table.Rows.TryGetValue(id, out var row))
                {
                    Table.Rows[id] = row = new(Table, id) { IsOfRange = isRange, Place = headingPlace };
                    if (table == main)
                        foreach (var statement in defaults) row.Give(statement, position);
                }
                else if (!isRange)
                {
                    if (!row.IsOfRange) sources.AddMistake(headingPlace, $"the row {id} of {Table.Def.Key} stands already at {row.Place}");
                    (row.IsOfRange, row.Place) = (false, headingPlace);
                }
                foreach (var statement in statements) row.Give(statement, position);
            }
    }
}
