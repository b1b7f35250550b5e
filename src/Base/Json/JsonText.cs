using System.Globalization;
using System.Text;

namespace Morvane.Base;

/// <summary>JSON text in the making.</summary>
internal sealed class JsonText(bool indented)
{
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
        foreach (var c in value)
            switch (c)
            {
                case '"': _text.Append("\\\""); break;
                case '\\': _text.Append("\\\\"); break;
                case '\t': _text.Append("\\t"); break;
                case '\n': _text.Append("\\n"); break;
                case '\r': _text.Append("\\r"); break;
                case '\f': _text.Append("\\f"); break;
                case '\b': _text.Append("\\b"); break;
                case < ' ' or '\u0085' or '\u2028' or '\u2029': _text.Append($"\\u{(int)c:x4}"); break;
                default: _text.Append(c); break;
            }
        _text.Append('"');
    }

    private void NewLine()
    {
        if (indented)
            _text.Append('\n').Append(' ', 4 * _depth);
    }

    public override string ToString() => _text.ToString();
}
