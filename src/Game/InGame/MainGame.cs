using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The scene in which a level is played.</summary>
public static class MainGame
{
    public static void Build(Scene scene)
    {
        scene.Add("Effects").Add<ParticleSystemsManager>();
        // Its places are asked for by the board, which lies before it.
        scene.AddCanvas("Level", "UI").AddPage().Add<MainGameUIController>();
        scene.Add("Board").Add<MorvaneBoardManager>();
    }
}
