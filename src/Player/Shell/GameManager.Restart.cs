namespace Morvane.Player;

public sealed partial class GameManager
{
    /// <summary>Starts the game again from its loading scene: after a long time away, with another account or another language.</summary>
    public void RestartGame()
    {
        Log.Breadcrumb($"at {App.Clock.Now}");
        Log.Breadcrumb($"Tasks killed: {App.Tasks.KillAll()}");
        ForgetState();
        GameRestarting.Raise();
        App.Tweens.KillAll();
        CountSession();
        StartTimer();
        App.Scenes.Load(SceneNames.Loading);
        Log.Breadcrumb("Loading Loading Scene");
    }
}
