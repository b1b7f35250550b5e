namespace Morvane.Game;

/// <summary>
/// Where the player can be. Left as it is, a row describes a place of its own: its screen covers the dashboard, and the back button
/// leads out of it.
/// </summary>
/// <param name="Screen">What opens there; none for home, the level and its results.</param>
public sealed record PlaceRow(E_CurrentGameState State, E_ScreenName Screen = E_ScreenName.None)
{
    /// <summary>Above all that have names.</summary>
    private static int _lastOwn = 1000;

    /// <summary>A place that is known by its screen alone: <see cref="Places.Enter{TScreen}"/> leads there.</summary>
    public static PlaceRow Of<TScreen>() where TScreen : ScreenBase, new() =>
        new((E_CurrentGameState)(++_lastOwn), (E_ScreenName)_lastOwn) { MakeScreen = static () => new TScreen(), Name = typeof(TScreen).Name };

    /// <summary>For such a place.</summary>
    public Func<ScreenBase>? MakeScreen { get; private init; }

    /// <summary>What the pilot calls it.</summary>
    public string Name { get; private init; } = Screen == E_ScreenName.None ? "" : $"{Screen}";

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
    public Action? Back { get; init; } = Places.Leave;

    /// <summary>What Escape does, where that isn't the same.</summary>
    public Action? BackKey { get; init; }
}
