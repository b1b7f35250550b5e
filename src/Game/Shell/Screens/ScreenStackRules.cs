using static Morvane.Game.E_ScreenType;

namespace Morvane.Game;

/// <summary>Decides which screens are hidden by the one directly above them.</summary>
internal static class ScreenStackRules
{
    /// <summary>Whether a screen that opens hides the screen below it.</summary>
    public static bool IsHiddenByOpening(E_ScreenType below, E_ScreenType opened) => opened switch
    {
        BehindUI => below != None,
        BehindFull => below is AboveUI or BehindUI or BehindFull,
        FullScreen => below == BehindUI,
        _ => false,
    };

    /// <summary>Whether a hidden screen appears again when the screen above it closes.</summary>
    public static bool ReappearsAfterClosing(E_ScreenType below, E_ScreenType closed) => below switch
    {
        AboveUI => true,
        BehindUI or BehindFull => closed != None,
        FullScreen => closed is BehindUI or FullScreen,
        _ => closed == FullScreen,
    };
}
