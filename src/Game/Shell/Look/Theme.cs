using System.Numerics;

namespace Morvane.Game;

/// <summary>Colours and text styles of the game, and methods that add elements to its screens.</summary>
public static partial class Theme
{
    public static readonly Color Ink = Color.FromHex("#4B3563");
    public static readonly Color SoftInk = Color.FromHex("#7A6690");
    public static readonly Color Paper = Color.FromHex("#FFF8EA");
    public static readonly Color DarkPaper = Color.FromHex("#F3E6D0");

    /// <summary>Colour of highlighted words in white text on a dark panel.</summary>
    public static readonly Color Highlight = Color.FromHex("#FFD800");

    /// <summary>Markup around words in the colour <see cref="Highlight"/>.</summary>
    public const string HighlightStartTag = "<color=#ffd800>", HighlightEndTag = "</color>";

    /// <summary>Colour of a screen's main button, which the Enter key presses. Use it for only one visible button at a time.</summary>
    public static readonly ThemeColor Jade = new(Color.FromHex("#2FA37C"), Color.FromHex("#1F7F60"), Color.White,
        Picture.button_jade, Picture.slab_jade, Picture.round_jade);

    /// <summary>Colour of rewards.</summary>
    public static readonly ThemeColor Gold = new(Color.FromHex("#F8B53A"), Color.FromHex("#B4600C"), Color.White,
        Picture.button_gold, Picture.slab_gold, Picture.round_gold);

    /// <summary>Colour of danger, time limits and special offers.</summary>
    public static readonly ThemeColor Coral = new(Color.FromHex("#F1694F"), Color.FromHex("#C94A35"), Color.White,
        Picture.button_coral, Picture.slab_coral, Picture.round_coral, Picture.ribbon_coral);

    /// <summary>Colour of informational and selected elements.</summary>
    public static readonly ThemeColor Blue = new(Color.FromHex("#4FA9D8"), Color.FromHex("#2F82B0"), Color.White,
        Picture.button_blue, Picture.slab_blue, Picture.round_blue);

    /// <summary>Colour of zen events, and of "no" buttons.</summary>
    public static readonly ThemeColor Lavender = new(Color.FromHex("#A98BD6"), Color.FromHex("#7B5DAE"), Color.White,
        Picture.button_lavender, Picture.slab_lavender, Picture.round_lavender);

    /// <summary>Colour of titles.</summary>
    public static readonly ThemeColor Violet = new(Color.FromHex("#7A55A8"), Color.FromHex("#452C69"), Color.White,
        Picture.button_violet, Picture.slab_violet, RibbonPicture: Picture.ribbon_violet);

    /// <summary>Colour of less important buttons.</summary>
    public static readonly ThemeColor Stone = new(Color.FromHex("#FFF9EC"), Color.FromHex("#C8935A"), Ink,
        Picture.button_stone, Picture.slab_stone, Picture.round_stone);

    /// <summary>Colour of disabled buttons.</summary>
    public static readonly ThemeColor Sand = new(Color.FromHex("#EAD8B7"), Color.FromHex("#C9AB7E"), SoftInk, Picture.button_sand, Picture.slab_sand);

    public static string FormatHighlight(object text) => $"{HighlightStartTag}{text}{HighlightEndTag}";

    // Text styles. Pass one to AddLabel: AddLabel("MAY 2026", Theme.StyleTitle).

    public static void StyleTitle(Label label)
    {
        label.FontSize = 84;
        label.Weight = FontWeight.Black;
        label.Color = Ink;
    }

    public static void StyleHeading(Label label)
    {
        label.FontSize = 60;
        label.Weight = FontWeight.Black;
        label.Color = Ink;
    }

    public static void StyleText(Label label)
    {
        label.FontSize = 44;
        label.Weight = FontWeight.Bold;
        label.Color = Ink;
    }

    public static void StyleFootnote(Label label)
    {
        label.FontSize = 36;
        label.Weight = FontWeight.Bold;
        label.Color = SoftInk;
    }

    /// <summary>
    /// Style for text directly on a background picture. White text gets a shadow, because sun rays and mist brighten some parts of dark pictures.
    /// </summary>
    public static void StyleForScenery(this Label label, bool isSceneryDark)
    {
        label.Color = isSceneryDark ? Paper : Ink;
        label.Shadow = isSceneryDark ? new Shadow(Color.FromHex("#1E1636").WithAlpha(0.75f), new(0, -2), 9) : null;
    }

    /// <summary>Sets the width of a label, and wraps its text into lines of similar length. No single word is left on the last line.</summary>
    public static Label WrapEvenly(this Label label, float width) => label.BalanceLines().Sized(width);

    /// <summary>Wraps the text of a label into lines of similar length. Doesn't change the width of the label.</summary>
    public static Label BalanceLines(this Label label)
    {
        label.Style = label.Style with { BalanceLines = true };
        return label;
    }

    /// <summary>
    /// Style for text on a coloured element. The text shrinks to fit. White text gets a shadow in the colour of the element's edge.
    /// </summary>
    internal static Label StyleForColor(this Label label, ThemeColor background, float fontSize)
    {
        label.Weight = FontWeight.Black;
        label.Color = background.TextColor;
        label.LetterSpacing = 0.015f;
        var shadowOffset = new Vector2(0, -MathF.Max(2.5f, 0.05f * fontSize));
        label.Shadow = background.TextColor == Color.White ? new Shadow(background.EdgeColor, shadowOffset) : null;
        label.Style = label.Style with { MinSingleLineScale = 0.8f, BalanceLines = true };
        return label.AutoFit(0.5f * fontSize, fontSize);
    }
}
