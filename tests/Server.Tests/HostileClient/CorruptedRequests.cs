using System.Text.Json;
using System.Text.Json.Nodes;

namespace Toybox.Tests;

/// <summary>Takes a valid request and makes invalid ones from it.</summary>
internal static class CorruptedRequests
{
    /// <summary>All copies of a request in which one value, or one key of a map, is invalid. Each comes with the name of the changed member.</summary>
    /// <param name="foreignIds">Ids that belong to another player.</param>
    public static IEnumerable<(string Member, string Body)> Copies(JsonNode request, string[] foreignIds)
    {
        foreach (var (index, value) in ValuesIn(request).Index())
        {
            // The path without brackets, dots and digits: "$.heros[0]" becomes "heros".
            string member = new([.. value.GetPath().Where(char.IsAsciiLetter)]);
            JsonNode?[] invalidValues = value.GetValueKind() switch
            {
                JsonValueKind.Number => [-1, int.MinValue, int.MaxValue, long.MaxValue, 1.5, "x", null],
                JsonValueKind.String => [.. foreignIds.Select(id => (JsonNode)id), new string('长', 20_000), new JsonArray(), null],
                _ => ["x", -1],
            };
            foreach (var invalid in invalidValues) yield return (member, CopyWith(index, original => original.ReplaceWith(invalid)));

            // Maps have ids as keys.
            bool isInMap = value.Parent is JsonObject && char.IsAsciiDigit(value.GetPropertyName()[0]);
            if (!isInMap) continue;
            foreach (string key in (string[])["-1", "2147483647", "x"]) yield return (member, CopyWith(index, original => ChangeKey(original, key)));
        }

        string CopyWith(int index, Action<JsonNode> change)
        {
            var copy = request.DeepClone();
            change(ValuesIn(copy).ElementAt(index));
            return copy.ToJsonString();
        }
    }

    private static void ChangeKey(JsonNode value, string key)
    {
        var map = value.Parent!.AsObject();
        map.Remove(value.GetPropertyName());
        map[key] = value;
    }

    /// <summary>All values within a node, at any depth and always in the same order.</summary>
    private static IEnumerable<JsonNode> ValuesIn(JsonNode node)
    {
        IEnumerable<JsonNode> children = node switch
        {
            JsonObject members => members.Select(member => member.Value!),
            JsonArray elements => elements!,
            _ => [],
        };
        return children.SelectMany(child => ValuesIn(child).Prepend(child));
    }
}
