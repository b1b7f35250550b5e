using System.IO.Enumeration;
using Morvane.Engine;
using SkiaSharp;

namespace Morvane.Assets;

/// <summary>What the files themselves can't say, by the names of pictures; a star stands for any ending.</summary>
internal sealed class PictureSettings
{
    /// <summary>Left, top, right and bottom borders that keep their width when the picture is stretched.</summary>
    public Dictionary<string, float[]> Borders = [];

    /// <summary>How many pixels it gets, as a part of the usual: 2 for one that is shown twice as large as drawn, 0.5 for a soft one.</summary>
    public Dictionary<string, float> Detail = [];

    /// <summary>Cut to a circle.</summary>
    public List<string> Round = [];

    public Edges BordersOf(string name) => Find(Borders, name) is [var left, var top, var right, var bottom]
        ? new Edges(left, top, right, bottom)
        : default;

    public float ScaleOf(string name) => Drawing.Density * (Find(Detail, name) is > 0 and var times ? times : 1);

    public bool IsRound(string name) => Round.Exists(pattern => FileSystemName.MatchesSimpleExpression(pattern, name));

    private static T? Find<T>(Dictionary<string, T> table, string name) =>
        table.FirstOrDefault(entry => FileSystemName.MatchesSimpleExpression(entry.Key, name)).Value;
}

/// <summary>A folder of pictures that are packed together, because the same screens show them.</summary>
internal sealed class PictureFolder(string folder, PictureSettings settings)
{
    public string Name { get; } = Path.GetFileName(folder);

    /// <summary>All of them, also those in folders below: these only keep order.</summary>
    public IReadOnlyList<string> Files { get; } =
        [.. Directory.GetFiles(folder, "*.svg", SearchOption.AllDirectories).Order(StringComparer.Ordinal)];

    /// <summary>All that the built file depends on: also pictures of other folders that those here show.</summary>
    public IEnumerable<string> Sources => Files.Concat(Files.SelectMany(Drawing.LinksOf).Where(File.Exists)).Distinct();

    public void Pack(Stream stream)
    {
        var writer = new AtlasWriter();
        foreach (var sprite in Files.AsParallel().Select(Draw))
            writer.Add(sprite);
        writer.Save(stream);
    }

    private Sprite Draw(string file)
    {
        var name = Path.GetFileNameWithoutExtension(file);
        using var drawing = new Drawing(file);
        var sprite = Drawing.Paint(name, drawing.Box, drawing.Place, settings.ScaleOf(name), canvas =>
        {
            if (settings.IsRound(name))
                canvas.ClipRoundRect(new SKRoundRect(drawing.Place, drawing.Place.MidX), antialias: true);
            drawing.DrawOn(canvas);
        });
        var borders = settings.BordersOf(name);
        return borders == default ? sprite : sprite with { Slices = sprite.Overhang + borders };
    }
}
