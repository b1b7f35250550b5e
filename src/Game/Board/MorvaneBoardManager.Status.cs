using Morvane.Rules;
using static Morvane.Rules.E_GameplayStatus;

namespace Morvane.Game;

// How far the level is, and what follows from that. Whoever wants to know what may happen now asks here.
public sealed partial class MorvaneBoardManager
{
    /// <summary>No tile can be taken now, whatever lies on it.</summary>
    public static bool TilesRest => Instance is { } board
        && (!board.TakesTiles || Gameplay.Paused || Gameplay.boosterSequenceActive || board.PaidBoosterWaits);

    /// <summary>Tiles that have arrived don't wait for the others. If the level goes on, they wait for its queue: it comes last, and may be nearly full.</summary>
    private bool TakesTiles => Gameplay.Status == gameplay || Gameplay.Status == intro_animation && !levelLoader.GoesOn;

    /// <summary>From the first triple on, and only while the player can play.</summary>
    private bool ClockRuns => Gameplay is { Status: gameplay, Paused: false, currentLevel.progressStarted: true } && !App.InBackground && !App.Unattended;

    /// <summary>It differs from a new level, and is undecided.</summary>
    private bool IsWorthSaving => levelLoader.changesWereMade && TileCount > 0 && Gameplay.Status <= gameplay;

    /// <summary>The only way from one status to another.</summary>
    internal void Enter(E_GameplayStatus status)
    {
        Gameplay.Status = status;
        // Crash reports have no word for what comes then.
        if (status != finished)
            FirebaseManager.CrashlyticsCustomKey("gameplay_status", $"{status}");
        // No button leads out of a level that begins or ends.
        if (status == gameplay)
            Passage.End();
        else if (status != none)
            Passage.Begin();
        LetClockFollow();
    }
}
