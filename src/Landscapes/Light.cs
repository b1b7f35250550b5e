using Morvane.Base;

namespace Morvane.Landscapes;

/// <summary>Light at a certain time of day: the colours of the sky from the top to the horizon, and the colour of distant mountains.</summary>
internal sealed record Light(OklabColor SkyTop, OklabColor SkyMiddle, OklabColor Horizon, OklabColor FarMountains)
{
    public static IReadOnlyDictionary<string, Light> ByName { get; } = new Dictionary<string, Light>
    {
        ["First"] = Create((0.865, 0.050, 226), (0.935, 0.026, 192), (0.950, 0.045, 78), (0.675, 0.070, 222)),
        ["Clear"] = Create((0.835, 0.066, 232), (0.905, 0.040, 215), (0.960, 0.028, 100), (0.670, 0.075, 238)),
        ["Rose"] = Create((0.835, 0.052, 305), (0.900, 0.048, 350), (0.950, 0.045, 62), (0.680, 0.080, 318)),
        ["Gold"] = Create((0.880, 0.048, 222), (0.945, 0.030, 88), (0.930, 0.072, 72), (0.700, 0.080, 12)),
        ["Mint"] = Create((0.865, 0.050, 192), (0.925, 0.038, 168), (0.960, 0.045, 110), (0.680, 0.065, 200)),
        ["Lilac"] = Create((0.790, 0.062, 288), (0.862, 0.052, 320), (0.932, 0.055, 52), (0.660, 0.085, 292)),
        ["Peach"] = Create((0.870, 0.050, 12), (0.910, 0.052, 42), (0.950, 0.050, 82), (0.710, 0.085, 358)),
        ["Dusk"] = Create((0.360, 0.085, 292), (0.500, 0.090, 330), (0.690, 0.095, 45), (0.420, 0.080, 305)),
        ["Night"] = Create((0.300, 0.075, 282), (0.395, 0.075, 262), (0.540, 0.066, 228), (0.380, 0.070, 265)),
        ["Moon"] = Create((0.330, 0.070, 255), (0.430, 0.070, 235), (0.570, 0.062, 200), (0.400, 0.070, 240)),
        ["Aurora"] = Create((0.300, 0.070, 270), (0.410, 0.075, 225), (0.580, 0.075, 180), (0.390, 0.070, 245)) with { HasAurora = true },
    };

    /// <summary>Creates a light from four colours: the top, the middle and the horizon of the sky, and distant mountains.</summary>
    private static Light Create(params (double Lightness, double Chroma, double Hue)[] colors) =>
        new(CreateColor(colors[0]), CreateColor(colors[1]), CreateColor(colors[2]), CreateColor(colors[3]));

    private static OklabColor CreateColor((double Lightness, double Chroma, double Hue) color) =>
        OklabColor.FromLch(color.Lightness, color.Chroma, color.Hue);

    /// <summary>Whether the sky shows northern lights.</summary>
    public bool HasAurora { get; private init; }

    /// <summary>Whether there is snow. Everything green is then painted in the colour of snow, and nothing blossoms.</summary>
    public bool HasSnow { get; init; }

    /// <summary>Whether it is dusk or night.</summary>
    public bool HasDarkSky => SkyTop.L < 0.6;

    /// <summary>Colour of the sun by day, and of the moon and the stars at night.</summary>
    public OklabColor LightColor => HasDarkSky ? OklabColor.FromLch(0.93, 0.05, 95) : OklabColor.FromLch(0.985, 0.02, 90);

    /// <summary>Colour of the haze. The farther away things are, the more their colours fade into it.</summary>
    public OklabColor Haze => SkyMiddle.Mix(Horizon, 0.5).Lighten(-0.015);

    /// <summary>Returns a light with slightly different colours, so that chapters with the same light don't look the same.</summary>
    public Light Vary(RandomSource random)
    {
        var hueOffset = random.Range(-9f, 9);
        return this with
        {
            SkyTop = VaryColor(SkyTop),
            SkyMiddle = VaryColor(SkyMiddle),
            Horizon = VaryColor(Horizon),
            FarMountains = VaryColor(FarMountains),
        };

        OklabColor VaryColor(OklabColor color)
        {
            var lightness = color.L + random.Range(-0.012f, 0.012f);
            var chroma = color.Chroma * random.Range(0.85f, 1.15f);
            return OklabColor.FromLch(lightness, chroma, color.Hue + hueOffset);
        }
    }

    /// <summary>Returns how a colour looks in this light.</summary>
    public OklabColor Illuminate(OklabColor color)
    {
        var isGreen = color.Hue is > 95 and < 190;
        if (HasSnow && isGreen)
            color = OklabColor.FromLch(0.925 - (0.82 - color.L) * 0.35, 0.024, 238);
        if (!HasDarkSky)
            return color;
        // At night, colours are darker and paler, and closer to the colour of the distant mountains.
        var darkColor = new OklabColor(0.13 + color.L * 0.43, color.A * 0.6, color.B * 0.6);
        return darkColor.Mix(FarMountains.Lighten(color.L * 0.3 - 0.1, 1.7), 0.42);
    }
}
