using Morvane.Base;
using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>
/// Paints shapes on a picture, in colours that suit its light, and makes the random choices for it. All coordinates are in units of a picture that is
/// 2688 units high, with y pointing down. Most objects are shaded as if the light came from the upper left.
/// </summary>
internal abstract class Painter : IDisposable
{
    public const double Height = 2688, PortraitWidth = 1242, WidePictureWidth = 3556;

    private readonly RandomSource _random;
    private readonly List<SKPicture> _recordedPictures = [];

    /// <summary>The canvas of the picture, or of the drawing that <see cref="RecordPicture"/> records.</summary>
    private SKCanvas _canvas;

    protected Painter(Painting painting)
    {
        _canvas = painting.Canvas;
        _random = new RandomSource(painting.PictureSeed);
        Width = painting.Width;
        LeftDirectionX = _random.Chance(0.5f) ? -1 : 1;
        Light = painting.Light;
        LightColor = Light.LightColor;
        LitWhite = GetLitColor(0.985, 0.02, 90);
        Haze = Light.Haze;
    }

    /// <summary>Width of the picture: <see cref="PortraitWidth"/> for portrait windows, or <see cref="WidePictureWidth"/> for landscape windows.</summary>
    public double Width { get; }

    /// <summary>
    /// Sign of an x offset to the left: -1, or 1 if the picture is mirrored. Multiply offsets to the left, slopes and angles by this value, so that they
    /// are mirrored with the picture.
    /// </summary>
    public int LeftDirectionX { get; }
    public Light Light { get; }

    /// <summary>Colour of the sun, the moon, the stars and their light.</summary>
    public OklabColor LightColor { get; }

    /// <summary>Colour of white things such as snow, foam and sails. At night it is darker than <see cref="LightColor"/>.</summary>
    public OklabColor LitWhite { get; }

    /// <summary>Colour of the haze. The farther away things are, the more their colours fade into it.</summary>
    public OklabColor Haze { get; protected set; }

    public void Dispose()
    {
        foreach (var picture in _recordedPictures)
            picture.Dispose();
    }

    // Random choices

    public double GetRandom(double from, double to) => _random.Range((float)from, (float)to);
    public bool Chance(double probability) => _random.Chance((float)probability);
    public T PickRandom<T>(params ReadOnlySpan<T> choices) => choices[_random.Range(0, choices.Length)];

    /// <summary>Returns how many objects this picture needs, so that they are as close together as in a portrait picture.</summary>
    /// <param name="countInPortrait">Number of objects in a portrait picture.</param>
    public int ScaleCountToWidth(int countInPortrait) => (int)Math.Round(countInPortrait * Width / PortraitWidth);

    /// <summary>Creates the outline of soft hills, from left to right.</summary>
    /// <param name="y">Average y coordinate of the outline.</param>
    /// <param name="height">Height of the hills above the average.</param>
    /// <param name="waveCount">Number of hills in a portrait picture. A wide picture has more.</param>
    /// <param name="tilt">How much lower the right end is than the left one.</param>
    public Point[] CreateWave(double y, double height, double waveCount = 1.2, double tilt = 0)
    {
        var steps = ScaleCountToWidth(12);
        // The sum of three waves with random phases looks irregular.
        var longPhase = GetRandom(0, Math.Tau);
        var middlePhase = GetRandom(0, Math.Tau);
        var shortPhase = GetRandom(0, Math.Tau);
        var frequency = waveCount * Math.Tau / PortraitWidth;
        var line = new Point[steps + 1];
        for (var i = 0; i <= steps; i++)
        {
            var x = -30 + (Width + 60) * i / steps;
            var wave = Math.Sin(frequency * x + longPhase) * 0.68
                + Math.Sin(frequency * 1.9 * x + middlePhase) * 0.24
                + Math.Sin(frequency * 3.7 * x + shortPhase) * 0.08;
            line[i] = new Point(x, y + tilt * (x / Width - 0.5) + height * wave);
        }
        return line;
    }

    // Colours

    /// <summary>Returns how a colour looks in the light of this picture.</summary>
    public OklabColor GetLitColor(double lightness, double chroma, double hue) => Light.Illuminate(OklabColor.FromLch(lightness, chroma, hue));

    /// <summary>Mixes a colour with the haze: 0 returns the haze, and 1 returns the unchanged colour.</summary>
    public OklabColor AddHaze(OklabColor color, double visibilityInHaze) => Haze.Mix(color, visibilityInHaze);

    // Shapes

    public void DrawShape(Outline outline, Fill fill, double opacity = 1, double offsetY = 0)
    {
        using var path = outline.Build();
        using var paint = new SKPaint { IsAntialias = true };
        fill.Apply(paint, path.Bounds, opacity);
        using (paint.Shader)
        {
            if (offsetY != 0)
                _canvas.Translate(0, (float)offsetY);
            _canvas.DrawPath(path, paint);
            if (offsetY != 0)
                _canvas.Translate(0, (float)-offsetY);
        }
    }

