namespace Morvane.Game;

/// <summary>Warns the player once if nothing can be saved to disk, because all further progress would be lost.</summary>
public sealed class SaveErrorMonitor : Behaviour
{
    private NothingSavedScreen? _screen;

    public static SaveErrorMonitor Instance { get; private set; } = null!;

    protected override void OnCreated() => Instance = this;

    protected override void OnStart() => Listen(GameManager.TimerTicked, CheckSaveError);

    public void ShowWarning()
    {
        _screen ??= Object.AddScreen(new NothingSavedScreen());
        if (!_screen.isScreenOpen)
            _screen.ShowScreen(true);
    }

    /// <summary>Called once a second. Don't use a task for this, because a restart of the game ends all tasks.</summary>
    private void CheckSaveError()
    {
        var hasWarned = _screen is not null;
        var hasFinishedLoading = GameManager.CurrentGameState != E_CurrentGameState.none;
        if (!hasWarned && App.Storage.SaveError is not null && hasFinishedLoading && ButtonLock.IsOpen)
            ShowWarning();
    }
}
