using System.Numerics;
using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;
using SkiaSharp;

namespace Morvane.Game;

/// <summary>Preview of a level's board, in which all tiles are blank.</summary>
public sealed class LevelBoardPreview : Visual
{
    /// <summary>Passed to <see cref="GeneratePreview"/> instead of a level number to show no preview.</summary>
    public const int None = -1;

    /// <summary>
    /// Distance between columns and between rows, in design units. Rows are closer together than a tile is high, so each tile covers the
    /// lower edge of the tile behind it.
    /// </summary>
    private static readonly Vector2 TileSpacing = new(43, 41);

    private TaskSlot _generationHandle = null!;

    /// <summary>Positions of the tiles in drawing order, in columns and rows.</summary>
    private List<Vector2> _previewTiles = [];

    public override Box Bounds => Rect.Bounds;

    protected override void OnCreated() => _generationHandle = new TaskSlot(App);

    protected override void OnDisabled() => ClearTiles();

    /// <param name="completed">Called when the preview appears.</param>
    public void GeneratePreview(int level, Action? completed = null)
    {
        ClearTiles();
        if (level != None)
            _generationHandle.Run(() => C_GeneratePreview(level, completed), owner: Object);
    }

    public void ClearTiles()
    {
        _generationHandle.Kill();
        App.Tweens.Kill(this);
        _previewTiles = [];
        Color = Color.Clear;
    }

    private IEnumerator<Wait> C_GeneratePreview(int level, Action? completed)
    {
        // Master levels reuse the boards of other levels.
        var boardLevel = MasterLevelTable.GetLevelWithSameBoard(level);
        var file = App.Content.Load<string>(LevelGenerator.GetLevelAssetAddress(boardLevel));
        string? levelText;
        try
        {
            yield return Wait.Until(() => file.IsDone);
            levelText = file.Asset;
        }
        finally
        {
            // Also release the file if the card is scrolled out of view while it loads.
            file.Release();
        }
        if (!Json.TryRead<LevelStructure>(levelText ?? "", out var board))
        {
            // The chapter isn't installed yet, so generate the level. This is fast for a single level.
            var generation = Task.Run(() => LevelGenerator.GenerateLevel(boardLevel));
            yield return Wait.Until(() => generation.IsCompleted);
            board = generation.Result;
        }
        _previewTiles = GetVisibleTilePositions(board);
        Rect.LocalScale = new Vector2(GetPreviewScale(board));
        Color = Color.White;
        this.FadeTo(1, 0.25f).From(0).SetId($"LevelPreviewFade_{level}");
        completed?.Invoke();
    }

    /// <summary>
    /// Returns the positions of the tiles in drawing order: from the lowest layer to the highest, and within a layer from back to front. Leaves out tiles
    /// that lie exactly on another tile, as they wouldn't change the preview.
    /// </summary>
    internal static List<Vector2> GetVisibleTilePositions(LevelStructure board)
    {
        List<Vector2> positions = [];
        List<Vector2> stonesBelow = [];
        foreach (var layer in board.layers)
        {
            var visibleStones = layer.stones.Where(stone => !stonesBelow.Contains(stone));
            positions.AddRange(visibleStones.OrderBy(stone => stone.Y).ThenBy(stone => stone.X));
            stonesBelow = layer.stones;
        }
        return positions;
    }

    /// <summary>
    /// Scale of the preview. A board whose larger side has 11 columns or rows nearly fills the card. Smaller boards are enlarged, but still look smaller.
    /// </summary>
    internal static float GetPreviewScale(LevelStructure board)
    {
        var stones = board.layers.SelectMany(layer => layer.stones).ToList();
        if (stones.Count == 0)
            return 1;
        var width = (stones.Max(stone => stone.X) - stones.Min(stone => stone.X)) / 10;
        var height = (stones.Max(stone => stone.Y) - stones.Min(stone => stone.Y)) / 10;
        var largerSide = Math.Max(width, height);
        var enlargement = width > height ? 2.4f : 2.3f;
        return Math.Max(0.3f, largerSide + (1 - largerSide) * enlargement - 0.06f);
    }

    protected override void Draw(Painter painter)
    {
        if (PictureAtlases.GetSprite(Picture.tile_silhouette) is not { } tile)
            return;
        foreach (var position in _previewTiles)
        {
            var x = position.X * TileSpacing.X - tile.Size.X / 2;
            var y = position.Y * TileSpacing.Y - tile.Size.Y / 2;
            painter.DrawSprite(tile, SKRect.Create(x, y, tile.Size.X, tile.Size.Y), Color);
        }
    }
}
