namespace Morvane.Game;

public static class MasterCanvas
{
    /// <summary>Adds the managers that a scene needs to open screens and to block its buttons.</summary>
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
