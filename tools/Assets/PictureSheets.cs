using System.Numerics;
using Morvane.Engine;

namespace Morvane.Assets;

/// <summary>Draws all pictures from the built content onto large sheets, each with its name, for visual checks. Uses the same engine as the game.</summary>
internal static class PictureSheets
{
    private const float CellSize = 230, Gap = 16;
    private const int Columns = 10;

    /// <summary>Pixels per unit, as in a window that is 1080 pixels wide: the game's screens are designed with a width of 1242 units.</summary>
    private const float PixelsPerUnit = 1080 / 1242f;

    public static void Draw(string contentFolder, string outputFolder)
    {
        Directory.CreateDirectory(outputFolder);
        foreach (var file in Directory.GetFiles(contentFolder, "*atlas", SearchOption.AllDirectories))
        {
            using var stream = File.OpenRead(file);
            using var atlas = Atlas.Load(stream);
            Draw([.. atlas.Sprites], Path.Combine(outputFolder, Path.GetFileNameWithoutExtension(file) + ".png"));
        }
        var singlePictures = Directory.GetFiles(Path.Combine(contentFolder, "network"), "*.png", SearchOption.AllDirectories).Select(file =>
        {
            using var stream = File.OpenRead(file);
            return Sprite.Create(Path.GetFileNameWithoutExtension(file), Texture.Load(stream), SvgDrawing.PixelsPerUnit);
        });
        Draw([.. singlePictures], Path.Combine(outputFolder, "network.png"));
    }

    private static void Draw(IReadOnlyList<Sprite> sprites, string outputFile)
    {
        var rows = (sprites.Count + Columns - 1) / Columns;
        var size = new Vector2(Columns * (CellSize + Gap), rows * (CellSize + 60));
        using var app = new App(new AppOptions
        {
            Name = "Sheets",
            SimulatedStartTime = DateTime.UnixEpoch,
            MinCanvasSize = (size.X, size.Y),
            DesignSize = (size.X, size.Y),
        });
        app.Camera.ScreenSize = size * PixelsPerUnit;
        app.Camera.BackgroundColor = Color.FromHex("#C3DDD0");
        app.Scenes.Register("Sheet", scene =>
        {
            var grid = scene.AddCanvas("Canvas", "Default").AddPage().AddGrid(Columns, Gap).Fill();
            foreach (var sprite in sprites.OrderBy(sprite => sprite.Name, StringComparer.Ordinal))
            {
                var cell = grid.Rect.AddRect("Cell").Sized(CellSize, CellSize + 60 - Gap);
                var image = cell.AddImage(sprite).Centred(CellSize / 2, CellSize / 2);
                const float MaxSize = CellSize - 30;
                // Enlarge sprites that are measured in world units, and shrink those that don't fit.
                var isInWorldUnits = sprite.Size.X < 5;
                var spriteSize = sprite.Size * (isInWorldUnits ? 200 : 1);
                spriteSize *= MathF.Min(1, MaxSize / MathF.Max(spriteSize.X, spriteSize.Y));
                // Stretch sprites with borders, to show that the borders keep their size.
                var hasBorders = sprite.SliceBorders != default && sprite.SliceBorders.Size.X > sprite.Overhang.Size.X;
                image.Sized(hasBorders ? MaxSize : spriteSize.X, spriteSize.Y);
                cell.AddLabel(sprite.Name, 20, Color.Black).Centred(CellSize / 2, CellSize + 12);
            }
        });
        app.Scenes.Load("Sheet");
        app.Step(0.1f);
        using var picture = app.RenderToImage();
        picture.Save(outputFile);
        Console.WriteLine($"{outputFile}: {sprites.Count} pictures");
    }
}
