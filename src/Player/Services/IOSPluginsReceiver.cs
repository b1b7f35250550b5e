using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Hears from whatever sends mails and messages for the player how that went, and tells whoever waits for it.</summary>
public static class IOSPluginsReceiver
{
    public const string Sent = "sent", Failed = "failed";

    public static Signal<string> OnEmailStatusReceivedEvent { get; } = new();
    public static Signal<string> OnMessageStatusReiceivedEvent { get; } = new();

    public static void EmailStatus(string status) => Tell(OnEmailStatusReceivedEvent, "Email", status);
    public static void MessageStatus(string status) => Tell(OnMessageStatusReiceivedEvent, "Message", status);

    private static void Tell(Signal<string> listeners, string what, string status)
    {
        Log.Debug($"[IOSPluginReceiver] Received {what} status {status}");
        listeners.Raise(status);
    }
}
