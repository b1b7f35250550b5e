using Morvane.Rules;

namespace Morvane.Game.DevTools;

/// <summary>
/// Plays the open level to its end as a person would: with taps alone, and a look at the board before each of them. After a loss it
/// plays the level again.
/// </summary>
/// <param name="pause">Seconds that it looks at the board before each tap.</param>
internal sealed class LevelPlayer(Pilot pilot, float pause = 0)
{
    /// <summary>A player who sees nothing happen for so many seconds thinks that the game hangs.</summary>
    private const float Patience = 20;

    /// <summary>Seconds after which nothing more opens by itself at home.</summary>
    private const float Reticence = 2.5f;
    private const int MostLosses = 100;

    private int _taps;

    /// <returns>What came of it.</returns>
    public string Play()
    {
        for (var losses = 0; losses < MostLosses; losses++)
        {
            if (PlayOnce())
                return $"won with {_taps} taps after {losses} losses";
            BeginAgain();
        }
        throw new PilotException($"The level was lost {MostLosses} times");
    }

    /// <returns>Whether it was won.</returns>
    private bool PlayOnce()
    {
        if (!pilot.WaitFor(() => Gameplay.playerIsInGameplay, Patience))
            throw new PilotException("There is no level to play");
        var board = MorvaneBoardManager.Instance!;
        var player = new AutoPlayer(board.levelLoader.Board);
        // Whoever was here before has lost it, unless he has just bought another chance.
        Try(PassTime, static () => !Gameplay.gameFailedQueueIsFull || ScreensManager.Instance is { currentScreenName: E_ScreenName.NoMoreMoves });
        if (Gameplay.gameFailedQueueIsFull)
            return false;
        CloseWindow();
        while (board.TileCount > 0 && !Gameplay.gameFailedQueueIsFull)
        {
            // Three pictures alike take others with them, perhaps the last ones.
            Expect(() => !MorvaneBoardManager.TilesRest || board.TileCount == 0, () => "The tiles can't be taken");
            if (board.TileCount == 0)
                break;
            pilot.Wait(pause);
            var next = player.Choose([.. Gameplay.tilesCachedQueue.Select(tile => tile.Type)]);
            if (next < 0)
                throw new PilotException("No tile is free");
            var tile = board.levelLoader.AllTiles[next];
            Try(() => $"tap {tile.Object.Path}", () => !tile.Active);
            _taps++;
        }
        if (board.TileCount > 0)
            return false;
        Try(PassTime, () => GameManager.CurrentGameState == E_CurrentGameState.game_result_final);
        return true;
    }

    /// <summary>Takes tiles of other and other kinds, until the queue is full.</summary>
    public void Lose()
    {
        Expect(() => Gameplay.playerIsInGameplay, static () => "There is no level to lose");
        var board = MorvaneBoardManager.Instance!;
        CloseWindow();
        while (!Gameplay.gameFailedQueueIsFull)
        {
            Expect(() => !MorvaneBoardManager.TilesRest || Gameplay.gameFailedQueueIsFull, () => "The tiles can't be taken");
            var free = board.levelLoader.AllTiles.Where(static tile => tile.IsUncovered);
            var other = free.MinBy(static tile => Gameplay.tilesCachedQueue.Count(queued => queued.Type == tile.Type))
                ?? throw new PilotException("The level can't be lost");
            Try(() => $"tap {other.Object.Path}", () => !other.Active || Gameplay.gameFailedQueueIsFull);
        }
    }

    /// <summary>Until it has gone.</summary>
    public void PassAd() => Try(PassTime, static () => !AdsMediatorManager.Instance.IsAdBeingShown);

    /// <summary>From home or from the results into the next level. What has opened over them is closed first.</summary>
    public void GoOn()
    {
        WaitForNextLevel(() => AdsMediatorManager.Instance.IsAdBeingShown ? PassTime() : SomethingIsOpen ? "key escape"
            : GameManager.CurrentGameState == E_CurrentGameState.dashboard ? "tap PlayButton" : "tap LevelButton");
        // It may offer a race against the clock first.
        Try(() => SomethingIsOpen ? "key escape" : PassTime(), () => Gameplay.playerIsInGameplay);
    }

    private void CloseWindow()
    {
        if (ScreensManager.Instance is { AreAllScreensClosed: false } screens)
            Try(() => screens.currentScreenName == E_ScreenName.FTUETutorial ? "tap OK" : "key escape", () => screens.AreAllScreensClosed);
    }

    /// <summary>From wherever the player is, until he is left alone there. What opens by itself is closed.</summary>
    public void ComeHome()
    {
        var quietSince = pilot.App.Clock.Seconds;
        Try(() => IsAtHome || GameManager.CurrentGameState == E_CurrentGameState.none ? PassTime() : "key escape", () =>
        {
            if (!IsAtHome || !Gate.IsOpen)
                quietSince = pilot.App.Clock.Seconds;
            return pilot.App.Clock.Seconds - quietSince > Reticence;
        });
    }

    /// <summary>What there is to do while something goes on by itself: an ad may come between, and goes when it is closed.</summary>
    private static string PassTime() => AdsMediatorManager.Instance.IsAdBeingShown ? "tap close" : "wait 0.1";

    private static bool IsAtHome => GameManager.CurrentGameState == E_CurrentGameState.dashboard && ScreensManager.IsFree;
    private static bool SomethingIsOpen => ScreensManager.Instance is { AreAllScreensClosed: false };

    private void BeginAgain() => WaitForNextLevel(() => AdsMediatorManager.Instance.IsAdBeingShown ? PassTime() : "tap Replay");

    private void WaitForNextLevel(Func<string> deed)
    {
        var last = MorvaneBoardManager.Instance;
        Try(deed, () => MorvaneBoardManager.Instance is { } board && board != last);
    }

    /// <summary>Does it until it works: something may lie over a thing for a moment, or it comes a little later than its window.</summary>
    private void Try(Func<string> deed, Func<bool> worked)
    {
        var why = "";
        Expect(() =>
        {
            try
            {
                pilot.Do(deed());
            }
            catch (PilotException obstacle) when (obstacle.InnerException is null)
            {
                why = obstacle.Message;
            }
            return worked();
        }, () => $"{deed()} does not help. {why}");
    }

    private void Expect(Func<bool> condition, Func<string> complaint)
    {
        if (!pilot.WaitFor(condition, Patience))
            throw new PilotException($"{complaint()}: {GameManager.CurrentGameState}, {MorvaneBoardManager.Instance?.TileCount} tiles on the board, queue "
                + $"{string.Join(' ', Gameplay.tilesCachedQueue.Select(tile => tile.Type))}");
    }
}
