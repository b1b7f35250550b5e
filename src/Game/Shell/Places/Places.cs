namespace Morvane.Game;

/// <summary>Enters and leaves the places of the game, such as the shop and the profile. Also finds the <see cref="PlaceRow"/> of a place.</summary>
public static class Places
{
    /// <summary>Table of all places: the dashboard, the level, its results, and full-page screens such as the shop. Set when the game starts.</summary>
    public static List<PlaceRow> Rows { get; set; } = [];

    /// <summary>Returns the place that corresponds to a game state, or null if there is none.</summary>
    public static PlaceRow? Find(E_CurrentGameState state) => Rows.Find(place => place.State == state);

    /// <summary>Returns the place that a full-page screen belongs to. Null for windows, which open in front of any place.</summary>
    public static PlaceRow? Find(E_ScreenName screen) => screen == E_ScreenName.None ? null : Rows.Find(place => place.Screen == screen);

    /// <summary>Finds a place by its <see cref="PlaceRow.Name"/>, ignoring case.</summary>
    public static PlaceRow? Find(string name) => Rows.Find(place => place.Name.Equals(name, StringComparison.OrdinalIgnoreCase));

    public static void Enter<TScreen>() where TScreen : ScreenBase => Enter(Find(typeof(TScreen).Name)!.State);

    /// <summary>Opens a place, such as the shop, on top of the current one. When the player leaves it, the current place appears again.</summary>
    public static void Enter(E_CurrentGameState state) => ScreensManager.Instance!.ShowScreen(Find(state)!.Screen);

    /// <summary>Leaves the current place, such as the shop. Does nothing on the dashboard, in a level or on its results.</summary>
    public static void Leave() => Leave(GameManager.CurrentGameState);

    /// <summary>Leaves a place, such as the shop, and closes everything that was opened from there. Does nothing if the player has already left.</summary>
    public static void Leave(E_CurrentGameState state)
    {
        if (Find(state) is { Screen: not E_ScreenName.None and var screen })
            ScreensManager.Instance?.Close(screen);
    }
}
