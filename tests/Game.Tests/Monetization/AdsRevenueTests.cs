namespace Morvane.Game.Tests.Monetization;

public class AdsRevenueTests : StoreTest
{
    /// <summary>Each ad earns a quarter of a dollar.</summary>
    [Theory]
    [InlineData(E_AdType.interstitial, 24, 30, "watched_10_ads 2.5, watched_10_ads 2.5")]
    [InlineData(E_AdType.interstitial, 25, 30, "watched_10_ads 2.5, watched_10_ads 2.5, inter25_last24hr 6.25")]
    [InlineData(E_AdType.interstitial, 25, 61, "watched_10_ads 2.5, watched_10_ads 2.5")]
    [InlineData(E_AdType.banner, 25, 30, "")]
    public void Ad_revenue_is_logged_after_every_10_ads_and_after_25_interstitials_in_24_hours(E_AdType type, int adCount, int minutesBetween, string expected)
    {
        FirebaseManager.Instance!.UpdateConsentFlags(granted: true);
        for (var i = 0; i < adCount; i++)
        {
            SetTime(Noon.AddMinutes(i * minutesBetween));
            AdsRevenue.AddAdRegistry(type, 0.25);
        }
        Assert.Equal(adCount * 0.25, AdsRevenue.AccumulatedRevenue);
        var logPath = Path.Combine(Pilot.App.Storage.Home, "logs", "events.log");
        var loggedEvents = File.Exists(logPath) ? TestGame.ReadLog(logPath).Split('\n').Where(static line => line.Contains(" analytics ")) : [];
        Assert.Equal(expected, string.Join(", ",
            loggedEvents.Select(static line => line.Split(' ')).Select(static words => $"{words[3]} {words[4]["value=".Length..]}")));
    }
}