    /// <summary>Paints a shape with straight edges and rounded corners. The first and the last corner aren't rounded.</summary>
    public void DrawPolygon(IReadOnlyList<Point> corners, double cornerRadius, Fill fill, double opacity = 1, double offsetY = 0) =>
        DrawShape(new Outline().AddPolyline(corners, cornerRadius).Close(), fill, opacity, offsetY);

    /// <summary>Paints the line along an outline.</summary>
    /// <param name="dotDistance">Distance between the dots of a dotted line. 0 for a solid line.</param>
    public void DrawStroke(Outline outline, OklabColor color, double width, double opacity = 1, double dotDistance = 0, Point offset = default)
    {
        using var path = outline.Build();
        using var dash = dotDistance > 0 ? SKPathEffect.CreateDash([0.1f, (float)dotDistance], 0) : null;
        using var paint = new SKPaint
        {
            IsAntialias = true,
            Style = SKPaintStyle.Stroke,
            StrokeWidth = (float)width,
            StrokeCap = SKStrokeCap.Round,
            StrokeJoin = SKStrokeJoin.Round,
            ColorF = color.ToSkiaColor(opacity),
            PathEffect = dash,
        };
        _canvas.Save();
        _canvas.Translate((float)offset.X, (float)offset.Y);
        _canvas.DrawPath(path, paint);
        _canvas.Restore();
    }

    public void DrawBox(double x, double y, double width, double height, Fill fill, double opacity = 1, double cornerRadius = 0)
    {
        var box = SKRect.Create((float)x, (float)y, (float)width, (float)height);
        using var paint = new SKPaint { IsAntialias = true };
        fill.Apply(paint, box, opacity);
        using (paint.Shader)
            _canvas.DrawRoundRect(box, (float)cornerRadius, (float)cornerRadius, paint);
    }

    /// <param name="radius">Half the width of the disc.</param>
    /// <param name="heightRatio">Height of the disc divided by its width.</param>
    public void DrawDisc(double x, double y, double radius, Fill fill, double opacity = 1, double heightRatio = 1) =>
        DrawShape(new Outline().AddEllipse(x, y, radius, heightRatio), fill, opacity);

    public void DrawGlow(double x, double y, double radius, OklabColor color, double opacity, double heightRatio = 1)
    {
        var glow = Fill.Radial((0, color, opacity), (0.35, color, opacity * 0.55), (0.7, color, opacity * 0.14), (1, color, 0));
        DrawDisc(x, y, radius, glow, heightRatio: heightRatio);
    }

    // Composition

    /// <summary>Records a drawing around the origin, so that it can be painted in many places with <see cref="DrawPicture"/>.</summary>
    public SKPicture RecordPicture(Action draw)
    {
        using var recorder = new SKPictureRecorder();
        var canvas = _canvas;
        _canvas = recorder.BeginRecording(new SKRect(-4000, -4000, 4000, 4000));
        draw();
        _canvas = canvas;
        var picture = recorder.EndRecording();
        _recordedPictures.Add(picture);
        return picture;
    }

    /// <summary>Paints a recorded drawing.</summary>
    /// <param name="degrees">Clockwise rotation in degrees.</param>
    public void DrawPicture(SKPicture picture, double x, double y, double size, double degrees = 0, bool isMirrored = false)
    {
        _canvas.Save();
        _canvas.Translate((float)x, (float)y);
        _canvas.RotateDegrees((float)degrees);
        _canvas.Scale((float)(isMirrored ? -size : size), (float)size);
        _canvas.DrawPicture(picture);
        _canvas.Restore();
    }

    public void DrawRotated(double degrees, double x, double y, Action draw)
    {
        _canvas.Save();
        _canvas.RotateDegrees((float)degrees, (float)x, (float)y);
        draw();
        _canvas.Restore();
    }

    /// <summary>Paints only those parts of a drawing that are inside an outline.</summary>
    public void DrawClipped(Outline outline, Action draw)
    {
        using var path = outline.Build();
        _canvas.Save();
        _canvas.ClipPath(path, antialias: true);
        draw();
        _canvas.Restore();
    }

    /// <summary>Paints a recorded drawing upside down below a waterline, like a reflection.</summary>
    public void DrawUpsideDown(SKPicture picture, double waterline, double opacity)
    {
        using var paint = new SKPaint { ColorF = new SKColorF(0, 0, 0, (float)opacity) };
        _canvas.Save();
        _canvas.ClipRect(SKRect.Create(0, (float)waterline, (float)Width, (float)(Height - waterline)));
        _canvas.SaveLayer(paint);
        _canvas.Translate(0, (float)(2 * waterline));
        _canvas.Scale(1, -1);
        _canvas.DrawPicture(picture);
        _canvas.Restore();
        _canvas.Restore();
    }
}
