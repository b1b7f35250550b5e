using System.Buffers;
using System.Globalization;
using System.Text;

namespace Morvane.Base;

/// <summary>Builds a JSON text.</summary>
internal sealed class JsonText(bool indented)
{
    /// <summary>Characters to escape: those that JSON doesn't allow in strings, and three line separators that some parsers can't handle.</summary>
    private static readonly SearchValues<char> _escaped = SearchValues.Create(
        [.. Enumerable.Range(0, 32).Select(code => (char)code), '"', '\\', '\u0085', '\u2028', '\u2029']);

    private readonly StringBuilder _text = new();
    private int _depth;
    private bool _first = true;

    public void Open(char bracket)
    {
        _text.Append(bracket);
        _depth++;
        _first = true;
    }

    public void Close(char bracket)
    {
        _depth--;
        if (!_first)
            NewLine();
        _first = false;
        _text.Append(bracket);
    }

    /// <summary>Begins the next member or item.</summary>
    public void Next()
    {
        if (!_first)
            _text.Append(',');
        _first = false;
        NewLine();
    }

    public void Key(string name)
    {
        Next();
        Text(name);
        _text.Append(indented ? ": " : ":");
    }

    public void Raw(string text) => _text.Append(text);
    public void Number<T>(T value) where T : ISpanFormattable => _text.Append(CultureInfo.InvariantCulture, $"{value}");

    public void Text(string? value)
    {
        if (value is null)
        {
            _text.Append("null");
            return;
        }
        _text.Append('"');
        var rest = value.AsSpan();
        for (int at; (at = rest.IndexOfAny(_escaped)) >= 0; rest = rest[(at + 1)..])
        {
            _text.Append(rest[..at]);
            _text.Append(rest[at] switch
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

    private void NewLine()
    {
        if (indented)
            _text.Append('\n').Append(' ', 4 * _depth);
    }

    public override string ToString() => _text.ToString();
}
