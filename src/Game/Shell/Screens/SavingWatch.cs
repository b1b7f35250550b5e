namespace Morvane.Game;

/// <summary>Warns the player once per run if nothing can be saved to disk, because all progress since then will be lost.</summary>
public sealed class SavingWatch : Behaviour
{
    private NothingSavedScreen? _screen;

    public static SavingWatch Instance { get; private set; } = null!;

    protected override void OnCreated() => Instance = this;

    protected override void OnStart() => Hear(GameManager.TimerTicked, Watch);

    public void Tell()
    {
        _screen ??= Object.AddScreen(new NothingSavedScreen());
        if (!_screen.isScreenOpen)
            _screen.ShowScreen(true);
    }

    /// <summary>Called by the game's timer. Not a task, because a restart of the game ends all tasks.</summary>
    private void Watch()
    {
        if (_screen is null && App.Storage.Obstacle is not null && GameManager.CurrentGameState != E_CurrentGameState.none && Gate.IsOpen)
            Tell();
    }
}
