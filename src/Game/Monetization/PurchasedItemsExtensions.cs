using Morvane.Rules;

namespace Morvane.Game;

public static class PurchasedItemsExtensions
{
    /// <summary>
    /// Shows how the items of the last purchase fly to the coin balance or the inventory. This is only an animation: the items have already been
    /// credited.
    /// </summary>
    public static void FlyingPurchasedItemsList(this ShopAPIModule shop)
    {
        var canvas = MasterCanvasManager.Instance;
        foreach (var item in shop.purchasedItemsList)
        {
            var isBooster = item.itemType is E_RewardType.shuffle or E_RewardType.thunder or E_RewardType.undo or E_RewardType.magic_wand;
            if (item.itemType == E_RewardType.coin)
            {
                SidebarTopController.Instance?.ShowShopButtonTimed(2);
                canvas?.ShowFlyingItems(item.itemType, item.amount, canvas.canvasCenterTargetTransform, canvas.coinsIconRectTransform);
                Inventory.RunDelayedCoinsUpdate();
            }
            else if (isBooster)
            {
                canvas?.ShowFlyingItems(item.itemType, item.amount, canvas.canvasCenterTargetTransform, ShowBoosterDestination(item.itemType, canvas));
                Inventory.RefreshBoosterDisplays(PlayerInventorySO.GetBoosterName(item.itemType));
            }
        }
    }

    /// <summary>
    /// Returns where a purchased booster flies to. During a level, that is the booster's button, or the counter of thunderbolts. Elsewhere, it is usually
    /// the profile button. If necessary, this method shows the destination for a moment.
    /// </summary>
    private static SceneObject? ShowBoosterDestination(E_RewardType booster, MasterCanvasManager canvas)
    {
        if (GameManager.CurrentGameState == E_CurrentGameState.game && MainGameUIController.Instance is { } gameUI)
            return gameUI.ShowBoosterDestination(PlayerInventorySO.GetBoosterName(booster));
        return SidebarsManager.Instance is { } sidebars ? Rewards.ShowRewardDestination(booster, canvas, sidebars) : canvas.InventoryTargetTransform;
    }
}
