using Morvane.Base;
using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>
/// A kind of scenery, such as a beach or a village. It can be painted in any light, and looks different in each place. Views are painted on a sheet
/// that is 2688 units high, with y pointing down. The light comes from the upper left.
/// </summary>
internal abstract partial class LandscapeView
{
    public const double Height = 2688, UprightWidth = 1242, WideWidth = 3556;

    private RandomSource _random = null!, _chapterRandom = null!;
    private SKCanvas _canvas = null!;
    private readonly List<SKPicture> _stamps = [];
    private int _earlierViews;

    /// <summary>Width of the sheet: <see cref="UprightWidth"/> or <see cref="WideWidth"/>.</summary>
    protected double Width { get; private set; }

    /// <summary>-1 if the view is painted as written in the code, 1 if it is mirrored.</summary>
    protected int MirrorSign { get; private set; }
    protected Light Light { get; private set; } = null!;

    /// <summary>Colour of the sun, the moon, the stars and their light.</summary>
    protected OklabColor LightColor { get; private set; }

    /// <summary>Colour of white things such as snow, foam and sails. At night it is darker than <see cref="LightColor"/>.</summary>
    protected OklabColor LitWhite { get; private set; }

    /// <summary>Colour of the haze. The farther away things are, the more their colours fade into it.</summary>
    protected OklabColor Haze { get; set; }

    /// <summary>Opacity of a single-coloured veil that covers the finished picture, so that the picture doesn't distract from the board.</summary>
    public virtual double VeilOpacity => 0.10;

    /// <param name="canvas">Must be scaled to the size of the sheet.</param>
    /// <param name="light">Light of the chapter.</param>
    /// <param name="chapterSeed">Random seed of the chapter. All views of the chapter share it, so that soil and leaves have matching colours.</param>
    /// <param name="viewSeed">Random seed of this view alone.</param>
    /// <param name="earlierViews">Number of earlier views of the same kind in the chapter. Each of these views shows a different motif.</param>
    /// <param name="width">Width of the sheet. The height is the same for all widths.</param>
    public void Paint(SKCanvas canvas, Light light, int chapterSeed, int viewSeed, int earlierViews, double width)
    {
        (Width, _earlierViews) = (width, earlierViews);
        (_canvas, _chapterRandom, _random, Light) = (canvas, new RandomSource(chapterSeed), new RandomSource(viewSeed), light);
        (LightColor, LitWhite, Haze) = (light.LightColor, GetLitColor(0.985, 0.02, 90), light.Haze);
        MirrorSign = _random.Chance(0.5f) ? -1 : 1;
        Draw();
        _stamps.ForEach(stamp => stamp.Dispose());
    }

    protected abstract void Draw();

    // Random choices

    protected double Random(double from, double to) => _random.Range((float)from, (float)to);
    protected bool Chance(double probability) => _random.Chance((float)probability);
    protected T PickRandom<T>(params ReadOnlySpan<T> choices) => choices[_random.Range(0, choices.Length)];

    /// <summary>Returns how many things to scatter over this sheet, if an upright sheet has the given number of them.</summary>
    protected int ScaleCount(int count) => (int)Math.Round(count * Width / UprightWidth);

    /// <summary>Returns a random number that depends only on the chapter, so that views of the same kind match each other.</summary>
    protected double ChapterRandom(double from, double to) => _chapterRandom.Range((float)from, (float)to);

    /// <summary>Returns the index of the motif that this view shows. Views of the same kind in a chapter show different motifs in turn.</summary>
    protected int ChooseMotif(int count) => (_chapterRandom.Range(0, count) + _earlierViews) % count;

    /// <summary>Returns the mirrored x coordinate if the view is mirrored, otherwise the given one.</summary>
    protected double FlipX(double x) => MirrorSign < 0 ? x : Width - x;
    protected Point PointAt(double x, double y) => new(FlipX(x), y);

    /// <summary>Returns x coordinates for things in a row, with slightly irregular distances.</summary>
    protected IEnumerable<double> GetRowPositions(int uprightCount, double jitter)
    {
        var count = ScaleCount(uprightCount);
        for (var i = 0; i < count; i++)
            yield return Width * (i + 0.5 + Random(-jitter, jitter)) / count;
    }

    // Colours

    /// <summary>Returns how a colour looks in the light of this view.</summary>
    protected OklabColor GetLitColor(double light, double chroma, double hue) => Light.Illuminate(OklabColor.FromLch(light, chroma, hue));

