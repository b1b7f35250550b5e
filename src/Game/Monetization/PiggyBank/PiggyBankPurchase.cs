using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Buys the coins in the piggy bank, and waits for the result.</summary>
/// <param name="onBought">Called with the number of coins when the server has granted them.</param>
internal sealed class PiggyBankPurchase(Action<int> onBought)
{
    /// <summary>Number of coins that the player is buying. Null while there is no purchase to wait for.</summary>
    private int? _coins;

    public void Start()
    {
        StopWaiting();
        var coins = Inventory.PiggybankCoins;
        _coins = coins;
        Inventory.PiggyBankCoinsPurchasedWillBeUpdatedOnScreen = true;
        APIManager.ShopApiModule.onShopPurchaseConfirmed += HandleConfirmation;
        IAPManager.Instance.PurchaseFailed += HandleFailure;
        IAPManager.Instance.BuyProduct(E_ShopItemType.dynamic_piggy_bank, [new() { itemType = E_RewardType.coin, amount = coins }]);
    }

    /// <summary>Stops waiting for the result, so that the result of a later purchase isn't mistaken for that of this one.</summary>
    public void StopWaiting()
    {
        if (_coins is null)
            return;
        _coins = null;
        Inventory.PiggyBankCoinsPurchasedWillBeUpdatedOnScreen = false;
        APIManager.ShopApiModule.onShopPurchaseConfirmed -= HandleConfirmation;
        IAPManager.Instance.PurchaseFailed -= HandleFailure;
    }

    private void HandleFailure(E_PurchaseFailure reason) => StopWaiting();

    private void HandleConfirmation()
    {
        // If the piggy bank still has all coins, the confirmation is for an older purchase of another pack. Keep waiting.
        if (_coins is not { } coins || Inventory.PiggybankCoins >= coins)
            return;
        StopWaiting();
        // The confirmation may be for an older purchase of the piggy bank. Then the coins won since that payment are still there.
        onBought(coins - Inventory.PiggybankCoins);
    }
}
