using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>Fill of a shape: a single colour, or a gradient that extends across the bounding box of the shape.</summary>
internal readonly struct Fill
{
    private readonly OklabColor _color;
    private readonly (double Offset, OklabColor Color, double Opacity)[]? _stops;
    private readonly Point _start, _end;
    private readonly bool _isRadial;

    private Fill(OklabColor color) => _color = color;

    private Fill((double Offset, OklabColor Color, double Opacity)[] stops, Point start, Point end, bool isRadial = false)
    {
        _stops = stops;
        _start = start;
        _end = end;
        _isRadial = isRadial;
    }

    public static implicit operator Fill(OklabColor color) => new(color);

    public static Fill Vertical(params (double Offset, OklabColor Color)[] stops) => Diagonal(0, 1, stops);

    public static Fill Horizontal(params (double Offset, OklabColor Color)[] stops) => Diagonal(1, 0, stops);

    /// <summary>Creates a gradient that begins in an upper corner of the bounding box.</summary>
    /// <param name="directionX">
    /// Width of the gradient, as a fraction of the box. If positive, the gradient begins in the left corner, and if negative, in the right one.
    /// </param>
    /// <param name="directionY">Height of the gradient, as a fraction of the box.</param>
    public static Fill Diagonal(double directionX, double directionY, params (double Offset, OklabColor Color)[] stops)
    {
        var start = new Point(directionX < 0 ? 1 : 0, 0);
        var end = new Point(start.X + directionX, directionY);
        return new Fill([.. stops.Select(stop => (stop.Offset, stop.Color, 1.0))], start, end);
    }

    /// <summary>Creates a vertical gradient with transparency.</summary>
    public static Fill VerticalFade(params (double Offset, OklabColor Color, double Opacity)[] stops) => new(stops, default, new Point(0, 1));

    /// <summary>Creates a radial gradient from the centre outwards.</summary>
    public static Fill Radial(params (double Offset, OklabColor Color, double Opacity)[] stops) =>
        new(stops, new Point(0.5, 0.5), default, isRadial: true);

    /// <summary>Sets the colour or the shader of a paint to this fill.</summary>
    /// <param name="paint">The caller must dispose the shader of this paint.</param>
    /// <param name="bounds">Bounding box of the shape.</param>
    /// <param name="opacity">Opacity of the whole fill.</param>
    public void Apply(SKPaint paint, SKRect bounds, double opacity)
    {
        if (_stops is null)
        {
            paint.ColorF = _color.ToSkiaColor(opacity);
            return;
        }
        var colors = Array.ConvertAll(_stops, stop => stop.Color.ToSkiaColor(stop.Opacity));
        var offsets = Array.ConvertAll(_stops, stop => (float)stop.Offset);
        // The start and the end are fractions of the bounding box.
        var fromFractionsToBox = new SKMatrix(bounds.Width, 0, bounds.Left, 0, bounds.Height, bounds.Top, 0, 0, 1);
        paint.ColorF = new SKColorF(0, 0, 0, (float)opacity);
        paint.Shader = _isRadial
            ? SKShader.CreateRadialGradient(ToSkiaPoint(_start), 0.5f, colors, null, offsets, SKShaderTileMode.Clamp, fromFractionsToBox)
            : SKShader.CreateLinearGradient(ToSkiaPoint(_start), ToSkiaPoint(_end), colors, null, offsets, SKShaderTileMode.Clamp, fromFractionsToBox);
    }

    private static SKPoint ToSkiaPoint(Point point) => new((float)point.X, (float)point.Y);
}
