using Morvane.Rules;

namespace Morvane.Game.DevTools;

/// <summary>Wins or loses levels by tapping tiles on the screen like a player, and moves on to the next level or the dashboard.</summary>
/// <param name="secondsBeforeTap">Seconds to wait before each tap.</param>
internal sealed class LevelPlayer(Pilot pilot, float secondsBeforeTap = 0)
{
    /// <summary>Seconds to wait for an expected change. After that, the game is considered stuck.</summary>
    private const float HangTimeoutSeconds = 20;

    /// <summary>Seconds to wait for another pop-up on the dashboard. After that, no more pop-ups are expected.</summary>
    private const float PopUpTimeoutSeconds = 2.5f;
    private const int MaxLosses = 100;
    private const string CloseAdCommand = "tap close";

    private int _tapCount;

    /// <summary>Plays the current level until it is won, and restarts it after each loss. Throws after <see cref="MaxLosses"/> losses.</summary>
    /// <returns>Message with the number of taps and losses.</returns>
    public string PlayAndDescribeResult()
    {
        for (var losses = 0; losses < MaxLosses; losses++)
        {
            if (TryWinLevel())
                return $"won with {_tapCount} taps after {losses} losses";
            RestartLevel();
        }
        throw new PilotException($"The level was lost {MaxLosses} times");
    }

    /// <returns>Whether the level was won.</returns>
    private bool TryWinLevel()
    {
        if (!pilot.WaitFor(() => Gameplay.playerIsInGameplay, HangTimeoutSeconds))
            throw new PilotException("There is no level to play");
        // If the queue is full, wait until it is known whether the level is lost or continues with a second chance.
        RepeatUntil(GetWaitCommand, static () => !Gameplay.gameFailedQueueIsFull || ScreensManager.Instance is { currentScreenName: E_ScreenName.NoMoreMoves });
        if (Gameplay.gameFailedQueueIsFull)
            return false;
        CloseOpenScreens();
        var board = MorvaneBoardManager.Instance!;
        PickTiles(board);
        if (board.TileCount > 0)
            return false;
        RepeatUntil(GetWaitCommand, () => GameManager.CurrentGameState == E_CurrentGameState.game_result_final);
        return true;
    }

    /// <summary>Picks tiles until the board is empty or the queue is full.</summary>
    private void PickTiles(MorvaneBoardManager board)
    {
        var player = new AutoPlayer(board.levelLoader.Board);
        while (board.TileCount > 0 && !Gameplay.gameFailedQueueIsFull)
        {
            // The board may become empty during this wait, because a triple of art tiles also clears another triple.
            WaitOrThrow(() => !MorvaneBoardManager.ArePicksBlocked || board.TileCount == 0, () => "The tiles can't be taken");
            if (board.TileCount == 0)
                break;
            pilot.Wait(secondsBeforeTap);
            var nextTileIndex = player.ChooseTile([.. Gameplay.tilesCachedQueue.Select(tile => tile.Type)]);
            if (nextTileIndex < 0)
                throw new PilotException("No tile is free");
            var tile = board.levelLoader.AllTiles[nextTileIndex];
            RepeatUntil(() => $"tap {tile.Object.Path}", () => !tile.Active);
            _tapCount++;
        }
    }

    private void RestartLevel() => RepeatUntilNextLevel(() => AdsMediatorManager.Instance.IsAdBeingShown ? CloseAdCommand : "tap Replay");

    /// <summary>Takes tiles of different types until the queue is full.</summary>
    public void LoseLevel()
    {
        WaitOrThrow(() => Gameplay.playerIsInGameplay, static () => "There is no level to lose");
        var board = MorvaneBoardManager.Instance!;
        CloseOpenScreens();
        while (!Gameplay.gameFailedQueueIsFull)
        {
            WaitOrThrow(() => !MorvaneBoardManager.ArePicksBlocked || Gameplay.gameFailedQueueIsFull, () => "The tiles can't be taken");
            var uncoveredTiles = board.levelLoader.AllTiles.Where(static tile => tile.IsUncovered);
            var leastQueuedTile = uncoveredTiles.MinBy(static tile => Gameplay.tilesCachedQueue.Count(queued => queued.Type == tile.Type))
                ?? throw new PilotException("The level can't be lost");
            RepeatUntil(() => $"tap {leastQueuedTile.Object.Path}", () => !leastQueuedTile.Active || Gameplay.gameFailedQueueIsFull);
        }
    }

