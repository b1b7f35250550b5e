namespace Morvane.Game;

/// <summary>Reports the revenue from ads. The revenue of banners is added up, and sent to the server together with that of the next full-screen ad.</summary>
internal static class AdRevenueReports
{
    /// <summary>Limit for the revenue of a single ad, in US dollars. Higher values are ignored, as they must be errors of the ad network.</summary>
    private const double MaxPlausibleDollarsPerAd = 3;

    private const string BANNER_AD_REVENUE_SUM = "banner_ad_revenue_sum";

    /// <summary>Revenue that wasn't sent to the server yet, in US dollars.</summary>
    private static float UnsentRevenue
    {
        get => MorvaneGame.App.Preferences.GetFloat(BANNER_AD_REVENUE_SUM);
        set => MorvaneGame.App.Preferences.Set(BANNER_AD_REVENUE_SUM, value);
    }

    public static void Register(E_AdType type, HouseAd ad)
    {
        if (ad.Revenue >= MaxPlausibleDollarsPerAd)
            return;
        EventsManager.LogAdImpression(type, ad.Game, ad.Revenue);
        AdsRevenue.AddAdRegistry(type, ad.Revenue);
        UnsentRevenue += ad.Revenue;
        if (type == E_AdType.banner)
            return;
        APIManager.AdsAPIModule.AdViewTrigger(type, UnsentRevenue);
        UnsentRevenue = 0;
    }
}
