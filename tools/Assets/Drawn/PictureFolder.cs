using System.IO.Enumeration;
using Morvane.Engine;
using SkiaSharp;

namespace Morvane.Assets;

/// <summary>
/// Options for pictures that can't be stored in their SVG files. They are read from pictures.json, so the names of the fields are part of the file format.
/// Pictures are listed by name, and "*" matches any characters, as in "pill_*". If several entries match a picture, the first one counts.
/// </summary>
internal sealed class PictureSettings
{
    /// <summary>Widths of the left, top, right and bottom borders, by picture. The borders keep their widths when the picture is stretched.</summary>
    public Dictionary<string, float[]> Borders = [];

    /// <summary>Factors for the resolution, by picture: e.g. 2 if the game shows the picture at twice its size, or 0.5 if it is blurred.</summary>
    public Dictionary<string, float> Detail = [];

    /// <summary>Names of the pictures that are cropped to a circle.</summary>
    public List<string> Round = [];

    public Edges GetBorders(string name) => Find(Borders, name) is [var left, var top, var right, var bottom]
        ? new Edges(left, top, right, bottom)
        : default;

    public float GetPixelsPerUnit(string name) => SvgDrawing.PixelsPerUnit * (Find(Detail, name) is > 0 and var times ? times : 1);

    public bool IsCroppedToCircle(string name) => Round.Exists(pattern => FileSystemName.MatchesSimpleExpression(pattern, name));

    private static T? Find<T>(Dictionary<string, T> table, string name) =>
        table.FirstOrDefault(entry => FileSystemName.MatchesSimpleExpression(entry.Key, name)).Value;
}

/// <summary>A folder of pictures that are packed into one atlas, because the same screens show them.</summary>
internal sealed class PictureFolder(string folder, PictureSettings settings)
{
    public string Name { get; } = Path.GetFileName(folder);

    /// <summary>Paths of all SVG files, including those in subfolders. The subfolders only help to organise the files.</summary>
    public IReadOnlyList<string> Files { get; } =
        [.. Directory.GetFiles(folder, "*.svg", SearchOption.AllDirectories).Order(StringComparer.Ordinal)];

    /// <summary>Paths of all files that the atlas depends on, including pictures from other folders that the SVG files include.</summary>
    public IEnumerable<string> SourceFiles => Files.Concat(Files.SelectMany(SvgDrawing.FindIncludedPictures).Where(File.Exists)).Distinct();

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
        var sprite = SvgDrawing.CreateSprite(name, drawing.ViewBox, drawing.SpriteBounds, settings.GetPixelsPerUnit(name), canvas =>
        {
            if (settings.IsCroppedToCircle(name))
                canvas.ClipRoundRect(new SKRoundRect(drawing.SpriteBounds, drawing.SpriteBounds.MidX), antialias: true);
            drawing.DrawOn(canvas);
        });
        var borders = settings.GetBorders(name);
        return borders == default ? sprite : sprite with { SliceBorders = sprite.Overhang + borders };
    }
}
