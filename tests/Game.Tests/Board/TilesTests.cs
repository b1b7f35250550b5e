using System.Numerics;
using Morvane.Game.DevTools;
using Morvane.Rules;

namespace Morvane.Game.Tests.Board;

/// <summary>Tests how tiles react to taps, in a test scene with only a board and the queue bar.</summary>
public class TilesTests : IDisposable
{
    private readonly Pilot _pilot = new(TestGame.Options, app =>
    {
        GameStart.CreateManagers(app);
        app.Scenes.Register("Tiles", TilesDemo.Build);
        app.Scenes.Load("Tiles");
    });

    private readonly TilesDemo _demo;

    public TilesTests()
    {
        _demo = _pilot.App.Scenes.Active!.Root.GetBehavioursInTree<TilesDemo>().Single();
        _pilot.Wait(2);
    }

    private App App => _pilot.App;
    private IReadOnlyList<MorvaneTile> Queue => _demo.QueueBar.GetTiles();
    private MorvaneTile FindFreeTile(E_TileType? type = null) => _demo.Tiles.First(tile => tile.IsUncovered && (type ?? tile.Type) == tile.Type);
    private Vector2 GetPixel(MorvaneTile tile) => App.Camera.WorldToScreen(tile.Object.Position);

    private void Tap(MorvaneTile tile)
    {
        App.Pointer.Press(GetPixel(tile));
        _pilot.RunFrame();
        App.Pointer.Release(GetPixel(tile));
    }

    [Fact]
    public void The_size_of_a_tile_does_not_flicker_after_a_shuffle()
    {
        var tile = FindFreeTile();
        App.Tasks.Run(tile.C_ShuffleAnimation(0.2f));
        var sizes = new List<float>();
        for (var frame = 0; frame < 60; frame++)
        {
            _pilot.RunFrame();
            sizes.Add(tile.spritesContainer.LocalScale.X);
        }
        var isGrowing = sizes.Zip(sizes.Skip(1)).Where(static step => step.First != step.Second).Select(static step => step.First < step.Second).ToList();
        var reversalCount = isGrowing.Zip(isGrowing.Skip(1)).Count(static step => step.First != step.Second);
        // The tile grows, shrinks below its normal size, and swings back once.
        Assert.InRange(reversalCount, 1, 3);
    }

    [Fact]
    public void A_tile_is_only_taken_if_the_pointer_is_released_over_it()
    {
        var tile = FindFreeTile();
        var on = GetPixel(tile);
        var off = new Vector2(2, 2);
        App.Pointer.Press(on);
        App.Pointer.Move(off);
        App.Pointer.Release(off);
        _pilot.Wait(1);
        Assert.Empty(Queue);
        Assert.Equal((1, 0), (tile.animableTile.spritesGroupTransform.LocalScale.X, tile.animableTile.spritesGroupTransform.LocalPosition.Y));

        App.Pointer.Press(on);
        _pilot.RunFrame();
        Assert.True(tile.animableTile.spritesGroupTransform.LocalScale.X > 1, "The tile does not rise in the next frame");
        App.Pointer.Move(off);
        App.Pointer.Move(on);
        App.Pointer.Release(on);
        Tap(tile);
        Assert.Equal([tile], Queue);
    }

    [Fact]
    public void Partly_covered_tiles_shake_when_pressed_and_hidden_ones_do_not_react()
    {
        foreach (var tile in _demo.Tiles.Where(tile => !tile.IsUncovered))
        {
            ((IPointerTarget)tile).OnPress(default);
            Assert.Equal(!tile.IsCompletelyCovered, tile.spritesContainer.LocalPosition.X < 0);
            ((IPointerTarget)tile).OnRelease(default);
        }
        Assert.Empty(Queue);
    }

    [Fact]
    public void Hidden_tiles_are_only_drawn_while_a_tile_above_them_moves()
    {
        bool IsDrawn(MorvaneTile tile) => tile.tileSprite.Object.Active;
        var hidden = _demo.Tiles.Where(tile => tile.IsCompletelyCovered).ToList();
        Assert.DoesNotContain(hidden, IsDrawn);
        foreach (var tile in _demo.Tiles.Where(tile => !tile.IsCompletelyCovered))
        {
            App.Pointer.Press(GetPixel(tile));
            _pilot.RunFrame();
            App.Pointer.Move(Vector2.One);
            App.Pointer.Release(Vector2.One);
        }
        Assert.Contains(hidden, IsDrawn);
        _pilot.Wait(2);
        Assert.DoesNotContain(hidden, IsDrawn);
    }

