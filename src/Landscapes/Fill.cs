using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>What a shape is filled with: one tone, or several that flow into each other across the box around it.</summary>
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

    /// <summary>From an upper corner across the box: as far to the right, or with less than 0 to the left, and down.</summary>
    public static Fill Towards(double x, double y, params (double At, Tone Tone)[] stops) =>
        new([.. stops.Select(stop => (stop.At, stop.Tone, 1.0))], new Spot(x < 0 ? 1 : 0, 0), new Spot(x < 0 ? 1 + x : x, y));

    /// <summary>Some of it see-through.</summary>
    public static Fill Veil(params (double At, Tone Tone, double Opacity)[] stops) => new(stops, default, new Spot(0, 1));

    /// <summary>From the middle outwards.</summary>
    public static Fill Round(params (double At, Tone Tone, double Opacity)[] stops) =>
        new(stops, new Spot(0.5, 0.5), default, round: true);

    /// <param name="paint">Gets the colours.</param>
    /// <param name="box">Around the shape.</param>
    /// <param name="opacity">Of all of it.</param>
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
