namespace Morvane.Player;

/// <summary>Where the game is. <see cref="SceneNames"/> has the names by which the scenes are loaded.</summary>
public enum E_GameScenes { Loading, GameDashboard, MainGame }

/// <summary>The scenes of the game by name, as breadcrumbs and loads use them.</summary>
public static class SceneNames
{
    public const string First = "InitScene", Loading = "LoadingScene", Dashboard = "GameDashboard", Level = "MainGame";
}
