using System.IO.Enumeration;
using Morvane.Engine;
using SkiaSharp;

namespace Morvane.Assets;

/// <summary>
/// Settings for pictures that can't be stored in their SVG files. The keys are names of pictures, and may contain wildcards, as in "pill_*".
/// </summary>
internal sealed class PictureSettings
{
    /// <summary>Widths of the left, top, right and bottom borders. The borders keep their size when the picture is stretched.</summary>
    public Dictionary<string, float[]> Borders = [];

    /// <summary>Factors for the resolution, e.g. 2 for a picture that is shown at twice its size, or 0.5 for a blurred one.</summary>
    public Dictionary<string, float> Detail = [];

    /// <summary>Pictures that are cropped to a circle.</summary>
    public List<string> Round = [];

    public Edges GetBorders(string name) => Find(Borders, name) is [var left, var top, var right, var bottom]
        ? new Edges(left, top, right, bottom)
        : default;

    public float GetScale(string name) => SvgDrawing.PixelsPerUnit * (Find(Detail, name) is > 0 and var times ? times : 1);

    public bool IsRound(string name) => Round.Exists(pattern => FileSystemName.MatchesSimpleExpression(pattern, name));

    private static T? Find<T>(Dictionary<string, T> table, string name) =>
        table.FirstOrDefault(entry => FileSystemName.MatchesSimpleExpression(entry.Key, name)).Value;
}

/// <summary>A folder of pictures that are packed into one atlas, because the same screens show them.</summary>
internal sealed class PictureFolder(string folder, PictureSettings settings)
{
    public string Name { get; } = Path.GetFileName(folder);

    /// <summary>All SVG files, including those in subfolders. The subfolders only help to organise the files.</summary>
    public IReadOnlyList<string> Files { get; } =
        [.. Directory.GetFiles(folder, "*.svg", SearchOption.AllDirectories).Order(StringComparer.Ordinal)];

    /// <summary>All files that the atlas depends on, including embedded pictures from other folders.</summary>
    public IEnumerable<string> Sources => Files.Concat(Files.SelectMany(SvgDrawing.FindEmbeddedFiles).Where(File.Exists)).Distinct();

    public void WriteAtlas(Stream stream)
    {
        var writer = new AtlasWriter();
        foreach (var sprite in Files.AsParallel().Select(CreateSprite))
            writer.Add(sprite);
        writer.Save(stream);
    }

    private Sprite CreateSprite(string file)
    {
        var name = Path.GetFileNameWithoutExtension(file);
        using var drawing = new SvgDrawing(file);
        var sprite = SvgDrawing.CreateSprite(name, drawing.ViewBox, drawing.Frame, settings.GetScale(name), canvas =>
        {
            if (settings.IsRound(name))
                canvas.ClipRoundRect(new SKRoundRect(drawing.Frame, drawing.Frame.MidX), antialias: true);
            drawing.DrawOn(canvas);
        });
        var borders = settings.GetBorders(name);
        return borders == default ? sprite : sprite with { SliceBorders = sprite.Overhang + borders };
    }
}