    private void CloseOpenScreens()
    {
        if (!ScreensManager.IsNothingOpen)
            RepeatUntil(static () => ScreensManager.Instance!.currentScreenName == E_ScreenName.FTUETutorial ? "tap OK" : "key escape",
                static () => ScreensManager.IsNothingOpen);
    }

    /// <summary>Closes the current ad, and waits until it is gone.</summary>
    public void CloseAd() => RepeatUntil(GetWaitCommand, static () => !AdsMediatorManager.Instance.IsAdBeingShown);

    /// <summary>Starts the next level from the dashboard or the results. Closes open screens first.</summary>
    public void StartNextLevel()
    {
        RepeatUntilNextLevel(GetCommandForNextLevel);
        // The level may offer a time limit before it starts: decline it.
        RepeatUntil(() => IsAnyScreenOpen ? "key escape" : GetWaitCommand(), () => Gameplay.playerIsInGameplay);
    }

    private static string GetCommandForNextLevel()
    {
        if (AdsMediatorManager.Instance.IsAdBeingShown)
            return CloseAdCommand;
        if (IsAnyScreenOpen)
            return "key escape";
        return GameManager.CurrentGameState == E_CurrentGameState.dashboard ? "tap PlayButton" : "tap LevelButton";
    }

    /// <summary>Returns to the dashboard from any screen, and closes pop-ups that open there.</summary>
    public void ReturnToDashboard()
    {
        var lastActivitySeconds = pilot.App.Clock.ElapsedSeconds;
        RepeatUntil(GetCommandForDashboard, () =>
        {
            var isQuiet = IsOnDashboard && ButtonLock.IsOpen;
            if (!isQuiet)
                lastActivitySeconds = pilot.App.Clock.ElapsedSeconds;
            return pilot.App.Clock.ElapsedSeconds - lastActivitySeconds > PopUpTimeoutSeconds;
        });
    }

    private static string GetCommandForDashboard()
    {
        var isLoading = GameManager.CurrentGameState == E_CurrentGameState.none;
        return IsOnDashboard || isLoading ? GetWaitCommand() : "key escape";
    }

    private static bool IsOnDashboard => GameManager.CurrentGameState == E_CurrentGameState.dashboard && ScreensManager.IsNothingOpen;
    private static bool IsAnyScreenOpen => ScreensManager.Instance is { AreAllScreensClosed: false };

    /// <summary>Returns a command that closes the current ad. If there is no ad, the command waits for a moment.</summary>
    private static string GetWaitCommand() => AdsMediatorManager.Instance.IsAdBeingShown ? CloseAdCommand : "wait 0.1";

    private void RepeatUntilNextLevel(Func<string> getCommand)
    {
        var previousBoard = MorvaneBoardManager.Instance;
        RepeatUntil(getCommand, () => MorvaneBoardManager.Instance is { } board && board != previousBoard);
    }

    /// <summary>Repeats a command until a condition is met, because the target of the command may be covered or not have appeared yet.</summary>
    private void RepeatUntil(Func<string> getCommand, Func<bool> isDone)
    {
        var lastError = "";
        WaitOrThrow(() =>
        {
            try
            {
                pilot.Execute(getCommand());
            }
            catch (PilotException error) when (error.InnerException is null)
            {
                // The command isn't possible now. An inner exception would be an error of the game itself.
                lastError = error.Message;
            }
            return isDone();
        }, () => $"{getCommand()} does not help. {lastError}");
    }

    private void WaitOrThrow(Func<bool> condition, Func<string> getError)
    {
        if (pilot.WaitFor(condition, HangTimeoutSeconds))
            return;
        var queue = string.Join(' ', Gameplay.tilesCachedQueue.Select(tile => tile.Type));
        throw new PilotException(
            $"{getError()}: {GameManager.CurrentGameState}, {MorvaneBoardManager.Instance?.TileCount} tiles on the board, queue {queue}");
    }
}
