namespace Morvane.Game;

public static class AddScreens
{
    /// <summary>A screen on a canvas of its own. It is closed.</summary>
    public static T AddScreen<T>(this SceneObject parent, T screen, E_ScreenType type = E_ScreenType.AboveUI,
        E_ScreenName name = E_ScreenName.None, int height = Heights.Dialog) where T : ScreenBase
    {
        (screen.screenType, screen.cachedScreenName) = (type, name);
        return parent.AddCanvas(name == E_ScreenName.None ? typeof(T).Name : name.ToString(), "UI", height).Add(screen);
    }

    /// <summary>What a scene needs so that screens can be opened in it and its buttons can be blocked.</summary>
    public static void AddMasterCanvas(this Scene scene)
    {
        var master = scene.Add("MasterCanvas");
        master.Add<MasterCanvasManager>();
        master.Add<ScreensManager>();
        master.Add<PopUpsManager>();
        master.Add<SidebarsManager>();
        master.Add<ClubWays>();
    }
}
