namespace Morvane.Game;

// Windows that open by themselves, not after a tap. There may be a delay, a download or a request before, during which the player may open another
// screen.
public sealed partial class PopUpsManager
{
    /// <summary>
    /// True if a window has opened by itself since the last level. Only one may do so, no matter how often the player returns to the results.
    /// </summary>
    private bool _hasOpenedAfterLevel;

    /// <summary>Whether a window may open by itself: the player is at the given place, no screen is open, and no level is about to start.</summary>
    public static bool CanOpenAutomatically(E_CurrentGameState place) => GameManager.CurrentGameState == place
        && SidebarCenterController.Instance is not { LevelButtonAlreadyPressed: true } && ScreensManager.IsNothingOpen;

    /// <summary>Opens a screen if <see cref="CanOpenAutomatically"/> allows it.</summary>
    /// <returns>Whether the screen is open now. Offers close again immediately if the store isn't available.</returns>
    public static bool OpenAutomatically(E_ScreenName screen, E_CurrentGameState place)
    {
        var followsLevel = place == E_CurrentGameState.game_result_final;
        if (!CanOpenAutomatically(place) || followsLevel && Instance!._hasOpenedAfterLevel)
            return false;
        ScreensManager.Instance!.ShowScreen(screen);
        var opened = !ScreensManager.Instance.AreAllScreensClosed;
        if (opened)
            ScreensManager.Instance.CurrentScreen!.MarkAsOpenedAutomatically();
        Instance!._hasOpenedAfterLevel |= followsLevel && opened;
        return opened;
    }
}
