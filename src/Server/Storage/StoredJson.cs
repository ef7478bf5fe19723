using System.Text.Json;
using System.Text.Json.Serialization.Metadata;

namespace Toybox.Server;

/// <summary>
/// Reads stored JSON. Damaged data gets an exception of its own, because a JsonException would look like a mistake in the client's request.
/// </summary>
internal static class StoredJson
{
    /// <param name="record">The name of the data, for the message if it is damaged.</param>
    public static T? Read<T>(byte[] data, string record) where T : class => (T?)Read(data, Json.Options.GetTypeInfo(typeof(T)), record);

    public static object? Read(byte[] data, JsonTypeInfo type, string record)
    {
        try
        {
            return JsonSerializer.Deserialize(data, type);
        }
        catch (JsonException e)
        {
            throw new DamagedRecordException(record, e);
        }
    }
}
