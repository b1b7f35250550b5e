using System.Numerics;
using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Levels;

/// <summary>Draws several levels side by side in one picture. Each level looks as in the game, and has its name below.</summary>
internal sealed class LevelSheet : IDisposable
{
    /// <summary>Width and height of the space for each level, in tiles.</summary>
    private static readonly Vector2 CellSize = new(8.8f, 10.9f);

    private readonly Atlas _atlas;
    private readonly float _tileWidth;

    /// <param name="contentFolder">Folder with the game's built content.</param>
    /// <param name="tileWidth">Distance between neighbouring tiles, in pixels.</param>
    public LevelSheet(string contentFolder, float tileWidth)
    {
        _tileWidth = tileWidth;
        using var file = File.OpenRead(Path.Combine(contentFolder, "content/Assets/_ROOT/Sprites/00_Atlases/Tilesets/Atlas_Tileset_original.spriteatlas"));
        _atlas = Atlas.Load(file);
    }

    public void Save(string file, IReadOnlyList<(string Name, LevelStructure Level)> levels)
    {
        const int columns = 10;
        var cell = CellSize * _tileWidth;
        var size = cell * new Vector2(columns, (levels.Count + columns - 1) / columns);
        using var app = new App(new AppOptions
        {
            Name = "Levels",
            SimulatedStartTime = DateTime.UnixEpoch,
            MinCanvasSize = (size.X, size.Y),
            DesignSize = (size.X, size.Y),
        });
        app.Camera.ScreenSize = size;
        app.Camera.BackgroundColor = Color.FromHex("#CDE3DF");
        app.Scenes.Register("Sheet", scene =>
        {
            var page = scene.AddCanvas("Canvas", "Default").AddPage();
            for (var i = 0; i < levels.Count; i++)
            {
                var centre = new Vector2(i % columns + 0.5f, i / columns + 0.5f) * cell;
                AddLevel(page, levels[i].Level, centre - new Vector2(0, 0.2f * _tileWidth));
                page.AddLabel(levels[i].Name, 0.45f * _tileWidth, Color.FromHex("#4B3563")).Centred(centre.X, centre.Y + cell.Y / 2 - 0.3f * _tileWidth);
            }
        });
        app.Scenes.Load("Sheet");
        app.Step(0.1f);
        using var picture = app.RenderToImage();
        picture.Save(file);
    }

    private void AddLevel(UIRect page, LevelStructure level, Vector2 levelCentre)
    {
        var board = new Board(level);
        var random = new RandomSource(board.TileCount);
        var triples = new LevelIcons(300, true, 12, random).GetSymbolPairsToUse(board.TileCount, 0);
        new Dealer(board, DifficultySetting.Easy, random).Deal(triples);
        foreach (var layer in Enumerable.Range(0, board.TileCount).GroupBy(tile => board.Layout[tile].Layer))
        {
            foreach (var tile in layer)
                AddSprite("stone_shadow", tile);
            foreach (var tile in layer.Where(tile => !board.RemainingTiles.IsHidden(tile)))
            {
                AddSprite(board[tile].type.ToString(), tile);
                if (board.RemainingTiles.GetCoveredQuartersMask(tile) is > 0 and var shade)
                    AddSprite($"shade_{shade}", tile);
            }
        }

        void AddSprite(string name, int tile)
        {
            var sprite = _atlas[name]!;
            // Scale the tile so that it touches its neighbours.
            var size = sprite.Size * (_tileWidth / sprite.Size.X);
            var centre = levelCentre + board.Layout[tile].Centre * _tileWidth;
            page.AddImage(sprite).Centred(centre.X, centre.Y).Sized(size.X, size.Y);
        }
    }

    public void Dispose() => _atlas.Dispose();
}
