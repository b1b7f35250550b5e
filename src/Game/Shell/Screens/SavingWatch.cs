namespace Morvane.Game;

/// <summary>Tells the player once in a run when the disk takes nothing: without a word they would play for nothing.</summary>
public sealed class SavingWatch : Behaviour
{
    protected override void OnStart() => Run(Watch());

    private IEnumerator<Wait> Watch()
    {
        yield return Wait.Until(() => App.Storage.Obstacle is not null && GameManager.CurrentGameState != E_CurrentGameState.none
            && Gate.IsOpen);
        Object.AddScreen(new NothingSavedScreen()).ShowScreen(true);
    }
}
