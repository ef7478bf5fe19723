using System.Globalization;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;
using System.Text.Json.Serialization.Metadata;

namespace Toybox.Engine;

/// <summary>
/// The JSON format of the whole game: public fields and properties by their exact names, including set-only ones. Unknown members are
/// skipped, and missing ones keep their value.
/// </summary>
public static class Json
{
    public static readonly JsonSerializerOptions Options = Make(JsonIgnoreCondition.Never);

    /// <summary>For requests: members that are null are left out, numbers and flags are always written.</summary>
    public static readonly JsonSerializerOptions RequestOptions = Make(JsonIgnoreCondition.WhenWritingNull);

    private static JsonSerializerOptions Make(JsonIgnoreCondition ignore) => new()
    {
        IncludeFields = true,
        PropertyNameCaseInsensitive = false,
        DefaultIgnoreCondition = ignore,
        NumberHandling = JsonNumberHandling.AllowReadingFromString,
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        ReadCommentHandling = JsonCommentHandling.Skip,
        AllowTrailingCommas = true,
        Converters = { new TextFromAnything() },
        // Set explicitly, so that type information can be looked up before anything was serialized.
        TypeInfoResolver = new DefaultJsonTypeInfoResolver(),
    };

    public static T? Read<T>(string json) => JsonSerializer.Deserialize<T>(json, Options);
    public static string Write<T>(T value) => JsonSerializer.Serialize(value, RequestOptions);

    /// <summary>A text member also takes numbers and flags, which some senders write without quotes.</summary>
    private sealed class TextFromAnything : JsonConverter<string>
    {
        public override string? Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) => reader.TokenType switch
        {
            JsonTokenType.String => reader.GetString(),
            JsonTokenType.Number => reader.TryGetInt64(out long whole)
                ? whole.ToString(CultureInfo.InvariantCulture)
                : reader.GetDouble().ToString("R", CultureInfo.InvariantCulture),
            JsonTokenType.True => "true",
            JsonTokenType.False => "false",
            _ => throw new JsonException("A text was expected."),
        };

        public override void Write(Utf8JsonWriter writer, string value, JsonSerializerOptions options) => writer.WriteStringValue(value);

        public override string ReadAsPropertyName(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) => reader.GetString()!;

        public override void WriteAsPropertyName(Utf8JsonWriter writer, string value, JsonSerializerOptions options) =>
            writer.WritePropertyName(value);
    }
}
