using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>Fill of a shape: a single colour, or a gradient that extends across the bounding box of the shape.</summary>
internal readonly struct Fill
{
    private readonly Tone _tone;
    private readonly (double At, Tone Tone, double Opacity)[]? _stops;
    private readonly Spot _from, _to;
    private readonly bool _round;

    private Fill(Tone tone) => _tone = tone;

    private Fill((double At, Tone Tone, double Opacity)[] stops, Spot from, Spot to, bool round = false) =>
        (_stops, _from, _to, _round) = (stops, from, to, round);

    public static implicit operator Fill(Tone tone) => new(tone);

    public static Fill Down(params (double At, Tone Tone)[] stops) => Towards(0, 1, stops);

    public static Fill Across(params (double At, Tone Tone)[] stops) => Towards(1, 0, stops);

    /// <summary>
    /// Creates a gradient from an upper corner of the bounding box. x and y are its width and height, as fractions of the box. If x is negative, the
    /// gradient goes from right to left.
    /// </summary>
    public static Fill Towards(double x, double y, params (double At, Tone Tone)[] stops) =>
        new([.. stops.Select(stop => (stop.At, stop.Tone, 1.0))], new Spot(x < 0 ? 1 : 0, 0), new Spot(x < 0 ? 1 + x : x, y));

    /// <summary>Creates a vertical gradient with transparency.</summary>
    public static Fill Veil(params (double At, Tone Tone, double Opacity)[] stops) => new(stops, default, new Spot(0, 1));

    /// <summary>Creates a radial gradient from the centre outwards.</summary>
    public static Fill Round(params (double At, Tone Tone, double Opacity)[] stops) =>
        new(stops, new Spot(0.5, 0.5), default, round: true);

    /// <summary>Sets the colour or the shader of a paint to this fill.</summary>
    /// <param name="paint">The caller must dispose its shader.</param>
    /// <param name="box">Bounding box of the shape.</param>
    /// <param name="opacity">Opacity of the whole fill.</param>
    public void Apply(SKPaint paint, SKRect box, double opacity)
    {
        if (_stops is null)
        {
            paint.ColorF = _tone.ToColor(opacity);
            return;
        }
        var colors = Array.ConvertAll(_stops, stop => stop.Tone.ToColor(stop.Opacity));
        var places = Array.ConvertAll(_stops, stop => (float)stop.At);
        var toBox = new SKMatrix(box.Width, 0, box.Left, 0, box.Height, box.Top, 0, 0, 1);
        paint.ColorF = new SKColorF(0, 0, 0, (float)opacity);
        paint.Shader = _round
            ? SKShader.CreateRadialGradient(Point(_from), 0.5f, colors, null, places, SKShaderTileMode.Clamp, toBox)
            : SKShader.CreateLinearGradient(Point(_from), Point(_to), colors, null, places, SKShaderTileMode.Clamp, toBox);
    }

    private static SKPoint Point(Spot spot) => new((float)spot.X, (float)spot.Y);
}
