namespace Morvane.Game;

/// <summary>Finds the place that belongs to a state or a screen, and leads there.</summary>
public static class Places
{
    /// <summary>All of them. The game sets them when it begins.</summary>
    public static List<PlaceRow> Rows { get; set; } = [];

    /// <summary>None for states between two places.</summary>
    public static PlaceRow? Of(E_CurrentGameState state) => Rows.Find(place => place.State == state);

    /// <summary>None for windows, which lie above a place.</summary>
    public static PlaceRow? Of(E_ScreenName screen) => screen == E_ScreenName.None ? null : Rows.Find(place => place.Screen == screen);

    /// <summary>By the name of its screen, or of that screen's class if it has no other.</summary>
    public static PlaceRow? Of(string name) => Rows.Find(place => place.Name.Equals(name, StringComparison.OrdinalIgnoreCase));

    public static void Enter<TScreen>() where TScreen : ScreenBase => Enter(Of(typeof(TScreen).Name)!.State);

    /// <summary>Goes there from wherever the player is; the way back leads there again.</summary>
    public static void Enter(E_CurrentGameState place) => ScreensManager.Instance!.ShowScreen(Of(place)!.Screen);

    /// <summary>Leaves where the player is. At home, in a level and at its results nothing happens.</summary>
    public static void Leave() => Leave(GameManager.CurrentGameState);

    /// <summary>Leaves that place, and all that was entered from there. Nothing happens to who isn't there any more.</summary>
    public static void Leave(E_CurrentGameState place)
    {
        if (Of(place) is { Screen: not E_ScreenName.None and var screen })
            ScreensManager.Instance?.Close(screen);
    }
}
