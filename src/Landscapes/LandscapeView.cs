using Morvane.Base;
using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>
/// A kind of landscape, such as a beach or a village. It can be painted in any light, and looks different for each random seed. All coordinates are in
/// units of a picture that is 2688 units high, with y pointing down. Most objects are shaded as if the light came from the upper left.
/// </summary>
internal abstract partial class LandscapeView
{
    public const double Height = 2688, PortraitWidth = 1242, WidePictureWidth = 3556;

    private SKCanvas _canvas = null!;
    private readonly List<SKPicture> _recordedPictures = [];

    /// <summary>Source of the random numbers for this view alone.</summary>
    private RandomSource _random = null!;

    /// <summary>Source of the random numbers that are the same for all views of this kind in the chapter.</summary>
    private RandomSource _chapterRandom = null!;

    /// <summary>Index of this view among the views of the same kind in its chapter.</summary>
    private int _indexAmongViewsOfSameKind;

    /// <summary>Width of the picture: <see cref="PortraitWidth"/> for portrait windows, or <see cref="WidePictureWidth"/> for landscape windows.</summary>
    protected double Width { get; private set; }

    /// <summary>Direction of the left side on the x axis: -1, or 1 if the view is mirrored. Multiply offsets to the left, slopes and angles by it.</summary>
    protected int LeftDirectionX { get; private set; }
    protected Light Light { get; private set; } = null!;

    /// <summary>Colour of the sun, the moon, the stars and their light.</summary>
    protected OklabColor LightColor { get; private set; }

    /// <summary>Colour of white things such as snow, foam and sails. At night it is darker than <see cref="LightColor"/>.</summary>
    protected OklabColor LitWhite { get; private set; }

    /// <summary>Colour of the haze. The farther away things are, the more their colours fade into it.</summary>
    protected OklabColor Haze { get; set; }

    /// <summary>Opacity of the colour that is painted over the finished picture, so that the picture doesn't distract from the board.</summary>
    public virtual double OverlayOpacity => 0.10;

    /// <param name="canvas">Must be scaled so that it is <paramref name="width"/> units wide and <see cref="Height"/> units high.</param>
    /// <param name="light">Light of the chapter.</param>
    /// <param name="chapterSeed">Random seed of the chapter. Views of the same kind in a chapter get the same colours from it.</param>
    /// <param name="viewSeed">Random seed of this view alone.</param>
    /// <param name="indexAmongViewsOfSameKind">
    /// Index of this view among the views of the same kind in the chapter. If this kind has several motifs, the index determines which one is shown, so that
    /// each of these views shows a different one.
    /// </param>
    /// <param name="width"><see cref="PortraitWidth"/> or <see cref="WidePictureWidth"/>.</param>
    public void Paint(SKCanvas canvas, Light light, int chapterSeed, int viewSeed, int indexAmongViewsOfSameKind, double width)
    {
        Width = width;
        _indexAmongViewsOfSameKind = indexAmongViewsOfSameKind;
        _canvas = canvas;
        _chapterRandom = new RandomSource(chapterSeed);
        _random = new RandomSource(viewSeed);
        Light = light;
        LightColor = light.LightColor;
        LitWhite = GetLitColor(0.985, 0.02, 90);
        Haze = light.Haze;
        LeftDirectionX = _random.Chance(0.5f) ? -1 : 1;
        Draw();
        foreach (var picture in _recordedPictures)
            picture.Dispose();
    }

    protected abstract void Draw();

    // Random choices

    protected double GetRandom(double from, double to) => _random.Range((float)from, (float)to);
    protected bool Chance(double probability) => _random.Chance((float)probability);
    protected T PickRandom<T>(params ReadOnlySpan<T> choices) => choices[_random.Range(0, choices.Length)];

    /// <summary>Returns how many objects this picture needs, so that they are as close together as in a portrait picture.</summary>
    /// <param name="countInPortrait">Number of objects in a portrait picture.</param>
    protected int ScaleCountToWidth(int countInPortrait) => (int)Math.Round(countInPortrait * Width / PortraitWidth);

    /// <summary>
    /// Returns a random number from a sequence that only depends on the chapter. Views of the same kind in a chapter get the same numbers, so that their
    /// colours match.
    /// </summary>
    protected double GetRandomForChapter(double from, double to) => _chapterRandom.Range((float)from, (float)to);

    /// <summary>
    /// Returns the index of the motif that this view shows, e.g. 0 for a windmill or 1 for a farm. Within a chapter, each view of the same kind shows
    /// the next motif.
    /// </summary>
    protected int ChooseMotifIndex(int motifCount) => (_chapterRandom.Range(0, motifCount) + _indexAmongViewsOfSameKind) % motifCount;

    /// <summary>Mirrors an x coordinate if the view is mirrored. Otherwise returns it unchanged.</summary>
    protected double FlipX(double x) => LeftDirectionX < 0 ? x : Width - x;
    protected Point FlipPoint(double x, double y) => new(FlipX(x), y);

    /// <summary>
    /// Returns the x coordinates of objects that stand in a row across the picture, at slightly irregular distances. Each one is chosen only when the caller
    /// reaches it, between the caller's own random numbers.
    /// </summary>
    /// <param name="countInPortrait">Number of objects in a portrait picture. A wide picture has more.</param>
    /// <param name="jitter">Largest random offset, as a fraction of the average distance.</param>
    protected IEnumerable<double> GetXCoordinatesInRow(int countInPortrait, double jitter)
    {
        var count = ScaleCountToWidth(countInPortrait);
        for (var i = 0; i < count; i++)
            yield return Width * (i + 0.5 + GetRandom(-jitter, jitter)) / count;
    }

