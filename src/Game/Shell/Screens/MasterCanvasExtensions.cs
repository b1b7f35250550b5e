namespace Morvane.Game;

public static class MasterCanvasExtensions
{
    /// <summary>Adds the managers that a scene needs to open screens and to block its buttons.</summary>
    public static void AddMasterCanvas(this Scene scene)
    {
        var master = scene.AddObject("MasterCanvas");
        master.Add<MasterCanvasManager>();
        master.Add<ScreensManager>();
        master.Add<PopUpsManager>();
        master.Add<SidebarsManager>();
        master.Add<ClubNavigation>();
    }
}
