/*
 * Puts a veteran's game under rough use around purchases: seeded random input, and Escape pressed
 * right after paying. Both tests drive the game through one Pilot, which Dispose shuts down.
 */
using Morvane.Engine;
using Morvane.Game.Tests.Events;

namespace Morvane.Game.Tests;

public sealed class RoughShopTests : IDisposable
{
    private readonly Pilot _pilot = Veterans.Start(64, "2027-03-16 14:00");

    public void Dispose() => _pilot.Dispose();

    [Theory]
    [InlineData(1)]
    [InlineData(8)]
    public void Rough_hands_at_the_till_break_nothing(int seed)
    {
        _pilot.Do("give zen_silver 3000");
        // The lower limit on the count keeps a run that hardly did anything from passing.
        Assert.True(RoughHands.Play(_pilot, seed, 400, "plus_white", "SettingsButton", "OfferButton", "PiggyBank", "HolidayGift", "DailyGift").Count > 8);
    }

    [Fact]
    public void Who_closes_the_piggy_bank_at_once_still_sees_what_he_has_bought()
    {
        Inventory.Inventory.piggyBankCoins = 1500;
        _pilot.Do("open PiggyBank", "wait 5", "tap Buy", "wait 1", "tap BUY", "wait 0.3", "key escape", "wait 3");
        Assert.True(Inventory.Coins >= 1500);
        Assert.NotNull(_pilot.Sight.Find(Notation.SpacedNumber(Inventory.Coins)));
    }
}
