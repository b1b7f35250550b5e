using System.Numerics;

namespace Morvane.Engine;

/// <summary>Where a text stands in its rectangle.</summary>
public enum Align { TopLeft, Top, TopRight, Left, Centre, Right, BottomLeft, Bottom, BottomRight }

internal static class Aligning
{
    /// <summary>Its place from 0,0 (upper left) to 1,1.</summary>
    public static Vector2 Part(this Align align) => new((int)align % 3 / 2f, (int)align / 3 / 2f);
}

/// <summary>A line of one colour around each letter.</summary>
/// <param name="Width">How far it reaches outwards, in units.</param>
public readonly record struct Outline(Color Color, float Width);

/// <summary>All that decides how much room a text takes.</summary>
public readonly record struct TextStyle()
{
    /// <summary>Height of the letters' body, in units: capitals are 0.71 of it.</summary>
    public float Size { get; init; } = 44;

    /// <summary>When above 0, the text shrinks down to this to fit its room.</summary>
    public float MinSize { get; init; }
    public Weight Weight { get; init; } = Weight.Bold;

    /// <summary>Whether lines break at the edge of the room, not only where the text says so.</summary>
    public bool Wrap { get; init; } = true;

    /// <summary>One that may shrink stays on one line as long as it keeps this part of its size there; 0 breaks it at once.</summary>
    public float OneLineDownTo { get; init; }

    /// <summary>Whether broken lines get about the same length, so that no word stands alone on the last one.</summary>
    public bool Even { get; init; }

    /// <summary>From line to line, as a part of what the typeface asks for.</summary>
    public float LineSpacing { get; init; } = 1;

    /// <summary>More room after each letter, as a part of the size: 0.05 is airy.</summary>
    public float LetterSpacing { get; init; }
}
