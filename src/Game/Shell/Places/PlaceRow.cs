namespace Morvane.Game;

/// <summary>
/// Where the player can be. Left as it is, a row describes a place of its own: its screen covers the dashboard, and the back button
/// leads out of it.
/// </summary>
/// <param name="Screen">What opens there; none for home, the level and its results.</param>
public sealed record PlaceRow(E_CurrentGameState State, E_ScreenName Screen = E_ScreenName.None)
{
    /// <summary>
    /// What comes (+), goes (-) or stays as it is (a dot) at the top: settings, map, back, settings of a level, objectives, offer,
    /// coins, zen silver.
    /// </summary>
    public string Top { get; init; } = "--+.----";

    /// <summary>The same at the foot: profile, club, leaderboards, question after a level.</summary>
    public string Bottom { get; init; } = "----";

    /// <summary>The garden need not be drawn behind it.</summary>
    public bool CoversHome { get; init; } = true;

    /// <summary>The result of a level makes room for it, and is there again afterwards.</summary>
    public bool CoversResult { get; init; } = true;

    /// <summary>What the back button does.</summary>
    public Action<SidebarTopController>? Back { get; init; } = static bar => bar.CloseFullScreen(false);

    /// <summary>What Escape does, where that isn't the same.</summary>
    public Action<SidebarTopController>? BackKey { get; init; }
}
