using System.Text;
using System.Text.Json;

namespace Morvane.Base;

/// <summary>
/// Reads and writes simple records as JSON. Public fields and automatic properties are stored under their exact names, in the order of their
/// declaration. Enums are stored as numbers.
/// </summary>
/// <remarks>
/// The serializer of System.Text.Json isn't used, because its initialisation takes milliseconds for each type. The game reads about forty types
/// while the player waits for the first frame.
/// </remarks>
public static class Json
{
    public static string Write<T>(T value, bool isIndented = false)
    {
        var writer = new JsonWriter(isIndented);
        JsonTypeConverter.GetConverter(typeof(T)).Write(writer, value);
        return writer.ToString();
    }

    /// <summary>Reads a record. Members that are missing in the text have their default values.</summary>
    /// <exception cref="JsonException">The text is not valid JSON, or doesn't match the type.</exception>
    public static T Read<T>(string text) => Read<T>(Encoding.UTF8.GetBytes(text));

    public static T Read<T>(ReadOnlySpan<byte> utf8) => Read<T>(utf8, null);

    /// <summary>Reads a record. Members that are missing in the text are copied from <paramref name="defaults"/>.</summary>
    public static T Read<T>(string text, T defaults) => Read<T>(Encoding.UTF8.GetBytes(text), (object?)defaults);

    private static T Read<T>(ReadOnlySpan<byte> utf8, object? defaults)
    {
        var reader = new Utf8JsonReader(utf8);
        try
        {
            reader.Read();
            var value = JsonTypeConverter.GetConverter(typeof(T)).Read(ref reader, defaults);
            // Throws if the text contains more than one value.
            reader.Read();
            return value is null ? throw new JsonException("Expected a value, but found null") : (T)value;
        }
        catch (Exception error) when (error is InvalidOperationException or FormatException or ArgumentException)
        {
            throw new JsonException($"The JSON text isn't a valid {typeof(T).Name}: {error.Message}", error);
        }
    }

    /// <summary>Reads a record. Returns false if the text is empty or damaged, or doesn't match the type.</summary>
    public static bool TryRead<T>(string? text, [System.Diagnostics.CodeAnalysis.MaybeNullWhen(false)] out T value)
    {
        value = default;
        if (string.IsNullOrWhiteSpace(text))
            return false;
        try
        {
            value = Read<T>(text);
            return true;
        }
        catch (JsonException)
        {
            return false;
        }
    }

    /// <summary>
    /// Writes a JSON object whose values are strings, in the given order and without white space. Only quotation marks, backslashes, control
    /// characters and line separators are escaped. Null values are written as null.
    /// </summary>
    public static string WriteMap(IEnumerable<KeyValuePair<string, string?>> members)
    {
        var writer = new JsonWriter(false);
        writer.WriteStart('{');
        foreach (var (key, value) in members)
        {
            writer.WriteKey(key);
            writer.WriteText(value);
        }
        writer.WriteEnd('}');
        return writer.ToString();
    }
}
