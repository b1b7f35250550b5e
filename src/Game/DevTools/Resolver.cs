using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Plays the current level while a developer watches. The developer can also pick tiles, because the board is checked before each move. Stops when
/// the level ends or pauses, or when the next tile would fill the queue.
/// </summary>
public sealed class Resolver : Behaviour
{
    public enum Speed { slow, regular, fast, random, custom }

    /// <summary>Minimum and maximum duration of the pause between two tiles, and of holding a tile down, in seconds.</summary>
    private readonly record struct TapTiming(float MinPauseSeconds, float MaxPauseSeconds, float MinHoldSeconds, float MaxHoldSeconds);

    private TaskSlot _playTask = null!;

    /// <summary>Null outside of a level.</summary>
    public static Resolver? Instance { get; private set; }

    public Speed speed { get; set; } = Speed.fast;

    /// <summary>Number of tiles to pick before stopping; 0 for no limit.</summary>
    public int tilesToSelect { get; set; }

    /// <summary>Seconds between two taps at <see cref="Speed.custom"/>.</summary>
    public float timeBetweenTaps { get; set; } = 0.1f;

    /// <summary>Seconds for which a tile is held down at <see cref="Speed.custom"/>.</summary>
    public float timeHoldingTile { get; set; } = 0.05f;

    public bool resolverEnabled => _playTask.IsRunning;

    private static bool CanRunResolver => Gameplay is { playerIsInGameplay: true, Paused: false, gameFailedQueueIsFull: false };

    /// <summary>True if no screen covers the level, and its buttons aren't blocked.</summary>
    private static bool CanTapBoard => ButtonLock.IsOpen && ScreensManager.Instance is { AreAllScreensClosed: true };

    private TapTiming CurrentTapTiming => speed switch
    {
        Speed.slow => new(0.2f, 0.6f, 0.1f, 0.3f),
        Speed.regular => new(0.05f, 0.35f, 0.05f, 0.2f),
        Speed.fast => new(0.01f, 0.2f, 0.01f, 0.1f),
        Speed.random => new(0.01f, 0.6f, 0.01f, 0.3f),
        _ => new(timeBetweenTaps, timeBetweenTaps, timeHoldingTile, timeHoldingTile),
    };

    protected override void OnCreated()
    {
        Instance = this;
        _playTask = new TaskSlot(App);
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    public void ToggleResolver()
    {
        if (resolverEnabled)
            StopResolver();
        else
            _playTask.Run(C_Resolver, owner: Object);
    }

    public void StopResolver() => _playTask.Kill();

    private IEnumerator<Wait> C_Resolver()
    {
        var board = MorvaneBoardManager.Instance!;
        var timing = CurrentTapTiming;
        var player = new AutoPlayer(board.levelLoader.Board);
        yield return Wait.Seconds(0.5f);
        var pickedTileCount = 0;
        while (CanRunResolver && board.TileCount > 0)
        {
            if (tilesToSelect != 0 && pickedTileCount >= tilesToSelect)
                yield break;
            yield return Wait.Seconds(App.Random.Range(timing.MinPauseSeconds, timing.MaxPauseSeconds));
            yield return Wait.Until(() => CanTapBoard && !MorvaneBoardManager.ArePicksBlocked || !CanRunResolver);
            var queue = Gameplay.tilesCachedQueue.ConvertAll(tile => tile.Type);
            var nextTileIndex = player.ChooseTile(queue);
            if (nextTileIndex < 0)
                yield break;
            var nextTileType = board.levelLoader.Board[nextTileIndex].type;
            var completesTriple = queue.Count(type => type == nextTileType) >= 2;
            var fillsQueue = queue.Count >= board.MaxQueueSize - 1 && !completesTriple;
            if (fillsQueue)
                yield break;
            var tile = board.levelLoader.AllTiles[nextTileIndex];
            tile.OnPress(default);
            yield return Wait.Seconds(App.Random.Range(timing.MinHoldSeconds, timing.MaxHoldSeconds));
            tile.OnRelease(default);
            pickedTileCount++;
        }
    }
}
