using Morvane.Engine;

namespace Morvane.Game.DevTools;

/// <summary>A living scene of all that the engine can show, for looking at it and for measuring.</summary>
public static class Stage
{
    public const string Name = "Stage";

    public static void Build(Scene scene)
    {
        var canvas = scene.AddCanvas("Backdrop", "Default");
        canvas.Add(new Landscape());
    }
}
