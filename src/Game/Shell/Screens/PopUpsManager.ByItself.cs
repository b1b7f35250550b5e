namespace Morvane.Game;

// Windows that open automatically. Some of them need a download or a response first, and the player may open another screen in the meantime.
public sealed partial class PopUpsManager
{
    /// <summary>
    /// Whether a window has opened automatically since the last level. Only one window may open per level, even if the player returns to the results
    /// several times.
    /// </summary>
    private bool _hasOpenedWindowAfterLevel;

    /// <summary>
    /// Whether a window may open automatically: the player must be at the given place, no screen may be open, and no level may be about to start.
    /// </summary>
    public static bool CanOpenAutomatically(E_CurrentGameState requiredState)
    {
        var isLevelAboutToStart = SidebarCenterController.Instance is { LevelButtonAlreadyPressed: true };
        return GameManager.CurrentGameState == requiredState && !isLevelAboutToStart && ScreensManager.IsNothingOpen;
    }

    /// <summary>Opens a screen if <see cref="CanOpenAutomatically"/> allows it. After each level, at most one screen opens on the results screen.</summary>
    /// <returns>Whether the screen is open now. Also false for an offer that has closed itself because the store isn't available.</returns>
    public static bool TryOpenAutomatically(E_ScreenName screen, E_CurrentGameState requiredState)
    {
        if (!CanOpenAutomatically(requiredState))
            return false;
        var followsLevel = requiredState == E_CurrentGameState.game_result_final;
        if (followsLevel && Instance!._hasOpenedWindowAfterLevel)
            return false;
        var screens = ScreensManager.Instance!;
        screens.ShowScreen(screen);
        var hasClosedItself = screens.AreAllScreensClosed;
        if (hasClosedItself)
            return false;
        screens.CurrentScreen!.MarkAsOpenedAutomatically();
        if (followsLevel)
            Instance!._hasOpenedWindowAfterLevel = true;
        return true;
    }
}
