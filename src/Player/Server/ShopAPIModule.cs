using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Requests the shop's offers, and reports purchases to the server. Only the server can grant a purchase.</summary>
public sealed class ShopAPIModule : APIModule
{
    private const string LastPushedOfferKey = "LastPushedOfferName";

    public ShopAPIModule()
    {
        // The first offer after each start of the game counts as new.
        MorvaneGame.App.Preferences.Delete(LastPushedOfferKey);
        RegisterReceiver("user_reload", response => Shop.userCounrtyISOCode = response["country"].Text);
        RegisterReceiver(IAPManager.PurchaseRequest, HandlePurchase);
        RegisterReceiver("shop_item_available", HandleOffer);
    }

    /// <summary>The contents of the last purchase.</summary>
    public List<ShopPackItemData> purchasedItemsList { get; } = [];

    /// <summary>Raised when the server has granted a purchase and its contents are credited.</summary>
    public event Action? onShopPurchaseConfirmed;
    public event Action<E_ShopItemType>? RemoveAdsPurchased;

    /// <summary>Raised when the game should thank the player and show what they have bought.</summary>
    public event Action? PurchaseCompleted;

    /// <summary>Raised if the player opens the shop while the store, which takes the payments, isn't initialised yet.</summary>
    public event Action? StoreUnavailable;

    /// <summary>Raised when there is an offer that the player hasn't seen.</summary>
    public event Action? NewOfferReceived;

    /// <summary>Requests the current offers. If the store isn't initialised yet, informs the player and initialises it instead.</summary>
    public void OpenShopScreen()
    {
        if (IAPManager.Instance.IsInitialized)
            InternetRequiredRequest("shop_items", Shop.SetShopData, timeoutSeconds: 3);
        else
        {
            StoreUnavailable?.Invoke();
            IAPManager.Instance.InitializeIAP();
        }
    }

    /// <summary>Requests the offers again while the shop is open. The shop keeps the previous ones if there is no response.</summary>
    public void UpdateShopScreen() =>
        InternetRequiredRequest("shop_items", Shop.SetShopData, timeoutSeconds: 3, openNoInternetConnectionPopUp: false);

    /// <param name="purchase">The payment to report. Its order must be one of the <see cref="PaidOrders"/>.</param>
    /// <param name="alreadyConfirmedOrder">Whether the store had already marked the order as completed.</param>
    public void BuyIAPProduct(IAPPurchaseData purchase, bool alreadyConfirmedOrder)
    {
        APIManager.Trace($"{purchase.productId}, confirmed before: {alreadyConfirmedOrder}");
        var order = Shop.PaidOrders.Find(purchase.externalId);
        if (order is null)
            return;
        OrderedDictionary<string, string?> parameters = new()
        {
            ["item"] = GetServerItemName(purchase.productId, order.bought),
            ["provider"] = purchase.provider,
            ["user_price"] = FormattableString.Invariant($"{purchase.userPrice}"),
            ["user_currency"] = purchase.userCurrency,
            ["external_id"] = purchase.externalId,
            ["zen_event_week"] = order.zenWeek,
        };
        // If the player was offline, the server may already have added coins to the piggy bank that were won after the payment.
        if (order.bought.shopItemType == E_ShopItemType.dynamic_piggy_bank)
            parameters["coins"] = $"{GetCoinAmount(order.bought)}";
        APIManager.QueueRequestAndSend(IAPManager.PurchaseRequest, parameters);
    }

    private static int GetCoinAmount(PurchasedItemData purchasedPack) =>
        purchasedPack.purchasedItemsList.Where(static item => item.itemType == E_RewardType.coin).Sum(static item => item.amount);

    /// <summary>The name of a pack in requests. The product id isn't enough, as several packs can share one.</summary>
    internal static string GetServerItemName(string productId, PurchasedItemData purchasedPack)
    {
        var type = purchasedPack.shopItemType;
        if (productId.Contains("dynamic"))
            return $"{type}{purchasedPack.yearSuffix}";
        if (IsZenPass(type))
            return "zen_event_pass";
        if (IsTournamentPack(type))
            return $"pack_{type}";
        return IAPManager.GetServerItemNameFromProductId(productId);
    }

