namespace Morvane.Player;

/// <summary>Tells the server that a lost level goes on.</summary>
public sealed class LevelReviveAPI : APIModule
{
    public LevelReviveAPI() => Receive("level_revive", _ => APIManager.Trace("The server knows of the revive"));

    /// <param name="level">The level.</param>
    /// <param name="currency">What paid for it: "coins" or "ad".</param>
    public void LevelRevive(int level, string currency) =>
        APIManager.QueueRequestAndSend("level_revive", new() { ["level"] = $"{level}", ["currency"] = currency });
}
