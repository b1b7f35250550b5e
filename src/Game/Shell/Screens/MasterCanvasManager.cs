using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Blocks the buttons of a scene while there is a hold on the <see cref="ButtonLock"/>, and shows a loading animation if they wait for a slow server. Also
/// shows rewards that fly to their counter or button, and stores these targets.
/// </summary>
public sealed class MasterCanvasManager : Behaviour, IUpdate
{
    /// <summary>Seconds that the buttons can wait for the server before a loading animation appears. Most responses arrive earlier.</summary>
    private const float LoaderDelaySeconds = 1;

    private readonly List<MultiTargetButtonConfigs> _buttonsInMasterCanvas = [];
    private UICanvas _flyingItemsCanvas = null!;
    private LoaderController _loader = null!;

    /// <summary>Null in scenes without this manager, such as the loading scene.</summary>
    public static MasterCanvasManager? Instance { get; private set; }

    public FlyingItemsManager flyingItemsManager { get; private set; } = null!;

    /// <summary>Target of flying coins. Set by the top bar.</summary>
    public UIRect? coinsIconRectTransform { get; set; }

    /// <summary>The profile button, which is the target of flying boosters. Set by the bottom bar.</summary>
    public UIRect? profileRectTransform { get; set; }

    /// <summary>Target of flying boosters while the profile button isn't visible, e.g. because the profile is still locked.</summary>
    public UIRect? fallbackRewardTarget { get; set; }

    public UIRect canvasCenterTargetTransform => _flyingItemsCanvas;

    /// <summary>Where the icons of received boosters fly to.</summary>
    public UIRect? InventoryTargetTransform => Profile.IsPlayerProfileUnlocked ? profileRectTransform : fallbackRewardTarget;

    private static bool LogsEnabled => GameManager.Instance is { enableMasterCanvasDebugs: true };

    protected override void OnCreated()
    {
        Instance = this;
        _flyingItemsCanvas = Object.AddCanvas("Flights", "UI", SortOrders.FlyingItems);
        flyingItemsManager = _flyingItemsCanvas.AddRect("FlyingItems").Add<FlyingItemsManager>();
        _flyingItemsCanvas.AddRect("Effects").Add<VfxGeneralPruposeController>();
        // Stay behind dialogs, as they can open meanwhile, and their buttons work.
        _loader = Object.AddCanvas("Waiting", "UI", SortOrders.Loader).AddLoader(hasPlate: true);
        Listen(ButtonLock.ButtonsEnabledChanged, OnButtonLockChanged);
        Listen(GameManager.GameStateChanged, OnGameStateChanged);
        // Block the buttons until the restart has removed this scene. The ButtonLock ends all holds on the same signal, but not this one: it has existed
        // since the program started, so its listener is called first.
        Listen(GameManager.GameRestarting, () => ButtonLock.Hold("restart", this));
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    /// <summary>Shows a loading animation while the buttons wait for a slow server. Otherwise, the game would seem to hang.</summary>
    void IUpdate.Update(float seconds)
    {
        if (ButtonLock.IsWaitingForServer)
            _loader.StartLoader(LoaderDelaySeconds);
        else if (_loader.IsRunning)
            _loader.StopLoader();
    }

    /// <summary>Blocks the buttons for a moment when the player returns from the shop to a level, or opens a subchapter.</summary>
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

    /// <summary>Adds a button, which is blocked from now on while there is a hold on the <see cref="ButtonLock"/>.</summary>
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

    /// <summary>Shows a reward as icons that fly from where it was won to its counter or button.</summary>
    /// <param name="onIconArrived">
    /// Called once for each icon that reaches the target, but never with <see cref="FlyingItemAnimationType.UpperCurve"/>.
    /// </param>
    public void ShowFlyingItems(E_RewardType rewardType, int amount, SceneObject? source, SceneObject? target,
        float delayBetweenIcons = 0.01f, FlyingItemAnimationType flyingItemAnimationType = FlyingItemAnimationType.Default,
        Action? onIconArrived = null) =>
        flyingItemsManager.ShowFlyingItems(rewardType, amount, source, target, delayBetweenIcons, flyingItemAnimationType,
            delayBeforeStart: 0, onIconArrived);
}
