namespace Morvane.Game;

/// <summary>Blocks the buttons of a scene while there is a hold on the <see cref="ButtonLock"/>. Also provides the targets of flying rewards.</summary>
public sealed partial class MasterCanvasManager : Behaviour
{
    private readonly List<MultiTargetButtonConfigs> _buttonsInMasterCanvas = [];

    /// <summary>Null in scenes without this manager, such as the loading scene.</summary>
    public static MasterCanvasManager? Instance { get; private set; }

    private static bool LogsEnabled => GameManager.Instance is { enableMasterCanvasDebugs: true };

    protected override void OnCreated()
    {
        Instance = this;
        AddFlyingItems();
        Listen(ButtonLock.ButtonsEnabledChanged, OnButtonLockChanged);
        Listen(GameManager.GameStateChanged, OnGameStateChanged);
        Listen(GameManager.GameRestarting, () => ButtonLock.Hold("restart", this));
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    private static void OnGameStateChanged(E_CurrentGameState previous, E_CurrentGameState current)
    {
        var isBackInLevel = (previous, current) is (E_CurrentGameState.shop, E_CurrentGameState.game);
        var hasOpenedSubchapter = (previous, current) is (E_CurrentGameState.chapter_overview, E_CurrentGameState.subchapter_overview);
        if (isBackInLevel || hasOpenedSubchapter)
            ButtonLock.HoldFor(0.5f, $"{previous} to {current}");
    }

    private void OnButtonLockChanged(bool areButtonsEnabled)
    {
        foreach (var button in _buttonsInMasterCanvas)
            button.IsBlocked = !areButtonsEnabled;
        if (!LogsEnabled)
            return;
        var state = areButtonsEnabled ? "enabled" : "blocked";
        var paths = string.Concat(_buttonsInMasterCanvas.Select(static button => $"{button.Object.Path}\n"));
        Log.Debug($"[MasterCanvas] The buttons are {state} ({_buttonsInMasterCanvas.Count}):\n {paths}");
    }

    public void AddToButtonsList(MultiTargetButtonConfigs p_button)
    {
        if (!_buttonsInMasterCanvas.Contains(p_button))
            _buttonsInMasterCanvas.Add(p_button);
        p_button.IsBlocked = !ButtonLock.IsOpen;
    }

    public void RemoveFromButtonsList(MultiTargetButtonConfigs p_button)
    {
        _buttonsInMasterCanvas.Remove(p_button);
        p_button.IsBlocked = false;
    }
}
