using Morvane.Engine;

namespace Morvane.Game.DevTools;

/// <summary>A living scene of all that the engine can show, for looking at it and for measuring.</summary>
public static class Stage
{
    public const string Name = "Stage";

    public static void Build(Scene scene)
    {
        var backdrop = scene.AddCanvas("Backdrop", "Default");
        backdrop.Add(new Landscape());
        var ui = scene.AddCanvas("Interface", "UI");
        var room = ui.AddRect("Room");
        room.Stretch(20, 880, 20, 380);
        scene.Add("Board").Add(new StageBoard(new StageArt(), room));
    }
}
