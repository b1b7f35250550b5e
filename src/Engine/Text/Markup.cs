using System.Globalization;
using System.Text;
using Morvane.Base;

namespace Morvane.Engine;

/// <summary>
/// Parses the tags in texts: color (#rrggbb, #rrggbbaa or a name), b, size (units, or a percentage like 80%), noparse, and sprite name="…". Anything
/// else in angle brackets is text.
/// </summary>
public static class Markup
{
    /// <summary>Placeholder for a literal less-than sign. This character never occurs in normal text.</summary>
    private const char LessThan = '\uFDD0';

    /// <summary>Placeholder for a sprite.</summary>
    internal const char Object = '\uFFFC';

    private static readonly Dictionary<string, Color> _names = new(StringComparer.OrdinalIgnoreCase)
    {
        ["black"] = Color.Black,
        ["blue"] = Color.Hex("#0000FF"),
        ["green"] = Color.Hex("#008000"),
        ["grey"] = Color.Hex("#808080"),
        ["orange"] = Color.Hex("#FF8000"),
        ["purple"] = Color.Hex("#A020F0"),
        ["red"] = Color.Hex("#FF0000"),
        ["white"] = Color.White,
        ["yellow"] = Color.Hex("#FFEB04"),
    };

    /// <summary>
    /// Escapes text written by players, so that labels display it literally. Also removes excessive accents, which would cover other lines.
    /// </summary>
    public static string Escape(string? text) => text is null ? "" : Literal(Accents.Thin(text));

    /// <summary>Like <see cref="Escape"/>, but keeps all accents, so that the indices of characters don't change.</summary>
    internal static string Literal(string text) => text.Replace(LessThan, '\uFFFD').Replace('<', LessThan);

    /// <summary>The visible text, without tags.</summary>
    public static string Plain(string text) => Parse(text).Text;

    internal static MarkedText Parse(string text)
    {
        var plain = new StringBuilder(text.Length);
        var spans = new List<Span>();
        var open = new List<(string Tag, Look Before)>();
        var look = new Look();
        var literal = false;
        for (var i = 0; i < text.Length; i++)
        {
            if (text[i] == '<' && text.IndexOf('>', i) is var end and > 0)
            {
                var tag = text.AsSpan(i + 1, end - i - 1);
                if (literal ? tag is "/noparse" : Apply(tag))
                {
                    literal = tag is "noparse";
                    i = end;
                    continue;
                }
            }
            if (text[i] != '\r' || i + 1 == text.Length || text[i + 1] != '\n')
                plain.Append(Readable(text, i));
        }
        Close();
        return new MarkedText(plain.ToString(), spans);

        bool Apply(ReadOnlySpan<char> tag)
        {
            if (tag is "noparse" or "/noparse")
                return true;
            var split = tag.IndexOfAny('=', ' ');
            var name = split < 0 ? tag : tag[..split];
            var value = split < 0 ? default : tag[(split + 1)..].Trim().Trim('"');
            if (name is "sprite")
                return value.StartsWith("name=") && AddSprite(value[5..].Trim('"').ToString());
            if (name is "/color" or "/b" or "/size")
                return End(name[1..]);
            var next = look;
            if (name is "b" && split < 0)
                next.Bold = true;
            else if (name is "color" && TryColor(value, out var color))
                next.Color = color;
            else if (name is "size" && TrySize(value, out var part, out var units))
                (next.Scale, next.Size) = (part, units);
            else
                return false;
            Close();
            open.Add((name.ToString(), look));
            look = next;
            return true;
        }

        // Closes the last open tag of this kind, even if others were opened after it. Ignores a closing tag without an opening one.
        bool End(ReadOnlySpan<char> name)
        {
            for (var i = open.Count - 1; i >= 0; i--)
            {
                var (tag, before) = open[i];
                if (!name.SequenceEqual(tag))
                    continue;
                Close();
                look = tag switch
                {
                    "color" => look with { Color = before.Color },
                    "b" => look with { Bold = before.Bold },
                    _ => look with { Scale = before.Scale, Size = before.Size },
                };
                open.RemoveAt(i);
                break;
            }
            return true;
        }

        bool AddSprite(string name)
        {
            Close();
            plain.Append(Object);
            spans.Add(new Span(plain.Length - 1, 1, look with { Sprite = name }));
            return true;
        }

        void Close()
        {
            var start = spans.Count == 0 ? 0 : spans[^1].End;
            if (plain.Length > start)
                spans.Add(new Span(start, plain.Length - start, look));
        }
    }

    /// <summary>Replaces characters that must not reach the shaper: unpaired surrogates, control characters and the placeholders above.</summary>
    private static char Readable(string text, int i) => text[i] switch
    {
        LessThan => '<',
        '\n' => '\n',
        '\r' => '\n',
        Object => '\uFFFD',
        var c when char.IsControl(c) => ' ',
        var c when char.IsHighSurrogate(c) => i + 1 < text.Length && char.IsLowSurrogate(text[i + 1]) ? c : '\uFFFD',
        var c when char.IsLowSurrogate(c) => i > 0 && char.IsHighSurrogate(text[i - 1]) ? c : '\uFFFD',
        var c => c,
    };

    private static bool TryColor(ReadOnlySpan<char> value, out Color color) =>
        value.StartsWith('#') ? Color.TryHex(value, out color)
            : _names.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(value, out color);

    private static bool TrySize(ReadOnlySpan<char> value, out float part, out float units)
    {
        (part, units) = (1, 0);
        var percent = value.EndsWith('%');
        if (!float.TryParse(value.TrimEnd('%'), NumberStyles.AllowDecimalPoint, CultureInfo.InvariantCulture, out var number))
            return false;
        if (percent)
            part = number / 100;
        else
            units = number;
        return number is > 0 and < 10_000;
    }
}

/// <summary>Format of a part of a text, as set by its tags.</summary>
internal record struct Look()
{
    public Color? Color;
    public bool Bold;
    public float Scale = 1;

    /// <summary>Font size in units. 0 means the label's font size multiplied by <see cref="Scale"/>.</summary>
    public float Size;
    public string? Sprite;
}

internal readonly record struct Span(int Start, int Length, Look Look)
{
    public int End => Start + Length;
}

internal sealed record MarkedText(string Text, List<Span> Spans);
