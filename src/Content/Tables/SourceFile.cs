namespace Toybox.Content;

/// <summary>Reads one source file of the tables line by line. README.md in this folder describes the format.</summary>
internal sealed class SourceFile(TableSources sources, string name, string text)
{
    /// <summary>
    /// The table that headings such as [10001] refer to, and the one that the current columns belong to. A line "with TABLE" changes only the
    /// second one, until the next heading.
    /// </summary>
    private SourceTable? headingTable, table;

    /// <summary>File and line number, for messages.</summary>
    private string place = "";

    /// <summary>The names that formulas can use at this line.</summary>
    private Names names = sources.Shared;

    // The current heading: the ids of its rows ("headingIds" without the shift of "with TABLE 10"), or [*], or the name of a pattern.
    private List<(int from, int to, int step)> ids = [], headingIds = [];
    private string headingPlace = "";
    private bool isForAllRows;
    private string? pattern;

    /// <summary>The lines below the current heading.</summary>
    private List<Statement> statements = [];

    /// <summary>The lines below [*], which apply to all following rows.</summary>
    private readonly List<Statement> defaults = [];

    /// <summary>The columns of a list with one row in each line; null outside of lists.</summary>
    private List<int>? listColumns;

    public void Read()
    {
        string key = Path.GetFileNameWithoutExtension(name);
        headingTable = table = sources.Table(key);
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
        else if (RestAfter("with ") is { } other) ContinueWithTable(other.Split(' ', StringSplitOptions.RemoveEmptyEntries));
        else if (RestAfter("like ") is { } patterns) InsertPatterns(patterns.Split(','));
        else if (RestAfter("table ") is { } key) OpenTable(key.Trim());
        else if (RestAfter("let ") is { } definition) DefineName(definition);
        else if (!TryReadCell(line)) ReadListLine(line);

        string? RestAfter(string word) => line.StartsWith(word, StringComparison.Ordinal) ? line[word.Length..] : null;
    }

    private void OpenTable(string key)
    {
        FinishBlock();
        defaults.Clear();
        listColumns = null;
        headingTable = table = TableNamed(key);
    }

    /// <summary>Reads "column: text" or "column = formula". Returns false if the line is neither.</summary>
    private bool TryReadCell(string line)
    {
        int word = 0;
        while (word < line.Length && (char.IsLetterOrDigit(line[word]) || line[word] == '_')) word++;
        string rest = line[word..].TrimStart();
        // A line that begins with a digit is a row of a list.
        if (word == 0 || char.IsAsciiDigit(line[0]) || rest is not [':' or '=', ..]) return false;
        RequireHeading();
        statements.Add(MakeStatement(line[..word], rest[1..].Trim(), isFormula: rest[0] == '='));
        return true;
    }

    /// <summary>Reads a line of a list: the names of its columns, or one row.</summary>
    private void ReadListLine(string line)
    {
        var cells = SplitCells(line);
        if (headingTable is not null && cells[0] == headingTable.Def.KeyColumn.Name)
        {
            FinishBlock();
            table = headingTable;
            listColumns = [.. cells.Select(Column)];
        }
        else if (listColumns is null) throw new FormulaException($"\"{line}\" was not understood");
        else ReadListRow(cells);
    }

    private SourceTable Table =>
        table ?? throw new FormulaException("a line such as \"table map\" must come first, because the file is not named after a table");

    private SourceTable TableNamed(string key) => sources.Table(key) ?? throw new FormulaException($"there is no table \"{key}\"");

    private void RequireHeading()
    {
        if (ids.Count == 0 && !isForAllRows && pattern is null) throw new FormulaException("a heading such as [10001] must come first");
    }

    /// <summary>Reads "with TABLE 10": the next lines belong to another table, to rows with ids that are 10 higher than in the heading.</summary>
    private void ContinueWithTable(string[] words)
    {
        int shift = 0;
        bool isValid = words.Length == 1 || words.Length == 2 && int.TryParse(words[1], out shift);
        if (!isValid) throw new FormulaException("\"with TABLE\" or \"with TABLE 10\" was expected");
        var other = TableNamed(words[0]);
        // FinishBlock clears them, so they are kept here.
        var rows = headingIds;
        if (rows.Count == 0) throw new FormulaException("a heading such as [10001] must come first");
        FinishBlock();
        table = other;
        headingPlace = place;
        headingIds = rows;
        ids = rows.ConvertAll(range => (range.from + shift, range.to + shift, range.step));
    }