    /// <summary>Credits a purchase that the server has granted.</summary>
    private void HandlePurchase(JsonData response)
    {
        var order = FindOrder(response);
        if (order is null || order.isGranted)
        {
            Log.Warning("Ignored a purchase from the server, as it is unknown or already credited");
            return;
        }
        var type = order.bought.shopItemType;
        if (response["out_eur"].Exists)
            EventsManager.LogPurchase($"{type}", response["out_eur"].Double);
        var removesAds = type is E_ShopItemType.pack_remove_ads or E_ShopItemType.dynamic_remove_ads;
        if (removesAds)
            Inventory.AreAdsRemoved = true;
        Shop.RemoveFeaturedPack();
        var shouldShowDialog = ShouldShowDialog(order);
        if (type == E_ShopItemType.dynamic_piggy_bank)
            RemoveCoinsFromPiggyBank(GetCoinAmount(order.bought));
        CreditPack(order.bought, order.zenWeek);
        IAPManager.Instance.ConfirmPendingPurchase(order.externalId);

        // Inform the screens last. If one of them throws an exception, the player still gets the whole pack.
        if (removesAds)
            RemoveAdsPurchased?.Invoke(type);
        if (shouldShowDialog)
            PurchaseCompleted?.Invoke();
        onShopPurchaseConfirmed?.Invoke();
    }

    /// <summary>
    /// Finds the order to which a response belongs. If the response doesn't name it, this is the oldest order that was sent but isn't granted yet.
    /// </summary>
    private static PaidOrder? FindOrder(JsonData response)
    {
        var orders = Shop.PaidOrders;
        if (response["external_id"].Exists)
            return orders.Find(response["external_id"].Text);
        return orders.All.FirstOrDefault(order => order is { isSent: true, isGranted: false });
    }

    /// <summary>Whether to thank the player in a dialog, which also shows what they have bought.</summary>
    private static bool ShouldShowDialog(PaidOrder order) => order.bought.shopItemType switch
    {
        // Don't thank the player if the game only restores an earlier purchase, e.g. on a new device.
        E_ShopItemType.pack_remove_ads or E_ShopItemType.dynamic_remove_ads => !order.wasConfirmed,
        // The piggy bank screen shows the coins itself.
        E_ShopItemType.dynamic_piggy_bank => IsInShop && !Inventory.PiggyBankCoinsPurchasedWillBeUpdatedOnScreen,
        _ => true,
    };

    private static bool IsInShop => GameManager.CurrentGameState == E_CurrentGameState.shop;

    private static void RemoveCoinsFromPiggyBank(int boughtCoins)
    {
        // In the shop and on the piggy bank screen, the displayed balance changes when the flying coins reach it.
        if (!IsInShop && !Inventory.PiggyBankCoinsPurchasedWillBeUpdatedOnScreen)
            Inventory.RunDelayedCoinsUpdate(delaySeconds: 1);
        Inventory.ResetPiggyBankCoins(boughtCoins);
    }

    private void CreditPack(PurchasedItemData purchasedPack, string zenWeek)
    {
        purchasedItemsList.Clear();
        purchasedItemsList.AddRange(purchasedPack.purchasedItemsList);
        if (IsTournamentPack(purchasedPack.shopItemType))
        {
            GoldenTileTournament.HasPurchasedBoltsOffer = true;
            GoldenTileTournament.SaveGoldenTileTournamentData();
        }
        if (IsZenPass(purchasedPack.shopItemType))
            ZenEvent.ActivateZenPass(zenWeek);
        foreach (var item in purchasedItemsList)
            if (item.itemType == E_RewardType.coin)
                Inventory.IncreaseCoins(item.amount, updateUI: false, save: false);
            else if (PlayerInventorySO.IsBooster(item.itemType))
                Inventory.AddBoosterToInventory(PlayerInventorySO.GetBoosterName(item.itemType), item.amount, save: false, "iap_purchase");
        Inventory.SavePlayerInventory();
    }

    private static bool IsTournamentPack(E_ShopItemType type) => type is >= E_ShopItemType.tournament_thunder and <= E_ShopItemType.tournament_thunder_xl;

    private static bool IsZenPass(E_ShopItemType type) => type is E_ShopItemType.zen_a or E_ShopItemType.zen_b or E_ShopItemType.zen_c;

    private void HandleOffer(JsonData offer)
    {
        var preferences = MorvaneGame.App.Preferences;
        var name = offer["name"].Text;
        var isLoading = GameManager.CurrentGameState == E_CurrentGameState.none;
        var isNew = !isLoading && preferences.GetText(LastPushedOfferKey, "none") != name;
        preferences.Set(LastPushedOfferKey, name);
        Shop.SetFeaturedPackData(offer);
        if (isNew)
            NewOfferReceived?.Invoke();
    }
}
