using Morvane.Base;

namespace Morvane.Landscapes;

/// <summary>
/// Paints a landscape, such as a beach or a village. It can be painted in any light, and looks different for each random seed. Each kind of landscape
/// derives a class. All of them share the classes that paint the sky, plants and the like.
/// </summary>
internal abstract class Landscape : Painter
{
    /// <summary>Source of the random numbers that are the same for all pictures of this kind in the chapter.</summary>
    private readonly RandomSource _chapterRandom;
    private readonly int _indexAmongSameKind;

    protected Landscape(Painting painting) : base(painting)
    {
        _chapterRandom = new RandomSource(painting.ChapterSeed);
        _indexAmongSameKind = painting.IndexAmongSameKind;
        Sky = new Sky(this);
        Water = new Water(this);
        Mountains = new Mountains(this);
        Plants = new Plants(this);
        Buildings = new Buildings(this);
    }

    protected Sky Sky { get; }
    protected Water Water { get; }
    protected Mountains Mountains { get; }
    protected Plants Plants { get; }
    protected Buildings Buildings { get; }

    /// <summary>Opacity of the colour that is painted over the finished picture, so that the picture doesn't distract from the board.</summary>
    public virtual double OverlayOpacity => 0.10;

    /// <summary>Paints the whole picture.</summary>
    public abstract void Draw();

    /// <summary>
    /// Returns a random number from a sequence that only depends on the chapter. Pictures of the same kind in a chapter get the same numbers, so that
    /// their colours match.
    /// </summary>
    protected double GetRandomForChapter(double from, double to) => _chapterRandom.Range((float)from, (float)to);

    /// <summary>
    /// Returns the index of the motif that this picture shows, e.g. 0 for a windmill or 1 for a farm. Within a chapter, each picture of the same kind
    /// shows the next motif.
    /// </summary>
    protected int ChooseMotifIndex(int motifCount) => (_chapterRandom.Range(0, motifCount) + _indexAmongSameKind) % motifCount;

    /// <summary>Mirrors an x coordinate if the picture is mirrored. Otherwise returns it unchanged.</summary>
    protected double FlipX(double x) => LeftDirectionX < 0 ? x : Width - x;
    protected Point FlipPoint(double x, double y) => new(FlipX(x), y);

    /// <summary>Mirrors a line if the picture is mirrored. Its points stay sorted from left to right.</summary>
    protected Point[] FlipLine(Point[] line) =>
        LeftDirectionX < 0 ? line : [.. Enumerable.Reverse(line).Select(point => FlipPoint(point.X, point.Y))];

    /// <summary>
    /// Returns the x coordinates of objects that stand in a row across the picture, at slightly irregular distances. The coordinates are computed lazily,
    /// so their random numbers alternate with those that the caller draws for each object.
    /// </summary>
    /// <param name="countInPortrait">Number of objects in a portrait picture. A wide picture has more.</param>
    /// <param name="jitter">Largest random offset, as a fraction of the average distance.</param>
    protected IEnumerable<double> GetXCoordinatesInRow(int countInPortrait, double jitter)
    {
        var count = ScaleCountToWidth(countInPortrait);
        for (var i = 0; i < count; i++)
            yield return Width * (i + 0.5 + GetRandom(-jitter, jitter)) / count;
    }

    /// <summary>Returns the colour of lamps and lit windows. Unlike most colours, it is as bright at night as by day.</summary>
    protected static OklabColor GetLampColor(double hue = 78) => OklabColor.FromLch(0.86, 0.125, hue);

    /// <summary>Paints a hill with a light edge along its crest, like a shape cut out of paper.</summary>
    /// <param name="edgeLightness">How much lighter than the hill the edge is. 0 for no edge.</param>
    protected void DrawHill(IReadOnlyList<Point> crest, OklabColor topColor, OklabColor bottomColor, double bottom = Height + 10, double edgeLightness = 0.035)
    {
        var hasEdge = edgeLightness > 0;
        if (hasEdge)
        {
            // Paint a lighter shape first. The hill is painted over it, but slightly further down, so that only the upper edge of the lighter shape stays
            // visible.
            var lowestPointOfCrest = crest.Max(point => point.Y);
            DrawShape(Outline.Below(crest, Math.Min(bottom, lowestPointOfCrest + 60)), topColor.Lighten(edgeLightness));
        }
        DrawShape(Outline.Below(crest, bottom), Fill.Vertical((0, topColor), (1, bottomColor)), offsetY: hasEdge ? 9 : 0);
    }

    /// <summary>Paints a round stone.</summary>
    /// <param name="width">Half the width of the stone.</param>
    /// <param name="moss">Colour of the moss on the stone. Null for no moss.</param>
    protected void DrawStone(double x, double y, double width, OklabColor color, OklabColor? moss = null)
    {
        var stone = Outline.Around(x, y, width)
            .MoveTo(-1, 0)
            .CurveTo((-0.95, -0.5), (-0.5, -0.72), (-0.05, -0.70))
            .CurveTo((0.55, -0.68), (0.95, -0.35), (1, 0))
            .CurveTo((0, 0.14), (-1, 0))
            .Close();
        DrawShape(stone, Fill.Vertical((0, color.Lighten(0.06)), (1, color.Lighten(-0.05))));
        if (moss is { } mossColor)
        {
            var mossOutline = Outline.Around(x, y, width)
                .MoveTo(-0.88, -0.34)
                .CurveTo((-0.75, -0.6), (-0.45, -0.75), (-0.05, -0.73))
                .CurveTo((0.45, -0.72), (0.75, -0.5), (0.86, -0.32))
                .CurveTo((0.6, -0.42), (0.4, -0.28))
                .CurveTo((0.1, -0.5), (-0.25, -0.24))
                .CurveTo((-0.6, -0.45), (-0.88, -0.34))
                .Close();
            DrawShape(mossOutline, mossColor);
        }
    }
}
