namespace Morvane.Player;

/// <summary>Tells the server of rewards for ads.</summary>
public sealed class AdsAPIModule : APIModule
{
    public void AdClaimCoinsAfterLevel() => APIManager.QueueRequestAndSend("claim_level_coins");
}
