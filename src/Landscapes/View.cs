using Morvane.Base;
using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>
/// A kind of scenery, such as a beach or a village. It can be painted in any light, and looks different in each place. Views are painted on a sheet
/// that is 2688 units high, with y pointing down. The light comes from the upper left.
/// </summary>
internal abstract partial class View
{
    public const double H = 2688, Upright = 1242, Wide = 3556;

    private RandomSource _chance = null!, _land = null!;
    private SKCanvas _canvas = null!;
    private readonly List<SKPicture> _stamps = [];
    private int _earlier;

    /// <summary>Width of the sheet: <see cref="Upright"/> or <see cref="Wide"/>.</summary>
    protected double W { get; private set; }

    /// <summary>-1 if the view is painted as written in the code, 1 if it is mirrored.</summary>
    protected int Side { get; private set; }
    protected Light Light { get; private set; } = null!;

    /// <summary>Colour of the sun, the moon, the stars and their light.</summary>
    protected Tone White { get; private set; }

    /// <summary>Colour of white things such as snow, foam and sails. At night it is darker than <see cref="White"/>.</summary>
    protected Tone Pale { get; private set; }

    /// <summary>Colour of the haze. The farther away things are, the more their colours fade into it.</summary>
    protected Tone Haze { get; set; }

    /// <summary>Opacity of a single-coloured veil that covers the finished picture, so that the picture doesn't distract from the board.</summary>
    public virtual double Calm => 0.10;

    /// <param name="canvas">Must be scaled to the size of the sheet.</param>
    /// <param name="light">Light of the chapter.</param>
    /// <param name="land">Random seed of the chapter. All views of the chapter share it, so that soil and leaves have matching colours.</param>
    /// <param name="place">Random seed of this view alone.</param>
    /// <param name="earlier">Number of earlier views of the same kind in the chapter. Each of these views shows a different motif.</param>
    /// <param name="width">Width of the sheet. The height is the same for all widths.</param>
    public void Paint(SKCanvas canvas, Light light, int land, int place, int earlier, double width)
    {
        (W, _earlier) = (width, earlier);
        (_canvas, _land, _chance, Light) = (canvas, new RandomSource(land), new RandomSource(place), light);
        (White, Pale, Haze) = (light.White, Own(0.985, 0.02, 90), light.Haze);
        Side = _chance.Chance(0.5f) ? -1 : 1;
        Draw();
        _stamps.ForEach(stamp => stamp.Dispose());
    }

    protected abstract void Draw();

    // Random choices

    protected double Between(double from, double to) => _chance.Range((float)from, (float)to);
    protected bool Chance(double probability) => _chance.Chance((float)probability);
    protected T Any<T>(params ReadOnlySpan<T> choices) => choices[_chance.Range(0, choices.Length)];

    /// <summary>Returns how many things to scatter over this sheet, if an upright sheet has the given number of them.</summary>
    protected int Many(int count) => (int)Math.Round(count * W / Upright);

    /// <summary>Returns a random number that depends only on the chapter, so that views of the same kind match each other.</summary>
    protected double OfLand(double from, double to) => _land.Range((float)from, (float)to);

    /// <summary>Returns the index of the motif that this view shows. Views of the same kind in a chapter show different motifs in turn.</summary>
    protected int Motif(int count) => (_land.Range(0, count) + _earlier) % count;

    /// <summary>Returns the mirrored x coordinate if the view is mirrored, otherwise the given one.</summary>
    protected double X(double x) => Side < 0 ? x : W - x;
    protected Spot At(double x, double y) => new(X(x), y);

    /// <summary>Returns x coordinates for things in a row, with slightly irregular distances.</summary>
    protected IEnumerable<double> Row(int few, double loose)
    {
        var count = Many(few);
        for (var i = 0; i < count; i++)
            yield return W * (i + 0.5 + Between(-loose, loose)) / count;
    }

    // Colours

    /// <summary>Returns how a colour looks in the light of this view.</summary>
    protected Tone Own(double light, double chroma, double hue) => Light.Shine(Tone.Of(light, chroma, hue));

    /// <summary>Mixes a colour with the haze: 0 returns the haze, and 1 returns the unchanged colour.</summary>
    protected Tone Air(Tone own, double near) => Haze.Mix(own, near);

