using Morvane.Rules;

namespace Morvane.Game;

public sealed partial class MasterCanvasManager
{
    private UICanvas _flyingItemsCanvas = null!;

    public FlyingItemsManager flyingItemsManager { get; private set; } = null!;

    /// <summary>Target of flying coins. Set by the top bar.</summary>
    public UIRect? coinsIconRectTransform { get; set; }

    /// <summary>The profile button, which is the target of flying boosters. Set by the bottom bar.</summary>
    public UIRect? profileRectTransform { get; set; }

    /// <summary>Target of flying boosters while the profile button isn't visible, e.g. because the profile is still locked.</summary>
    public UIRect? fallbackRewardTarget { get; set; }

    public UIRect canvasCenterTargetTransform => _flyingItemsCanvas;

    /// <summary>Where the icons of received boosters fly to.</summary>
    public UIRect? InventoryTargetTransform =>
        Profile.IsPlayerProfileUnlocked ? profileRectTransform : fallbackRewardTarget;

    private void AddFlyingItems()
    {
        _flyingItemsCanvas = Object.AddCanvas("Flights", "UI", SortOrders.FlyingItems);
        flyingItemsManager = _flyingItemsCanvas.AddRect("FlyingItems").Add<FlyingItemsManager>();
        _flyingItemsCanvas.AddRect("Effects").Add<VfxGeneralPruposeController>();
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
