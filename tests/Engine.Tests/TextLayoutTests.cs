/*
 * Checks how text is broken into lines, fitted to a rectangle, spaced and given writing
 * directions. Layout tests shape a string with the app's fonts, build a `TextLayout` and turn its
 * lines back into strings, joined with "|" so that one literal states the expected breaks. The
 * tests of break rules and directions call `LineBreaks` and `TextDirections` directly and need no
 * font. xUnit creates a new instance for each case, so no case shares its app with another.
 */
using System.Numerics;

namespace Morvane.Engine.Tests;

public sealed class TextLayoutTests : IDisposable
{
    private readonly App _app = TestApp.Start();

    public void Dispose() => _app.Dispose();

    /// <summary>
    /// The default height is infinite, so only the width limits the text unless a test asks for
    /// fitting.
    /// </summary>
    private TextLayout CreateLayout(string text, TextStyle style, float width, float height = float.PositiveInfinity) =>
        new(_app.Fonts.Shape(text, style), style, new Vector2(width, height));

    /// <summary>
    /// Lines count in clusters, not characters, so both ends are mapped to text indices. An end
    /// equal to the cluster count has no cluster to look up and maps to the text length.
    /// </summary>
    private static IEnumerable<string> GetLines(TextLayout layout)
    {
        var text = layout.ShapedText.Text;
        var clusters = layout.ShapedText.Clusters;
        int GetTextIndex(int cluster) => cluster < clusters.Count ? clusters[cluster].TextIndex : text.Length;
        return layout.Lines.Select(line => text[GetTextIndex(line.FirstCluster)..GetTextIndex(line.EndCluster)]);
    }

    /// <summary>
    /// A space stays at the end of the line it closes, while a line feed belongs to no line. A
    /// final line feed therefore yields one more, empty line.
    /// </summary>
    [Theory]
    [InlineData(300, "one two three four", "one two |three four")]
    [InlineData(300, "one\n\ntwo\n", "one||two|")]
    [InlineData(300, "a mother-in-law came", "a mother-in-|law came")]
    [InlineData(300, "1\u00A0250\u00A0coins for all", "1\u00A0250\u00A0coins |for all")]
    [InlineData(300, "Donaudampfschifffahrt", "Donaudampf|schifffahrt")]
    [InlineData(300, "over 12 345 678 of 12 tiles", "over |12 345 678 |of 12 tiles")]
    [InlineData(300, "", "")]
    public void Lines_break_at_spaces_and_hyphens_but_not_within_numbers(float width, string text, string expected) =>
        Assert.Equal(expected, string.Join('|', GetLines(CreateLayout(text, new TextStyle { FontSize = 50 }, width))));

    /// <summary>
    /// Closing marks and the small っ stay with the sign before them, an opening bracket with the
    /// sign after it.
    /// </summary>
    [Theory]
    [InlineData("空白なし。", "空|白|な|し。")]
    [InlineData("「あっ」と", "「あっ」|と")]
    [InlineData("한국어 말", "한국어 |말")]
    [InlineData("第12回", "第|12|回")]
    public void CJK_text_can_break_between_characters_where_punctuation_allows_it(string text, string expected) =>
        Assert.Equal(expected, Split(text, at => LineBreaks.CanBreakBetween(text[at - 1], text[at])));

    /// <summary>
    /// Index 0 is never passed on, so callers may read `text[at - 1]`.
    /// </summary>
    private static string Split(string text, Func<int, bool> breaksBefore) =>
        string.Concat(text.Select((sign, i) => i > 0 && breaksBefore(i) ? $"|{sign}" : $"{sign}"));

    [Theory]
    [InlineData("この言語のフォントがありません。もう一度選んでください。", "この|言語の|フォントがありません。|もう一度選んでください。")]
    [InlineData("新しいバージョンがあります", "新しい|バージョンがあります")]
    [InlineData("しばらくしてからお試しください。", "しばらくしてから|お試しください。")]
    [InlineData("あとでもう一度お試しください。", "あとで|もう一度お試しください。")]
    [InlineData("王冠を手に入れましょう", "王冠を|手に入れましょう")]
    public void Japanese_lines_break_after_whole_phrases(string text, string expected) =>
        Assert.Equal((true, expected), (LineBreaks.IsJapanese(text), Split(text, at => LineBreaks.EndsPhrase(text, at))));

