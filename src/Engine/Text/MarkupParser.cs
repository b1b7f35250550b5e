using System.Globalization;
using System.Text;

namespace Morvane.Engine;

/// <summary>Formatting of a span of text, as set by its tags.</summary>
internal record struct TextFormat()
{
    public Color? Color;
    public bool IsBold;
    public float FontScale = 1;

    /// <summary>Font size of the span. 0 means the label's font size multiplied by <see cref="FontScale"/>.</summary>
    public float FontSize;
    public string? SpriteName;
}

internal readonly record struct TextSpan(int StartIndex, int Length, TextFormat Format)
{
    public int EndIndex => StartIndex + Length;
}

internal sealed record MarkedText(string Text, List<TextSpan> Spans);

/// <summary>Splits a text with tags into the plain text and the formats of its parts. See <see cref="Markup"/> for the tags.</summary>
internal sealed class MarkupParser(string text)
{
    private static readonly Dictionary<string, Color> _colorsByName = new(StringComparer.OrdinalIgnoreCase)
    {
        ["black"] = Color.Black,
        ["blue"] = Color.FromHex("#0000FF"),
        ["green"] = Color.FromHex("#008000"),
        ["grey"] = Color.FromHex("#808080"),
        ["orange"] = Color.FromHex("#FF8000"),
        ["purple"] = Color.FromHex("#A020F0"),
        ["red"] = Color.FromHex("#FF0000"),
        ["white"] = Color.White,
        ["yellow"] = Color.FromHex("#FFEB04"),
    };

    private readonly StringBuilder _plainText = new(text.Length);
    private readonly List<TextSpan> _spans = [];

    /// <summary>Open tags, each with the format that applied before it.</summary>
    private readonly List<(string Tag, TextFormat Before)> _openTags = [];
    private TextFormat _format = new();

    public MarkedText Parse()
    {
        // Whether a noparse tag is open, so that all other tags are plain text.
        var isLiteral = false;
        for (var i = 0; i < text.Length; i++)
        {
            var tagEnd = text[i] == '<' ? text.IndexOf('>', i) : -1;
            if (tagEnd > 0)
            {
                var tag = text.AsSpan(i + 1, tagEnd - i - 1);
                if (isLiteral ? tag is "/noparse" : TryApplyTag(tag))
                {
                    isLiteral = tag is "noparse";
                    i = tagEnd;
                    continue;
                }
            }
            var isFollowedByLineFeed = i + 1 < text.Length && text[i + 1] == '\n';
            if (text[i] != '\r' || !isFollowedByLineFeed)
                _plainText.Append(GetDisplayedChar(i));
        }
        CloseSpan();
        return new MarkedText(_plainText.ToString(), _spans);
    }

    /// <returns>False if this isn't a valid tag. It is then displayed as text.</returns>
    private bool TryApplyTag(ReadOnlySpan<char> tag)
    {
        if (tag is "noparse" or "/noparse")
            return true;
        var split = tag.IndexOfAny('=', ' ');
        var name = split < 0 ? tag : tag[..split];
        var value = split < 0 ? default : tag[(split + 1)..].Trim().Trim('"');
        if (name is "sprite")
        {
            if (!value.StartsWith("name="))
                return false;
            AddSprite(value[5..].Trim('"').ToString());
            return true;
        }
        if (name is "/color" or "/b" or "/size")
        {
            EndTag(name[1..]);
            return true;
        }
        var next = _format;
        if (name is "b" && split < 0)
            next.IsBold = true;
        else if (name is "color" && TryParseColor(value, out var color))
            next.Color = color;
        else if (name is "size" && TryParseSize(value, out var scale, out var size))
        {
            next.FontScale = scale;
            next.FontSize = size;
        }
        else
            return false;
        CloseSpan();
        _openTags.Add((name.ToString(), _format));
        _format = next;
        return true;
    }

    /// <summary>Closes the last open tag of this kind, even if others were opened after it. Ignores a closing tag without an opening one.</summary>
    private void EndTag(ReadOnlySpan<char> name)
    {
        for (var i = _openTags.Count - 1; i >= 0; i--)
        {
            var (tag, before) = _openTags[i];
            if (!name.SequenceEqual(tag))
                continue;
            CloseSpan();
            _format = tag switch
            {
                "color" => _format with { Color = before.Color },
                "b" => _format with { IsBold = before.IsBold },
                _ => _format with { FontScale = before.FontScale, FontSize = before.FontSize },
            };
            _openTags.RemoveAt(i);
            return;
        }
    }

    private void AddSprite(string name)
    {
        CloseSpan();
        _plainText.Append(Markup.SpritePlaceholder);
        _spans.Add(new TextSpan(_plainText.Length - 1, 1, _format with { SpriteName = name }));
    }

    /// <summary>Ends the current span, before the format changes.</summary>
    private void CloseSpan()
    {
        var start = _spans.Count == 0 ? 0 : _spans[^1].EndIndex;
        if (_plainText.Length > start)
            _spans.Add(new TextSpan(start, _plainText.Length - start, _format));
    }

    /// <summary>Returns a character, or its replacement if it must not reach the shaper: unpaired surrogates, control characters and placeholders.</summary>
    private char GetDisplayedChar(int index) => text[index] switch
    {
        Markup.LessThanPlaceholder => '<',
        '\n' => '\n',
        '\r' => '\n',
        Markup.SpritePlaceholder => '\uFFFD',
        var c when char.IsControl(c) => ' ',
        var c when char.IsHighSurrogate(c) => index + 1 < text.Length && char.IsLowSurrogate(text[index + 1]) ? c : '\uFFFD',
        var c when char.IsLowSurrogate(c) => index > 0 && char.IsHighSurrogate(text[index - 1]) ? c : '\uFFFD',
        var c => c,
    };

    private static bool TryParseColor(ReadOnlySpan<char> value, out Color color) =>
        value.StartsWith('#') ? Color.TryParseHex(value, out color)
            : _colorsByName.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(value, out color);

    private static bool TryParseSize(ReadOnlySpan<char> value, out float scale, out float size)
    {
        scale = 1;
        size = 0;
        var isPercentage = value.EndsWith('%');
        if (!float.TryParse(value.TrimEnd('%'), NumberStyles.AllowDecimalPoint, CultureInfo.InvariantCulture, out var number))
            return false;
        if (isPercentage)
            scale = number / 100;
        else
            size = number;
        return number is > 0 and < 10_000;
    }
}
