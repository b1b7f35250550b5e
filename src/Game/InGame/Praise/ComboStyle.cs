namespace Morvane.Game;

/// <summary>Appearance of a word of praise and its decorations. Longer streaks get more decorations.</summary>
/// <param name="Face">Colours of the letters from top to bottom.</param>
/// <param name="InnerOutline">Outline of the letters.</param>
/// <param name="OuterOutline">Second outline around the first one. Some words have none.</param>
public sealed record ComboStyle(float FontSize, Gradient Face, ComboStyle.WordOutline InnerOutline, ComboStyle.WordOutline OuterOutline = default)
{
    private static readonly Color _shadowColor = Color.FromHex("#2E1A44").WithAlpha(0.42f);

    /// <param name="Edge">Colour of the lower edge, which makes the outline look thick.</param>
    public readonly record struct WordOutline(float Width, Color Face, Color Edge);

    // Number of decorations of each kind, at each end of the word.
    public int PetalCount { get; init; }
    public int SparkCount { get; init; }
    public int StarCount { get; init; }

    /// <summary>Number of particles that fall behind the tiles.</summary>
    public int FallingParticleCount { get; init; }

    /// <summary>Whether there is a soft glow behind the word.</summary>
    public bool HasGlow { get; init; }

    /// <summary>Diameter of the rays of light behind the word; 0 for none.</summary>
    public float RaysDiameter { get; init; }

    public static readonly ComboStyle
        Great = new(120, CreateGradient("#FFFFFF", "#C4EFD8"), CreateOutline(11, "#2A9771", "#176A4F")) { PetalCount = 2, FallingParticleCount = 5 },
        Excellent = new(128, CreateGradient("#FFFFFF", "#BFE4F7"), CreateOutline(12, "#3A90C2", "#1F6A96"))
        { PetalCount = 2, SparkCount = 1, FallingParticleCount = 10 },
        Awesome = new(136, CreateGradient("#FFFFFF", "#DCC6F6"), CreateOutline(12, "#7B55B4", "#4C3180"), CreateOutline(8, "#FFF8EA", "#D9AE75"))
        { PetalCount = 2, SparkCount = 1, StarCount = 1, FallingParticleCount = 16 },
        Amazing = new(144, CreateGradient("#FFFAD2", "#FFBE4A"), CreateOutline(13, "#E2563F", "#9E3421"), CreateOutline(9, "#FFF8EA", "#D9AE75"))
        { PetalCount = 2, SparkCount = 1, StarCount = 2, FallingParticleCount = 24, HasGlow = true },
        Perfect = new(152, CreateGradient("#FFF07E", "#FF9F1A"), CreateOutline(13, "#B5560F", "#7A3608"), CreateOutline(10, "#FFF8EA", "#D99A4A"))
        { SparkCount = 2, StarCount = 3, FallingParticleCount = 34, RaysDiameter = 1500 },
        PerfectAgain = new(160, CreateGradient("#FFF9A6", "#FFA012"), CreateOutline(13, "#5B3A86", "#33204F"), CreateOutline(10, "#FFD45A", "#C9761A"))
        { SparkCount = 2, StarCount = 3, FallingParticleCount = 54, RaysDiameter = 2000 },
        Good = new(112, CreateGradient("#FFFFFF", "#FFE9A8"), CreateOutline(10, "#E59A26", "#A8620C")) { SparkCount = 3, HasGlow = true },
        Clear = new(112, CreateGradient("#FFFFFF", "#C4EFD8"), CreateOutline(11, "#2A9771", "#176A4F"), CreateOutline(6, "#FFF8EA", "#D9AE75"));

    /// <summary>Creates the layers in which the letters are painted, from back to front.</summary>
    public TextLayer[] CreateTextLayers()
    {
        var hasOuterOutline = OuterOutline.Width > 0;
        var totalWidth = InnerOutline.Width + OuterOutline.Width;
        List<TextLayer> layers = [CreateSolidLayer(_shadowColor, totalWidth, offsetDown: 15, blur: 11)];
        if (hasOuterOutline)
        {
            layers.Add(CreateSolidLayer(OuterOutline.Edge, totalWidth, offsetDown: 9));
            layers.Add(CreateSolidLayer(OuterOutline.Face, totalWidth));
        }
        layers.Add(CreateSolidLayer(InnerOutline.Edge, InnerOutline.Width, offsetDown: hasOuterOutline ? 4.5f : 8));
        layers.Add(CreateSolidLayer(InnerOutline.Face, InnerOutline.Width));
        // Lower edge of the letters.
        layers.Add(CreateSolidLayer(Color.Lerp(Face.Bottom, InnerOutline.Face, 0.45f), outlineWidth: 0, offsetDown: 5));
        layers.Add(new TextLayer(Face));
        return [.. layers];
    }

    private static TextLayer CreateSolidLayer(Color color, float outlineWidth, float offsetDown = 0, float blur = 0) =>
        new(new Gradient(color, color), outlineWidth, offsetDown, blur);

    private static Gradient CreateGradient(string topColor, string bottomColor) => new(Color.FromHex(topColor), Color.FromHex(bottomColor));

    private static WordOutline CreateOutline(float width, string faceColor, string edgeColor) =>
        new(width, Color.FromHex(faceColor), Color.FromHex(edgeColor));
}
