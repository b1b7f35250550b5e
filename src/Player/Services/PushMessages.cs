using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Messages that reach the device while nobody plays. This machine has an address for them, but no one who brings any.</summary>
public sealed class PushMessages(App app)
{
    /// <summary>Hears of the device's address, a secret, once it registers and at each change.</summary>
    public event Action<string>? TokenReceived;

    /// <summary>Hears who sent a message.</summary>
    public event Action<string>? MessageReceived;

    public string Token => Sha1.Hex($"push {app.Device.Id}");

    public void Register() => TokenReceived?.Invoke(Token);

    /// <summary>What the service does when there is a message.</summary>
    public void Deliver(string sender) => MessageReceived?.Invoke(sender);
}
