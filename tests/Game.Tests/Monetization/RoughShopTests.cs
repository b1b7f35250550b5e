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
        Assert.True(RoughHands.Play(_pilot, seed, 400, "plus_white", "SettingsButton", "OfferButton", "PiggyBank", "HolidayGift", "DailyGift").Count > 8);
    }
}
