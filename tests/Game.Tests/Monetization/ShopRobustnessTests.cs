/*
 * Plays purchases through the real screens under awkward conditions: a silent or unreachable
 * server, Escape at a bad moment, restarts, and messages that arrive in between. Each test starts
 * from a veteran's saved game at a fixed date and runs a script of taps and waits through the
 * Pilot, then compares the inventory with what the screen shows. The order of the steps matters,
 * above all where the server is switched off or on.
 */
using Morvane.Game.Tests.Events;
using Morvane.Rules;

namespace Morvane.Game.Tests.Monetization;

public sealed class ShopRobustnessTests : IDisposable
{
    private readonly Pilot _pilot = Veterans.Start(64, "2027-03-16 14:00");

    public void Dispose() => _pilot.Dispose();

    [Theory]
    [InlineData(1)]
    [InlineData(8)]
    public void Random_input_in_the_shop_causes_no_errors(int seed)
    {
        _pilot.Execute("give zen_silver 3000");
        // The seed makes a failing run repeatable, and the minimum count rejects a run that got
        // stuck early.
        Assert.True(MonkeyTest.Run(_pilot, seed, 400, "plus_white", "SettingsButton", "OfferButton", "PiggyBank", "HolidayGift", "DailyGift").Count > 8);
    }

    /// <summary>
    /// The first case buys on the piggy bank screen; the second scrolls the shop by two drags until
    /// the coin pack can be tapped. Commands are separated by a semicolon and a space.
    /// </summary>
    [Theory]
    [InlineData("open PiggyBank", "Buy")]
    [InlineData("tap plus_white; wait 3; drag 621,600 to 621,1900; wait 2; drag 621,600 to 621,1900", "pack_coins_2940/Buy")]
    public void Pressing_Escape_right_after_a_purchase_still_updates_the_displayed_coins(string commands, string buyButton)
    {
        Inventory.Inventory.piggyBankCoins = 1500;
        _pilot.Execute(commands.Split("; "));
        _pilot.Execute("wait 5", $"tap {buyButton}", "wait 1", "tap BUY", "wait 0.3", "key escape", "wait 3");
        Assert.True(Inventory.Coins >= 1500);
        // Looks for the formatted balance as text, so the test fails if the inventory is credited
        // but the display keeps the old number.
        Assert.NotNull(_pilot.Screen.Find(Notation.SpacedNumber(Inventory.Coins)));
    }

    [Fact]
    public void The_settings_stop_offering_to_remove_ads_even_if_the_purchase_is_granted_late()
    {
        _pilot.Execute("tap SettingsButton", "wait 1", "tap No More Ads", "wait 1", "server silent", "tap Buy", "wait 1", "tap BUY", "wait for OK 15",
            "wait 1", "tap OK", "wait 1", "key escape", "wait 1");
        // While the server is silent the purchase is paid but not granted, so the entry is still
        // there. It has to vanish after the grant without the settings being reopened.
        Assert.NotNull(_pilot.Screen.Find("No More Ads"));
        _pilot.Execute("server on", "wait for OK 30", "wait 1", "tap OK", "wait 1");
        Assert.Null(_pilot.Screen.Find("No More Ads"));
    }

    [Fact]
    public void The_confirmation_of_an_offline_purchase_waits_until_the_player_leaves_the_level()
    {
        _pilot.Execute("tap Coins", "wait 1.5", "server off", "tap $1.99", "wait 0.8", "tap BUY", "wait for OK 10", "wait 1", "tap OK", "wait 1",
            "home", "tap PlayButton", "wait for playing 10", "server on", "wait 60");
        // The server has been back for a wait of 60, yet no dialog may interrupt the level. It
        // appears once BackButton leaves the level.
        Assert.Null(_pilot.Screen.Find("OK"));
        _pilot.Execute("tap BackButton", "wait for OK 10");
        Assert.Equal(E_SimpleDialogType.purchase_completed, PopUpsManager.Instance!.simpleDialog.CurrentDialogType);
    }

