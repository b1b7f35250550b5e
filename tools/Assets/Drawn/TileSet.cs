using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;
using SkiaSharp;

namespace Morvane.Assets;

/// <summary>Draws the tiles of a set by placing pictures on a blank tile. The sprites are named after the game's tile types.</summary>
internal sealed class TileSet
{
    /// <summary>Drawing units per world unit. A tile is 155 units wide in the drawings, and takes up 0.7 world units on the board.</summary>
    private const float DrawingUnitsPerWorldUnit = 155 / 0.7f;
    private const float PixelsPerDrawingUnit = 1.2f * SvgDrawing.PixelsPerUnit;

    /// <summary>Area of a whole tile including its rim, in drawing units.</summary>
    private static readonly SKRect TileArea = SKRect.Create(155, 171);

    /// <summary>Area of the picture on a tile, in drawing units.</summary>
    private static readonly SKRect PictureArea = SKRect.Create(16.5f, 11.5f, 122, 122);

    private readonly string _folder, _sharedFolder;
    private readonly Dictionary<string, string> _pictureNameByTileType;

    /// <param name="folder">
    /// Folder with the blank tile and the pictures of the set. If the pictures aren't named after tile types, its map.json assigns them to the types.
    /// </param>
    /// <param name="sharedFolder">Folder with the pictures that all sets share.</param>
    public TileSet(string folder, string sharedFolder)
    {
        _folder = folder;
        _sharedFolder = sharedFolder;
        var map = Path.Combine(folder, "map.json");
        _pictureNameByTileType = File.Exists(map) ? Json.Read<Dictionary<string, string>>(File.ReadAllText(map)) : [];
    }

    public IEnumerable<string> SourceFiles => Directory.GetFiles(_folder).Concat(Directory.GetFiles(_sharedFolder));

    public void WriteAtlas(Stream stream)
    {
        List<Func<Sprite>> parts =
        [
            () => CreateTile("empty_stone"),
            () => CreateSprite("golden_stone", TileArea, canvas =>
            {
                DrawPicture(canvas, GetSharedPicturePath("stone_golden"), TileArea);
                DrawPicture(canvas, GetSharedPicturePath("golden_mark"), PictureArea);
            }),
            () => CreateTile("question_mark", GetSharedPicturePath("question_mark")),
            () => CreateSprite("stone_shadow", TileArea, canvas => DrawPicture(canvas, GetSharedPicturePath("stone_shadow"), null)),
        ];
        for (var shade = 1; shade <= 15; shade++)
        {
            var name = $"shade_{shade}";
            parts.Add(() => CreateSprite(name, TileArea, canvas => DrawPicture(canvas, GetSharedPicturePath(name), null)));
        }
        // For the original set, which has no map.json, also store each picture without a tile. The game itself places these pictures on a blank tile.
        if (_pictureNameByTileType.Count == 0)
            parts.Add(() => CreateSprite("icon_question_mark", PictureArea, canvas => DrawPicture(canvas, GetSharedPicturePath("question_mark"), PictureArea)));
        for (var type = E_TileType.flame; type <= E_TileType.star; type++)
        {
            var name = type.ToString();
            parts.Add(() => CreateTile(name, GetPicturePathForTile(name)));
            if (_pictureNameByTileType.Count == 0)
                parts.Add(() => CreateSprite($"icon_{name}", PictureArea, canvas => DrawPicture(canvas, GetPicturePathForTile(name), PictureArea)));
        }
        var writer = new AtlasWriter();
        foreach (var sprite in parts.AsParallel().Select(part => part()))
            writer.Add(sprite);
        writer.Save(stream);
    }

    /// <summary>Draws five tiles in a fan, for the lists of tile sets.</summary>
    public void DrawPreview(Stream output, IReadOnlyList<string> pictures) => DrawFiveTiles(output, pictures, 900, 300,
        [(116, 166, 1.08f, -9), (784, 166, 1.08f, 9), (276, 146, 1.2f, -4), (624, 146, 1.2f, 5), (450, 142, 1.36f, 0)]);

