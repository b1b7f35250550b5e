namespace Morvane.Game;

/// <summary>Where a screen lies, and so which of its neighbours it hides: see <see cref="Neighbours"/>.</summary>
public enum E_ScreenType
{
    None,

    /// <summary>A window over whatever is there.</summary>
    AboveUI,

    /// <summary>A place of its own below the bar at the top, which always stays.</summary>
    BehindUI,

    /// <summary>All of the window.</summary>
    FullScreen,

    BehindFull,
}
