using System.Numerics;
using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;
using SkiaSharp;

namespace Morvane.Game;

/// <summary>A level's board in small: a plain tile at every place that can be seen from above.</summary>
public sealed class LevelBoardPreview : Visual
{
    /// <summary>No level: shows nothing.</summary>
    public const int None = -1;

    /// <summary>From one column or row to the next; one hides the foot of the other.</summary>
    private static readonly Vector2 Distance = new(43, 41);

    private TaskSlot _generationHandle = null!;
    private List<Vector2> _previewTiles = [];

    public override Box Bounds => Rect.Bounds;

    protected override void OnCreated() => _generationHandle = new TaskSlot(App);

    protected override void OnDisabled() => ClearTiles();

    /// <param name="done">Called when it appears.</param>
    public void GeneratePreview(int level, Action? done = null)
    {
        ClearTiles();
        if (level != None)
            _generationHandle.Run(() => C_Generate(level, done), bound: Object);
    }

    public void ClearTiles()
    {
        _generationHandle.Kill();
        App.Tweens.Kill(this);
        _previewTiles = [];
        Color = Color.Clear;
    }

    private IEnumerator<Wait> C_Generate(int level, Action? done)
    {
        var number = Masters.BoardOf(level);
        var file = App.Content.Load<string>(LevelMaker.AddressOf(number));
        yield return Wait.Until(() => file.Done);
        if (!Json.TryRead<LevelStructure>(file.Asset ?? "", out var board))
        {
            // Its chapter is not on this device, or not yet. The level alone is made in no time.
            var made = Task.Run(() => LevelMaker.Make(number));
            yield return Wait.Until(() => made.IsCompleted);
            board = made.Result;
        }
        file.Release();
        _previewTiles = [.. VisibleTiles(board)];
        Rect.LocalScale = new Vector2(ScaleOf(board));
        Color = Color.White;
        this.FadeTo(1, 0.25f).From(0).Id($"LevelPreviewFade_{level}");
        done?.Invoke();
    }

    /// <summary>From the bottom up, and in each layer from back to front. One right above another would look the same as that.</summary>
    internal static IEnumerable<Vector2> VisibleTiles(LevelStructure board) => board.layers.SelectMany((layer, index) => layer.stones
        .Where(stone => index == 0 || !board.layers[index - 1].stones.Contains(stone))
        .OrderBy(stone => stone.Y).ThenBy(stone => stone.X));

    /// <summary>Small boards are shown larger, but not as large as the field: a player should see that they are small.</summary>
    internal static float ScaleOf(LevelStructure board)
    {
        var stones = board.layers.SelectMany(layer => layer.stones).ToList();
        if (stones.Count == 0)
            return 1;
        var width = (stones.Max(stone => stone.X) - stones.Min(stone => stone.X)) / 10;
        var height = (stones.Max(stone => stone.Y) - stones.Min(stone => stone.Y)) / 10;
        var larger = Math.Max(width, height);
        return Math.Max(0.3f, larger + (1 - larger) * (width > height ? 2.4f : 2.3f) - 0.06f);
    }

    protected override void Draw(Painter painter)
    {
        if (Art.Sprite(Picture.tile_silhouette) is not { } tile)
            return;
        foreach (var place in _previewTiles)
            painter.DrawSprite(tile, SKRect.Create(place.X * Distance.X - tile.Size.X / 2, place.Y * Distance.Y - tile.Size.Y / 2, tile.Size.X,
                tile.Size.Y), Color);
    }
}
