namespace Morvane.Game;

// Reports the revenue from ads. The revenue of banners is added up, and reported together with the next full-screen ad.
public sealed partial class AdsMediatorManager
{
    private const string BANNER_AD_REVENUE_SUM = "banner_ad_revenue_sum";

    /// <summary>Limit for the revenue of a single ad, in US dollars. Higher values are ignored, as they must be errors of the ad network.</summary>
    public const double MaxPlausibleDollarsPerAd = 3;

    private float BannerAdRevenueSum
    {
        get => App.Preferences.GetFloat(BANNER_AD_REVENUE_SUM);
        set => App.Preferences.Set(BANNER_AD_REVENUE_SUM, value);
    }

    public void RegisterRevenue(E_AdType type, HouseAd ad)
    {
        if (ad.Revenue >= MaxPlausibleDollarsPerAd)
            return;
        EventsManager.LogAdImpression(type, ad.Game, ad.Revenue);
        AdsRevenue.AddAdRegistry(type, ad.Revenue);
        BannerAdRevenueSum += ad.Revenue;
        if (type == E_AdType.banner)
            return;
        APIManager.AdsAPIModule.AdViewTrigger(type, BannerAdRevenueSum);
        BannerAdRevenueSum = 0;
    }
}
