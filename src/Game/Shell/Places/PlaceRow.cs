namespace Morvane.Game;

/// <summary>
/// A place where the player can be, such as the dashboard, a level or the shop. By default, its screen covers the dashboard, and the back button
/// returns to the previous place.
/// </summary>
/// <param name="Screen">Screen that the place opens. None for the dashboard, a level and its results.</param>
public sealed record PlaceRow(E_CurrentGameState State, E_ScreenName Screen = E_ScreenName.None)
{
    /// <summary>
    /// Last number that <see cref="Create{TScreen}"/> has assigned to a place. Starts above all values of <see cref="E_CurrentGameState"/> and <see
    /// cref="E_ScreenName"/>.
    /// </summary>
    private static int _lastGeneratedId = 1000;

    /// <summary>Creates the screen, if the place was created by <see cref="Create{TScreen}"/>. Null for other places.</summary>
    public Func<ScreenBase>? ScreenFactory { get; private init; }

    /// <summary>Name by which the log and the commands of the Pilot tool refer to the place.</summary>
    public string Name { get; private init; } = Screen == E_ScreenName.None ? "" : $"{Screen}";

    /// <summary>Parts of the top and the bottom bar that the place shows. All others are hidden, except for <see cref="UnchangedParts"/>.</summary>
    public BarParts ShownParts { get; init; } = BarParts.BackButton;

    /// <summary>Parts that remain visible or hidden, as they were in the previous place.</summary>
    public BarParts UnchangedParts { get; init; } = BarParts.LevelSettingsButton;

    /// <summary>Whether the screen of the place hides the whole garden of the dashboard. If so, the garden isn't drawn.</summary>
    public bool CoversDashboard { get; init; } = true;

    /// <summary>Whether the results of a level are hidden while the player is in this place.</summary>
    public bool HidesLevelResults { get; init; } = true;

    /// <summary>Action of the back button. Null if the place has none.</summary>
    public Action? OnBackButton { get; init; } = Places.Leave;

    /// <summary>Action of the Escape key, if it differs from <see cref="OnBackButton"/>.</summary>
    public Action? OnBackKey { get; init; }

    /// <summary>
    /// Creates a place for a screen class that has no members in <see cref="E_CurrentGameState"/> and <see cref="E_ScreenName"/>. Generates unused
    /// values of these enums instead. Enter the place with <see cref="Places.Enter{TScreen}"/>.
    /// </summary>
    public static PlaceRow Create<TScreen>() where TScreen : ScreenBase, new()
    {
        _lastGeneratedId++;
        return new PlaceRow((E_CurrentGameState)_lastGeneratedId, (E_ScreenName)_lastGeneratedId)
        {
            Name = typeof(TScreen).Name,
            ScreenFactory = static () => new TScreen(),
        };
    }
}
