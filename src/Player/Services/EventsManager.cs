namespace Morvane.Player;

/// <summary>Notes what matters to the business.</summary>
public static class EventsManager
{
    /// <param name="name">Given by the server.</param>
    public static void LogRetentionEvent(string name) => FirebaseManager.CrashlyticsLog($"[EventsManager] {name}");

    public static void CompletedLevelsEvent(int levels) => LogRetentionEvent($"completed_{levels}_levels");
    public static void PlayedLevelsEvent(int levels) => LogRetentionEvent($"played_{levels}_levels");
    public static void LogUnlockAchievement() => LogRetentionEvent("unlock_achievement");

    /// <param name="item">The pack.</param>
    /// <param name="euros">What it brought.</param>
    public static void LogPurchase(string item, double euros) =>
        FirebaseManager.CrashlyticsLog(FormattableString.Invariant($"[EventsManager] purchase {item} {euros}"));

    /// <param name="dollars">Of all ads of the last day.</param>
    public static void LogTotalRevenueFromAds24h(double dollars) =>
        FirebaseManager.CrashlyticsLog(FormattableString.Invariant($"[EventsManager] total_revenue_from_ads_24h {dollars:F6}"));

    /// <param name="ads">How many were watched since the last report.</param>
    /// <param name="dollars">What these and the banners beside them have brought.</param>
    public static void WatchedNAds(int ads, double dollars) =>
        FirebaseManager.CrashlyticsLog(FormattableString.Invariant($"[EventsManager] watched_{ads}_ads {dollars:F6}"));

    /// <param name="type">Its kind.</param>
    /// <param name="source">Who has paid for it.</param>
    /// <param name="dollars">How much.</param>
    public static void AdImpression(E_AdType type, string source, double dollars) =>
        FirebaseManager.CrashlyticsLog(FormattableString.Invariant($"[EventsManager] ad_impression {type} {source} {dollars:F6}"));
}
