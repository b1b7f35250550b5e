using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Receives the status of emails and text messages that the player sends, and forwards it to listeners.</summary>
public static class IOSPluginsReceiver
{
    /// <summary>Status of a message that the player wanted to send.</summary>
    public const string Sent = "sent", Failed = "failed";

    public static Signal<string> OnEmailStatusReceivedEvent { get; } = new();
    public static Signal<string> OnMessageStatusReiceivedEvent { get; } = new();

    public static void EmailStatus(string status) => RaiseStatus(OnEmailStatusReceivedEvent, "Email", status);
    public static void MessageStatus(string status) => RaiseStatus(OnMessageStatusReiceivedEvent, "Message", status);

    private static void RaiseStatus(Signal<string> listeners, string messageType, string status)
    {
        Log.Debug($"[IOSPluginReceiver] Received {messageType} status {status}");
        listeners.Raise(status);
    }
}
