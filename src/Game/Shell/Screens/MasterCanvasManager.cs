namespace Morvane.Game;

/// <summary>The gate of all buttons: it is closed during transitions, flights of rewards and requests.</summary>
public sealed partial class MasterCanvasManager : Behaviour
{
    private readonly List<Control> _buttonsInMasterCanvas = [];
    private TaskSlot _blockByTimeHandle = null!;

    /// <summary>None while no scene has a gate.</summary>
    public static MasterCanvasManager? Instance { get; private set; }

    /// <summary>The gate is open.</summary>
    public bool IsInteractable { get; private set; } = true;

    private static bool LogsEnabled => GameManager.Instance is { enableMasterCanvasDebugs: true };

    protected override void OnCreated()
    {
        Instance = this;
        AddFlights();
        _blockByTimeHandle = new TaskSlot(App);
        Hear(GameManager.GameStateChanged, OnGameStateChanged);
        Hear(GameManager.GameRestarting, Close);
        Hear(APIManager.PlayerWaits, OnPlayerWaits);
    }

    protected override void OnDestroyed()
    {
        _blockByTimeHandle.Kill();
        if (Instance == this)
            Instance = null;
    }

    private void Close() => EnableCanvasInteraction(false);
    private void OnPlayerWaits(bool waits) => EnableCanvasInteraction(!waits);

    private void OnGameStateChanged(E_CurrentGameState previous, E_CurrentGameState current)
    {
        if ((previous, current) is (E_CurrentGameState.shop, E_CurrentGameState.game)
            or (E_CurrentGameState.chapter_overview, E_CurrentGameState.subchapter_overview))
            EnableCanvasInteractionByTime(0.5f);
    }

    /// <summary>Opens or closes the gate at once. Opening it also switches on buttons that their owners had switched off.</summary>
    public void EnableCanvasInteraction(bool state)
    {
        if (state == IsInteractable)
            return;
        IsInteractable = state;
        foreach (var button in _buttonsInMasterCanvas)
            button.Interactable = state;
        if (LogsEnabled)
            Log.Debug($"[MasterCanvas][EnableCanvasInteraction] Setting canvas interaction to {state}. Buttons: " +
                $"({_buttonsInMasterCanvas.Count}):\n {string.Concat(_buttonsInMasterCanvas.Select(button => $"{button.Object.Path}\n"))}");
    }

    /// <summary>Closes the gate for some seconds. Of several calls the newest decides when it opens.</summary>
    public void EnableCanvasInteractionByTime(float time)
    {
        if (LogsEnabled)
            Log.Debug($"[MasterCanvas][EnableCanvasInteractionByTime] True in {time} seconds");
        _blockByTimeHandle.Run(() => C_BlockByTime(time));
    }

    private IEnumerator<Wait> C_BlockByTime(float time)
    {
        EnableCanvasInteraction(false);
        yield return Wait.Seconds(time);
        EnableCanvasInteraction(true);
    }

    /// <summary>The gate stays as it is until somebody opens it.</summary>
    public void KillCanvasInteractionByTime()
    {
        if (LogsEnabled)
            Log.Debug("[MasterCanvas][KillCanvasInteractionByTime]");
        _blockByTimeHandle.Kill();
    }

    /// <summary>Closes the gate until somebody opens it, also if it was about to open by itself.</summary>
    public void Shut()
    {
        KillCanvasInteractionByTime();
        EnableCanvasInteraction(false);
    }

    public void AddToButtonsList(Control p_button)
    {
        if (!_buttonsInMasterCanvas.Contains(p_button))
            _buttonsInMasterCanvas.Add(p_button);
        p_button.Interactable = IsInteractable;
    }

    /// <summary>It is one of those that rest until the gate opens.</summary>
    public bool Holds(Control button) => !IsInteractable && _buttonsInMasterCanvas.Contains(button);

    public void RemoveFromButtonsList(Control p_button) => _buttonsInMasterCanvas.Remove(p_button);
}
