using static Morvane.Game.E_ScreenType;

namespace Morvane.Game;

/// <summary>Which of two screens, one directly on top of the other, gives way.</summary>
internal static class Neighbours
{
    /// <summary>Whether a screen that opens hides the one below it.</summary>
    public static bool Hides(E_ScreenType below, E_ScreenType opened) => opened switch
    {
        BehindUI => below != None,
        BehindFull => below is AboveUI or BehindUI or BehindFull,
        FullScreen => below == BehindUI,
        _ => false,
    };

    /// <summary>Whether a screen that closes shows the one below it again.</summary>
    public static bool ShowsAgain(E_ScreenType below, E_ScreenType closed) => below switch
    {
        AboveUI => true,
        BehindUI or BehindFull => closed != None,
        FullScreen => closed is BehindUI or FullScreen,
        _ => closed == FullScreen,
    };
}
