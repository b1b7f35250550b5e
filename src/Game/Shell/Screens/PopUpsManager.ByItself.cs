namespace Morvane.Game;

// What opens by itself. Between the moment at which it falls due and the one at which it can open lie a pause, a picture or an answer of the
// server, and the player may have gone on meanwhile.
public sealed partial class PopUpsManager
{
    /// <summary>After a level only one thing opens by itself, however often the player comes back to its results.</summary>
    private bool _somethingHasFollowed;

    /// <summary>Whether the player is there, has nothing before him, and isn't on his way into a level.</summary>
    public static bool MayOpenByItself(E_CurrentGameState place) => GameManager.CurrentGameState == place
        && SidebarCenterController.Instance is not { LevelButtonAlreadyPressed: true } && ScreensManager.IsFree;

    /// <summary>Opens it only if it may.</summary>
    /// <returns>Whether it has opened. An offer that the store can't keep closes at once.</returns>
    public static bool OpenByItself(E_ScreenName screen, E_CurrentGameState place)
    {
        var followsLevel = place == E_CurrentGameState.game_result_final;
        if (!MayOpenByItself(place) || followsLevel && Instance!._somethingHasFollowed)
            return false;
        ScreensManager.Instance!.ShowScreen(screen);
        var opened = !ScreensManager.Instance.AreAllScreensClosed;
        if (opened)
            ScreensManager.Instance.CurrentScreen!.CameByItself();
        Instance!._somethingHasFollowed |= followsLevel && opened;
        return opened;
    }
}
