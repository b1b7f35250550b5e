using System.Globalization;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Logs analytics and attribution events to logs/events.log in the home folder, instead of sending them to online services. Attribution events show
/// where new players come from. Events are only logged with the player's consent, or where none is required. Notifications for the player
/// are always logged.
/// </summary>
internal sealed class EventLog(App app) : IDisposable
{
    private readonly LogFile _log = new(Path.Combine(app.Storage.Home, "logs", "events.log"));

    public bool HasConsent { get; set; }

    public void LogAnalyticsEvent(string name, params ReadOnlySpan<(string Name, object Value)> parameters) => Write("analytics", name, parameters);
    public void LogAttributionEvent(string name, params ReadOnlySpan<(string Name, object Value)> parameters) => Write("attribution", name, parameters);

    private void Write(string service, string name, ReadOnlySpan<(string Name, object Value)> parameters)
    {
        if (!HasConsent)
            return;
        var line = $"{Timestamp} {service} {name}";
        foreach (var (parameter, value) in parameters)
            line += string.Create(CultureInfo.InvariantCulture, $" {parameter}={value}");
        _log.Write(line);
    }

    public void LogPushNotification(string text) => _log.Write($"{Timestamp} message {text}");

    private string Timestamp => app.Clock.Now.ToString("yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture);

    public void Dispose() => _log.Dispose();
}
