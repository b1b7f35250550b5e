using System.Security.Cryptography;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Notifies players while they are using another program. The game creates these messages itself while it runs, as it uses no push service on desktop
/// computers.
/// </summary>
/// <param name="events">Log for the messages.</param>
internal sealed class PushNotifications(App app, EventLog events)
{
    private const string TokenKey = "push_token";

    /// <summary>Raised with the token of this device when it registers. The token is secret.</summary>
    public Signal<string> DeviceTokenReceived { get; } = new();

    /// <summary>Raised when a message is delivered. The argument is the sender of the message.</summary>
    public Signal<string> MessageReceived { get; } = new();

    /// <summary>Identifies this device for push messages. Random, so that nobody can calculate it from other data. Created when it is first read.</summary>
    public string DeviceToken
    {
        get
        {
            var savedToken = app.Secrets.Unprotect(app.Preferences.GetText(TokenKey));
            if (!string.IsNullOrEmpty(savedToken))
                return savedToken;
            var newToken = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(20));
            app.Preferences.Set(TokenKey, app.Secrets.Protect(newToken));
            return newToken;
        }
    }

    public void Register() => DeviceTokenReceived.Raise(DeviceToken);

    public void Deliver(string sender, string text)
    {
        events.LogPushNotification(text);
        app.Window?.RequestAttention();
        MessageReceived.Raise(sender);
    }
}
