using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The scene in which a level is played.</summary>
public sealed class MainGame : Behaviour
{
    public static void Build(Scene scene) => scene.Add("Level").Add<MainGame>();

    protected override void OnStart() => MasterCanvasManager.Instance?.EnableCanvasInteraction(true);
}
