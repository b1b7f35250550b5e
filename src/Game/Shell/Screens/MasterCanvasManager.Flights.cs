using Morvane.Rules;

namespace Morvane.Game;

public sealed partial class MasterCanvasManager
{
    private UICanvas _flights = null!;

    public FlyingItemsManager flyingItemsManager { get; private set; } = null!;

    // Targets of flying rewards. Set by the bars that contain them.
    public UIRect? coinsIconRectTransform { get; set; }

    public UIRect? profileRectTransform { get; set; }

    /// <summary>Target that replaces <see cref="profileRectTransform"/> until the player has a profile.</summary>
    public UIRect? noProfileRectTransform { get; set; }

    public UIRect canvasCenterTargetTransform => _flights;

    /// <summary>Target of boosters that the player receives.</summary>
    public UIRect? InventoryTargetTransform =>
        Profile.IsPlayerProfileUnlocked ? profileRectTransform : noProfileRectTransform;

    private void AddFlights()
    {
        _flights = Object.AddCanvas("Flights", "UI", Heights.Flights);
        flyingItemsManager = _flights.AddRect("FlyingItems").Add<FlyingItemsManager>();
        _flights.AddRect("Effects").Add<VfxGeneralPruposeController>();
    }

    /// <summary>Shows a reward as icons that fly from the place where it was won to its counter or button.</summary>
    /// <param name="finishedFlyCallback">Called once for each icon that reaches the target.</param>
    public void ShowFlyingItems(E_RewardType rewardType, int amount, SceneObject? initialPosition, SceneObject? targetPosition,
        float delay = 0.01f, FlyingItemAnimationType flyingItemAnimationType = FlyingItemAnimationType.Default,
        Action? finishedFlyCallback = null) =>
        flyingItemsManager.ShowFlyingItems(rewardType, amount, initialPosition, targetPosition, delay, flyingItemAnimationType, 0,
            finishedFlyCallback);
}
