namespace Morvane.Game;

/// <summary>
/// Sort orders of the canvases on the sorting layer "UI", from back to front. The sort order of an open screen is the value for its type plus its
/// index in the stack. The <see cref="ButtonLock"/> doesn't block buttons with a sort order of <see cref="Checkout"/> or more.
/// </summary>
public static class SortOrders
{
    public const int Sidebars = 10, Banner = 50, Places = 100, TopBar = 300, Popups = 400, Highlight = 800,
        Loader = 840, Checkout = 850, Dialog = 900, FlyingItems = 950, Overlay = 1000, Ad = 1100;

    internal static int GetSortOrder(E_ScreenType type) => type is E_ScreenType.BehindUI or E_ScreenType.BehindFull ? Places : Popups;
}