    /// <summary>Mixes a colour with the haze: 0 returns the haze, and 1 returns the unchanged colour.</summary>
    protected OklabColor AddHaze(OklabColor color, double clarity) => Haze.Mix(color, clarity);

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

    protected void DrawStroke(Outline outline, OklabColor tone, double width, double opacity = 1, double dots = 0, Point offset = default)
    {
        using var path = outline.Build();
        using var dash = dots > 0 ? SKPathEffect.CreateDash([0.1f, (float)dots], 0) : null;
        using var paint = new SKPaint
        {
            IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeWidth = (float)width, StrokeCap = SKStrokeCap.Round,
            StrokeJoin = SKStrokeJoin.Round, ColorF = tone.ToColor(opacity), PathEffect = dash,
        };
        _canvas.Save();
        _canvas.Translate((float)offset.X, (float)offset.Y);
        _canvas.DrawPath(path, paint);
        _canvas.Restore();
    }

    protected void DrawBox(double x, double y, double width, double height, Fill fill, double opacity = 1, double corner = 0)
    {
        var box = SKRect.Create((float)x, (float)y, (float)width, (float)height);
        using var paint = new SKPaint { IsAntialias = true };
        fill.Apply(paint, box, opacity);
        using (paint.Shader)
            _canvas.DrawRoundRect(box, (float)corner, (float)corner, paint);
    }

    protected void DrawDisc(double x, double y, double radius, Fill fill, double opacity = 1, double heightRatio = 1) =>
        DrawShape(new Outline().AddEllipse(x, y, radius, heightRatio), fill, opacity);

    protected void DrawGlow(double x, double y, double radius, OklabColor tone, double opacity, double heightRatio = 1) => DrawDisc(x, y, radius,
        Fill.Radial((0, tone, opacity), (0.35, tone, opacity * 0.55), (0.7, tone, opacity * 0.14), (1, tone, 0)), 1, heightRatio);

    // Composition

    /// <summary>Records a drawing around the origin, so that it can be painted in many places with <see cref="DrawStamp"/>.</summary>
    protected SKPicture RecordStamp(Action draw)
    {
        using var recorder = new SKPictureRecorder();
        var canvas = _canvas;
        _canvas = recorder.BeginRecording(new SKRect(-4000, -4000, 4000, 4000));
        draw();
        _canvas = canvas;
        var stamp = recorder.EndRecording();
        _stamps.Add(stamp);
        return stamp;
    }

    protected void DrawStamp(SKPicture stamp, double x, double y, double size, double turn = 0, bool mirrored = false)
    {
        _canvas.Save();
        _canvas.Translate((float)x, (float)y);
        _canvas.RotateDegrees((float)turn);
        _canvas.Scale((float)(mirrored ? -size : size), (float)size);
        _canvas.DrawPicture(stamp);
        _canvas.Restore();
    }

    protected void DrawRotated(double degrees, double x, double y, Action draw)
    {
        _canvas.Save();
        _canvas.RotateDegrees((float)degrees, (float)x, (float)y);
        draw();
        _canvas.Restore();
    }

    /// <summary>Clips a drawing to an outline.</summary>
    protected void DrawClipped(Outline outline, Action draw)
    {
        using var path = outline.Build();
        _canvas.Save();
        _canvas.ClipPath(path, antialias: true);
        draw();
        _canvas.Restore();
    }

    /// <summary>Paints a landscape, and its reflection in the water below it.</summary>
    protected void DrawWithReflection(double edge, double strength, OklabColor far, OklabColor near, Action land, bool calm = true)
    {
        var picture = RecordStamp(land);
        _canvas.DrawPicture(picture);
        DrawBox(0, edge, Width, Height - edge, Fill.Vertical((0, far), (1, near)));
        using var paint = new SKPaint { ColorF = new SKColorF(0, 0, 0, (float)strength) };
        _canvas.Save();
        _canvas.ClipRect(SKRect.Create(0, (float)edge, (float)Width, (float)(Height - edge)));
        _canvas.SaveLayer(paint);
        _canvas.Translate(0, (float)(2 * edge));
        _canvas.Scale(1, -1);
        _canvas.DrawPicture(picture);
        _canvas.Restore();
        _canvas.Restore();
        if (calm)
            DrawBox(0, edge, Width, Height - edge, Fill.VerticalFade((0, far, 0.15), (0.4, near, 0.55), (1, near, 0.95)));
    }
}
