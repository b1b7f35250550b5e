using System.Security.Cryptography;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Messages that reach the player while he looks elsewhere. No service brings any to this machine: the game itself does, as long as it runs.
/// </summary>
/// <param name="events">Where they can be read.</param>
internal sealed class PushMessages(App app, EventLog events)
{
    private const string Place = "push_token";

    /// <summary>Hears of the device's address, a secret, once it registers and at each change.</summary>
    public Signal<string> TokenReceived { get; } = new();

    /// <summary>Hears who sent a message.</summary>
    public Signal<string> MessageReceived { get; } = new();

    /// <summary>Follows from nothing else that anybody may know.</summary>
    public string Token
    {
        get
        {
            if (app.Secrets.Read(app.Preferences.GetText(Place)) is { Length: > 0 } known)
                return known;
            var token = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(20));
            app.Preferences.Set(Place, app.Secrets.Protect(token));
            return token;
        }
    }

    public void Register() => TokenReceived.Raise(Token);

    public void Deliver(string sender, string text)
    {
        events.Message(text);
        app.Window?.AskForAttention();
        MessageReceived.Raise(sender);
    }
}