    // Colours

    /// <summary>Returns how a colour looks in the light of this view.</summary>
    protected OklabColor GetLitColor(double lightness, double chroma, double hue) => Light.Illuminate(OklabColor.FromLch(lightness, chroma, hue));

    /// <summary>Mixes a colour with the haze: 0 returns the haze, and 1 returns the unchanged colour.</summary>
    protected OklabColor AddHaze(OklabColor color, double visibilityInHaze) => Haze.Mix(color, visibilityInHaze);

    // Shapes

    protected void DrawShape(Outline outline, Fill fill, double opacity = 1, double offsetY = 0)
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
    protected void DrawPolygon(IReadOnlyList<Point> corners, double cornerRadius, Fill fill, double opacity = 1, double offsetY = 0) =>
        DrawShape(new Outline().AddPolyline(corners, cornerRadius).Close(), fill, opacity, offsetY);

    /// <summary>Paints the line along an outline.</summary>
    /// <param name="dotDistance">Distance between the dots of a dotted line. 0 for a solid line.</param>
    protected void DrawStroke(Outline outline, OklabColor color, double width, double opacity = 1, double dotDistance = 0, Point offset = default)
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

    protected void DrawBox(double x, double y, double width, double height, Fill fill, double opacity = 1, double cornerRadius = 0)
    {
        var box = SKRect.Create((float)x, (float)y, (float)width, (float)height);
        using var paint = new SKPaint { IsAntialias = true };
        fill.Apply(paint, box, opacity);
        using (paint.Shader)
            _canvas.DrawRoundRect(box, (float)cornerRadius, (float)cornerRadius, paint);
    }

    /// <param name="radius">Half the width of the disc.</param>
    /// <param name="heightRatio">Height of the disc divided by its width.</param>
    protected void DrawDisc(double x, double y, double radius, Fill fill, double opacity = 1, double heightRatio = 1) =>
        DrawShape(new Outline().AddEllipse(x, y, radius, heightRatio), fill, opacity);

    protected void DrawGlow(double x, double y, double radius, OklabColor color, double opacity, double heightRatio = 1)
    {
        var glow = Fill.Radial((0, color, opacity), (0.35, color, opacity * 0.55), (0.7, color, opacity * 0.14), (1, color, 0));
        DrawDisc(x, y, radius, glow, heightRatio: heightRatio);
    }

    // Composition

    /// <summary>Records a drawing around the origin, so that it can be painted in many places with <see cref="DrawPicture"/>.</summary>
    protected SKPicture RecordPicture(Action draw)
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
    protected void DrawPicture(SKPicture picture, double x, double y, double size, double degrees = 0, bool isMirrored = false)
    {
        _canvas.Save();
        _canvas.Translate((float)x, (float)y);
        _canvas.RotateDegrees((float)degrees);
        _canvas.Scale((float)(isMirrored ? -size : size), (float)size);
        _canvas.DrawPicture(picture);
        _canvas.Restore();
    }

    protected void DrawRotated(double degrees, double x, double y, Action draw)
    {
        _canvas.Save();
        _canvas.RotateDegrees((float)degrees, (float)x, (float)y);
        draw();
        _canvas.Restore();
    }

    /// <summary>Paints only those parts of a drawing that are inside an outline.</summary>
    protected void DrawClipped(Outline outline, Action draw)
    {
        using var path = outline.Build();
        _canvas.Save();
        _canvas.ClipPath(path, antialias: true);
        draw();
        _canvas.Restore();
    }

    /// <summary>Paints a landscape, and its reflection in the water below it.</summary>
    /// <param name="waterline">y coordinate of the waterline.</param>
    /// <param name="opacity">Opacity of the reflection.</param>
    /// <param name="farColor">Colour of the water at the waterline.</param>
    /// <param name="nearColor">Colour of the water at the bottom of the picture.</param>
    /// <param name="drawLand">Paints the landscape above the waterline.</param>
    protected void DrawWithReflection(double waterline, double opacity, OklabColor farColor, OklabColor nearColor, Action drawLand)
    {
        var land = RecordPicture(drawLand);
        _canvas.DrawPicture(land);
        DrawBox(0, waterline, Width, Height - waterline, Fill.Vertical((0, farColor), (1, nearColor)));
        DrawUpsideDown(land, waterline, opacity);
        // Let the reflection fade out towards the bottom of the picture.
        DrawBox(0, waterline, Width, Height - waterline, Fill.VerticalFade((0, farColor, 0.15), (0.4, nearColor, 0.55), (1, nearColor, 0.95)));
    }

    private void DrawUpsideDown(SKPicture land, double waterline, double opacity)
    {
        using var paint = new SKPaint { ColorF = new SKColorF(0, 0, 0, (float)opacity) };
        _canvas.Save();
        _canvas.ClipRect(SKRect.Create(0, (float)waterline, (float)Width, (float)(Height - waterline)));
        _canvas.SaveLayer(paint);
        _canvas.Translate(0, (float)(2 * waterline));
        _canvas.Scale(1, -1);
        _canvas.DrawPicture(land);
        _canvas.Restore();
        _canvas.Restore();
    }
}
