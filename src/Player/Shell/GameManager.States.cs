using Morvane.Engine;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Player;

/// <summary>The open screens, which determine <see cref="GameManager.CurrentGameState"/>.</summary>
public interface IOpenScreens
{
    /// <summary>State of the topmost open screen that has one. Returns none if no open screen has a state.</summary>
    E_CurrentGameState Place { get; }

    void CloseAllScreens();
}

/// <summary>
/// Tracks where in the game the player is. This state is determined by the topmost open screen that has one. Otherwise, it is that of the view below
/// all screens: the dashboard, a level or its results.
/// </summary>
public sealed partial class GameManager
{
    private static E_CurrentGameState _root;

    public static E_CurrentGameState CurrentGameState { get; private set; }
    public static E_CurrentGameState PreviousGameState { get; private set; }

    /// <summary>Raised with the previous and the new state.</summary>
    public static Signal<E_CurrentGameState, E_CurrentGameState> GameStateChanged { get; } = new();

    /// <summary>Null while the current scene has no screens.</summary>
    internal static IOpenScreens? Screens { get; set; }

    /// <summary>
    /// Changes the view below all screens, and closes the screens. Exception: the results of a level appear automatically, so they don't close any
    /// screens. They are skipped if the player has already returned to the dashboard.
    /// </summary>
    public void MoveToGameState(E_CurrentGameState target)
    {
        if (target is not (none or dashboard or game or game_result or game_result_final or subchapterChange))
            throw new ArgumentException($"{target} is a place. Open its screen instead", nameof(target));
        var comesByItself = target is game_result or game_result_final;
        if (comesByItself && _root is none or dashboard)
            return;
        var stays = CurrentGameState == target;
        _root = target;
        if (target is dashboard or game_result_final)
            FirebaseManager.CrashlyticsCustomKey("gameplay_status", "none");
        if (!comesByItself)
            Screens?.CloseAllScreens();
        FollowScreens();
        // Also raise the signal if the state is the same. Otherwise, nothing would be updated when one level directly follows another.
        if (stays && target != none)
            GameStateChanged.Raise(target, target);
    }

    /// <summary>Updates the state. Called whenever a screen was opened or closed.</summary>
    internal static void FollowScreens()
    {
        var now = Screens is { Place: not none and var place } ? place : _root;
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
    private static void ForgetState()
    {
        _root = none;
        Screens?.CloseAllScreens();
        PreviousGameState = CurrentGameState = none;
    }
}
