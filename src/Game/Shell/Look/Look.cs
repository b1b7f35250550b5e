using System.Numerics;

namespace Morvane.Game;

/// <summary>The look of the game: its colours, its texts, and the pieces that screens are made of, each with one call.</summary>
public static partial class Look
{
    public static readonly Color Ink = Color.Hex("#4B3563"), SoftInk = Color.Hex("#7A6690"), Paper = Color.Hex("#FFF8EA"),
        SecondPaper = Color.Hex("#F3E6D0");

    /// <summary>For single words in white texts on a dark field.</summary>
    public static readonly Color Highlight = Color.Hex("#FFD800");

    /// <summary>The same as marks in a text.</summary>
    public const string HighlightBegins = "<color=#ffd800>", HighlightEnds = "</color>";

    public static string Highlighted(object words) => $"{HighlightBegins}{words}{HighlightEnds}";

    /// <summary>The main action of a screen: there is one.</summary>
    public static readonly Tone Jade = new(Color.Hex("#2FA37C"), Color.Hex("#1F7F60"), Color.White,
        Picture.button_jade, Picture.slab_jade, Picture.round_jade);

    /// <summary>Rewards.</summary>
    public static readonly Tone Gold = new(Color.Hex("#F8B53A"), Color.Hex("#B4600C"), Color.White,
        Picture.button_gold, Picture.slab_gold, Picture.round_gold);

    /// <summary>Danger, time, offers.</summary>
    public static readonly Tone Coral = new(Color.Hex("#F1694F"), Color.Hex("#C94A35"), Color.White,
        Picture.button_coral, Picture.slab_coral, Picture.round_coral, Picture.ribbon_coral);

    /// <summary>Information, and what is chosen.</summary>
    public static readonly Tone Blue = new(Color.Hex("#4FA9D8"), Color.Hex("#2F82B0"), Color.White,
        Picture.button_blue, Picture.slab_blue, Picture.round_blue);

    /// <summary>Zen, and the "no" of a question.</summary>
    public static readonly Tone Lavender = new(Color.Hex("#A98BD6"), Color.Hex("#7B5DAE"), Color.White,
        Picture.button_lavender, Picture.slab_lavender, Picture.round_lavender);

    /// <summary>Titles.</summary>
    public static readonly Tone Violet = new(Color.Hex("#7A55A8"), Color.Hex("#452C69"), Color.White,
        Picture.button_violet, Picture.slab_violet, Ribbon: Picture.ribbon_violet);

    /// <summary>Quiet buttons.</summary>
    public static readonly Tone Stone = new(Color.Hex("#FFF9EC"), Color.Hex("#C8935A"), Ink,
        Picture.button_stone, Picture.slab_stone, Picture.round_stone);

    /// <summary>What can't be used now.</summary>
    public static readonly Tone Sand = new(Color.Hex("#EAD8B7"), Color.Hex("#C9AB7E"), SoftInk, Picture.button_sand, Picture.slab_sand);

    // Styles of texts: AddLabel("MAY 2026", Look.Title).

    public static void Title(Label label) => (label.Size, label.Weight, label.Color) = (84, Weight.Black, Ink);
    public static void Heading(Label label) => (label.Size, label.Weight, label.Color) = (60, Weight.Black, Ink);
    public static void Text(Label label) => (label.Size, label.Weight, label.Color) = (44, Weight.Bold, Ink);
    public static void Note(Label label) => (label.Size, label.Weight, label.Color) = (36, Weight.Bold, SoftInk);

    /// <summary>For letters that stand right on a landscape. Rays and mist make even dark ones light in places, hence the shadow.</summary>
    public static void OnLandscape(this Label label, bool isDark) => (label.Color, label.Shadow) = isDark
        ? (Color.Hex("#FFF8EA"), new Shadow(Color.Hex("#1E1636").WithAlpha(0.75f), new(0, -2), 9)) : (Ink, (Shadow?)null);

    /// <summary>Breaks a text into lines of about the same length, none wider than given: no word stands alone on the last one.</summary>
    public static Label Balance(this Label label, float width) => label.Even().Sized(width);

    /// <summary>The same for a text that has its place, and perhaps shrinks to it.</summary>
    public static Label Even(this Label label)
    {
        label.Style = label.Style with { Even = true };
        return label;
    }

    /// <summary>Letters on a coloured thing, with a shadow of its edge below white ones. They shrink to their room.</summary>
    internal static Label On(this Label label, Tone tone, float size)
    {
        (label.Weight, label.Color, label.LetterSpacing) = (Weight.Black, tone.Letters, 0.015f);
        label.Shadow = tone.Letters == Color.White ? new Shadow(tone.Edge, new Vector2(0, -MathF.Max(2.5f, 0.05f * size))) : null;
        label.Style = label.Style with { OneLineDownTo = 0.8f, Even = true };
        return label.AutoFit(0.5f * size, size);
    }
}
