using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Receives the status of emails and text messages that the player sends, and forwards it to listeners.</summary>
public static class IOSPluginsReceiver
{
    /// <summary>Possible statuses of an email or text message from the player.</summary>
    public const string Sent = "sent", Failed = "failed";

    public static Signal<string> OnEmailStatusReceivedEvent { get; } = new();
    public static Signal<string> OnMessageStatusReiceivedEvent { get; } = new();

    public static void EmailStatus(string status) => ForwardStatus(OnEmailStatusReceivedEvent, "Email", status);
    public static void MessageStatus(string status) => ForwardStatus(OnMessageStatusReiceivedEvent, "Message", status);

    private static void ForwardStatus(Signal<string> signal, string messageType, string status)
    {
        Log.Debug($"[IOSPluginReceiver] Received {messageType} status {status}");
        signal.Raise(status);
    }
}
