using Morvane.Engine;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Player;

/// <summary>The open screens, which determine <see cref="GameManager.CurrentGameState"/>.</summary>
public interface IOpenScreens
{
    /// <summary>State of the topmost open screen that has one. Returns none if no open screen has a state.</summary>
    E_CurrentGameState TopState { get; }

    void CloseAllScreens();
}

/// <summary>
/// Tracks where in the game the player is. The state is that of the topmost open screen that has one. If there is none, it is that of the view below
/// all screens: the dashboard, a level or its results.
/// </summary>
public sealed partial class GameManager
{
    private static E_CurrentGameState _baseState;

    public static E_CurrentGameState CurrentGameState { get; private set; }
    public static E_CurrentGameState PreviousGameState { get; private set; }

    /// <summary>Raised with the previous and the new state.</summary>
    public static Signal<E_CurrentGameState, E_CurrentGameState> GameStateChanged { get; } = new();

    /// <summary>Null while the current scene has no screens.</summary>
    internal static IOpenScreens? Screens { get; set; }

    /// <summary>
    /// Changes the view below all screens, and closes the screens. The results of a level don't close any screens, as they appear automatically.
    /// They are skipped if the player has already returned to the dashboard.
    /// </summary>
    public void MoveToGameState(E_CurrentGameState newState)
    {
        if (newState is not (none or dashboard or game or game_result or game_result_final or subchapterChange))
            throw new ArgumentException($"{newState} is a place. Open its screen instead", nameof(newState));
        var isAutomatic = newState is game_result or game_result_final;
        if (isAutomatic && _baseState is none or dashboard)
            return;
        var isUnchanged = CurrentGameState == newState;
        _baseState = newState;
        if (newState is dashboard or game_result_final)
            FirebaseManager.CrashlyticsCustomKey("gameplay_status", "none");
        if (!isAutomatic)
            Screens?.CloseAllScreens();
        UpdateGameState();
        // Also raise the signal if the state is the same. Otherwise, nothing would be updated when one level directly follows another.
        if (isUnchanged && newState != none)
            GameStateChanged.Raise(newState, newState);
    }

    /// <summary>Updates the state. Called whenever a screen was opened or closed.</summary>
    internal static void UpdateGameState()
    {
        var now = Screens is { TopState: not none and var place } ? place : _baseState;
        if (now == CurrentGameState)
            return;
        (PreviousGameState, CurrentGameState) = (CurrentGameState, now);
        FirebaseManager.CrashlyticsCustomKey("GameState_Current", $"{CurrentGameState}");
        FirebaseManager.CrashlyticsCustomKey("GameState_Previous", $"{PreviousGameState}");
        Log.Breadcrumb($"[GameManager] Game state changed. {PreviousGameState} to {CurrentGameState}");
        if (now != none)
            GameStateChanged.Raise(PreviousGameState, CurrentGameState);
    }

    /// <summary>Resets the state without raising <see cref="GameStateChanged"/>.</summary>
    private static void ResetState()
    {
        _baseState = none;
        Screens?.CloseAllScreens();
        PreviousGameState = CurrentGameState = none;
    }
}
