using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The game's one link to the store: what it sells there, under which names, and for how much.</summary>
public sealed partial class IAPManager : Behaviour
{
    private const string NoPrice = "-1", FirstTier = "_t1", OtherTier = "_rest";

    /// <summary>Countries of the first price tier.</summary>
    private static readonly string[] t1IsoCodes =
    [
        "AU", "AT", "BE", "CA", "CZ", "DK", "FI", "FR", "DE", "IE", "IT", "LU", "NL", "NZ", "NO", "ES", "SE", "CH", "GB", "US", "HK", "IS", "JP",
        "MC", "SG", "KR", "PL",
    ];

    private TaskSlot _setUp = null!;

    public static IAPManager Instance { get; private set; } = null!;

    /// <summary>Its products are known, and what was bought before.</summary>
    public bool IsInitialized { get; private set; }

    public PlayMoneyStore Store { get; private set; } = null!;

    public static bool IsT1Country => t1IsoCodes.Contains(Shop.userCounrtyISOCode);

    protected override void OnCreated()
    {
        Instance = this;
        (_setUp, _purchaseProcessHandler) = (new TaskSlot(App), new TaskSlot(App));
        Store = new PlayMoneyStore(App);
        Store.PurchasePending += PurchasePendingHandler;
        Store.PurchaseFailed += PurchaseFailedHandler;
        Hear(OnlineServicesManager.OnInitSuccess, NewInitializeIAP);
        Hear(GameManager.GameRestarting, SendPaidOrders);
        Hear(APIManager.PurchaseWasKnown, ConfirmPendingPurchase);
        Hear(APIManager.PurchaseWasRefused, GiveMoneyBack);
        Hear(APIManager.OnGameGotConnected, () =>
        {
            if (!IsInitialized && GameManager.CurrentGameState != E_CurrentGameState.none)
                InitializeIAP();
        });
    }

    /// <summary>For whoever needs the store and finds it closed.</summary>
    public void InitializeIAP()
    {
        if (IsInitialized)
            Log.Debug("[IAP][InitializeIAP] Already initialized, we return");
        else
            NewInitializeIAP();
    }

    private void NewInitializeIAP() => _setUp.Run(C_SetUp, bound: Object);

    private IEnumerator<Wait> C_SetUp()
    {
        Log.Debug("[IAP][NewInitializeIAP] Initializing...");
        yield return Wait.For(Store.Connect(Enum.GetValues<E_IAPProduct>()));
        IsInitialized = true;
        FetchPurchases();
    }

    /// <summary>What the store calls a pack in the player's country.</summary>
    public static string GetProductID(E_ShopItemType type) => NameInStore(type) + (IsT1Country ? FirstTier : OtherTier);

    private static string NameInStore(E_ShopItemType type)
    {
        var name = $"{type}";
        // All holidays share three products.
        if (name.StartsWith("holiday_", StringComparison.Ordinal))
            return "dynamic_combi_deal" + (name.EndsWith("_xl", StringComparison.Ordinal) ? "_xl" : name.EndsWith("_l", StringComparison.Ordinal) ? "_l" : "");
        return type switch
        {
            E_ShopItemType.dynamic_undo or E_ShopItemType.dynamic_undo_l => "dynamic_undos_l",
            E_ShopItemType.dynamic_undo_xl => "dynamic_undos_xl",
            E_ShopItemType.dynamic_wands or E_ShopItemType.dynamic_wands_l or E_ShopItemType.dynamic_wands_xl => name.Replace("wands", "magic_wands"),
            _ => name,
        };
    }

    /// <summary>As the store writes it; "-1" for what it does not sell, or not yet.</summary>
    public string GetProductPrice(E_ShopItemType type)
    {
        if (IsInitialized)
            return Store.Find(GetProductID(type))?.PriceText ?? NoPrice;
        Log.Warning("IAP is NOT initialized");
        return NoPrice;
    }

    /// <summary>The name of a product without its price tier.</summary>
    public static string GetServerItemNameFromProductId(string productId)
    {
        foreach (var tier in new[] { FirstTier, OtherTier })
            if (productId.EndsWith(tier, StringComparison.Ordinal))
                return productId[..^tier.Length];
        return productId;
    }
}