    /// <summary>Draws five tiles arranged like the dots on a die, for the collections in players' profiles.</summary>
    public void DrawTallPreview(Stream output, IReadOnlyList<string> pictures) => DrawFiveTiles(output, pictures, 322, 380,
        [(95, 104, 0.78f, 0), (227, 104, 0.78f, 0), (95, 282, 0.78f, 0), (227, 282, 0.78f, 0), (161, 193, 0.86f, 0)]);

    /// <param name="placements">
    /// Positions of the first, last, second, fourth and third picture. They are drawn in this order, so that the middle picture lies on top.
    /// </param>
    private void DrawFiveTiles(Stream output, IReadOnlyList<string> pictures, int width, int height, (float X, float Y, float Size, float Degrees)[] placements)
    {
        using var surface = SKSurface.Create(new SKImageInfo((int)(width * SvgDrawing.PixelsPerUnit), (int)(height * SvgDrawing.PixelsPerUnit)));
        var canvas = surface.Canvas;
        canvas.Scale(SvgDrawing.PixelsPerUnit);
        foreach (var (place, picture) in placements.Zip([0, 4, 1, 3, 2], (place, i) => (place, pictures[i])))
        {
            canvas.Save();
            canvas.Translate(place.X, place.Y);
            canvas.RotateDegrees(place.Degrees);
            canvas.Scale(place.Size);
            canvas.Translate(-TileArea.MidX, -TileArea.MidY);
            DrawPicture(canvas, GetSharedPicturePath("stone_shadow"), null);
            DrawPicture(canvas, GetTileSetPicturePath("_stone"), TileArea);
            DrawPicture(canvas, GetTileSetPicturePath(picture), PictureArea);
            canvas.Restore();
        }
        using var image = surface.Snapshot();
        output.Write(image.ToPng());
    }

    private Sprite CreateTile(string name, string? picturePath = null) => CreateSprite(name, TileArea, canvas =>
    {
        DrawPicture(canvas, GetTileSetPicturePath("_stone"), TileArea);
        if (picturePath is not null)
            DrawPicture(canvas, picturePath, PictureArea);
    });

    private static Sprite CreateSprite(string name, SKRect area, Action<SKCanvas> paint)
    {
        var sprite = SvgDrawing.CreateSprite(name, SKRect.Inflate(area, 50, 50), area, PixelsPerDrawingUnit, paint);
        return sprite with
        {
            PixelsPerUnit = PixelsPerDrawingUnit * DrawingUnitsPerWorldUnit,
            Overhang = sprite.Overhang * (1 / DrawingUnitsPerWorldUnit),
        };
    }

    /// <param name="area">Area to which the drawing is scaled. If null, the drawing keeps its own size and position.</param>
    private static void DrawPicture(SKCanvas canvas, string file, SKRect? area)
    {
        using var drawing = new SvgDrawing(file);
        canvas.Save();
        if (area is { } target)
        {
            canvas.Translate(target.Left, target.Top);
            canvas.Scale(target.Width / drawing.ViewBox.Width);
        }
        drawing.DrawOn(canvas);
        canvas.Restore();
    }

    private string GetPicturePathForTile(string tileType)
    {
        var picture = _pictureNameByTileType.Count == 0 ? tileType : _pictureNameByTileType.GetValueOrDefault(tileType);
        return picture is not null && File.Exists(GetTileSetPicturePath(picture))
            ? GetTileSetPicturePath(picture)
            : throw new AssetException(Path.Combine(_folder, "map.json"), $"There is no picture for the tile {tileType}");
    }

    private string GetTileSetPicturePath(string name) => Path.Combine(_folder, name + ".svg");
    private string GetSharedPicturePath(string name) => Path.Combine(_sharedFolder, name + ".svg");
}
