namespace Toybox.Content;

/// <summary>A source line that sets a cell: a plain text or a formula, with the names that are defined at that place.</summary>
internal sealed record Statement(int Column, string Text, Formula? Formula, string Place, Names Names);

/// <summary>
/// One row as written in the sources. Cells are calculated on demand, so a formula can use any other column. If it uses its own column, it
/// gets the value from an earlier heading.
/// </summary>
internal sealed class SourceRow(SourceTable table, int key) : IScope
{
    /// <summary>A statement for this row, the row's place under its heading, and the statement that it replaces.</summary>
    private sealed record Given(Statement By, int Position, Given? Before);

    private readonly Given?[] given = new Given?[table.Columns.Count];
    private readonly Given?[] underWay = new Given?[table.Columns.Count];
    private readonly Value?[] values = new Value?[table.Columns.Count];
    private Names names = Names.Empty;

    public int Key => key;
    public int Position { get; private set; }
    /// <summary>File and line of the row's own heading.</summary>
    public string Place { get; set; } = "";
    /// <summary>True if the row was created by a heading for several rows. Such a row can have a heading of its own to change it.</summary>
    public bool IsOfRange { get; set; }

    public void Give(Statement statement, int position) =>
        given[statement.Column] = new(statement, position, given[statement.Column]);

    /// <summary>The cell, or nothing where no source names the column or the cell is wrong.</summary>
    public Value? Cell(int column)
    {
        if (values[column] is { } known) return known;
        if (given[column] is not { } source) return null;
        try
        {
            return values[column] = Calculate(column, source);
        }
        catch (FormulaException e)
        {
            given[column] = null;
            table.Sources.AddMistake(source.By.Place, $"{table.Columns[column]} of row {key}: {e.Message}");
            return null;
        }
    }

    private Value Calculate(int column, Given source)
    {
        var outer = (underWay[column], Position, names);
        (underWay[column], Position, names) = (source, source.Position, source.By.Names);
        try
        {
            return Fitting(table.Columns[column], source.By.Formula?.Calculate(this) ?? source.By.Text);
        }
        finally
        {
            (underWay[column], Position, names) = outer;
        }
    }

    public Value Get(string name)
    {
        if (name == "id") return key;
        if (name == "n") return Position;
        int column = table.IndexOf(name);
        if (column < 0) return Call(name, []);
        if (underWay[column] is { } current)
            return Calculate(column, current.Before ?? throw new FormulaException($"{name} is calculated from itself"));
        return Cell(column) ?? throw new FormulaException($"the column {name} is empty in this row");
    }

    public Value Call(string name, Value[] arguments) => table.Sources.Call(names, name, arguments, this);
    public IScope With(string name, Value value) => new Inner(this, name, value);

    private static Value Fitting(TableColumn column, Value value)
    {
        if (column.Kind == ColumnKind.Text) return value.ToString();
        if (value.Text is { Length: > 0 } word && char.IsLetter(word[0]) && column.Words is { } words
            && Enum.TryParse(words, word, out object? known))
            return Convert.ToDouble(known);
        if (value.Text is "") throw new FormulaException("a number is missing");
        double number = value.AsNumber;
        if (!double.IsFinite(number)) throw new FormulaException("the formula gives no number");
        if (column.Kind == ColumnKind.Number) return number;
        // The result of a formula is rounded. A typed fraction in a column of whole numbers is a mistake.
        if (value.Text is not null && number != Math.Floor(number)) throw new FormulaException($"\"{value.Text}\" is no whole number");
        return Math.Round(number, MidpointRounding.AwayFromZero);
    }

    private sealed class Inner(IScope outer, string name, Value value) : IScope
    {
        public int Position => outer.Position;
        public Value Get(string wanted) => wanted == name ? value : outer.Get(wanted);
        public Value Call(string wanted, Value[] arguments) => outer.Call(wanted, arguments);
        public IScope With(string other, Value its) => new Inner(this, other, its);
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
