using static Morvane.Game.E_ScreenType;

namespace Morvane.Game;

/// <summary>Decides whether a screen hides a screen below when it opens, and reveals that screen when it closes.</summary>
internal static class ScreenStackRules
{
    /// <summary>Whether a screen hides the screen below when it opens.</summary>
    public static bool HidesScreenBelow(E_ScreenType opened, E_ScreenType below) => opened switch
    {
        BehindUI => below != None,
        BehindFull => below is AboveUI or BehindUI or BehindFull,
        FullScreen => below == BehindUI,
        _ => false,
    };

    /// <summary>Whether a screen reveals the hidden screen below when it closes.</summary>
    public static bool RevealsScreenBelow(E_ScreenType closed, E_ScreenType below) => below switch
    {
        AboveUI => true,
        BehindUI or BehindFull => closed != None,
        FullScreen => closed is BehindUI or FullScreen,
        _ => closed == FullScreen,
    };
}
