using System.Text.Json;
using System.Text.Json.Serialization.Metadata;

namespace Toybox.Server;

/// <summary>Reads stored data. Damaged data must not look like a mistake in the request that is being answered.</summary>
internal static class StoredJson
{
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
