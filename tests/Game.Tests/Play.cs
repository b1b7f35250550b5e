using Morvane.Engine;
using Morvane.Game.DevTools;

// The game keeps static state, as a program that runs once may: its tests take turns.
[assembly: CollectionBehavior(DisableTestParallelization = true)]

namespace Morvane.Game.Tests;

/// <summary>Programs to play: each starts anew, in a folder of its own.</summary>
internal static class Play
{
    public static Pilot Game(int seed = 1) => GamePilot.Start(MorvaneGame.Options with { Seed = seed });

    /// <summary>One part of the game on an otherwise empty page.</summary>
    public static Pilot Part(Action<UIRect> build) => new(MorvaneGame.Options, app =>
    {
        app.Scenes.Register("Empty", scene => build(scene.AddCanvas("Canvas", "UI").AddPage()));
        app.Scenes.Load("Empty");
    });
}
