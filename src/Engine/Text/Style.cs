using System.Numerics;

namespace Morvane.Engine;

/// <summary>Alignment of content in a rectangle.</summary>
public enum Align { TopLeft, Top, TopRight, Left, Centre, Right, BottomLeft, Bottom, BottomRight }

internal static class AlignExtensions
{
    /// <summary>Returns the relative position of the content in a rectangle: (0, 0) is upper left, (0.5, 0.5) centred, (1, 1) lower right.</summary>
    public static Vector2 ToRelativePosition(this Align align) => new((int)align % 3 / 2f, (int)align / 3 / 2f);
}

/// <summary>A line of one colour around each letter.</summary>
/// <param name="Width">Width outside of the letter, in the same units as the font size.</param>
public readonly record struct Outline(Color Color, float Width);

/// <summary>Settings that affect the size of a text.</summary>
public readonly record struct TextStyle()
{
    /// <summary>Font size in the local space of the label. The height of capital letters is 0.71 times this size.</summary>
    public float FontSize { get; init; } = 44;

    /// <summary>Smallest font size to which a text may shrink to fit its rectangle. 0 keeps <see cref="FontSize"/>.</summary>
    public float MinFontSize { get; init; }
    public FontWeight Weight { get; init; } = FontWeight.Bold;

    /// <summary>Whether lines are wrapped at the edge of the rectangle. If false, only line breaks in the text begin a new line.</summary>
    public bool WordWrap { get; init; } = true;

    /// <summary>
    /// Smallest fraction of <see cref="FontSize"/> to which a text may shrink to stay on one line. If the text still doesn't fit, it is wrapped. 0 is
    /// a special value: long texts are wrapped without shrinking first. Has no effect without a <see cref="MinFontSize"/>.
    /// </summary>
    public float MinSingleLineScale { get; init; }

    /// <summary>Whether all lines of a wrapped text get similar lengths, so that no single word is left on the last line.</summary>
    public bool BalanceLines { get; init; }

    /// <summary>Distance between lines, relative to the normal distance.</summary>
    public float LineSpacing { get; init; } = 1;

    /// <summary>Additional space after each letter, relative to the font size. 0.05 is already wide.</summary>
    public float LetterSpacing { get; init; }
}
