/*
 * Checks how Markup splits tagged text into spans with a format, and how Escape keeps typed text
 * from being read as tags. Describe turns each span into a short string, so that the parser's
 * cases can be written as pairs of markup and expected result. The escaping tests go through
 * Escape and then RemoveTags or Parse, and expect the typed text back, apart from the characters
 * that are replaced.
 */
using System.Globalization;
using Morvane.Base;

namespace Morvane.Engine.Tests;

public class MarkupTests
{
    [Fact]
    public void Escaped_text_keeps_at_most_two_stacked_accents() =>
        Assert.Equal("Z\u0301\u0302!", Markup.RemoveTags(Markup.Escape($"Z\u0301\u0302{new string('\u0303', 100)}!")));

    /// <summary>
    /// Tags may overlap: in the case with b and color crossed, closing b ends only the bold, and
    /// red lasts until its own end tag. An end tag without a start vanishes, while unknown tags and
    /// invalid values stay as text.
    /// </summary>
    [Theory]
    [InlineData("plain", "plain")]
    [InlineData("<color=#FFD800>May 2026</color>.", "May 2026:#FFD800|.")]
    [InlineData("<color=\"yellow\">a</color> <color=red>b</color>", "a:#FFEB04| |b:#FF0000")]
    [InlineData("a<b>b<size=150%>c</size></b>d", "a|b:bold|c:bold 1.5|d")]
    [InlineData("<size=30>x</size>", "x:30u")]
    [InlineData("<b>a<color=red>b</b>c</color>d", "a:bold|b:#FF0000 bold|c:#FF0000|d")]
    [InlineData("<color=red>a<color=white>b</color>c</color>d", "a:#FF0000|b:#FFFFFF|c:#FF0000|d")]
    [InlineData("<noparse><b>1 < 2</b></noparse><b>x</b>", "<b>1 < 2</b>|x:bold")]
    [InlineData("get <sprite name=\"coin\">!", "get |\uFFFC:coin|!")]
    [InlineData("</b>1 < 2 > 0 <i> <color=nocolour> <size=x> <", "1 < 2 > 0 <i> <color=nocolour> <size=x> <")]
    [InlineData("a\r\nb\tc\rd", "a\nb c\nd")]
    public void Tags_are_parsed_into_formatted_spans(string markup, string expected)
    {
        var marked = Markup.Parse(markup);
        Assert.Equal(expected, string.Join('|', marked.Spans.Select(span => Describe(marked.Text, span))));
    }

    /// <summary>
    /// Names only what differs from the default format, so a plain span is just its text. A
    /// relative size has no unit, as in "1.5", and a fixed one ends in "u", as in "30u".
    /// </summary>
    private static string Describe(string text, TextSpan span)
    {
        var look = span.Format;
        var color = look.Color is { } c ? $"#{(int)(c.R * 255):X2}{(int)(c.G * 255):X2}{(int)(c.B * 255):X2}" : "";
        string[] parts =
        [
            color, look.IsBold ? "bold" : "", look.FontScale != 1 ? look.FontScale.ToString(CultureInfo.InvariantCulture) : "",
            look.FontSize > 0 ? $"{look.FontSize}u" : "", look.SpriteName ?? ""
        ];
        var all = string.Join(' ', parts.Where(part => part != ""));
        return text.Substring(span.StartIndex, span.Length) + (all == "" ? "" : ":" + all);
    }

    [Fact]
    public void Escaped_player_input_is_never_parsed_as_tags()
    {
        string[] pieces = ["<", ">", "</", "b", "noparse", "color=red", "size=999", "sprite name=\"coin\"", "\"", "&lt;", "\\", "{0}", " ", "é", "😀"];
        // The fixed seed repeats the same inputs in each run, so a failure can be reproduced.
        var random = new RandomSource(7);
        for (var round = 0; round < 2000; round++)
        {
            var typed = string.Concat(Enumerable.Range(0, 8).Select(_ => pieces[random.Range(0, pieces.Length)]));
            var escaped = Markup.Escape(typed);
            Assert.Equal(typed, Markup.RemoveTags(escaped));
            // The typed text may contain a complete end tag for noparse, which must not end the
            // surrounding one.
            Assert.Equal($"[{typed}]", Markup.RemoveTags($"<noparse>[{escaped}]</noparse>"));
            // A single span that is bold and nothing else proves that the typed text neither
            // closed the outer tag nor added a format.
            var look = Assert.Single(Markup.Parse($"<b>{escaped}</b>").Spans).Format;
            Assert.Equal(new TextFormat { IsBold = true }, look);
        }
    }

    [Fact]
    public void Invalid_characters_are_replaced()
    {
        Assert.Equal("a\uFFFD", Markup.RemoveTags("a\uD83D"));
        Assert.Equal("\uFFFD\uFFFD", Markup.RemoveTags("\uDE00\uD83D"));
        // The two halves of a character stand on either side of a tag. They must not join once the
        // tag is removed, so each is replaced on its own.
        Assert.Equal("\uFFFD\uFFFD", Markup.RemoveTags("\uD83D<b>\uDE00</b>"));
        // Control characters become spaces. U+FFFC is replaced because parsed text uses it as the
        // place of a sprite.
        Assert.Equal("😀  \uFFFD", Markup.RemoveTags("😀\0\u0007\uFFFC"));
    }

    /// <summary>
    /// Takes the escape character from the result of Escape, so the test doesn't depend on which
    /// one it is.
    /// </summary>
    [Fact]
    public void The_escape_character_is_replaced_if_the_player_types_it() =>
        Assert.Equal("\uFFFDb>", Markup.RemoveTags(Markup.Escape(Markup.Escape("<")[0] + "b>")));
}
