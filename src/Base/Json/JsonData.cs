using System.Collections;
using System.Globalization;
using System.Text;
using System.Text.Json;
using System.Text.RegularExpressions;

namespace Morvane.Base;

/// <summary>
/// JSON data of unknown structure. Reading a value never fails: if the value is missing or has another type, the result is 0, false, empty or null.
/// Numbers can be read from strings, and strings from numbers.
/// </summary>
public readonly partial struct JsonData : IEnumerable<JsonData>
{
    private readonly JsonElement _node;

    private JsonData(JsonElement node) => _node = node;

    /// <summary>Returns false if the text is empty or damaged. In this case, <paramref name="data"/> contains no values.</summary>
    public static bool TryParse(string? text, out JsonData data)
    {
        data = default;
        if (string.IsNullOrWhiteSpace(text))
            return false;
        try
        {
            data = new JsonData(JsonElement.Parse(Encoding.UTF8.GetBytes(ReplaceLoneSurrogates(text))));
            return true;
        }
        catch (JsonException)
        {
            return false;
        }
    }

    /// <summary>
    /// Replaces incomplete surrogate pairs, e.g. in a name that was cut in the middle of an emoji. Otherwise, the parser would throw an exception
    /// when the name is read.
    /// </summary>
    private static string ReplaceLoneSurrogates(string text) => !text.Contains(@"\ud", StringComparison.OrdinalIgnoreCase)
        ? text
        : EscapeSequenceRegex().Replace(text, escape => escape.Groups["half"].Success ? @"\ufffd" : escape.Value);

    [GeneratedRegex(@"\\(?:u[dD][89abAB]..\\u[dD][c-fC-F]..|(?<half>u[dD][89a-fA-F]..)|.)")]
    private static partial Regex EscapeSequenceRegex();

    public JsonData this[string name] => IsObject && _node.TryGetProperty(name, out var value) ? new JsonData(value) : default;
    public JsonData this[int index] => index >= 0 && index < Count ? new JsonData(_node[index]) : default;

    /// <summary>False if the value is missing or null.</summary>
    public bool Exists => _node.ValueKind is not (JsonValueKind.Undefined or JsonValueKind.Null);
    public bool IsObject => _node.ValueKind == JsonValueKind.Object;
    public bool IsList => _node.ValueKind == JsonValueKind.Array;

    /// <summary>Number of items if this is a list, otherwise 0.</summary>
    public int Count => IsList ? _node.GetArrayLength() : 0;

    /// <summary>The value of a string, or the JSON text of any other value. Empty if the value is missing or null.</summary>
    public string Text => TextOrNull ?? "";
    public string? TextOrNull => _node.ValueKind switch
    {
        JsonValueKind.String => _node.GetString(),
        JsonValueKind.Undefined or JsonValueKind.Null => null,
        _ => _node.GetRawText(),
    };

    public int Int => int.CreateSaturating(Long);
    public long Long => _node.ValueKind switch
    {
        JsonValueKind.Number when _node.TryGetInt64(out var whole) => whole,
        JsonValueKind.String when long.TryParse(Text, CultureInfo.InvariantCulture, out var whole) => whole,
        _ => long.CreateSaturating(Double),
    };

    public float Float => (float)Double;
    public double Double => _node.ValueKind switch
    {
        JsonValueKind.Number => _node.GetDouble(),
        JsonValueKind.String when double.TryParse(Text, CultureInfo.InvariantCulture, out var value) => value,
        JsonValueKind.True => 1,
        _ => 0,
    };

    /// <summary>True if the value is true or any number except 0. Strings with such a value count, too.</summary>
    public bool Bool => Double != 0 || Text.Equals("true", StringComparison.OrdinalIgnoreCase);

    public IEnumerable<(string Name, JsonData Value)> Members
    {
        get
        {
            if (IsObject)
                foreach (var member in _node.EnumerateObject())
                    yield return (member.Name, new JsonData(member.Value));
        }
    }

    public IEnumerator<JsonData> GetEnumerator()
    {
        if (IsList)
            foreach (var item in _node.EnumerateArray())
                yield return new JsonData(item);
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    /// <summary>Returns the original JSON text.</summary>
    public override string ToString() => _node.ValueKind == JsonValueKind.Undefined ? "" : _node.GetRawText();
}
