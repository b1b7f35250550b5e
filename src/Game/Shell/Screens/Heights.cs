namespace Morvane.Game;

/// <summary>
/// The order of canvases on the layer "UI", from back to front. Screens count up from theirs. From the till on they lie above the gate of all buttons.
/// </summary>
public static class Heights
{
    public const int Sides = 10, Banner = 50, Places = 100, TopBar = 300, Popups = 400, Highlight = 800,
        Till = 850, Dialog = 900, Flights = 950, Overlay = 1000, Ad = 1100;

    internal static int Of(E_ScreenType type) => type is E_ScreenType.BehindUI or E_ScreenType.BehindFull ? Places : Popups;
}