    /// <summary>
    /// At this width some texts would fill the first line and leave a short rest. Balancing moves
    /// words down, but a text that fits stays on one line.
    /// </summary>
    [Theory]
    [InlineData("Close it now? Then there is no reward.", "Close it now? |Then there is no reward.")]
    [InlineData("This club asks for more wisdom. You gain some with every level you win.",
        "This club asks for more |wisdom. You gain some |with every level you win.")]
    [InlineData("Helyezésed: 100 játékosból 1. Itt a jutalmad.", "Helyezésed: 100 játékosból 1. |Itt a jutalmad.")]
    [InlineData("Close it?", "Close it?")]
    [InlineData("2027年4月をすべてクリア。トロフィーはあなたのもの。", "2027年4月をすべてクリア。|トロフィーはあなたのもの。")]
    public void Balanced_lines_leave_no_single_word_on_the_last_line(string text, string expected)
    {
        // Line widths depend on the typeface, so only the Japanese case is skipped where none is
        // installed.
        Assert.SkipWhen(LineBreaks.IsJapanese(text) && _app.Fonts.FindForScript("Jpan") is null, "This machine has no typeface for Japanese");
        Assert.Equal(expected, string.Join('|', GetLines(CreateLayout(text, new TextStyle { FontSize = 50, BalanceLines = true }, 750))));
    }

    [Theory]
    [InlineData("PLAY AGAIN", "PLAY AGAIN")]
    [InlineData("PLAY ONCE MORE", "PLAY ONCE |MORE")]
    public void A_caption_wraps_only_if_the_text_would_be_too_small_on_one_line(string text, string expected)
    {
        // One line may shrink to 0.75 * 50 = 37.5. The longer caption would need less than that
        // for a width of 250, so it wraps although `MinFontSize` allows 25.
        var fitted = CreateLayout(text, new TextStyle { FontSize = 50, MinFontSize = 25, MinSingleLineScale = 0.75f }, 250, 150);
        Assert.Equal(expected, string.Join('|', GetLines(fitted)));
        Assert.True(fitted.Size.X <= 250.1f && fitted.FontSize >= 37.5f);
    }

    [Theory]
    [InlineData("Play", 300, 100)]
    [InlineData("This text shrinks until it fits its rectangle", 300, 100)]
    [InlineData("Unbreakable", 100, 100)]
    public void A_text_gets_the_largest_font_size_that_fits(string text, float width, float height)
    {
        var fitted = CreateLayout(text, new TextStyle { FontSize = 70, MinFontSize = 10 }, width, height);
        Assert.True(fitted.Size.X <= width + 0.1f && fitted.Size.Y <= height);
        if (fitted.FontSize == 70)
            return;
        // One unit more must overflow. Wrapping is off for a single word, which would otherwise be
        // split to fit the width.
        var larger = CreateLayout(text, new TextStyle { FontSize = fitted.FontSize + 1, WordWrap = text.Contains(' ') }, width);
        Assert.True(larger.Size.X > width || larger.Size.Y > height);
    }

    [Fact]
    public void Letter_and_line_spacing_widen_the_gaps_but_add_nothing_at_the_ends()
    {
        // Three letters have two gaps of 0.1 * 100, which makes 20. Two lines have one gap, so
        // half a line more turns a height of 2 into 2.5, a factor of 1.25.
        var style = new TextStyle { FontSize = 100 };
        var plain = _app.Fonts.Measure("HHH\nHHH", style);
        var spaced = _app.Fonts.Measure("HHH\nHHH", style with { LetterSpacing = 0.1f, LineSpacing = 1.5f });
        Assert.Equal(plain.X + 20, spaced.X, 0.01f);
        Assert.Equal(plain.Y * 1.25f, spaced.Y, 0.01f);
    }

    /// <summary>
    /// Even levels run left to right and odd ones right to left. Numbers after Hebrew get level 2,
    /// and text without right-to-left letters gives null.
    /// </summary>
    [Theory]
    [InlineData("abc 12", null)]
    [InlineData("ab שלום 12 עולם! c", "000111112211111000")]
    [InlineData("שלום abc 12", "11110000000")]
    [InlineData("שלום 12:30, 7", "1111122222112")]
    public void Numbers_in_right_to_left_text_are_written_left_to_right(string text, string? expected) =>
        Assert.Equal(expected, TextDirections.GetBidiLevels(text) is { } levels ? string.Concat(levels) : null);
}
