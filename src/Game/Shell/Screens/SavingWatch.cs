namespace Morvane.Game;

/// <summary>Tells the player once in a run when the disk takes nothing: without a word they would play for nothing.</summary>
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

    /// <summary>No task does: a restart of the game would end it.</summary>
    private void Watch()
    {
        if (_screen is null && App.Storage.Obstacle is not null && GameManager.CurrentGameState != E_CurrentGameState.none && Gate.IsOpen)
            Tell();
    }
}
