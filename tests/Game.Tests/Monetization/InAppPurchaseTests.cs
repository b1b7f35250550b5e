/*
 * Checks a purchase from the choice of product and price by country through payment to delivery.
 * The constructor opens the store for each test. Pay then buys and completes a payment, which
 * leaves an order in Shop.PaidOrders, and Grant passes in the server's confirmation, upon which
 * the items reach the inventory. After Restart the tests call OpenStore again, since the store
 * does not reopen by itself. Results are read from Shop, Inventory and IAPManager, which the
 * helpers share.
 */
using Morvane.Rules;
using static Morvane.Rules.E_ShopItemType;

namespace Morvane.Game.Tests.Monetization;

public sealed class InAppPurchaseTests : StoreTest
{
    private static IAPManager Iap => IAPManager.Instance;
    private static IEnumerable<string> PendingOrders => Shop.PaidOrders.All.Select(order => order.externalId);

    public InAppPurchaseTests() => OpenStore();

    private void OpenStore()
    {
        Iap.InitializeIAP();
        Pilot.Wait(1);
    }

    /// <returns>The store's order number.</returns>
    private static string Pay(E_ShopItemType pack, E_RewardType item, int amount)
    {
        Iap.BuyProduct(pack, [new() { itemType = item, amount = amount }]);
        Iap.Store.CompletePayment();
        // Relies on the newest order standing last, and throws if a declined payment has left no
        // order at all.
        return PendingOrders.Last();
    }

    private static void Grant(string order) =>
        APIManager.MessageReceivedHandler($$"""{"response":"iap_purchase","request_id":"0","external_id":"{{order}}"}""");

    /// <summary>
    /// The country decides between the endings _t1 and _rest, and lower-case gb is treated like an
    /// empty code. Packs may share a product: dynamic_undo and dynamic_undo_l both give
    /// dynamic_undos_l_t1. For unknown an id is still built, but the price is -1.
    /// </summary>
    [Theory]
    [InlineData("", pack_coins_720, "pack_coins_720_rest", "$1.99")]
    [InlineData("US", pack_coins_720, "pack_coins_720_t1", "$2.99")]
    [InlineData("gb", pack_coins_720, "pack_coins_720_rest", "$1.99")]
    [InlineData("GB", holiday_black_friday_xl, "dynamic_combi_deal_xl_t1", "$19.99")]
    [InlineData("BR", holiday_st_patricks, "dynamic_combi_deal_rest", "$1.99")]
    [InlineData("DE", dynamic_undo, "dynamic_undos_l_t1", "$5.99")]
    [InlineData("DE", dynamic_undo_l, "dynamic_undos_l_t1", "$5.99")]
    [InlineData("DE", dynamic_wands_xl, "dynamic_magic_wands_xl_t1", "$19.99")]
    [InlineData("DE", unknown, "unknown_t1", "-1")]
    public void The_product_id_and_price_of_a_pack_depend_on_the_country(string country, E_ShopItemType pack, string product, string price)
    {
        Shop.userCounrtyISOCode = country;
        Assert.Equal((product, price), (IAPManager.GetProductID(pack), Iap.GetProductPrice(pack)));
    }

    [Fact]
    public void Every_pack_is_for_sale_in_every_country()
    {
        foreach (var country in new[] { "", "FR" })
        {
            Shop.userCounrtyISOCode = country;
            Assert.All(Enum.GetValues<E_ShopItemType>().Except([unknown]), pack => Assert.NotEqual("-1", Iap.GetProductPrice(pack)));
        }
    }

    [Theory]
    [InlineData("DE", "EUR", "4,99\u00A0€")]
    [InlineData("GB", "GBP", "£4.99")]
    [InlineData("BR", "USD", "$4.99")]
    public void Prices_are_formatted_in_the_currency_and_style_of_the_country(string country, string currency, string price) =>
        Assert.Equal((currency, price), (new CountryPriceFormat(country).CurrencyCode, new CountryPriceFormat(country).Format(4.99m)));

    /// <summary>
    /// The name follows the pack type and not the product: dynamic_undos_l_rest bought as
    /// dynamic_undo is reported as dynamic_undo. The year suffix is appended, and zen_b has a name
    /// of its own.
    /// </summary>
    [Theory]
    [InlineData("dynamic_combi_deal_xl_t1", holiday_halloween_xl, "_2026", "holiday_halloween_xl_2026")]
    [InlineData("dynamic_undos_l_rest", dynamic_undo, "", "dynamic_undo")]
    [InlineData("zen_b_t1", zen_b, "", "zen_event_pass")]
    [InlineData("tournament_thunder_l_t1", tournament_thunder_l, "", "pack_tournament_thunder_l")]
    [InlineData("pack_super_rest", pack_super, "", "pack_super")]
    public void Purchases_are_reported_to_the_server_by_pack_name(string product, E_ShopItemType pack, string year, string name) =>
        Assert.Equal(name, ShopAPIModule.GetServerItemName(product, new() { shopItemType = pack, yearSuffix = year }));

