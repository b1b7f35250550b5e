using Morvane.Rules;
using static Morvane.Rules.E_GameplayStatus;

namespace Morvane.Game;

// Manages the status of the level, and what the player can do in each status.
public sealed partial class MorvaneBoardManager
{
    /// <summary>True while the player can't pick any tile, not even an uncovered one.</summary>
    public static bool TilesAreBlocked => Instance is { } board
        && (!board.StatusAllowsPicks || Gameplay.Paused || Gameplay.boosterSequenceActive || board.HasPendingPaidBooster);

    /// <summary>
    /// Whether the status of the level allows picks. A new level allows them during its intro. A resumed
    /// level doesn't, because its queue, which may be nearly full, is restored only after the intro.
    /// </summary>
    private bool StatusAllowsPicks => Gameplay.Status == gameplay || Gameplay.Status == intro_animation && !levelLoader.IsResumed;

    /// <summary>Whether the level's clock runs: from the first triple on, while the player can play.</summary>
    private bool IsClockRunning =>
        Gameplay is { Status: gameplay, Paused: false, currentLevel.progressStarted: true } && !App.IsInBackground && !App.IsUnattended;

    /// <summary>True if the level has changed since it was dealt, and is neither won nor lost.</summary>
    private bool IsWorthSaving => levelLoader.changesWereMade && TileCount > 0 && Gameplay.Status <= gameplay;

    /// <summary>Changes the status of the level. Nothing else may set it, because the clock and the buttons have to follow.</summary>
    internal void SetStatus(E_GameplayStatus status)
    {
        Gameplay.Status = status;
        // Crash reports don't distinguish "finished" from the status before it.
        if (status != finished)
            FirebaseManager.CrashlyticsCustomKey("gameplay_status", $"{status}");
        // Block the buttons that lead out of the level while it starts or ends.
        if (status == gameplay)
            TransitionLock.End();
        else if (status != none)
            TransitionLock.Begin();
        UpdateClock();
    }
}
