namespace Morvane.Player;

/// <summary>Reports business events to the analytics and attribution services.</summary>
public static class EventsManager
{
    private const string EuroCode = "EUR", DollarCode = "USD";

    private static EventLog? EventLog => FirebaseManager.Instance?.Events;

    /// <param name="name">Name of the event, chosen by the server.</param>
    public static void LogRetentionEvent(string name) => EventLog?.LogAttributionEvent(name);

    public static void CompletedLevelsEvent(int levels) => EventLog?.LogAttributionEvent($"completed_{levels}_levels", ("levels", levels));
    public static void LogUnlockAchievement() => EventLog?.LogAttributionEvent("unlock_achievement", ("level", 10));

    public static void PlayedLevelsEvent(int levels) => LogRevenueEvent($"played_{levels}_levels", AdsRevenue.AccumulatedRevenue);

    public static void LogPurchase(string item, double revenueInEuros)
    {
        revenueInEuros = Math.Round(revenueInEuros, 3, MidpointRounding.AwayFromZero);
        EventLog?.LogAnalyticsEvent("purchase", ("items", item), ("currency", EuroCode), ("value", revenueInEuros));
        EventLog?.LogAttributionEvent("iaprevenue", ("currency", EuroCode), ("value", revenueInEuros));
    }

    /// <param name="revenueInDollars">Revenue from all ads of the last 24 hours, or since the last such report if that was later.</param>
    public static void LogTotalRevenueFromAds24h(double revenueInDollars) => LogRevenueEvent("inter25_last24hr", revenueInDollars);

    /// <param name="adCount">Number of ads watched since the last report.</param>
    /// <param name="revenueInDollars">Revenue from these ads, and from banners in the same period.</param>
    public static void WatchedNAds(int adCount, double revenueInDollars) => LogRevenueEvent($"watched_{adCount}_ads", revenueInDollars);

    /// <param name="advertisedGame">Name of the advertised game.</param>
    public static void LogAdImpression(E_AdType type, string advertisedGame, double revenueInDollars) =>
        EventLog?.LogAnalyticsEvent("ad_impression", ("ad_format", type), ("ad_source", advertisedGame), ("value", revenueInDollars), ("currency", DollarCode));

    private static void LogRevenueEvent(string name, double revenueInDollars)
    {
        EventLog?.LogAttributionEvent(name, ("value", revenueInDollars), ("currency", DollarCode));
        EventLog?.LogAnalyticsEvent(name, ("value", revenueInDollars), ("currency", DollarCode));
    }
}