    [Fact]
    public void Animations_go_on_until_the_last_of_two_quick_triples_has_vanished()
    {
        var free = _demo.Tiles.Where(tile => tile.IsUncovered).ToList();
        var a = free.GroupBy(tile => tile.Type).First(group => group.Count() >= 3).Take(3).ToList();
        var b = free.Except(a).Take(3).ToList();
        b.ForEach(tile => tile.ChangeTypeToAIArt());
        foreach (var tile in new[] { a[0], b[0], a[1], b[1], a[2], b[2] })
        {
            Tap(tile);
            _pilot.Wait(0.08f);
        }
        while (Queue.Count > 0)
            _pilot.RunFrame();
        _pilot.Wait(0.12f);
        Assert.True(_demo.QueueBar.AnimationsAreGoingOn);
        _pilot.Wait(0.1f);
        Assert.False(_demo.QueueBar.AnimationsAreGoingOn);
    }

    [Fact]
    public void Quick_taps_all_count_and_a_triple_disappears_after_its_last_tile_has_landed()
    {
        var types = _demo.Tiles.Where(tile => tile.IsUncovered).GroupBy(tile => tile.Type).OrderByDescending(group => group.Count()).ToList();
        MorvaneTile[] a = [.. types[0].Take(3)], b = [.. types[1].Take(2)];
        foreach (var tile in new[] { a[0], b[0], a[1], b[1], a[2] })
        {
            Tap(tile);
            _pilot.Wait(0.08f);
        }
        Assert.Equal([.. a, .. b], Queue);
        _pilot.Wait(0.3f);
        Assert.Equal(5, Queue.Count);
        _pilot.Wait(2);
        Assert.Equal(b, Queue);
        Assert.False(_demo.QueueBar.AnimationsAreGoingOn);
        Assert.Equal([-3 * 0.915f, -2 * 0.915f], b.Select(tile => tile.Object.LocalPosition.X));
        Assert.All(a, tile => Assert.False(tile.Object.Active));
    }

    [Fact]
    public void Tiles_beyond_the_last_slot_of_the_queue_bar_stay_visible()
    {
        while (Queue.Count < TileQueue.Capacity + 2)
            Tap(_demo.Tiles.First(tile => tile.IsUncovered && Queue.Count(queued => queued.Type == tile.Type) < 2));
        _pilot.Wait(1);
        Assert.All(Queue, tile => Assert.InRange(GetPixel(tile).X, 0, App.Camera.ScreenSize.X));
    }

    [Fact]
    public void An_undone_tile_returns_to_its_place_even_if_the_window_was_resized()
    {
        var tile = FindFreeTile();
        var below = _demo.Tiles.Where(other => !other.IsUncovered).ToList();
        Tap(tile);
        _pilot.Wait(0.2f);
        _pilot.Execute("size 900x700", "wait 1", "tap UNDO", "wait 1");
        Assert.Empty(Queue);
        Assert.True(tile.IsUncovered);
        Assert.All(below, other => Assert.False(other.IsUncovered));
        var neighbour = _demo.Tiles.First(other => other != tile && other.TileLayer == tile.TileLayer);
        var step = (tile.Object.Position - neighbour.Object.Position) / tile.Object.Scale;
        var expected = (tile.originalPosition - neighbour.originalPosition) * new Vector2(1, -1) * MorvaneTile.Spacing;
        Assert.True(Vector2.Distance(expected, step) < 0.001f, $"{step} is not {expected}");
        Assert.Equal(1, tile.animableTile.spritesGroupTransform.LocalScale.X, 3);
    }

    [Fact]
    public void Tiles_keep_their_tileset_until_the_selected_one_is_downloaded()
    {
        var tile = FindFreeTile();
        var original = tile.tileSprite.Sprite;
        Settings.selectedTileset = E_TilesetName.candy;
        var load = App.Tasks.Run(ContentPacksManager.Instance.C_LoadSelectedTileset());
        _pilot.Wait(0.5f);
        Assert.False(load.IsRunning);
        Assert.Same(original, tile.tileSprite.Sprite);

        App.Tasks.Run(ContentPacksManager.Instance.C_DownloadTileset(E_TilesetName.candy, () =>
            App.Tasks.Run(ContentPacksManager.Instance.C_LoadSelectedTileset())));
        _pilot.Wait(2);
        Assert.Equal(E_TilesetName.candy, ContentPacksManager.Instance.ActiveTileset);
        Assert.Equal($"{tile.Type}", tile.tileSprite.Sprite!.Name);
        Assert.False(tile.iconSprite.Enabled);
    }

    public void Dispose()
    {
        _pilot.Dispose();
        GC.SuppressFinalize(this);
    }
}
