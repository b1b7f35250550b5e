/*
 * Checks when the piggy bank can be bought and what happens to its coins when a purchase is
 * cancelled, paid or granted late. The tests fill the bank directly, open its screen and tap
 * through the payment by script; they then take the order number from Shop.PaidOrders and pass the
 * server's confirmation to APIManager themselves. The store must be initialised before the screen
 * is used.
 */
using System.Numerics;

namespace Morvane.Game.Tests.Monetization;

public sealed class PiggyBankTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartPart(page => page.App.Scenes.Active!.AddMasterCanvas());

    public void Dispose() => _pilot.Dispose();

    /// <summary>
    /// With a capacity of 1500 the bank becomes buyable at 1500 / 2 = 750 coins, so 749 is still
    /// filling. Exactly 0 and exactly 1500 have states of their own.
    /// </summary>
    [Theory]
    [InlineData(0, PiggyBankState.readyToSave)]
    [InlineData(749, PiggyBankState.filling)]
    [InlineData(750, PiggyBankState.readyToBuy)]
    [InlineData(1499, PiggyBankState.readyToBuy)]
    [InlineData(1500, PiggyBankState.maxedOut)]
    public void The_piggy_bank_can_be_bought_once_it_is_half_full(int coins, PiggyBankState state) =>
        Assert.Equal(state, PiggyBankScreen.GetState(coins, 1500));

    [Fact]
    public void The_piggy_bank_keeps_its_shape_when_coins_have_flown_into_it()
    {
        IAPManager.Instance.InitializeIAP();
        _pilot.Wait(1);
        Inventory.Inventory.piggyBankCoins = 1500;
        ScreensManager.Instance!.ShowScreen(E_ScreenName.PiggyBank);
        _pilot.Execute("wait 5");
        Assert.Equal(Vector2.One, _pilot.Screen.Find("piggy_start")!.LocalScale);
    }

    [Fact]
    public void A_cancelled_purchase_does_not_affect_the_next_one()
    {
        IAPManager.Instance.InitializeIAP();
        _pilot.Wait(1);
        _pilot.App.Preferences.Set("PiggyBankWasAlreadyIntroduced", 1);
        Inventory.Inventory.piggyBankCoins = 1500;
        ScreensManager.Instance!.ShowScreen(E_ScreenName.PiggyBank);
        // Buy is the button on the piggy bank screen and opens the payment window; NO, THANKS and
        // BUY are the answers there. The differing case matters in these scripts.
        _pilot.Execute("wait 1", "tap Buy", "wait 0.5", "tap NO, THANKS", "wait 0.5");
        Assert.False(Inventory.PiggyBankCoinsPurchasedWillBeUpdatedOnScreen);

        _pilot.Execute("tap Buy", "wait 0.5", "tap BUY", "wait 0.3");
        var order = Assert.Single(Shop.PaidOrders.All).externalId;
        APIManager.MessageReceivedHandler($$"""{"response":"iap_purchase","request_id":"0","external_id":"{{order}}"}""");
        Assert.Equal((1500, 0), (Inventory.Coins, Inventory.PiggybankCoins));
        _pilot.Wait(7);
        Assert.True(ScreensManager.Instance.AreAllScreensClosed);
    }

    /// <summary>After the payment, the player has won 50 coins for the piggy bank. They may also try to buy it again.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Coins_won_after_the_payment_stay_in_the_piggy_bank_when_the_purchase_is_granted(bool triesToBuyAgain)
    {
        IAPManager.Instance.InitializeIAP();
        _pilot.Wait(1);
        _pilot.App.Preferences.Set("PiggyBankWasAlreadyIntroduced", 1);
        Inventory.Inventory.piggyBankCoins = 800;
        ScreensManager.Instance!.ShowScreen(E_ScreenName.PiggyBank);
        _pilot.Execute("wait 1", "tap Buy", "wait 0.5", "tap BUY", "wait 0.3");
        var order = Assert.Single(Shop.PaidOrders.All).externalId;
        ScreensManager.Instance.CloseCurrentScreen();
        _pilot.Wait(1);
        Inventory.Inventory.piggyBankCoins += 50;
        if (triesToBuyAgain)
        {
            // This attempt stops before BUY, so no second order exists. By now the bank holds 800
            // + 50 = 850 coins, but the grant must move the 800 that were paid for and leave 50.
            ScreensManager.Instance.ShowScreen(E_ScreenName.PiggyBank);
            _pilot.Execute("wait 1", "tap Buy", "wait 0.5");
        }
        APIManager.MessageReceivedHandler($$"""{"response":"iap_purchase","request_id":"0","external_id":"{{order}}"}""");
        Assert.Equal((800, 50, false), (Inventory.Coins, Inventory.PiggybankCoins, Inventory.PiggyBankCoinsPurchasedWillBeUpdatedOnScreen));
    }
}
