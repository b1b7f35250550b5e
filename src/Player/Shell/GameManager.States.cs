using Morvane.Engine;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Player;

/// <summary>The open screens, which determine <see cref="GameManager.CurrentGameState"/>.</summary>
public interface IOpenScreens
{
    /// <summary>State of the topmost open screen with a state of its own; <c>none</c> if there is no such screen.</summary>
    E_CurrentGameState TopState { get; }

    void CloseAllScreens();
}

// Tracks where in the game the player is. The topmost open screen with a state of its own determines the state. Without such a screen, the state is that
// of the dashboard, of a level or of its results.
public sealed partial class GameManager
{
    /// <summary>The dashboard, a level or its results. Becomes the current state when no open screen has a state of its own.</summary>
    private static E_CurrentGameState _stateBehindScreens;

    public static E_CurrentGameState CurrentGameState { get; private set; }
    public static E_CurrentGameState PreviousGameState { get; private set; }

    /// <summary>Raised with the previous and the new state.</summary>
    public static Signal<E_CurrentGameState, E_CurrentGameState> GameStateChanged { get; } = new();

    /// <summary>The screens of the current scene; null if it has none.</summary>
    internal static IOpenScreens? Screens { get; set; }

    /// <summary>
    /// Switches to the dashboard, a level or its results. Closes all screens, except when results appear, as the player hasn't requested that. Ignores
    /// results if the player has already returned to the dashboard.
    /// </summary>
    public void MoveToGameState(E_CurrentGameState newState)
    {
        if (newState is not (none or dashboard or game or game_result or game_result_final or subchapterChange))
            throw new ArgumentException($"{newState} is the state of a screen. Open that screen instead", nameof(newState));
        var isResult = newState is game_result or game_result_final;
        var hasLeftLevel = _stateBehindScreens is none or dashboard;
        if (isResult && hasLeftLevel)
            return;
        var isUnchanged = CurrentGameState == newState;
        _stateBehindScreens = newState;
        if (newState is dashboard or game_result_final)
            FirebaseManager.CrashlyticsCustomKey("gameplay_status", "none");
        if (!isResult)
            Screens?.CloseAllScreens();
        UpdateGameState();
        // Also raise the signal if the state is the same, otherwise nothing would be updated when one level directly follows another.
        if (isUnchanged && newState != none)
            GameStateChanged.Raise(newState, newState);
    }

    /// <summary>Updates <see cref="CurrentGameState"/>. Called whenever a screen was opened or closed.</summary>
    internal static void UpdateGameState()
    {
        var stateOfScreens = Screens?.TopState ?? none;
        var newState = stateOfScreens == none ? _stateBehindScreens : stateOfScreens;
        if (newState == CurrentGameState)
            return;
        PreviousGameState = CurrentGameState;
        CurrentGameState = newState;
        FirebaseManager.CrashlyticsCustomKey("GameState_Current", $"{CurrentGameState}");
        FirebaseManager.CrashlyticsCustomKey("GameState_Previous", $"{PreviousGameState}");
        Log.Breadcrumb($"[GameManager] Game state changed. {PreviousGameState} to {CurrentGameState}");
        if (newState != none)
            GameStateChanged.Raise(PreviousGameState, CurrentGameState);
    }

    /// <summary>Resets the state without raising <see cref="GameStateChanged"/>.</summary>
    private static void ResetState()
    {
        _stateBehindScreens = none;
        Screens?.CloseAllScreens();
        PreviousGameState = none;
        CurrentGameState = none;
    }
}
