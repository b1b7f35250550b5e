namespace Morvane.Game;

/// <summary>One side of the dashboard, or its middle. It lays itself out anew for every state of the game.</summary>
public abstract class Sidebar : Behaviour
{
    /// <summary>Seconds in which the board takes its leave when the player comes home from a level.</summary>
    protected const float BoardLeaves = 0.6f;

    private TaskSlot _layout = null!;

    protected override void OnCreated() => _layout = new TaskSlot(App);
    protected override void OnEnabled() => Hear(GameManager.GameStateChanged, UpdateUIElements);

    /// <summary>A layout that still waits is given up: nobody wants the dashboard's buttons over a place that was opened meanwhile.</summary>
    public void UpdateUIElements(E_CurrentGameState previous, E_CurrentGameState current) =>
        _layout.Run(() => C_UpdateUIElements(previous, current), bound: Object);

    protected abstract IEnumerator<Wait> C_UpdateUIElements(E_CurrentGameState previous, E_CurrentGameState current);
}
