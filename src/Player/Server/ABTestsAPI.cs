namespace Morvane.Player;

/// <summary>Reports the player's A/B test groups to the server, and applies the cooldowns between ads that the server sends.</summary>
public sealed class ABTestsAPI : APIModule
{
    public ABTestsAPI() => RegisterReceiver("user_reload", response =>
    {
        if (response["ad_cooldown"].Exists)
            ABTests.UpdateGEOAdsCooldown([.. response["ad_cooldown"].Select(pause => pause.Int)]);
    });

    public void SendABTest(int testId, string group) =>
        APIManager.QueueRequestAndSend("ab_test", new() { ["test"] = $"{testId}", ["group"] = group });
}
