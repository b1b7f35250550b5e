using Morvane.Rules;

namespace Morvane.Game;

public sealed partial class MasterCanvasManager
{
    private UICanvas _flyingItemsCanvas = null!;

    public FlyingItemsManager flyingItemsManager { get; private set; } = null!;

    // Targets of flying rewards. Set by the bars that contain them.
    public UIRect? coinsIconRectTransform { get; set; }

    public UIRect? profileRectTransform { get; set; }

    /// <summary>Target that replaces <see cref="profileRectTransform"/> until the player has a profile.</summary>
    public UIRect? noProfileRectTransform { get; set; }

    public UIRect canvasCenterTargetTransform => _flyingItemsCanvas;

    /// <summary>Target of boosters that the player has received.</summary>
    public UIRect? InventoryTargetTransform =>
        Profile.IsPlayerProfileUnlocked ? profileRectTransform : noProfileRectTransform;

    private void AddFlyingItems()
    {
        _flyingItemsCanvas = Object.AddCanvas("Flights", "UI", SortOrders.FlyingItems);
        flyingItemsManager = _flyingItemsCanvas.AddRect("FlyingItems").Add<FlyingItemsManager>();
        _flyingItemsCanvas.AddRect("Effects").Add<VfxGeneralPruposeController>();
    }

    /// <summary>Shows a reward as icons that fly from where it was won to its counter or button.</summary>
    /// <param name="finishedFlyCallback">Called once for each icon that reaches the target.</param>
    public void ShowFlyingItems(E_RewardType rewardType, int amount, SceneObject? source, SceneObject? target,
        float delay = 0.01f, FlyingItemAnimationType flyingItemAnimationType = FlyingItemAnimationType.Default,
        Action? finishedFlyCallback = null) =>
        flyingItemsManager.ShowFlyingItems(rewardType, amount, source, target, delay, flyingItemAnimationType, 0,
            finishedFlyCallback);
}
