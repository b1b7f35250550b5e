using Morvane.Engine;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Player;

/// <summary>The screens that lie open, as far as the state of the game follows from them.</summary>
public interface IOpenScreens
{
    /// <summary>The state of the topmost place among them; none if only windows are open, or nothing.</summary>
    E_CurrentGameState Place { get; }

    void CloseAllScreens();
}

/// <summary>
/// Where the player is, as one state of the whole game. Nobody sets it: it is that of the topmost open place, and without one that of the
/// root below all screens, which is home, a level or its results.
/// </summary>
public sealed partial class GameManager
{
    private static E_CurrentGameState _root;

    public static E_CurrentGameState CurrentGameState { get; private set; }
    public static E_CurrentGameState PreviousGameState { get; private set; }

    /// <summary>From the first state to the second.</summary>
    public static Signal<E_CurrentGameState, E_CurrentGameState> GameStateChanged { get; } = new();

    /// <summary>None while no scene has screens.</summary>
    internal static IOpenScreens? Screens { get; set; }

    /// <summary>
    /// Goes to a root, and leaves all that is open. Only the results of a level come by themselves: they wait below what is open, and
    /// nobody who has gone home meanwhile is called back for them.
    /// </summary>
    public void MoveToGameState(E_CurrentGameState target)
    {
        if (target is not (none or dashboard or game or game_result or game_result_final or subchapterChange))
            throw new ArgumentException($"{target} is a place: its screen leads there", nameof(target));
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
        // A level can follow another directly, and the bars may have more to show.
        if (stays && target != none)
            GameStateChanged.Raise(target, target);
    }

    /// <summary>Called whenever another screen is open than before.</summary>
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

    /// <summary>The player is nowhere, and nobody hears of it.</summary>
    private static void ForgetState()
    {
        _root = none;
        Screens?.CloseAllScreens();
        PreviousGameState = CurrentGameState = none;
    }
}
