namespace Morvane.Player;

/// <summary>Reports that the player continues a lost level.</summary>
public sealed class LevelReviveAPI : APIModule
{
    public LevelReviveAPI() => RegisterReceiver("level_revive", _ => APIManager.Trace("The server has confirmed the revive"));

    /// <param name="currency">How the player paid: "coins" or "ad".</param>
    public void LevelRevive(int level, string currency) =>
        APIManager.QueueRequestAndSend("level_revive", new() { ["level"] = $"{level}", ["currency"] = currency });
}
