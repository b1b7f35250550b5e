namespace Morvane.Engine;

/// <summary>A text as glyphs, measured in parts of the font size, so that any size and any line width can be made of it.</summary>
internal sealed class ShapedText(string text)
{
    public string Text { get; } = text;
    public List<Run> Runs { get; } = [];
    public List<Glyph> Glyphs { get; } = [];

    /// <summary>In reading order.</summary>
    public List<Cluster> Clusters { get; } = [];
}

/// <summary>Neighbours of one look, typeface, script and direction.</summary>
/// <param name="Level">Odd ones run from right to left.</param>
/// <param name="Joined">Its letters hang together, so that no room can be put between them.</param>
internal sealed record Run(Look Look, Face? Face, Sprite? Sprite, int Level, bool Joined)
{
    public float SizeIn(float size) => Look.Size > 0 ? Look.Size : size * Look.Scale;
}

/// <param name="X">From the left of its cluster.</param>
/// <param name="Y">Downwards from the baseline.</param>
internal readonly record struct Glyph(ushort Id, float X, float Y);

/// <summary>What can't be parted: a letter with its marks, a ligature, a sprite.</summary>
/// <param name="Start">Its first character.</param>
/// <param name="First">Its first glyph.</param>
internal readonly record struct Cluster(int Start, int Run, int First, int Count, float Width);
