namespace Morvane.Player;

public sealed partial class GameManager
{
    /// <summary>Restarts the game from the loading scene, e.g. after a long absence, or with another account or language.</summary>
    public void RestartGame()
    {
        Log.Breadcrumb($"at {App.Clock.Now}");
        Log.Breadcrumb($"Tasks killed: {App.Tasks.KillAll()}");
        ResetState();
        GameRestarting.Raise();
        App.Tweens.KillAll();
        CountSession();
        StartTimer();
        App.Scenes.Load(SceneNames.Loading);
        Log.Breadcrumb("Opening the loading scene");
    }
}
