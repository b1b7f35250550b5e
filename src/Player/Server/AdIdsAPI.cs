/*
 * Queues each id as its own request through APIManager; the registered receiver only logs the
 * answer.
 */
namespace Morvane.Player;

/// <summary>Reports the device's advertising ids to the server.</summary>
public sealed class AdIdsAPI : APIModule
{
    public AdIdsAPI() => RegisterReceiver("user_identifier", _ => Log.Debug("UserIdentifierCallback"));

    public void UpdateGAID(string id) => Send("gaid", id);
    public void UpdateIDFV(string id) => Send("idfv", id);
    public void UpdateIDFA(string id) => Send("idfa", id);

    /// <summary>
    /// The three kinds of id share one request name, so only the identifier field tells them apart.
    /// </summary>
    private static void Send(string identifier, string value) =>
        APIManager.QueueRequestAndSend("user_identifier", new() { ["identifier"] = identifier, ["value"] = value });
}
