namespace Morvane.Game;

/// <summary>The scene in which a level is played.</summary>
public static class MainGame
{
    public static void Build(Scene scene)
    {
        scene.AddObject("Effects").Add<ParticleSystemsManager>();
        // Create the interface first, because it determines the position of the board.
        var page = scene.AddCanvas("Level", "UI").AddPage();
        page.Add<MainGameUIController>();
        if (GameManager.Instance.gameEnvironmentType != E_GameEnvironmentType.Production)
            page.AddRect("AutoPlayer").Centred(621, 2610).Pin(Side.Bottom).Add<ResolverButton>();
        scene.AddObject("Board").Add<MorvaneBoardManager>();
    }
}
