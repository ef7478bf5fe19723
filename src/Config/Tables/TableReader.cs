using System.Collections;
using System.Globalization;
using System.Text;
using System.Text.Json;

namespace Toybox.Config;

/// <summary>A table can't be read. Contains every wrong cell.</summary>
public sealed class TableException(IReadOnlyList<TableMistake> mistakes) : Exception(string.Join(Environment.NewLine, mistakes))
{
    public IReadOnlyList<TableMistake> Mistakes => mistakes;
}

/// <summary>
/// Parses rows from JSON by exact member names. Unknown members are skipped, and missing ones keep their default. This custom parser
/// reports every wrong cell, and with 45 row classes it starts several times faster than the general one.
/// </summary>
internal static class TableReader
{
    /// <typeparam name="T">A list of rows.</typeparam>
    public static T Read<T>(string table, string json) where T : new()
    {
        var rows = new T();
        // The same object, as a list to which rows of any class can be added.
        if (rows is not IList list) throw new ArgumentException($"{typeof(T).Name} is no list of rows.");
        var rowType = typeof(T).GetGenericArguments()[0];
        var def = TableDef.Of(rowType);
        var mistakes = new List<TableMistake>();
        try
        {
            var reader = new Utf8JsonReader(Encoding.UTF8.GetBytes(json),
                new() { AllowTrailingCommas = true, CommentHandling = JsonCommentHandling.Skip });
            reader.Read();
            if (reader.TokenType == JsonTokenType.Null) return rows;
            if (reader.TokenType != JsonTokenType.StartArray) throw new JsonException("A list was expected.");
            while (reader.Read() && reader.TokenType != JsonTokenType.EndArray) list.Add(ReadRow(ref reader, table, def, rowType, mistakes));
        }
        catch (JsonException e)
        {
            mistakes.Add(new(table, list.Count == 0 ? "-" : $"after {def.KeyOf(list[^1]!)}", "-", "", "is no list of rows: " + e.Message));
        }
        return mistakes.Count == 0 ? rows : throw new TableException(mistakes);
    }

    private static object ReadRow(ref Utf8JsonReader reader, string table, TableDef def, Type rowType, List<TableMistake> mistakes)
    {
        if (reader.TokenType != JsonTokenType.StartObject) throw new JsonException("A row in braces was expected.");
        object row = Activator.CreateInstance(rowType)!;
        List<(string column, string value, string reason)>? wrong = null;
        while (reader.Read() && reader.TokenType != JsonTokenType.EndObject)
        {
            var column = def.Column(reader.GetString()!);
            reader.Read();
            if (column is null)
            {
                reader.Skip();
                continue;
            }
            if (TrySet(ref reader, row, column) is { } reason)
            {
                (wrong ??= []).Add((column.Name, Text(ref reader), reason));
                // Jumps over a list or an object; after a plain value it does nothing.
                reader.Skip();
            }
        }
        // Reported only now, because the row's id may be in any of its cells.
        foreach (var (column, value, reason) in wrong ?? []) mistakes.Add(new(table, def.KeyOf(row), column, value, reason));
        return row;
    }

    /// <summary>Stores a cell in the row. Returns why that isn't possible; null when it was.</summary>
    private static string? TrySet(ref Utf8JsonReader reader, object row, TableColumn column)
    {
        if (column.Kind == ColumnKind.Text)
        {
            if (reader.TokenType is not (JsonTokenType.String or JsonTokenType.Number)) return "is no text";
            try
            {
                column.Set(row, Text(ref reader));
                return null;
            }
            catch (Exception e) when (e is FormatException or OverflowException or IndexOutOfRangeException or ArgumentException)
            {
                return "can't be read: " + e.Message;
            }
        }
        if (reader.TokenType != JsonTokenType.Number) return "is no number";
        if (column.Kind == ColumnKind.Number) column.Set(row, reader.GetDouble());
        else if (reader.TryGetInt64(out long whole) && (column.IsLong || whole is >= int.MinValue and <= int.MaxValue)) column.Set(row, whole);
        else return "is no whole number that the game can hold";
        return null;
    }

    private static string Text(ref Utf8JsonReader reader) => reader.TokenType switch
    {
        JsonTokenType.String => reader.GetString()!,
        JsonTokenType.Number => Encoding.UTF8.GetString(reader.ValueSpan),
        _ => reader.TokenType.ToString().ToLower(CultureInfo.InvariantCulture),
    };
}
