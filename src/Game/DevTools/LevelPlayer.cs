using Morvane.Rules;

namespace Morvane.Game.DevTools;

/// <summary>
/// Plays the open level until it is won. It taps tiles on the screen, like a person,
/// and checks the board before each tap. After a loss, it starts the level again.
/// </summary>
/// <param name="pause">Seconds to wait before each tap.</param>
internal sealed class LevelPlayer(Pilot pilot, float pause = 0)
{
    /// <summary>Seconds to wait for an expected change before the game is considered stuck.</summary>
    private const float Patience = 20;

    /// <summary>Seconds without a new pop-up on the dashboard after which no more are expected.</summary>
    private const float Reticence = 2.5f;
    private const int MostLosses = 100;

    private int _taps;

    /// <returns>Message with the number of taps and losses.</returns>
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

    /// <returns>Whether the level was won.</returns>
    private bool PlayOnce()
    {
        if (!pilot.WaitFor(() => Gameplay.playerIsInGameplay, Patience))
            throw new PilotException("There is no level to play");
        var board = MorvaneBoardManager.Instance!;
        var player = new AutoPlayer(board.levelLoader.Board);
        // The level may be lost already, or about to continue with a second chance: wait until this is clear.
        Try(PassTime, static () => !Gameplay.gameFailedQueueIsFull || ScreensManager.Instance is { currentScreenName: E_ScreenName.NoMoreMoves });
        if (Gameplay.gameFailedQueueIsFull)
            return false;
        CloseWindow();
        while (board.TileCount > 0 && !Gameplay.gameFailedQueueIsFull)
        {
            // A triple of art tiles also clears another triple, which may be the last one on the board.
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

    /// <summary>Takes tiles of different types until the queue is full.</summary>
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

    /// <summary>Closes the current ad, and waits until it is gone.</summary>
    public void PassAd() => Try(PassTime, static () => !AdsMediatorManager.Instance.IsAdBeingShown);

    /// <summary>Starts the next level from the dashboard or the results. Closes open screens first.</summary>
    public void GoOn()
    {
        WaitForNextLevel(() => AdsMediatorManager.Instance.IsAdBeingShown ? PassTime() : SomethingIsOpen ? "key escape"
            : GameManager.CurrentGameState == E_CurrentGameState.dashboard ? "tap PlayButton" : "tap LevelButton");
        // Decline the time limit that the level may offer first.
        Try(() => SomethingIsOpen ? "key escape" : PassTime(), () => Gameplay.playerIsInGameplay);
    }

    private void CloseWindow()
    {
        if (ScreensManager.Instance is { AreAllScreensClosed: false } screens)
            Try(() => screens.currentScreenName == E_ScreenName.FTUETutorial ? "tap OK" : "key escape", () => screens.AreAllScreensClosed);
    }

    /// <summary>Returns to the dashboard from any screen, and closes pop-ups that open there.</summary>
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

    /// <summary>Returns the command that closes the current ad, or waits for a moment if there is none.</summary>
    private static string PassTime() => AdsMediatorManager.Instance.IsAdBeingShown ? "tap close" : "wait 0.1";

    private static bool IsAtHome => GameManager.CurrentGameState == E_CurrentGameState.dashboard && ScreensManager.IsFree;
    private static bool SomethingIsOpen => ScreensManager.Instance is { AreAllScreensClosed: false };

    private void BeginAgain() => WaitForNextLevel(() => AdsMediatorManager.Instance.IsAdBeingShown ? PassTime() : "tap Replay");

    private void WaitForNextLevel(Func<string> deed)
    {
        var last = MorvaneBoardManager.Instance;
        Try(deed, () => MorvaneBoardManager.Instance is { } board && board != last);
    }

    /// <summary>Repeats a command until it has worked: its target may be covered for a moment, or appear later than the screen.</summary>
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
