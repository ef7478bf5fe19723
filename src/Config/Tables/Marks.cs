namespace Toybox.Config;

// Attributes for columns, so that ./dev data finds wrong cells before players do. If a set-only property parses the cell, they belong on
// that property. An empty cell or "0" refers to nothing and is always valid, unless Required is set.

/// <summary>The cell is the id of a row of that table, or several ids with one of these separators between them.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class RefersToAttribute(string table, string separators = "") : Attribute
{
    public string Table => table;
    public string Separators => separators;
    public bool Required { get; set; }
}

/// <summary>
/// The cell is the key of an asset of that kind in <c>src/Content/AssetKeys</c>. With a form such as "*_draw", the cell replaces the star.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property, AllowMultiple = true)]
public sealed class AssetAttribute(string kind, string form = "*") : Attribute
{
    public string Kind => kind;
    public string Form => form;
    public bool Required { get; set; }
}

/// <summary>
/// What a packed cell is made of, written as it looks: <c>int</c>, <c>num</c>, <c>text</c>, <c>reward</c> (type:id:count),
/// <c>&lt;item&gt;</c> for an id of a table, <c>&lt;effect&gt;</c> for an asset key, and "…" after a separator for "and so
/// on". A part may be a choice (<c>int/text</c>) or missing at the end (<c>int?</c>).
/// Example: <c>[Cell("&lt;item&gt;:int|…")]</c>.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class CellAttribute(string pattern) : Attribute
{
    public string Pattern => pattern;
    public bool Required { get; set; }
}

/// <summary>The smallest and largest number that makes sense in the column.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class RangeAttribute(double min, double max = double.PositiveInfinity) : Attribute
{
    public double Min => min;
    public double Max => max;
}

/// <summary>The names of this enum can be written in the table's source file in place of the column's numbers.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class WordsAttribute(Type enumeration) : Attribute
{
    public Type Enumeration => enumeration;
}
