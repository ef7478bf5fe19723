namespace Toybox.Content;

/// <summary>A source line that sets a cell: a plain text or a formula.</summary>
/// <param name="Place">File and line number.</param>
/// <param name="Names">The names that its formula can use.</param>
internal sealed record Statement(int Column, string Text, Formula? Formula, string Place, Names Names);

/// <summary>
/// One row as written in the sources. Cells are calculated on demand, so a formula can use any other column. If it uses its own column, it
/// gets the value from an earlier heading.
/// </summary>
internal sealed class SourceRow(SourceTable table, int key) : IScope
{
    /// <summary>A statement for this row.</summary>
    /// <param name="Position">The row's place under the heading.</param>
    /// <param name="Replaced">What an earlier heading assigned to the same cell.</param>
    private sealed record Assignment(Statement Statement, int Position, Assignment? Replaced);

    // All three by the index of the column: what the sources assign last, what is being calculated at this moment, and the results.
    private readonly Assignment?[] assignments = new Assignment?[table.Columns.Count];
    private readonly Assignment?[] inCalculation = new Assignment?[table.Columns.Count];
    private readonly Value?[] values = new Value?[table.Columns.Count];
    private Names names = Names.Empty;

    public int Key => key;

    /// <summary>The row's place under the heading that the formula being calculated belongs to.</summary>
    public int Position { get; private set; }

    /// <summary>File and line of the row's own heading.</summary>
    public string Place { get; set; } = "";

    /// <summary>True if the row was created by a heading for several rows. A heading for this row alone can still change it.</summary>
    public bool IsFromRange { get; set; }

    public void Assign(Statement statement, int position) =>
        assignments[statement.Column] = new(statement, position, assignments[statement.Column]);

    /// <summary>The value of a cell; null if no source sets it, or if its formula is wrong.</summary>
    public Value? Cell(int column)
    {
        if (values[column] is { } known) return known;
        if (assignments[column] is not { } source) return null;
        try
        {
            return values[column] = Calculate(column, source);
        }
        catch (FormulaException e)
        {
            // From now on the cell is empty, so that the mistake is reported only once.
            assignments[column] = null;
            table.Sources.AddMistake(source.Statement.Place, $"{table.Columns[column]} of row {key}: {e.Message}");
            return null;
        }
    }

    private Value Calculate(int column, Assignment source)
    {
        // A formula can use other cells, whose formulas are then calculated in between. So the state is restored at the end.
        var outer = (inCalculation[column], Position, names);
        (inCalculation[column], Position, names) = (source, source.Position, source.Statement.Names);
        try
        {
            return ConvertFor(table.Columns[column], source.Statement.Formula?.Calculate(this) ?? source.Statement.Text);
        }
        finally
        {
            (inCalculation[column], Position, names) = outer;
        }
    }

    /// <summary>The value of a name in a formula: the row's id, its position, a column, or a name that is defined with "let".</summary>
    public Value Get(string name)
    {
        if (name == "id") return key;
        if (name == "n") return Position;
        int column = table.IndexOf(name);
        if (column < 0) return Call(name, []);
        // A column that uses itself means its value from an earlier heading.
        if (inCalculation[column] is { } current)
            return Calculate(column, current.Replaced ?? throw new FormulaException($"{name} is calculated from itself"));
        return Cell(column) ?? throw new FormulaException($"the column {name} is empty in this row");
    }

    public Value Call(string name, Value[] arguments) => table.Sources.Call(names, name, arguments, this);
    public IScope With(string name, Value value) => new ScopeWithName(this, name, value);

    /// <summary>Converts a value to the kind of its column. A word such as 神仙 becomes its number.</summary>
    private static Value ConvertFor(TableColumn column, Value value)
    {
        if (column.Kind == ColumnKind.Text) return value.ToString();
        bool isWord = value.Text is { Length: > 0 } text && char.IsLetter(text[0]);
        if (isWord && column.Words is { } words && Enum.TryParse(words, value.Text, out object? wordNumber)) return Convert.ToDouble(wordNumber);
        if (value.Text is "") throw new FormulaException("a number is missing");
        double number = value.AsNumber;
        if (!double.IsFinite(number)) throw new FormulaException("the result isn't a number");
        if (column.Kind == ColumnKind.Number) return number;
        // The result of a formula is rounded. A typed fraction in a column of whole numbers is a mistake.
        if (value.Text is not null && number != Math.Floor(number)) throw new FormulaException($"\"{value.Text}\" isn't a whole number");
        return Math.Round(number, MidpointRounding.AwayFromZero);
    }

    /// <summary>A scope with one more name, such as the parameter of a function.</summary>
    private sealed class ScopeWithName(IScope outer, string name, Value value) : IScope
    {
        public int Position => outer.Position;
        public Value Get(string wanted) => wanted == name ? value : outer.Get(wanted);
        public Value Call(string wanted, Value[] arguments) => outer.Call(wanted, arguments);
        public IScope With(string added, Value addedValue) => new ScopeWithName(this, added, addedValue);
    }
}

/// <summary>The rows that the sources have for one table.</summary>
internal sealed class SourceTable(TableSources sources, TableDef def)
{
    private readonly Dictionary<string, int> byName = def.Columns.Select((column, i) => (column.Name, i)).ToDictionary();

    public readonly SortedDictionary<int, SourceRow> Rows = [];

    /// <summary>Lines that many rows have in common, by the name in their heading.</summary>
    public readonly Dictionary<string, List<Statement>> Patterns = [];

    public TableSources Sources => sources;
    public TableDef Def => def;
    public IReadOnlyList<TableColumn> Columns => def.Columns;
    public int IndexOf(string column) => byName.GetValueOrDefault(column, -1);
}
