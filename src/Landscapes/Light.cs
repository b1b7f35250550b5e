using Morvane.Base;

namespace Morvane.Landscapes;

/// <summary>Light at a certain time of day: the colours of the sky from the top to the horizon, and the colour of distant mountains.</summary>
internal sealed record Light(Tone Top, Tone Middle, Tone Horizon, Tone Far)
{
    public static IReadOnlyDictionary<string, Light> Named { get; } = new Dictionary<string, Light>
    {
        ["First"] = Sky((0.865, 0.050, 226), (0.935, 0.026, 192), (0.950, 0.045, 78), (0.675, 0.070, 222)),
        ["Clear"] = Sky((0.835, 0.066, 232), (0.905, 0.040, 215), (0.960, 0.028, 100), (0.670, 0.075, 238)),
        ["Rose"] = Sky((0.835, 0.052, 305), (0.900, 0.048, 350), (0.950, 0.045, 62), (0.680, 0.080, 318)),
        ["Gold"] = Sky((0.880, 0.048, 222), (0.945, 0.030, 88), (0.930, 0.072, 72), (0.700, 0.080, 12)),
        ["Mint"] = Sky((0.865, 0.050, 192), (0.925, 0.038, 168), (0.960, 0.045, 110), (0.680, 0.065, 200)),
        ["Lilac"] = Sky((0.790, 0.062, 288), (0.862, 0.052, 320), (0.932, 0.055, 52), (0.660, 0.085, 292)),
        ["Peach"] = Sky((0.870, 0.050, 12), (0.910, 0.052, 42), (0.950, 0.050, 82), (0.710, 0.085, 358)),
        ["Dusk"] = Sky((0.360, 0.085, 292), (0.500, 0.090, 330), (0.690, 0.095, 45), (0.420, 0.080, 305)),
        ["Night"] = Sky((0.300, 0.075, 282), (0.395, 0.075, 262), (0.540, 0.066, 228), (0.380, 0.070, 265)),
        ["Moon"] = Sky((0.330, 0.070, 255), (0.430, 0.070, 235), (0.570, 0.062, 200), (0.400, 0.070, 240)),
        ["Aurora"] = Sky((0.300, 0.070, 270), (0.410, 0.075, 225), (0.580, 0.075, 180), (0.390, 0.070, 245)) with { HasAurora = true },
    };

    /// <summary>Creates a light from four colours: the top, the middle and the horizon of the sky, and distant mountains.</summary>
    private static Light Sky(params (double Light, double Chroma, double Hue)[] tones) =>
        new(Of(tones[0]), Of(tones[1]), Of(tones[2]), Of(tones[3]));

    private static Tone Of((double Light, double Chroma, double Hue) tone) => Tone.Of(tone.Light, tone.Chroma, tone.Hue);

    /// <summary>Whether the sky shows northern lights.</summary>
    public bool HasAurora { get; private init; }

    /// <summary>Whether plants and other green things are covered with snow.</summary>
    public bool IsWinter { get; init; }

    public bool IsDark => Top.L < 0.6;

    /// <summary>Colour of the sun, the moon and the stars. It is the brightest colour of a picture.</summary>
    public Tone White => IsDark ? Tone.Of(0.93, 0.05, 95) : Tone.Of(0.985, 0.02, 90);

    /// <summary>Colour of the haze. The farther away things are, the more their colours fade into it.</summary>
    public Tone Haze => Middle.Mix(Horizon, 0.5).Lift(-0.015);

    /// <summary>Returns a light with slightly different colours, so that chapters with the same light don't look the same.</summary>
    public Light Vary(RandomSource chance)
    {
        var turn = chance.Range(-9f, 9);
        Tone Other(Tone tone) => Tone.Of(tone.L + chance.Range(-0.012f, 0.012f), tone.Chroma * chance.Range(0.85f, 1.15f),
            tone.Hue + turn);
        return this with { Top = Other(Top), Middle = Other(Middle), Horizon = Other(Horizon), Far = Other(Far) };
    }

    /// <summary>Returns how a colour looks in this light.</summary>
    public Tone Shine(Tone own)
    {
        if (IsWinter && own.Hue is > 95 and < 190)
            own = Tone.Of(0.925 - (0.82 - own.L) * 0.35, 0.024, 238);
        return IsDark ? new Tone(0.13 + own.L * 0.43, own.A * 0.6, own.B * 0.6).Mix(Far.Lift(own.L * 0.3 - 0.1, 1.7), 0.42) : own;
    }
}
