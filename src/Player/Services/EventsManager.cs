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
}
