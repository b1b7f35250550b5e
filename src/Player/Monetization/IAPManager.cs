using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Interface to the store: initialisation, product ids, prices and purchases.</summary>
public sealed partial class IAPManager : Behaviour
{
    private const string UnknownPrice = "-1", FirstTierSuffix = "_t1", OtherTierSuffix = "_rest";

    /// <summary>ISO codes of the countries in the first price tier. All other countries have lower prices.</summary>
    private static readonly string[] t1IsoCodes =
    [
        "AU", "AT", "BE", "CA", "CZ", "DK", "FI", "FR", "DE", "IE", "IT", "LU", "NL", "NZ", "NO", "ES", "SE", "CH", "GB", "US", "HK", "IS", "JP",
        "MC", "SG", "KR", "PL",
    ];

    private TaskSlot _initializationTask = null!;

    public static IAPManager Instance { get; private set; } = null!;

    /// <summary>True once the store's products are loaded.</summary>
    public bool IsInitialized { get; private set; }

    public PlayMoneyStore Store { get; private set; } = null!;

    public static bool IsT1Country => t1IsoCodes.Contains(Shop.userCounrtyISOCode);

    protected override void OnCreated()
    {
        Instance = this;
        _initializationTask = new TaskSlot(App);
        _purchaseProcessHandler = new TaskSlot(App);
        Store = new PlayMoneyStore(App);
        Store.PurchasePending += PurchasePendingHandler;
        Store.PurchaseFailed += PurchaseFailedHandler;
        Listen(OnlineServicesManager.OnInitSuccess, NewInitializeIAP);
        Listen(GameManager.GameRestarting, SendPaidOrders);
        Listen(APIManager.PurchaseAlreadyGranted, ConfirmPendingPurchase);
        Listen(APIManager.PurchaseRefused, RefundOrder);
        Listen(APIManager.OnGameGotConnected, InitializeAfterReconnect);
    }

    private void InitializeAfterReconnect()
    {
        if (!IsInitialized && GameManager.CurrentGameState != E_CurrentGameState.none)
            InitializeIAP();
    }

    /// <summary>Initialises the store if that hasn't succeeded yet.</summary>
    public void InitializeIAP()
    {
        if (IsInitialized)
            Log.Debug("[IAP][InitializeIAP] Already initialized");
        else
            NewInitializeIAP();
    }

    private void NewInitializeIAP() => _initializationTask.Run(C_Initialize, owner: Object);

    private IEnumerator<Wait> C_Initialize()
    {
        Log.Debug("[IAP][NewInitializeIAP] Initializing...");
        yield return Wait.For(Store.LoadProducts(Enum.GetValues<E_IAPProduct>()));
        IsInitialized = true;
        FetchPurchases();
    }

    /// <summary>Product id of a pack in the price tier of the player's country.</summary>
    public static string GetProductID(E_ShopItemType type) => GetProductName(type) + (IsT1Country ? FirstTierSuffix : OtherTierSuffix);

    private static string GetProductName(E_ShopItemType type)
    {
        // All holiday packs share the same three products, one for each size.
        if (PackContents.IsHolidayPack(type))
        {
            return PackContents.GetSizeIndex(type) switch
            {
                0 => "dynamic_combi_deal",
                1 => "dynamic_combi_deal_l",
                _ => "dynamic_combi_deal_xl",
            };
        }
        return type switch
        {
            E_ShopItemType.dynamic_undo or E_ShopItemType.dynamic_undo_l => "dynamic_undos_l",
            E_ShopItemType.dynamic_undo_xl => "dynamic_undos_xl",
            E_ShopItemType.dynamic_wands => "dynamic_magic_wands",
            E_ShopItemType.dynamic_wands_l => "dynamic_magic_wands_l",
            E_ShopItemType.dynamic_wands_xl => "dynamic_magic_wands_xl",
            _ => $"{type}",
        };
    }

    /// <summary>Formatted price; "-1" if the store doesn't sell the pack or isn't initialised.</summary>
    public string GetProductPrice(E_ShopItemType type)
    {
        if (IsInitialized)
            return Store.FindProduct(GetProductID(type))?.PriceText ?? UnknownPrice;
        Log.Warning("The store is not initialized");
        return UnknownPrice;
    }

    /// <summary>Returns a product id without its price tier.</summary>
    public static string GetServerItemNameFromProductId(string productId)
    {
        foreach (var suffix in new[] { FirstTierSuffix, OtherTierSuffix })
            if (productId.EndsWith(suffix, StringComparison.Ordinal))
                return productId[..^suffix.Length];
        return productId;
    }
}
