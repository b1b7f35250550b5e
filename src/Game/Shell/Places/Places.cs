namespace Morvane.Game;

/// <summary>Finds the place of a game state or screen, and enters or leaves places.</summary>
public static class Places
{
    /// <summary>All places. Set when the game starts.</summary>
    public static List<PlaceRow> Rows { get; set; } = [];

    /// <summary>Returns the place of a game state. Null if the state isn't a place.</summary>
    public static PlaceRow? Find(E_CurrentGameState state) => Rows.Find(place => place.State == state);

    /// <summary>Returns the place of a screen. Null for windows, which open on top of a place.</summary>
    public static PlaceRow? Find(E_ScreenName screen) => screen == E_ScreenName.None ? null : Rows.Find(place => place.Screen == screen);

    /// <summary>Finds a place by its <see cref="PlaceRow.Name"/>, ignoring case.</summary>
    public static PlaceRow? Find(string name) => Rows.Find(place => place.Name.Equals(name, StringComparison.OrdinalIgnoreCase));

    public static void Enter<TScreen>() where TScreen : ScreenBase => Enter(Find(typeof(TScreen).Name)!.State);

    /// <summary>Opens a place on top of the current one. The current place appears again when the new one is left.</summary>
    public static void Enter(E_CurrentGameState place) => ScreensManager.Instance!.ShowScreen(Find(place)!.Screen);

    /// <summary>Leaves the current place. Does nothing on the dashboard, in a level and on its results.</summary>
    public static void Leave() => Leave(GameManager.CurrentGameState);

    /// <summary>Leaves a place, and everything that was opened from there. Does nothing if the player has already left it.</summary>
    public static void Leave(E_CurrentGameState place)
    {
        if (Find(place) is { Screen: not E_ScreenName.None and var screen })
            ScreensManager.Instance?.Close(screen);
    }
}