    /// <summary>Reads "like a, b": inserts the lines of patterns. Names in these lines have the values that they have here.</summary>
    private void InsertPatterns(string[] patterns)
    {
        RequireHeading();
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

    private Statement MakeStatement(string column, string value, bool isFormula) =>
        new(Column(column), value, isFormula ? Formula.Parse(value) : Formula.ParseTemplate(value), place, names);

    /// <summary>Reads "| text": a further line of the last text.</summary>
    private void ContinueText(string more)
    {
        if (statements.Count == 0) throw new FormulaException("there is no text that goes on here");
        var last = statements[^1];
        string whole = last.Text + "\n" + more;
        statements[^1] = last with { Text = whole, Formula = Formula.ParseTemplate(whole) };
    }

    /// <summary>Reads "let name = formula" or "let name(a, b) = formula".</summary>
    private void DefineName(string line)
    {
        int equals = line.IndexOf('=');
        if (equals < 0) throw new FormulaException("\"let name = formula\" was expected");
        string[] words = line[..equals].Split('(', ')', ',').Select(part => part.Trim()).Where(part => part.Length > 0).ToArray();
        var (defined, parameters) = (words[0], words[1..]);
        names = names.SetItem(defined, (parameters, Formula.Parse(line[(equals + 1)..].Trim())));
        // Files with shared formulas are read first, so all others know these names.
        if (TableSources.IsShared(name)) sources.Shared = names;
    }

    /// <summary>Reads a heading: [10001], [1..100], [*] or [pattern].</summary>
    private void OpenBlock(string line)
    {
        FinishBlock();
        table = headingTable;
        if (line[^1] != ']') throw new FormulaException("the heading has no \"]\" at its end");
        // Reads the property only because it throws if there is no table.
        _ = Table;
        listColumns = null;
        headingPlace = place;
        string inner = line[1..^1].Trim();
        if (inner == "*") isForAllRows = true;
        else if (inner.Length > 0 && char.IsLetter(inner[0])) pattern = inner;
        else headingIds = ids = ParseIds(inner);
    }

    /// <summary>Parses ids such as "5", "1..255", "5..200 step 5" or "1, 4, 9".</summary>
    private static List<(int, int, int)> ParseIds(string text)
    {
        List<(int, int, int)> ids = [];
        foreach (string part in text.Split(','))
        {
            string[] range = part.Split("step");
            string[] ends = range[0].Split("..");
            if (!int.TryParse(ends[0], out int from) || !int.TryParse(ends[^1], out int to) || ends.Length > 2 || to < from)
                throw new FormulaException($"\"{part.Trim()}\" must be an id, or a range such as 1..255");
            int step = 1;
            if (range.Length > 1 && (!int.TryParse(range[1], out step) || step < 1))
                throw new FormulaException($"\"{part.Trim()}\" needs a step of at least 1");
            ids.Add((from, to, step));
        }
        return ids;
    }

    /// <summary>Reads one row of a list. Cells with "-" are left out.</summary>
    private void ReadListRow(List<string> cells)
    {
        if (cells.Count > listColumns!.Count)
            throw new FormulaException($"the row has {cells.Count} cells for {listColumns.Count} columns (put a text with spaces into \"\")");
        ids = ParseIds(cells[0]);
        headingPlace = place;
        for (int i = 1; i < cells.Count; i++)
            if (cells[i] != "-")
                statements.Add(new(listColumns[i], cells[i], Formula.ParseTemplate(cells[i]), place, names));
        FinishBlock();
    }

    /// <summary>Splits a line into cells at spaces. Quotes and braces keep text together.</summary>
    private static List<string> SplitCells(string line)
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
                    at = Formula.ClosingBrace(line, at);
                    if (at < 0) throw new FormulaException("a brace has no partner");
                }
            cells.Add(line[start..at]);
        }
        return cells;
    }

    /// <summary>Applies the lines below the current heading, and clears them.</summary>
    private void FinishBlock()
    {
        if (isForAllRows) defaults.AddRange(statements);
        else if (pattern is not null) Table.Patterns[pattern] = statements;
        else if (ids.Count > 0) AssignToRows();
        (isForAllRows, pattern, ids, headingIds, statements) = (false, null, [], [], []);
    }

    private void AssignToRows()
    {
        bool isRange = ids.Count > 1 || ids[0].from != ids[0].to;
        // The row's place under the heading, which formulas call "n".
        int position = 0;
        foreach (var (from, to, step) in ids)
            for (int id = from; id <= to; id += step)
            {
                position++;
                if (!Table.Rows.TryGetValue(id, out var row))
                {
                    Table.Rows[id] = row = new(Table, id) { IsFromRange = isRange, Place = headingPlace };
                    // The lines below [*] are about the file's own table, not about one after "with".
                    if (table == headingTable)
                        foreach (var statement in defaults) row.Assign(statement, position);
                }
                // A heading for one row can change a row of a range, but each row can have only one such heading.
                else if (!isRange)
                {
                    if (!row.IsFromRange) sources.AddMistake(headingPlace, $"the row {id} of {Table.Def.Key} is already defined at {row.Place}");
                    (row.IsFromRange, row.Place) = (false, headingPlace);
                }
                foreach (var statement in statements) row.Assign(statement, position);
            }
    }
}
