using System.Reflection;
using System.Text.Json.Serialization;

namespace Toybox.Config;

public enum ColumnKind { Whole, Number, Text }

/// <summary>A column, as the row class declares it.</summary>
public sealed class TableColumn
{
    public string Name { get; }
    public ColumnKind Kind { get; }
    /// <summary>The words that a source may write in place of the numbers; nothing where there are none.</summary>
    public Type? Words { get; }
    /// <summary>A cell that the row parses and doesn't keep as it stands.</summary>
    public bool IsParsed { get; }
    public MemberInfo Member { get; }

    private TableColumn(MemberInfo member, Type type, bool isParsed)
    {
        (Name, Member, IsParsed) = (member.Name, member, isParsed);
        Words = type.IsEnum ? type : member.GetCustomAttribute<WordsAttribute>()?.Enumeration;
        Kind = type == typeof(string) ? ColumnKind.Text : type == typeof(float) || type == typeof(double) ? ColumnKind.Number : ColumnKind.Whole;
    }

    internal static IReadOnlyList<TableColumn> Of(Type row)
    {
        var parsed = row.GetProperties().Where(property => property is { CanWrite: true, CanRead: false }).ToList();
        IEnumerable<TableColumn> columns =
        [
            .. row.GetFields(BindingFlags.Public | BindingFlags.Instance).Where(field => !field.IsInitOnly && IsPlain(field.FieldType))
                .Select(field => new TableColumn(field, field.FieldType, false)),
            .. row.GetProperties().Where(property => property.CanWrite && IsPlain(property.PropertyType))
                .Select(property => new TableColumn(property, property.PropertyType, !property.CanRead)),
        ];
        // Where a cell "type" is parsed into a member "Type", only the cell is a column.
        return
        [
            .. columns.Where(column => column.IsParsed || !column.Member.IsDefined(typeof(JsonIgnoreAttribute)) &&
                    !parsed.Exists(cell => cell.Name != column.Name && cell.Name.Equals(column.Name, StringComparison.OrdinalIgnoreCase)))
                .OrderBy(column => column.Name != "id"),
        ];
    }

    private static bool IsPlain(Type type) =>
        type == typeof(string) || type == typeof(int) || type == typeof(long) || type == typeof(float) || type == typeof(double) || type.IsEnum;

    /// <summary>What a row has in this column when nothing is written there.</summary>
    public string DefaultOf(object emptyRow)
    {
        object? value = Member is FieldInfo field ? field.GetValue(emptyRow) : ((PropertyInfo)Member).GetValue(emptyRow);
        return Convert.ToString(value is Enum ? Convert.ToInt64(value) : value, System.Globalization.CultureInfo.InvariantCulture) ?? "";
    }

    public override string ToString() => Name;
}