    // Shapes

    protected void Shape(Trace trace, Fill fill, double opacity = 1, double down = 0)
    {
        using var path = trace.Path();
        using var paint = new SKPaint { IsAntialias = true };
        fill.Apply(paint, path.Bounds, opacity);
        using (paint.Shader)
        {
            if (down != 0)
                _canvas.Translate(0, (float)down);
            _canvas.DrawPath(path, paint);
            if (down != 0)
                _canvas.Translate(0, (float)-down);
        }
    }

    protected void Stroke(Trace trace, Tone tone, double width, double opacity = 1, double dots = 0, Spot moved = default)
    {
        using var path = trace.Path();
        using var dash = dots > 0 ? SKPathEffect.CreateDash([0.1f, (float)dots], 0) : null;
        using var paint = new SKPaint
        {
            IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeWidth = (float)width, StrokeCap = SKStrokeCap.Round,
            StrokeJoin = SKStrokeJoin.Round, ColorF = tone.ToColor(opacity), PathEffect = dash,
        };
        _canvas.Save();
        _canvas.Translate((float)moved.X, (float)moved.Y);
        _canvas.DrawPath(path, paint);
        _canvas.Restore();
    }

    protected void Box(double x, double y, double width, double height, Fill fill, double opacity = 1, double corner = 0)
    {
        var box = SKRect.Create((float)x, (float)y, (float)width, (float)height);
        using var paint = new SKPaint { IsAntialias = true };
        fill.Apply(paint, box, opacity);
        using (paint.Shader)
            _canvas.DrawRoundRect(box, (float)corner, (float)corner, paint);
    }

    protected void Disc(double x, double y, double radius, Fill fill, double opacity = 1, double flat = 1) =>
        Shape(new Trace().Disc(x, y, radius, flat), fill, opacity);

    protected void Glow(double x, double y, double radius, Tone tone, double opacity, double flat = 1) => Disc(x, y, radius,
        Fill.Round((0, tone, opacity), (0.35, tone, opacity * 0.55), (0.7, tone, opacity * 0.14), (1, tone, 0)), 1, flat);

    // Composition

    /// <summary>Records a drawing around the origin, so that it can be painted in many places with <see cref="Put"/>.</summary>
    protected SKPicture Stamp(Action draw)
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

    protected void Put(SKPicture stamp, double x, double y, double size, double turn = 0, bool mirrored = false)
    {
        _canvas.Save();
        _canvas.Translate((float)x, (float)y);
        _canvas.RotateDegrees((float)turn);
        _canvas.Scale((float)(mirrored ? -size : size), (float)size);
        _canvas.DrawPicture(stamp);
        _canvas.Restore();
    }

    protected void Turned(double degrees, double x, double y, Action draw)
    {
        _canvas.Save();
        _canvas.RotateDegrees((float)degrees, (float)x, (float)y);
        draw();
        _canvas.Restore();
    }

    /// <summary>Clips a drawing to an outline.</summary>
    protected void Inside(Trace outline, Action draw)
    {
        using var path = outline.Path();
        _canvas.Save();
        _canvas.ClipPath(path, antialias: true);
        draw();
        _canvas.Restore();
    }

    /// <summary>Paints a landscape, and its reflection in the water below it.</summary>
    protected void Mirrored(double edge, double strength, Tone far, Tone near, Action land, bool calm = true)
    {
        var picture = Stamp(land);
        _canvas.DrawPicture(picture);
        Box(0, edge, W, H - edge, Fill.Down((0, far), (1, near)));
        using var paint = new SKPaint { ColorF = new SKColorF(0, 0, 0, (float)strength) };
        _canvas.Save();
        _canvas.ClipRect(SKRect.Create(0, (float)edge, (float)W, (float)(H - edge)));
        _canvas.SaveLayer(paint);
        _canvas.Translate(0, (float)(2 * edge));
        _canvas.Scale(1, -1);
        _canvas.DrawPicture(picture);
        _canvas.Restore();
        _canvas.Restore();
        if (calm)
            Box(0, edge, W, H - edge, Fill.Veil((0, far, 0.15), (0.4, near, 0.55), (1, near, 0.95)));
    }
}
