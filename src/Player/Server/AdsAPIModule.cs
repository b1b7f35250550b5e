namespace Morvane.Player;

/// <summary>Reports watched ads and their rewards to the server. The caller has to credit the rewards.</summary>
public sealed class AdsAPIModule : APIModule
{
    public AdsAPIModule()
    {
        RegisterReceiver("ad_view", _ => { });
        RegisterReceiver("free_coins", _ => { });
        RegisterReceiver("claim_level_coins", _ => APIManager.Trace("[AdsAPIModule][AdClaimCoinsAfterLevel] The server has confirmed the coins"));
    }

    /// <param name="revenue">Revenue in US dollars.</param>
    public void AdViewTrigger(E_AdType adType, double revenue) =>
        APIManager.QueueRequestAndSend("ad_view", new() { ["type"] = $"{adType}", ["revenue"] = FormattableString.Invariant($"{revenue:F10}") });

    public void AdFreeCoinsTrigger() => APIManager.QueueRequestAndSend("free_coins");
    public void AdClaimCoinsAfterLevel() => APIManager.QueueRequestAndSend("claim_level_coins");
}
