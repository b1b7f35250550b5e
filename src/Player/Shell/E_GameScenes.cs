namespace Morvane.Player;

/// <summary>The scenes of the game. <see cref="SceneNames"/> has the names for loading them.</summary>
public enum E_GameScenes { Loading, GameDashboard, MainGame }

/// <summary>The names of the scenes, as used for loading and in the log.</summary>
public static class SceneNames
{
    public const string Initial = "InitScene", Loading = "LoadingScene", Dashboard = "GameDashboard", Level = "MainGame";
}
