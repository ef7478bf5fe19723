using System.Text.Json;
using System.Text.Json.Nodes;

namespace Toybox.Tests;

internal static class CorruptedRequests
{
    /// <summary>All copies of a request in which one value, or one key of a map, is invalid.</summary>
    /// <param name="foreign">Ids that belong to another player.</param>
    public static IEnumerable<(string Member, string Body)> Copies(JsonNode request, string[] foreign)
    {
        foreach (var (place, value) in Values(request).Index())
        {
            string member = new([.. value.GetPath().Where(char.IsAsciiLetter)]);
            JsonNode?[] odd = value.GetValueKind() switch
            {
                JsonValueKind.Number => [-1, int.MinValue, int.MaxValue, long.MaxValue, 1.5, "x", null],
                JsonValueKind.String => [.. foreign.Select(id => (JsonNode)id), new string('长', 20_000), new JsonArray(), null],
                _ => ["x", -1],
            };
            foreach (var other in odd) yield return (member, Copy(place, same => same.ReplaceWith(other)));
            if (value.Parent is not JsonObject || !char.IsAsciiDigit(value.GetPropertyName()[0])) continue;
            foreach (string key in (string[])["-1", "2147483647", "x"]) yield return (member, Copy(place, same => Rename(same, key)));
        }

        string Copy(int place, Action<JsonNode> spoil)
        {
            var copy = request.DeepClone();
            spoil(Values(copy).ElementAt(place));
            return copy.ToJsonString();
        }
    }

    private static void Rename(JsonNode value, string key)
    {
        var map = value.Parent!.AsObject();
        map.Remove(value.GetPropertyName());
        map[key] = value;
    }

    private static IEnumerable<JsonNode> Values(JsonNode node) =>
        (node switch
        {
            JsonObject members => members.Select(member => member.Value!),
            JsonArray many => many!,
            _ => []
        }).SelectMany(inner => Values(inner).Prepend(inner));
}