    [Fact]
    public void Two_simultaneous_orders_each_deliver_their_own_items()
    {
        var coins = Pay(pack_coins_720, E_RewardType.coin, 720);
        var undos = Pay(dynamic_undo_l, E_RewardType.undo, 30);
        // Read after both payments, so that the differences below come from the grants. Granting
        // in reverse order would deliver the wrong items if the latest purchase were used instead
        // of the order number.
        var coinsBefore = Inventory.Coins;
        var undosBefore = Inventory.GetBoosterAmount(E_BoosterName.undo);
        Grant(undos);
        Assert.Equal((coinsBefore, undosBefore + 30), (Inventory.Coins, Inventory.GetBoosterAmount(E_BoosterName.undo)));
        Grant(coins);
        Assert.Equal(coinsBefore + 720, Inventory.Coins);
        Assert.Empty(PendingOrders);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_paid_order_survives_a_restart_and_is_delivered_exactly_once(bool grantedBeforeStoreOpens)
    {
        var order = Pay(pack_coins_720, E_RewardType.coin, 720);
        Pilot.RunFrame();
        var coins = Inventory.Coins;
        Restart();
        // With true, the confirmation arrives after the restart but before the store is open, and
        // the two later ones repeat it. With false, the reopened store has to take up the order
        // first. Either way the balance grows by 720 once.
        if (grantedBeforeStoreOpens)
            Grant(order);
        OpenStore();
        Grant(order);
        Grant(order);
        Assert.Equal(coins + 720, Inventory.Coins);
        Assert.Empty(PendingOrders);
        Restart();
        OpenStore();
        Assert.Empty(PendingOrders);
    }

    [Fact]
    public void Closing_the_payment_window_cancels_the_purchase()
    {
        List<E_PurchaseFailure> failures = [];
        Iap.PurchaseFailed += failures.Add;
        Iap.BuyProduct(pack_super, []);
        // Ignored while the first payment window is open: the saved purchase stays pack_super, and
        // no failure is reported for pack_mega.
        Iap.BuyProduct(pack_mega, []);
        Assert.Equal(pack_super, Shop.SavedPurchasedData!.shopItemType);
        Assert.True(Checkout.Instance.CancelPurchase());
        Assert.False(Checkout.Instance.CancelPurchase());
        Iap.Store.CompletePayment();
        Assert.Equal([E_PurchaseFailure.UserCancelled], failures);
        Assert.Empty(PendingOrders);
        Assert.False(IAPManager.PlayerHasSpent);
    }

    [Fact]
    public void A_declined_payment_is_reported_and_can_be_retried()
    {
        List<E_PurchaseFailure> failures = [];
        Iap.PurchaseFailed += failures.Add;
        Iap.Store.RejectsAllPayments = true;
        Iap.BuyProduct(pack_super, []);
        Iap.Store.CompletePayment();
        Assert.Equal([E_PurchaseFailure.PaymentDeclined], failures);
        Assert.Empty(PendingOrders);
        Iap.Store.RejectsAllPayments = false;
        Grant(Pay(pack_coins_720, E_RewardType.coin, 720));
        Assert.Single(failures);
    }

    [Fact]
    public void The_removal_of_ads_is_bought_once_and_restored_with_every_other_account()
    {
        Grant(Pay(pack_remove_ads, E_RewardType.none, 1));
        Assert.True(Inventory.AreAdsRemoved);
        Restart();
        OpenStore();
        Assert.Empty(PendingOrders);

        // This also forgets that the ads were removed. ManualFetchPurchases then brings the
        // earlier order back as pending, and it is granted like a new one.
        DataManager.Instance.DeleteAllLocalData();
        Assert.False(Inventory.AreAdsRemoved);
        Assert.True(Iap.FetchConfirmedOrdersAfterAccountRecover);
        Iap.ManualFetchPurchases();
        Grant(Assert.Single(PendingOrders));
        Assert.True(Inventory.AreAdsRemoved);

        Inventory.AreAdsRemoved = false;
        // No CompletePayment follows: for a product that is already owned, BuyProduct makes an
        // order pending without another payment.
        Iap.BuyProduct(pack_remove_ads, []);
        Grant(Assert.Single(PendingOrders));
        Assert.True(Inventory.AreAdsRemoved);
    }

    [Fact]
    public void A_paid_pack_is_credited_even_if_a_screen_throws_an_exception()
    {
        var coins = Inventory.Coins;
        APIManager.ShopApiModule.RemoveAdsPurchased += _ => throw new InvalidOperationException();
        Grant(Pay(pack_remove_ads, E_RewardType.coin, 720));
        // The handler's exception does not leave Grant but surfaces here, at the next Execute. The
        // coins and the removal of ads have been credited all the same.
        Assert.Throws<PilotException>(() => Pilot.Execute("wait 0.1"));
        Assert.Equal((coins + 720, true), (Inventory.Coins, Inventory.AreAdsRemoved));
    }

    /// <summary>
    /// The limits are 7 * 24 + 23 = 191 hours, still recent, and 8 * 24 = 192 hours, no longer
    /// recent. The order is not granted, so paying alone is enough for PlayerHasSpent.
    /// </summary>
    [Theory]
    [InlineData(7 * 24 + 23, true)]
    [InlineData(8 * 24, false)]
    public void A_purchase_counts_as_recent_for_less_than_eight_days(int hours, bool isRecent)
    {
        Assert.False(IAPManager.PlayerSpentInTheLast7Days);
        Pay(pack_super, E_RewardType.coin, 1);
        SetTime(Clock.UtcNow.AddHours(hours));
        Assert.Equal((true, isRecent), (IAPManager.PlayerHasSpent, IAPManager.PlayerSpentInTheLast7Days));
    }
}