    [Fact]
    public void Boosters_bought_offline_can_be_used_in_the_level_in_which_they_arrive()
    {
        _pilot.Execute("tap PlayButton", "wait for playing 10", "wait 2", "tap Coins", "wait 1.5", "server off", "tap $1.99", "wait 0.8", "tap BUY",
            "wait for OK 10", "wait 1", "tap OK", "wait 1", "key escape", "wait 1", "server on", "wait 20");
        var coins = Inventory.Coins;
        Assert.NotNull(_pilot.Screen.Find(Notation.SpacedNumber(coins)));
        // An unchanged balance shows that the wand came from the delivered purchase and was not
        // paid for with coins.
        _pilot.Execute("tap magic_wand", "wait 2");
        Assert.Equal(coins, Inventory.Coins);
    }

    [Fact]
    public void The_displayed_coins_include_all_purchases_that_arrive_together()
    {
        // Two purchases are paid offline and both arrive when the server returns. A display
        // refreshed after just the first of them would show too few coins.
        _pilot.Execute("tap Coins", "wait 1.5", "server off", "tap $1.99", "wait 0.8", "tap BUY", "wait for OK 10", "wait 1", "tap OK", "wait 1",
            "key escape", "wait 1", "open RemoveAdsScreen", "wait 1", "tap Buy", "wait 1", "tap BUY", "wait for OK 10", "wait 1", "tap OK", "wait 1",
            "server on", "wait for OK 30", "wait 5", "tap OK", "wait 3");
        Assert.True(Inventory.AreAdsRemoved);
        Assert.NotNull(_pilot.Screen.Find(Notation.SpacedNumber(Inventory.Coins)));
    }

