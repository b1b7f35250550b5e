using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>A colour in the perceptually uniform colour space OKLab: two colours look as different as their distance in this space.</summary>
internal readonly record struct OklabColor(double L, double A, double B)
{
    /// <param name="lightness">Lightness from 0 to 1.</param>
    /// <param name="chroma">Intensity of the colour: 0 is grey, and values above 0.15 are garish.</param>
    /// <param name="hue">Hue in degrees: 20 is pink, 60 orange, 95 yellow, 145 green, 230 blue, and 310 violet.</param>
    public static OklabColor FromLch(double lightness, double chroma, double hue) =>
        new(lightness, chroma * Math.Cos(hue * Math.PI / 180), chroma * Math.Sin(hue * Math.PI / 180));

    public double Chroma => Math.Sqrt(A * A + B * B);
    public double Hue => (Math.Atan2(B, A) * 180 / Math.PI + 360) % 360;

    /// <param name="fraction">0 returns this colour, 1 the other one.</param>
    public OklabColor Mix(OklabColor other, double fraction) =>
        new(L + (other.L - L) * fraction, A + (other.A - A) * fraction, B + (other.B - B) * fraction);

    /// <summary>Returns a colour with the given amount added to the lightness, and with the chroma multiplied by the given factor.</summary>
    public OklabColor Lighten(double amount, double chromaFactor = 1) => new(L + amount, A * chromaFactor, B * chromaFactor);

    /// <summary>Converts the colour for the screen. If the screen can't show the colour, reduces the chroma but keeps the hue.</summary>
    public SKColorF ToSkiaColor(double opacity = 1)
    {
        var lightness = Math.Clamp(L, 0, 1);
        var chromaFactor = 1.0;
        var (r, g, b) = ToLinearRgb(lightness, A, B);
        while (chromaFactor >= 0.2 && !CanScreenShow(r, g, b))
        {
            chromaFactor *= 0.93;
            (r, g, b) = ToLinearRgb(lightness, A * chromaFactor, B * chromaFactor);
        }
        return new SKColorF(EncodeGamma(r), EncodeGamma(g), EncodeGamma(b), (float)opacity);
    }

    private static bool CanScreenShow(double r, double g, double b) =>
        Math.Min(r, Math.Min(g, b)) >= -0.0005 && Math.Max(r, Math.Max(g, b)) <= 1.0005;

    private static (double R, double G, double B) ToLinearRgb(double lightness, double a, double b)
    {
        var l = Cube(lightness + 0.3963377774 * a + 0.2158037573 * b);
        var m = Cube(lightness - 0.1055613458 * a - 0.0638541728 * b);
        var s = Cube(lightness - 0.0894841775 * a - 1.291485548 * b);
        return (4.0767416621 * l - 3.3077115913 * m + 0.2309699292 * s,
            -1.2684380046 * l + 2.6097574011 * m - 0.3413193965 * s,
            -0.0041960863 * l - 0.7034186147 * m + 1.707614701 * s);
    }

    private static double Cube(double value) => value * value * value;

    private static float EncodeGamma(double value)
    {
        value = Math.Clamp(value, 0, 1);
        return (float)(value <= 0.0031308 ? 12.92 * value : 1.055 * Math.Pow(value, 1 / 2.4) - 0.055);
    }
}
