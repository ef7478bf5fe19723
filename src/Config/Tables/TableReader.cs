using System.Text.Json;

namespace Toybox.Config;

/// <summary>A table that can't be read, with every cell that is to blame.</summary>
public sealed class TableException(IReadOnlyList<TableMistake> mistakes) : Exception(string.Join(Environment.NewLine, mistakes))
{
    public IReadOnlyList<TableMistake> Mistakes => mistakes;
}

internal static class TableReader
{
    public static T Read<T>(string table, string json) where T : new()
    {
        try
        {
            return Json.Read<T>(json) ?? new();
        }
        catch (Exception e)
        {
            var mistakes = typeof(T).IsGenericType ? Search(table, json, typeof(T).GetGenericArguments()[0]) : [];
            throw new TableException(mistakes.Count > 0 ? mistakes : [new(table, "-", "-", "", e.Message)]);
        }
    }

    /// <summary>Reads cell by cell to name those that don't fit.</summary>
    private static List<TableMistake> Search(string table, string json, Type rowType)
    {
        var mistakes = new List<TableMistake>();
        try
        {
            using var document = JsonDocument.Parse(json, new() { AllowTrailingCommas = true, CommentHandling = JsonCommentHandling.Skip });
            foreach (var row in document.RootElement.EnumerateArray())
                foreach (var cell in row.EnumerateObject())
                    if (Refusal(rowType, cell) is { } reason)
                        mistakes.Add(new(table, row.TryGetProperty("id", out var id) ? id.ToString() : "without id", cell.Name, cell.Value.ToString(), reason));
        }
        catch (Exception e) when (e is JsonException or InvalidOperationException)
        {
            mistakes.Add(new(table, "-", "-", "", "is no list of rows: " + e.Message));
        }
        return mistakes;
    }

    private static string? Refusal(Type rowType, JsonProperty cell)
    {
        try
        {
            JsonSerializer.Deserialize($"{{{JsonSerializer.Serialize(cell.Name)}:{cell.Value.GetRawText()}}}", rowType, Json.Options);
            return null;
        }
        catch (JsonException)
        {
            return "has not the kind of value that the column holds";
        }
        catch (Exception e)
        {
            return "can't be read: " + e.Message;
        }
    }
}
