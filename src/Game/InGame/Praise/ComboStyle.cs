namespace Morvane.Game;

/// <summary>Appearance of a word of praise and its decorations. Longer series of triples get more decorations.</summary>
/// <param name="Size">Font size.</param>
/// <param name="Face">Colours of the letters from top to bottom.</param>
/// <param name="Rim">Outline of the letters: its width, its colour, and the colour of its lower edge.</param>
/// <param name="Band">Second outline around the first one. Some words have none.</param>
public sealed record ComboStyle(float Size, Gradient Face, (float Width, Color Face, Color Edge) Rim, (float Width, Color Face, Color Edge) Band = default)
{
    private static readonly Color _shadow = Color.Hex("#2E1A44").WithAlpha(0.42f);

    // Number of decorations at each end of the word.
    public int Petals { get; init; }
    public int Sparks { get; init; }
    public int Stars { get; init; }

    /// <summary>Number of particles that fall behind the tiles.</summary>
    public int Falling { get; init; }

    /// <summary>Whether there is a soft glow behind the word.</summary>
    public bool Light { get; init; }

    /// <summary>Diameter of the rays of light behind the word; 0 for none.</summary>
    public float Rays { get; init; }

    public static readonly ComboStyle
        Great = new(120, Shades("#FFFFFF", "#C4EFD8"), Line(11, "#2A9771", "#176A4F")) { Petals = 2, Falling = 5 },
        Excellent = new(128, Shades("#FFFFFF", "#BFE4F7"), Line(12, "#3A90C2", "#1F6A96")) { Petals = 2, Sparks = 1, Falling = 10 },
        Awesome = new(136, Shades("#FFFFFF", "#DCC6F6"), Line(12, "#7B55B4", "#4C3180"), Line(8, "#FFF8EA", "#D9AE75"))
        { Petals = 2, Sparks = 1, Stars = 1, Falling = 16 },
        Amazing = new(144, Shades("#FFFAD2", "#FFBE4A"), Line(13, "#E2563F", "#9E3421"), Line(9, "#FFF8EA", "#D9AE75"))
        { Petals = 2, Sparks = 1, Stars = 2, Falling = 24, Light = true },
        Perfect = new(152, Shades("#FFF07E", "#FF9F1A"), Line(13, "#B5560F", "#7A3608"), Line(10, "#FFF8EA", "#D99A4A"))
        { Sparks = 2, Stars = 3, Falling = 34, Rays = 1500 },
        PerfectAgain = new(160, Shades("#FFF9A6", "#FFA012"), Line(13, "#5B3A86", "#33204F"), Line(10, "#FFD45A", "#C9761A"))
        { Sparks = 2, Stars = 3, Falling = 54, Rays = 2000 },
        Good = new(112, Shades("#FFFFFF", "#FFE9A8"), Line(10, "#E59A26", "#A8620C")) { Sparks = 3, Light = true },
        Clear = new(112, Shades("#FFFFFF", "#C4EFD8"), Line(11, "#2A9771", "#176A4F"), Line(6, "#FFF8EA", "#D9AE75"));

    /// <summary>Layers in which the letters are painted, from back to front.</summary>
    public Coat[] Coats
    {
        get
        {
            var (rim, all) = (Rim.Width, Rim.Width + Band.Width);
            Coat[] letters =
            [
                Plain(Rim.Edge, rim, Band.Width > 0 ? 4.5f : 8), Plain(Rim.Face, rim),
                Plain(Color.Lerp(Face.Bottom, Rim.Face, 0.45f), 0, 5), new(Face),
            ];
            var shadow = Plain(_shadow, all, 15, 11);
            return Band.Width > 0 ? [shadow, Plain(Band.Edge, all, 9), Plain(Band.Face, all), .. letters] : [shadow, .. letters];
        }
    }

    private static Coat Plain(Color color, float width, float down = 0, float blur = 0) => new(new Gradient(color, color), width, down, blur);
    private static Gradient Shades(string top, string foot) => new(Color.Hex(top), Color.Hex(foot));
    private static (float, Color, Color) Line(float width, string face, string edge) => (width, Color.Hex(face), Color.Hex(edge));
}
