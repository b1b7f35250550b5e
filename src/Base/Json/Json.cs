using System.Text;
using System.Text.Json;

namespace Morvane.Base;

/// <summary>
/// Plain records as JSON text: what a record stores (public fields and automatic properties) under its exact names, in the order
/// of declaration, enums as numbers.
/// </summary>
/// <remarks>
/// Made by hand because a game reads some forty kinds of records while the player waits for the first frame, and the runtime's
/// own serializer takes milliseconds to get ready for each.
/// </remarks>
public static class Json
{
    public static string Write<T>(T value, bool indented = false)
    {
        var text = new JsonText(indented);
        Shape.Of(typeof(T)).Write(text, value);
        return text.ToString();
    }

    /// <summary>Fills a new record with what the text has; where it has nothing, the new record's values stay.</summary>
    /// <exception cref="JsonException">The text is no JSON, or has another shape.</exception>
    public static T Read<T>(string text) => Read<T>(Encoding.UTF8.GetBytes(text));

    public static T Read<T>(ReadOnlySpan<byte> utf8) => Read<T>(utf8, null);

    /// <summary>A copy of a record, with what the text has in place of its values.</summary>
    public static T Read<T>(string text, T over) => Read<T>(Encoding.UTF8.GetBytes(text), (object?)over);

    private static T Read<T>(ReadOnlySpan<byte> utf8, object? over)
    {
        var reader = new Utf8JsonReader(utf8);
        try
        {
            reader.Read();
            var value = Shape.Of(typeof(T)).Read(ref reader, over);
            // Goes on to the end, where it throws if there is more than one value.
            reader.Read();
            return value is null ? throw new JsonException("There is no record in null") : (T)value;
        }
        catch (Exception error) when (error is InvalidOperationException or FormatException or ArgumentException)
        {
            throw new JsonException($"Not a {typeof(T).Name}: {error.Message}", error);
        }
    }

    /// <summary>False for a text that is empty, damaged or of another shape.</summary>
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

    /// <summary>An object of texts, compact and in the order given; escapes only what JSON demands.</summary>
    public static string WriteMap(IEnumerable<KeyValuePair<string, string?>> members)
    {
        var text = new JsonText(false);
        text.Open('{');
        foreach (var (key, value) in members)
        {
            text.Key(key);
            text.Text(value);
        }
        text.Close('}');
        return text.ToString();
    }
}
