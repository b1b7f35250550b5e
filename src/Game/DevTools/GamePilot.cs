using Morvane.Engine;

namespace Morvane.Game.DevTools;

/// <summary>The game under the pilot, with the commands and states that only this game has.</summary>
public static class GamePilot
{
    public static Pilot Start(AppOptions options, bool inWindow = false)
    {
        var pilot = new Pilot(options, Begin, inWindow);
        pilot.Add("stage", "shows the stage, on which all that the engine can do is tried out", _ =>
        {
            pilot.App.Scenes.Load(Stage.Name);
            pilot.Frame();
            return null;
        });
        return pilot;
    }

    private static void Begin(App app)
    {
        MorvaneGame.Start(app);
        DataManager.Instance.abTestData.DrawsGroups = false;
    }
}
