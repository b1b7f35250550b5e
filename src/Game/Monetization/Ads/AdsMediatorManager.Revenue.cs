namespace Morvane.Game;

// What the ads bring. Banners are told to the server with the next ad that covers the game.
public sealed partial class AdsMediatorManager
{
    private const string BANNER_AD_REVENUE_SUM = "banner_ad_revenue_sum";

    /// <summary>No ad is worth as much: such a number is a mistake of the network.</summary>
    public const double NoSuchRevenue = 3;

    private float BannerAdRevenueSum
    {
        get => App.Preferences.GetFloat(BANNER_AD_REVENUE_SUM);
        set => App.Preferences.Set(BANNER_AD_REVENUE_SUM, value);
    }

    public void RegisterRevenue(E_AdType type, HouseAd ad)
    {
        if (ad.Revenue >= NoSuchRevenue)
            return;
        EventsManager.AdImpression(type, ad.Game, ad.Revenue);
        AdsRevenue.AddAdRegistry(type, ad.Revenue);
        BannerAdRevenueSum += ad.Revenue;
        if (type == E_AdType.banner)
            return;
        APIManager.AdsAPIModule.AdViewTrigger(type, BannerAdRevenueSum);
        BannerAdRevenueSum = 0;
    }
}
