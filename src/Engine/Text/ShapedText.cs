namespace Morvane.Engine;

/// <summary>A text converted to glyphs. Lengths are relative to the font size, so that the text can be laid out at any size and width.</summary>
internal sealed class ShapedText(string text)
{
    public string Text { get; } = text;
    public List<Run> Runs { get; } = [];
    public List<Glyph> Glyphs { get; } = [];

    /// <summary>Smallest units of layout, in reading order.</summary>
    public List<Cluster> Clusters { get; } = [];
}

/// <summary>Consecutive clusters with the same format, typeface, script and direction.</summary>
/// <param name="BidiLevel">Bidirectional embedding level. Runs with an odd level are written from right to left; see <see cref="TextDirections"/>.</param>
/// <param name="HasJoinedLetters">Whether the script connects its letters, as Arabic does, so that no space can be added between them.</param>
internal sealed record Run(TextFormat Format, FontFace? Face, Sprite? Sprite, int BidiLevel, bool HasJoinedLetters)
{
    public float ResolveFontSize(float labelFontSize) => Format.FontSize > 0 ? Format.FontSize : labelFontSize * Format.FontScale;
}

/// <param name="X">Distance from the cluster's left edge.</param>
/// <param name="Y">Distance below the baseline.</param>
internal readonly record struct Glyph(ushort Id, float X, float Y);

/// <summary>Smallest unit of layout: a letter with its accents, a ligature or a sprite.</summary>
/// <param name="TextIndex">Index of the cluster's first character in the text.</param>
/// <param name="FirstGlyph">Index of the cluster's first glyph in <see cref="ShapedText.Glyphs"/>.</param>
internal readonly record struct Cluster(int TextIndex, int RunIndex, int FirstGlyph, int GlyphCount, float Width);
