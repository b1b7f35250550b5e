namespace Morvane.Game;

/// <summary>
/// Base class of the five parts of the dashboard: the bars at its edges, and the area in the centre. Each part updates its layout whenever the game state
/// changes.
/// </summary>
public abstract class Sidebar : Behaviour
{
    /// <summary>Seconds until the board has disappeared when the player returns from a level.</summary>
    protected const float BoardHideDuration = 0.6f;

    private TaskSlot _layoutTask = null!;

    protected override void OnCreated() => _layoutTask = new TaskSlot(App);
    protected override void OnEnabled() => Listen(GameManager.GameStateChanged, UpdateUIElements);

    /// <summary>
    /// Updates the layout. Cancels an earlier update that is still waiting. Otherwise the dashboard's buttons could appear in front of a screen that
    /// has opened since.
    /// </summary>
    public void UpdateUIElements(E_CurrentGameState previous, E_CurrentGameState current) =>
        _layoutTask.Run(() => C_UpdateUIElements(previous, current), owner: Object);

    protected abstract IEnumerator<Wait> C_UpdateUIElements(E_CurrentGameState previous, E_CurrentGameState current);
}
