using System.Text.Json;
using System.Text.Json.Serialization.Metadata;

namespace Toybox.Server;

/// <summary>Reads what the server has stored. A mistake in it isn't one of the request that is being answered.</summary>
internal static class Stored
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
