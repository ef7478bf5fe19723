using System.Globalization;
using System.Reflection;
using System.Text.Json.Serialization;

namespace Toybox.Config;

public enum ColumnKind { Whole, Number, Text }

/// <summary>A column, as the row class declares it.</summary>
public sealed class TableColumn
{
    private readonly Type valueType;
    private Action<object, string>? parse;

    public string Name { get; }
    public ColumnKind Kind { get; }
    /// <summary>The row parses this cell and doesn't keep its text.</summary>
    public bool IsParsed { get; }
    public MemberInfo Member { get; }

    private TableColumn(MemberInfo member, Type type, bool isParsed)
    {
        (Name, Member, valueType, IsParsed) = (member.Name, member, type, isParsed);
        if (type == typeof(string)) Kind = ColumnKind.Text;
        else Kind = type == typeof(float) || type == typeof(double) ? ColumnKind.Number : ColumnKind.Whole;
    }

    public bool IsLong => valueType == typeof(long);

    /// <summary>The enum whose names can be written in the table's source file in place of numbers; null for a column without names.</summary>
    public Type? Words => valueType.IsEnum ? valueType : Member.GetCustomAttribute<WordsAttribute>()?.Enumeration;

    internal static IReadOnlyList<TableColumn> Of(Type row)
    {
        var properties = row.GetProperties();
        var parsed = properties.Where(property => property is { CanWrite: true, CanRead: false }).Select(property => property.Name).ToList();
        IEnumerable<TableColumn> columns =
        [
            .. row.GetFields(BindingFlags.Public | BindingFlags.Instance).Where(field => !field.IsInitOnly && IsPlain(field.FieldType))
                .Select(field => new TableColumn(field, field.FieldType, isParsed: false)),
            .. properties.Where(property => property.CanWrite && IsPlain(property.PropertyType))
                .Select(property => new TableColumn(property, property.PropertyType, !property.CanRead)),
        ];
        // A property that parses a cell is always a column. Other members are columns unless they are marked as no part of the JSON, or hold what
        // was parsed: where a cell "type" is parsed into a member "Type", only the cell is a column.
        return
        [
            .. columns.Where(column => column.IsParsed || !column.Member.IsDefined(typeof(JsonIgnoreAttribute)) &&
                    !parsed.Exists(cell => cell != column.Name && cell.Equals(column.Name, StringComparison.OrdinalIgnoreCase)))
                // False comes before true, so the id is the first column.
                .OrderBy(column => column.Name != "id"),
        ];
    }

    /// <summary>Whether a member of this type can be a column.</summary>
    private static bool IsPlain(Type type) =>
        type == typeof(string) || type == typeof(int) || type == typeof(long) || type == typeof(float) || type == typeof(double) || type.IsEnum;

    // Reflection only accepts a value of exactly the member's type.
    internal void Set(object row, long value)
    {
        if (valueType.IsEnum) SetValue(row, Enum.ToObject(valueType, value));
        else if (IsLong) SetValue(row, value);
        else SetValue(row, (int)value);
    }

    internal void Set(object row, double value)
    {
        if (valueType == typeof(double)) SetValue(row, value);
        else SetValue(row, (float)value);
    }

    internal void Set(object row, string value)
    {
        if (Member is FieldInfo field) field.SetValue(row, value);
        else (parse ??= Setter((PropertyInfo)Member))(row, value);
    }

    private void SetValue(object row, object value)
    {
        if (Member is FieldInfo field) field.SetValue(row, value);
        else ((PropertyInfo)Member).SetValue(row, value);
    }

    // A delegate instead of reflection, so that an exception from the setter isn't wrapped.
    private static Action<object, string> Setter(PropertyInfo property) =>
        (Action<object, string>)typeof(TableColumn).GetMethod(nameof(SetterOf), BindingFlags.Static | BindingFlags.NonPublic)!
            .MakeGenericMethod(property.DeclaringType!).Invoke(null, [property.SetMethod])!;

    private static Action<object, string> SetterOf<T>(MethodInfo setter)
    {
        var set = setter.CreateDelegate<Action<T, string>>();
        return (row, value) => set((T)row, value);
    }

    /// <summary>The row's value in this column; empty when the row only parses the cell.</summary>
    public string Of(object row)
    {
        if (IsParsed) return "";
        object? value = Member is FieldInfo field ? field.GetValue(row) : ((PropertyInfo)Member).GetValue(row);
        return Convert.ToString(value is Enum ? Convert.ToInt64(value) : value, CultureInfo.InvariantCulture) ?? "";
    }

    public override string ToString() => Name;
}
