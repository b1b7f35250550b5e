namespace Morvane.Player;

/// <summary>Reports business events to the analytics and attribution services.</summary>
public static class EventsManager
{
    private const string Euro = "EUR", Dollar = "USD";

    private static EventLog? Services => FirebaseManager.Instance?.Events;

    /// <param name="name">Name of the event, chosen by the server.</param>
    public static void LogRetentionEvent(string name) => Services?.Attribution(name);

    public static void CompletedLevelsEvent(int levels) => Services?.Attribution($"completed_{levels}_levels", ("levels", levels));
    public static void LogUnlockAchievement() => Services?.Attribution("unlock_achievement", ("level", 10));

    public static void PlayedLevelsEvent(int levels) => Both($"played_{levels}_levels", AdsRevenue.AccumulatedRevenue);

    public static void LogPurchase(string item, double euros)
    {
        euros = Math.Round(euros, 3, MidpointRounding.AwayFromZero);
        Services?.Analytics("purchase", ("items", item), ("currency", Euro), ("value", euros));
        Services?.Attribution("iaprevenue", ("currency", Euro), ("value", euros));
    }

    /// <param name="dollars">Revenue from all ads of the last day.</param>
    public static void LogTotalRevenueFromAds24h(double dollars) => Both("inter25_last24hr", dollars);

    /// <param name="ads">Number of ads watched since the last report.</param>
    /// <param name="dollars">Revenue from these ads, and from banners in the same period.</param>
    public static void WatchedNAds(int ads, double dollars) => Both($"watched_{ads}_ads", dollars);

    /// <param name="source">The advertiser.</param>
    public static void AdImpression(E_AdType type, string source, double dollars) =>
        Services?.Analytics("ad_impression", ("ad_format", type), ("ad_source", source), ("value", dollars), ("currency", Dollar));

    private static void Both(string name, double dollars)
    {
        Services?.Attribution(name, ("value", dollars), ("currency", Dollar));
        Services?.Analytics(name, ("value", dollars), ("currency", Dollar));
    }
}
