namespace Morvane.Game;

/// <summary>Notes what matters to the business.</summary>
public static class EventsManager
{
    /// <param name="name">Given by the server.</param>
    public static void LogRetentionEvent(string name) => FirebaseManager.CrashlyticsLog($"[EventsManager] {name}");
}
