using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Where the player is, as one state of the whole game. Screens opened above a root state (dashboard, level, results) are stacked, so
/// that closing them leads back the way the player came.
/// </summary>
public sealed partial class GameManager
{
    /// <summary>The root first; empty while nothing lies above it.</summary>
    private readonly List<E_CurrentGameState> _currentGameStateQueue = [];

    public static E_CurrentGameState CurrentGameState { get; private set; }
    public static E_CurrentGameState PreviousGameState { get; private set; }

    /// <summary>From the first state to the second.</summary>
    public static Signal<E_CurrentGameState, E_CurrentGameState> GameStateChanged { get; } = new();

    /// <summary>Goes there directly. What is stacked above the target is left behind.</summary>
    public void MoveToGameState(E_CurrentGameState target)
    {
        SetStates(CurrentGameState, target);
        if (target is E_CurrentGameState.dashboard or E_CurrentGameState.game_result_final)
            FirebaseManager.CrashlyticsCustomKey("gameplay_status", "none");
        if (target == E_CurrentGameState.game)
            _currentGameStateQueue.Clear();
        CutBackTo(target);
        DropLoneRoot();
        FirebaseManager.CrashlyticsCustomKey("GameState_Current", $"{CurrentGameState}");
        FirebaseManager.CrashlyticsCustomKey("GameState_Previous", $"{PreviousGameState}");
        Log.Breadcrumb($"[GameManager] Game state changed. {PreviousGameState} to {CurrentGameState}");
        if (target != E_CurrentGameState.none)
            GameStateChanged.Raise(PreviousGameState, CurrentGameState);
    }

    /// <summary>Goes to a state that lies above this one, or back to it if it is stacked already.</summary>
    public void EnqueueGameState(E_CurrentGameState target)
    {
        if (_currentGameStateQueue.Count == 0)
            _currentGameStateQueue.Add(CurrentGameState);
        if (CutBackTo(target))
            SetStates(CurrentGameState, target);
        else
        {
            SetStates(_currentGameStateQueue[^1], target);
            _currentGameStateQueue.Add(target);
        }
        GameStateChanged.Raise(PreviousGameState, CurrentGameState);
    }

    /// <summary>Back to what lies below; nothing happens at the root.</summary>
    public void UndoQueuqueGameState()
    {
        if (_currentGameStateQueue.Count < 2)
            return;
        var top = _currentGameStateQueue[^1];
        _currentGameStateQueue.RemoveAt(_currentGameStateQueue.Count - 1);
        var below = _currentGameStateQueue[^1];
        DropLoneRoot();
        // The level has ended meanwhile.
        if (below == E_CurrentGameState.game && !Gameplay.playerIsInGameplay)
            below = E_CurrentGameState.dashboard;
        SetStates(top, below);
        GameStateChanged.Raise(PreviousGameState, CurrentGameState);
    }

    public void ReturnGameStateToQueueRoot()
    {
        SetStates(CurrentGameState, Root);
        _currentGameStateQueue.Clear();
        GameStateChanged.Raise(PreviousGameState, CurrentGameState);
    }

    /// <summary>Puts the target directly above the root. Nobody hears of it.</summary>
    public void OverrideQueue(E_CurrentGameState target) => SetQueue(Root, target);

    /// <summary>Puts the second directly above the first. Nobody hears of it.</summary>
    public void SetQueue(E_CurrentGameState previous, E_CurrentGameState current)
    {
        SetStates(previous, current);
        _currentGameStateQueue.Clear();
        _currentGameStateQueue.AddRange([previous, current]);
    }

    /// <summary>Nothing is stacked any more.</summary>
    internal void ForgetWay() => _currentGameStateQueue.Clear();

    private E_CurrentGameState Root => _currentGameStateQueue.Count > 0 ? _currentGameStateQueue[0] : CurrentGameState;

    private static void SetStates(E_CurrentGameState previous, E_CurrentGameState current) =>
        (PreviousGameState, CurrentGameState) = (previous, current);

    private bool CutBackTo(E_CurrentGameState target)
    {
        var at = _currentGameStateQueue.IndexOf(target);
        if (at >= 0)
            _currentGameStateQueue.RemoveRange(at + 1, _currentGameStateQueue.Count - at - 1);
        return at >= 0;
    }

    private void DropLoneRoot()
    {
        if (_currentGameStateQueue.Count == 1)
            _currentGameStateQueue.Clear();
    }
}
