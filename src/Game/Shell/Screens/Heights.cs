namespace Morvane.Game;

/// <summary>
/// Sort orders of the canvases on the sorting layer "UI", from back to front. Each open screen adds its position in the stack to the value for its
/// type. Buttons from <see cref="Till"/> upwards work even while the <see cref="Gate"/> is closed.
/// </summary>
public static class Heights
{
    public const int Sides = 10, Banner = 50, Places = 100, TopBar = 300, Popups = 400, Highlight = 800,
        Till = 850, Dialog = 900, Flights = 950, Overlay = 1000, Ad = 1100;

    internal static int Of(E_ScreenType type) => type is E_ScreenType.BehindUI or E_ScreenType.BehindFull ? Places : Popups;
}
