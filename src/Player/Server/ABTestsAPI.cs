namespace Morvane.Player;

/// <summary>Tells the server the player's groups, and takes the pauses between ads that it wants.</summary>
public sealed class ABTestsAPI : APIModule
{
    public ABTestsAPI() => Receive("user_reload", answer =>
    {
        if (answer["ad_cooldown"].Exists)
            ABTests.UpdateGEOAdsCooldown([.. answer["ad_cooldown"].Select(pause => pause.Int)]);
    });

    public void SendABTest(int test, string group) =>
        APIManager.QueueRequestAndSend("ab_test", new() { ["test"] = $"{test}", ["group"] = group });
}
