using System.Globalization;
using System.Text;
using Morvane.Base;

namespace Morvane.Engine;

/// <summary>
/// Parses the tags in texts: color (#rrggbb, #rrggbbaa or a name), b, size (a font size, or a percentage like 80%), noparse, and sprite name="…".
/// Anything else in angle brackets is text.
/// </summary>
public static class Markup
{
    /// <summary>Placeholder for a literal less-than sign. This character never occurs in normal text.</summary>
    private const char LessThanPlaceholder = '\uFDD0';

    /// <summary>Character that marks the position of a sprite in the text.</summary>
    internal const char SpritePlaceholder = '\uFFFC';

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

    /// <summary>
    /// Escapes text written by players, so that labels display it literally. Also removes excessive accents, which would cover other lines.
    /// </summary>
    public static string Escape(string? text) => text is null ? "" : EscapeTagsOnly(Accents.LimitPerLetter(text));

    /// <summary>Escapes text like <see cref="Escape"/>, but doesn't remove any accents, so that the indices of characters stay the same.</summary>
    internal static string EscapeTagsOnly(string text) => text.Replace(LessThanPlaceholder, '\uFFFD').Replace('<', LessThanPlaceholder);

    /// <summary>Returns the text without its tags, as it is displayed.</summary>
    public static string RemoveTags(string text) => Parse(text).Text;

    internal static MarkedText Parse(string text)
    {
        var plainText = new StringBuilder(text.Length);
        var spans = new List<TextSpan>();
        var openTags = new List<(string Tag, TextFormat Before)>();
        var format = new TextFormat();
        var isLiteral = false;
        for (var i = 0; i < text.Length; i++)
        {
            if (text[i] == '<' && text.IndexOf('>', i) is var end and > 0)
            {
                var tag = text.AsSpan(i + 1, end - i - 1);
                if (isLiteral ? tag is "/noparse" : TryApplyTag(tag))
                {
                    isLiteral = tag is "noparse";
                    i = end;
                    continue;
                }
            }
            if (text[i] != '\r' || i + 1 == text.Length || text[i + 1] != '\n')
                plainText.Append(GetDisplayedChar(text, i));
        }
        CloseSpan();
        return new MarkedText(plainText.ToString(), spans);

        bool TryApplyTag(ReadOnlySpan<char> tag)
        {
            if (tag is "noparse" or "/noparse")
                return true;
            var split = tag.IndexOfAny('=', ' ');
            var name = split < 0 ? tag : tag[..split];
            var value = split < 0 ? default : tag[(split + 1)..].Trim().Trim('"');
            if (name is "sprite")
                return value.StartsWith("name=") && AddSprite(value[5..].Trim('"').ToString());
            if (name is "/color" or "/b" or "/size")
                return EndTag(name[1..]);
            var next = format;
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
            openTags.Add((name.ToString(), format));
            format = next;
            return true;
        }

        // Closes the last open tag of this kind, even if others were opened after it. Ignores a closing tag without an opening one.
        bool EndTag(ReadOnlySpan<char> name)
        {
            for (var i = openTags.Count - 1; i >= 0; i--)
            {
                var (tag, before) = openTags[i];
                if (!name.SequenceEqual(tag))
                    continue;
                CloseSpan();
                format = tag switch
                {
                    "color" => format with { Color = before.Color },
                    "b" => format with { IsBold = before.IsBold },
                    _ => format with { FontScale = before.FontScale, FontSize = before.FontSize },
                };
                openTags.RemoveAt(i);
                break;
            }
            return true;
        }

        bool AddSprite(string name)
        {
            CloseSpan();
            plainText.Append(SpritePlaceholder);
            spans.Add(new TextSpan(plainText.Length - 1, 1, format with { SpriteName = name }));
            return true;
        }

        void CloseSpan()
        {
            var start = spans.Count == 0 ? 0 : spans[^1].EndIndex;
            if (plainText.Length > start)
                spans.Add(new TextSpan(start, plainText.Length - start, format));
        }
    }

    /// <summary>Returns a character, or its replacement if it must not reach the shaper: unpaired surrogates, control characters and placeholders.</summary>
    private static char GetDisplayedChar(string text, int index) => text[index] switch
    {
        LessThanPlaceholder => '<',
        '\n' => '\n',
        '\r' => '\n',
        SpritePlaceholder => '\uFFFD',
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
