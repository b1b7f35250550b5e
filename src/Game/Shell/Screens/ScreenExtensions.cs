namespace Morvane.Game;

public static class ScreenExtensions
{
    /// <summary>Adds a screen on its own canvas. It is closed at first.</summary>
    public static T AddScreen<T>(this SceneObject parent, T screen, E_ScreenType type = E_ScreenType.AboveUI,
        E_ScreenName name = E_ScreenName.None, int sortOrder = SortOrders.Dialog) where T : ScreenBase
    {
        screen.screenType = type;
        screen.cachedScreenName = name;
        var canvasName = name == E_ScreenName.None ? typeof(T).Name : name.ToString();
        return parent.AddCanvas(canvasName, "UI", sortOrder).Add(screen);
    }
}
