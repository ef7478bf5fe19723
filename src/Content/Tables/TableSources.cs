using System.Reflection;
using System.Security.Cryptography;
using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace Toybox.Content;

/// <summary>
/// The readable sources of the tables, which are embedded in the program, and their conversion to JSON. All files are read when the first
/// table is requested, because a file can contain rows of several tables.
/// </summary>
public sealed class TableSources
{
    private const string Folder = "Tables/";

    private readonly IReadOnlyList<(string name, string text)> files;
    private readonly Dictionary<string, SourceTable> tables = [];
    private readonly List<string> mistakes = [];
    private bool isRead;
    private int callDepth;

    public TableSources() : this(Embedded()) { }

    public TableSources(IEnumerable<(string name, string text)> files) =>
        // Files with shared formulas come first; the others are ordered by name, so that the outcome doesn't depend on the computer.
        this.files = [.. files.OrderBy(file => !IsShared(file.name)).ThenBy(file => file.name, StringComparer.Ordinal)];

    internal static bool IsShared(string file) => Path.GetFileName(file) == "formulas.txt";

    /// <summary>A hash of all files without their comments.</summary>
    public string Version()
    {
        var lines = files.SelectMany(file => file.text.Split('\n').Select(SourceFile.WithoutComment).Select(line => line.Trim()).Prepend(file.name));
        byte[] hash = SHA256.HashData(Encoding.UTF8.GetBytes(string.Join('\n', lines.Where(line => line.Length > 0))));
        return Convert.ToHexStringLower(hash.AsSpan(0, 8));
    }

    /// <summary>Names that every file knows.</summary>
    internal Names Shared { get; set; } = Names.Empty;

    /// <summary>Every line that can't be read, as "file:line: reason".</summary>
    public IReadOnlyList<string> Mistakes
    {
        get
        {
            ReadAll();
            return mistakes;
        }
    }

    /// <summary>File and line of a row, for messages.</summary>
    public string? PlaceOf(string table, string row)
    {
        ReadAll();
        return int.TryParse(row, out int id) && tables.GetValueOrDefault(table)?.Rows.GetValueOrDefault(id) is { } found ? found.Place : null;
    }

    /// <summary>The rows of a table in the order of their ids, as a JSON list.</summary>
    public string Json(string key)
    {
        ReadAll();
        if (mistakes.Count > 0)
            throw new TableException([.. mistakes.Select(mistake => new TableMistake(key, Row: "-", Column: "-", Value: "", mistake))]);
        var table = tables[key];
        var buffer = new System.Buffers.ArrayBufferWriter<byte>(1 << 16);
        using (var json = new Utf8JsonWriter(buffer, new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping, SkipValidation = true }))
        {
            json.WriteStartArray();
            foreach (var row in table.Rows.Values) Write(json, table, row);
            json.WriteEndArray();
        }
        return Encoding.UTF8.GetString(buffer.WrittenSpan);
    }

    private static void Write(Utf8JsonWriter json, SourceTable table, SourceRow row)
    {
        json.WriteStartObject();
        for (int i = 0; i < table.Columns.Count; i++)
        {
            var column = table.Columns[i];
            var cell = column == table.Def.KeyColumn ? row.Key : row.Cell(i);
            if (column.Kind == ColumnKind.Text)
            {
                // A cell that the row parses must be written even if it is empty.
                if (cell is not null || column.IsParsed) json.WriteString(column.Name, cell?.ToString() ?? "");
            }
            else if (cell is { } value)
            {
                if (column.Kind == ColumnKind.Whole) json.WriteNumber(column.Name, (long)value.Number);
                else json.WriteNumber(column.Name, value.Number);
            }
        }
        json.WriteEndObject();
    }

    internal SourceTable? Table(string key) => tables.GetValueOrDefault(key);

    internal void AddMistake(string place, string reason) => mistakes.Add($"{place}: {reason}");

    /// <summary>Calculates "look", or a name that the sources define with "let".</summary>
    internal Value Call(Names names, string name, Value[] arguments, IScope scope)
    {
        // look('table', id, 'column')
        if (name == "look" && arguments is [{ Text: { } key }, var id, { Text: { } column }]) return CellOf(key, (int)id.AsNumber, column);
        if (!names.TryGetValue(name, out var let)) throw new FormulaException($"\"{name}\" is not known");
        if (let.Parameters.Length != arguments.Length)
            throw new FormulaException($"{name} needs {let.Parameters.Length} values and has {arguments.Length}");
        for (int i = 0; i < arguments.Length; i++) scope = scope.With(let.Parameters[i], arguments[i]);
        const int MaxDepth = 50;
        if (callDepth > MaxDepth) throw new FormulaException($"{name} calls itself without end");
        callDepth++;
        try
        {
            return let.Formula.Calculate(scope);
        }
        finally
        {
            callDepth--;
        }
    }

    /// <summary>The cell of another row, for formulas that refer to it.</summary>
    private Value CellOf(string key, int id, string column)
    {
        var table = Table(key) ?? throw new FormulaException($"there is no table \"{key}\"");
        int index = table.IndexOf(column);
        if (index < 0) throw new FormulaException($"the table {key} has no column \"{column}\"");
        return table.Rows.GetValueOrDefault(id)?.Cell(index) ?? throw new FormulaException($"the row {id} of {key} has no {column}");
    }

    private void ReadAll()
    {
        if (isRead) return;
        isRead = true;
        foreach (var table in TableDef.All) tables[table.Key] = new(this, table);
        foreach (var (name, text) in files) new SourceFile(this, name, text).Read();
        // Calculates every cell, so that all mistakes are known.
        foreach (var table in tables.Values)
            foreach (var row in table.Rows.Values)
                for (int i = 0; i < table.Columns.Count; i++) row.Cell(i);
    }

    private static IEnumerable<(string, string)> Embedded()
    {
        var assembly = Assembly.GetExecutingAssembly();
        foreach (string name in assembly.GetManifestResourceNames().Where(name => name.StartsWith(Folder, StringComparison.Ordinal)))
        {
            using var reader = new StreamReader(assembly.GetManifestResourceStream(name)!);
            yield return (name[Folder.Length..].Replace('\\', '/'), reader.ReadToEnd());
        }
    }
}
