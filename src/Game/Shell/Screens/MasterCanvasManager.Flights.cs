using Morvane.Rules;

namespace Morvane.Game;

public sealed partial class MasterCanvasManager
{
    private UICanvas _flights = null!;

    public FlyingItemsManager flyingItemsManager { get; private set; } = null!;

    // Where rewards fly to. Whoever shows such a place says so.
    public UIRect? coinsIconRectTransform { get; set; }

    public UIRect? profileRectTransform { get; set; }

    /// <summary>Instead of the profile, while the player has none.</summary>
    public UIRect? noProfileRectTransform { get; set; }

    public UIRect canvasCenterTargetTransform => _flights;

    /// <summary>Where boosters go.</summary>
    public UIRect? InventoryTargetTransform =>
        Profile.IsPlayerProfileUnlocked ? profileRectTransform : noProfileRectTransform;

    private void AddFlights()
    {
        _flights = Object.AddCanvas("Flights", "UI", Heights.Flights);
        flyingItemsManager = _flights.AddRect("FlyingItems").Add<FlyingItemsManager>();
        _flights.AddRect("Effects").Add<VfxGeneralPruposeController>();
    }

    /// <summary>Lets pictures of a reward fly from where it was won to where it is kept.</summary>
    /// <param name="finishedFlyCallback">Called for each picture that has arrived.</param>
    public void ShowFlyingItems(E_RewardType rewardType, int amount, SceneObject? initialPosition, SceneObject? targetPosition,
        float delay = 0.01f, FlyingItemAnimationType flyingItemAnimationType = FlyingItemAnimationType.Default,
        Action? finishedFlyCallback = null) =>
        flyingItemsManager.ShowFlyingItems(rewardType, amount, initialPosition, targetPosition, delay, flyingItemAnimationType, 0,
            finishedFlyCallback);
}
