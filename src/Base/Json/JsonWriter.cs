using System.Buffers;
using System.Globalization;
using System.Text;

namespace Morvane.Base;

/// <summary>Builds a JSON text.</summary>
internal sealed class JsonWriter(bool isIndented)
{
    /// <summary>Characters to escape: those that JSON doesn't allow in strings, and three line separators that some parsers can't handle.</summary>
    private static readonly SearchValues<char> _charactersToEscape = SearchValues.Create(
        [.. Enumerable.Range(0, 32).Select(code => (char)code), '"', '\\', '\u0085', '\u2028', '\u2029']);

    private readonly StringBuilder _text = new();
    private int _depth;
    private bool _isFirstItem = true;

    public void WriteStart(char bracket)
    {
        _text.Append(bracket);
        _depth++;
        _isFirstItem = true;
    }

    public void WriteEnd(char bracket)
    {
        _depth--;
        if (!_isFirstItem)
            WriteNewLine();
        _isFirstItem = false;
        _text.Append(bracket);
    }

    /// <summary>Begins the next member or item.</summary>
    public void BeginItem()
    {
        if (!_isFirstItem)
            _text.Append(',');
        _isFirstItem = false;
        WriteNewLine();
    }

    public void WriteKey(string name)
    {
        BeginItem();
        WriteText(name);
        _text.Append(isIndented ? ": " : ":");
    }

    public void WriteRaw(string text) => _text.Append(text);
    public void WriteNumber<T>(T value) where T : ISpanFormattable => _text.Append(CultureInfo.InvariantCulture, $"{value}");

    public void WriteText(string? value)
    {
        if (value is null)
        {
            _text.Append("null");
            return;
        }
        _text.Append('"');
        var rest = value.AsSpan();
        for (int index; (index = rest.IndexOfAny(_charactersToEscape)) >= 0; rest = rest[(index + 1)..])
        {
            _text.Append(rest[..index]);
            _text.Append(rest[index] switch
            {
                '"' => "\\\"",
                '\\' => "\\\\",
                '\t' => "\\t",
                '\n' => "\\n",
                '\r' => "\\r",
                '\f' => "\\f",
                '\b' => "\\b",
                var other => $"\\u{(int)other:x4}",
            });
        }
        _text.Append(rest).Append('"');
    }

    private void WriteNewLine()
    {
        if (isIndented)
            _text.Append('\n').Append(' ', 4 * _depth);
    }

    public override string ToString() => _text.ToString();
}
