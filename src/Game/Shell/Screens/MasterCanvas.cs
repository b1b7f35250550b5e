namespace Morvane.Game;

public static class MasterCanvas
{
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