    [Fact]
    public void The_displayed_coins_are_updated_after_a_purchase_even_if_another_message_replaces_the_thanks()
    {
        _pilot.Execute("tap Coins", "wait 1.5", "tap $1.99", "wait 0.8", "tap BUY", "wait for OK 10", "wait 1");
        // Replaces the dialog that thanks for the purchase, so the OK tapped next belongs to
        // another message. The update of the coins must not depend on which dialog is closed.
        PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.no_ad_available);
        _pilot.Execute("wait 1", "tap OK", "wait 3");
        Assert.NotNull(_pilot.Screen.Find(Notation.SpacedNumber(Inventory.Coins)));
    }

    [Fact]
    public void An_offline_purchase_is_delivered_soon_after_the_server_is_reachable_again()
    {
        Inventory.Inventory.piggyBankCoins = 1500;
        // The wait of 30 lets attempts to reach the server fail for a while. Delivery must still
        // follow within 15 after its return, so pauses between attempts may not grow beyond that.
        _pilot.Execute("open PiggyBank", "wait 5", "tap Buy", "wait 1", "server off", "tap BUY", "wait for OK 10", "wait 1", "tap OK", "wait 30");
        var before = Inventory.Coins;
        _pilot.Execute("server on", "wait 15");
        Assert.Equal(before + 1500, Inventory.Coins);
    }

    [Fact]
    public void Coins_won_after_an_offline_purchase_of_the_piggy_bank_stay_there_even_after_a_restart()
    {
        Inventory.Inventory.piggyBankCoins = 800;
        _pilot.Execute("open PiggyBank", "wait 5", "tap Buy", "wait 1", "server off", "tap BUY", "wait for OK 10", "wait 1", "tap OK", "wait 1", "home");
        _pilot.WinLevel();
        // Read after the win, so the level's own reward is not mistaken for the purchase. The
        // request must name the 800 coins in the bank at the time of payment, not the 25 added
        // since.
        var coins = Inventory.Coins;
        _pilot.RestartToDashboard();
        _pilot.Execute("server on", "wait 15");
        Assert.Equal((coins + 800, 25), (Inventory.Coins, Inventory.PiggybankCoins));
        Assert.Contains(Requests.Sent, static request => request.StartsWith("iap_purchase item=dynamic_piggy_bank") && request.EndsWith("coins=800"));
    }

    [Fact]
    public void The_offer_to_remove_ads_shows_its_background_each_time_it_opens()
    {
        _pilot.Execute("open RemoveAdsScreen", "wait 1", "key escape", "wait 1", "open RemoveAdsScreen", "wait 1");
        var background = Assert.Single(ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<ThumbnailLoader>());
        Assert.NotNull(background.Object.GetBehaviour<Image>()!.Sprite);
    }

    [Fact]
    public void A_purchase_is_reported_to_analytics_with_its_price()
    {
        // Consent has to be given before the purchase, as the test expects both events in the log.
        FirebaseManager.Instance!.UpdateConsentFlags(granted: true);
        _pilot.Execute("open RemoveAdsScreen", "wait 1", "tap Buy", "wait 1", "tap BUY", "wait for OK 10");
        var events = TestGame.ReadLog(Path.Combine(_pilot.App.Storage.Home, "logs", "events.log"));
        var price = IAPManager.Instance.Store.FindProduct(IAPManager.GetProductID(E_ShopItemType.pack_remove_ads))!.Price;
        Assert.Contains($"analytics purchase items=pack_remove_ads currency=EUR value={price}", events);
        Assert.Contains($"attribution iaprevenue currency=EUR value={price}", events);
    }

    /// <summary>A player who sees no result may press the button again.</summary>
    [Fact]
    public void Buying_again_while_the_server_is_silent_charges_the_player_only_once()
    {
        // The second Buy is tapped while the paid order still awaits its answer. It leads to a
        // message within 1, and a further one follows within 10, after which no purchase is being
        // processed.
        _pilot.Execute("tap plus_white", "wait 3", "server silent", "tap Buy", "wait 1", "tap BUY", "wait 1", "tap Buy",
            "wait for OK 1", "wait 1", "tap OK", "wait for OK 10");
        Assert.False(IAPManager.Instance.IsPurchaseBeingProcessed);
        Assert.Single(Shop.PaidOrders.All);
    }

    /// <summary>The server sends an offer after each login. The window of the previous offer may still be open.</summary>
    [Fact]
    public void The_request_for_a_holiday_pack_names_its_year_even_if_the_server_has_sent_another_offer()
    {
        _pilot.Execute("open FeaturedOffer", "wait 1");
        // Replaces the current offer while the window of the holiday pack is open. The request
        // must name the pack in that window, including its year; the space at the end of the
        // expected text makes sure the name stops there.
        APIManager.MessageReceivedHandler("""{"response":"shop_item_available","name":"dynamic_coins","contents":[],"expires":60}""");
        _pilot.Execute("server frames", "tap Buy", "wait 1", "tap BUY", "wait 2");
        Assert.Contains("item=holiday_st_patricks_xl_2027 ", _pilot.Execute("server frames"));
    }

    [Fact]
    public void The_pack_of_a_holiday_appears_if_the_holiday_begins_while_the_shop_is_open()
    {
        // The clock is set 3 seconds before midnight, so after a wait of 2 the holiday has not
        // begun. The pack must then appear without the shop being reopened.
        _pilot.Execute("tap Coins", "wait 2", "clock 2027-03-24 23:59:57", "wait 2");
        Assert.Null(_pilot.Screen.Find("holiday_easter_xl"));
        _pilot.Execute("wait for holiday_easter_xl 10");
    }

    [Fact]
    public void Restarting_the_game_while_the_payment_window_closes_leaves_the_dashboard_usable()
    {
        Inventory.Inventory.piggyBankCoins = 1500;
        _pilot.Execute("open PiggyBank", "wait 5", "tap Buy", "wait 1", "key escape", "wait 0.1");
        GameManager.Instance.RestartGame();
        // There is no assertion: the test fails if a command throws, for instance because
        // PlayButton does not appear in time.
        _pilot.Execute("wait for PlayButton 20", "wait 2", "tap PlayButton");
    }
}
