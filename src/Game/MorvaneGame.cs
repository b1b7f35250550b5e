using Morvane.Engine;
using Morvane.Game.DevTools;

namespace Morvane.Game;

/// <summary>How the game begins: the same in its window, under the pilot and in tests.</summary>
public static class MorvaneGame
{
    public static AppOptions Options { get; } = new() { Name = "Morvane", Layers = ["Default", "Stones", "StoneAnimations", "UI"] };

    public static void Start(App app)
    {
        app.Scenes.Register(Stage.Name, Stage.Build);
        app.Scenes.Load(Stage.Name);
    }
}
