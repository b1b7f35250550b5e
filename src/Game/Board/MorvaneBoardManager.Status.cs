using Morvane.Rules;
using static Morvane.Rules.E_GameplayStatus;

namespace Morvane.Game;

// Manages the status of the level, and what the player can do in each status.
public sealed partial class MorvaneBoardManager
{
    /// <summary>True while a level is open, but the player can't pick any tiles.</summary>
    public static bool ArePicksBlocked => Instance is { } board
        && (!board.StatusAllowsPicks || Gameplay.Paused || Gameplay.boosterSequenceActive || board.HasPendingBoosterFromAd);

    /// <summary>
    /// Whether the player can pick tiles in the current status. In a new level, they can do so during the intro. In a
    /// resumed level, they have to wait, because the queue is only restored after the intro, and may be nearly full.
    /// </summary>
    private bool StatusAllowsPicks => Gameplay.Status == gameplay || Gameplay.Status == intro_animation && !levelLoader.IsResumed;

    /// <summary>Whether the level's clock should run. It starts with the first triple, and stops whenever the player can't play.</summary>
    private bool ShouldClockRun =>
        Gameplay is { Status: gameplay, Paused: false, currentLevel.progressStarted: true } && !App.IsInBackground && !App.IsUnattended;

    /// <summary>Whether the level has something to save, and is neither won nor lost.</summary>
    private bool IsLevelWorthSaving => levelLoader.changesWereMade && TileCount > 0 && Gameplay.Status <= gameplay;

    /// <summary>
    /// Changes the status of the level, and updates the clock and the buttons. Always use this method instead of setting the status directly.
    /// </summary>
    internal void SetStatus(E_GameplayStatus status)
    {
        Gameplay.Status = status;
        // Don't report "finished", so that crash reports keep the status before it.
        if (status != finished)
            FirebaseManager.CrashlyticsCustomKey("gameplay_status", $"{status}");
        // While the level starts or ends, block all buttons, so that the player can't open another screen.
        if (status == gameplay)
            TransitionLock.Release();
        else if (status != none)
            TransitionLock.Acquire();
        UpdateClock();
    }
}
