using System.Numerics;

namespace Morvane.Game;

/// <summary>Colours and text styles of the game, and methods that add the elements of its screens.</summary>
public static partial class Look
{
    public static readonly Color Ink = Color.Hex("#4B3563"), SoftInk = Color.Hex("#7A6690"), Paper = Color.Hex("#FFF8EA"),
        SecondPaper = Color.Hex("#F3E6D0");

    /// <summary>Colour of highlighted words in white text on a dark field.</summary>
    public static readonly Color Highlight = Color.Hex("#FFD800");

    /// <summary>Markup around words in the colour <see cref="Highlight"/>.</summary>
    public const string HighlightBegins = "<color=#ffd800>", HighlightEnds = "</color>";

    public static string Highlighted(object words) => $"{HighlightBegins}{words}{HighlightEnds}";

    /// <summary>Colour of a screen's main button. There is only one such button per screen.</summary>
    public static readonly Tone Jade = new(Color.Hex("#2FA37C"), Color.Hex("#1F7F60"), Color.White,
        Picture.button_jade, Picture.slab_jade, Picture.round_jade);

    /// <summary>Colour of rewards.</summary>
    public static readonly Tone Gold = new(Color.Hex("#F8B53A"), Color.Hex("#B4600C"), Color.White,
        Picture.button_gold, Picture.slab_gold, Picture.round_gold);

    /// <summary>Colour of danger, time limits and special offers.</summary>
    public static readonly Tone Coral = new(Color.Hex("#F1694F"), Color.Hex("#C94A35"), Color.White,
        Picture.button_coral, Picture.slab_coral, Picture.round_coral, Picture.ribbon_coral);

    /// <summary>Colour of information and selected elements.</summary>
    public static readonly Tone Blue = new(Color.Hex("#4FA9D8"), Color.Hex("#2F82B0"), Color.White,
        Picture.button_blue, Picture.slab_blue, Picture.round_blue);

    /// <summary>Colour of zen events, and of the "no" button in questions.</summary>
    public static readonly Tone Lavender = new(Color.Hex("#A98BD6"), Color.Hex("#7B5DAE"), Color.White,
        Picture.button_lavender, Picture.slab_lavender, Picture.round_lavender);

    /// <summary>Colour of titles.</summary>
    public static readonly Tone Violet = new(Color.Hex("#7A55A8"), Color.Hex("#452C69"), Color.White,
        Picture.button_violet, Picture.slab_violet, Ribbon: Picture.ribbon_violet);

    /// <summary>Colour of less important buttons.</summary>
    public static readonly Tone Stone = new(Color.Hex("#FFF9EC"), Color.Hex("#C8935A"), Ink,
        Picture.button_stone, Picture.slab_stone, Picture.round_stone);

    /// <summary>Colour of disabled buttons.</summary>
    public static readonly Tone Sand = new(Color.Hex("#EAD8B7"), Color.Hex("#C9AB7E"), SoftInk, Picture.button_sand, Picture.slab_sand);

    // Text styles. Pass one to AddLabel: AddLabel("MAY 2026", Look.Title).

    public static void Title(Label label) => (label.Size, label.Weight, label.Color) = (84, Weight.Black, Ink);
    public static void Heading(Label label) => (label.Size, label.Weight, label.Color) = (60, Weight.Black, Ink);
    public static void Text(Label label) => (label.Size, label.Weight, label.Color) = (44, Weight.Bold, Ink);
    public static void Note(Label label) => (label.Size, label.Weight, label.Color) = (36, Weight.Bold, SoftInk);

    /// <summary>
    /// Style for text directly on a landscape. White text gets a shadow, because sun rays and mist brighten even dark landscapes in places.
    /// </summary>
    public static void OnLandscape(this Label label, bool isDark) => (label.Color, label.Shadow) = isDark
        ? (Color.Hex("#FFF8EA"), new Shadow(Color.Hex("#1E1636").WithAlpha(0.75f), new(0, -2), 9)) : (Ink, (Shadow?)null);

    /// <summary>Breaks a text into lines of similar length, up to the given width, so that no word stands alone on the last line.</summary>
    public static Label Balance(this Label label, float width) => label.Even().Sized(width);

    /// <summary>Like <see cref="Balance"/>, but for a label that already has its size.</summary>
    public static Label Even(this Label label)
    {
        label.Style = label.Style with { Even = true };
        return label;
    }

    /// <summary>
    /// Style for text on a coloured element. The text shrinks to fit. White text gets a shadow in the colour of the element's edge.
    /// </summary>
    internal static Label On(this Label label, Tone tone, float size)
    {
        (label.Weight, label.Color, label.LetterSpacing) = (Weight.Black, tone.Letters, 0.015f);
        label.Shadow = tone.Letters == Color.White ? new Shadow(tone.Edge, new Vector2(0, -MathF.Max(2.5f, 0.05f * size))) : null;
        label.Style = label.Style with { OneLineDownTo = 0.8f, Even = true };
        return label.AutoFit(0.5f * size, size);
    }
}
