namespace Morvane.Player;

/// <summary>Reports business events to the analytics and attribution services.</summary>
public static class EventsManager
{
    private const string EuroCode = "EUR", DollarCode = "USD";

    private static EventLog? Events => FirebaseManager.Instance?.Events;

    /// <param name="name">Name of the event, chosen by the server.</param>
    public static void LogRetentionEvent(string name) => Events?.LogAttributionEvent(name);

    public static void CompletedLevelsEvent(int levels) => Events?.LogAttributionEvent($"completed_{levels}_levels", ("levels", levels));
    public static void LogUnlockAchievement() => Events?.LogAttributionEvent("unlock_achievement", ("level", 10));

    public static void PlayedLevelsEvent(int levels) => LogToBothServices($"played_{levels}_levels", AdsRevenue.AccumulatedRevenue);

    public static void LogPurchase(string item, double euros)
    {
        euros = Math.Round(euros, 3, MidpointRounding.AwayFromZero);
        Events?.LogAnalyticsEvent("purchase", ("items", item), ("currency", EuroCode), ("value", euros));
        Events?.LogAttributionEvent("iaprevenue", ("currency", EuroCode), ("value", euros));
    }

    /// <param name="dollars">Revenue from all ads of the last 24 hours.</param>
    public static void LogTotalRevenueFromAds24h(double dollars) => LogToBothServices("inter25_last24hr", dollars);

    /// <param name="adCount">Number of ads watched since the last report.</param>
    /// <param name="dollars">Revenue from these ads, and from banners in the same period.</param>
    public static void WatchedNAds(int adCount, double dollars) => LogToBothServices($"watched_{adCount}_ads", dollars);

    /// <param name="advertisedGame">Name of the advertised game.</param>
    public static void LogAdImpression(E_AdType type, string advertisedGame, double dollars) =>
        Events?.LogAnalyticsEvent("ad_impression", ("ad_format", type), ("ad_source", advertisedGame), ("value", dollars), ("currency", DollarCode));

    private static void LogToBothServices(string name, double dollars)
    {
        Events?.LogAttributionEvent(name, ("value", dollars), ("currency", DollarCode));
        Events?.LogAnalyticsEvent(name, ("value", dollars), ("currency", DollarCode));
    }
}
