using Morvane.Engine;

namespace Morvane.Player;

public sealed class AdsRevenueAccumulatedData
{
    /// <summary>Total revenue from all ads, in US dollars.</summary>
    public double accumulatedRevenue;

    /// <summary>Revenue from all ads since the last report of watched ads, in US dollars.</summary>
    public double accumulatedRevenueForWatchedN;

    /// <summary>Number of interstitials and rewarded ads since the last report of watched ads.</summary>
    public int totalISAndRATriggered;
}

/// <summary>Record of an ad that was shown.</summary>
public sealed class AdRevenueRegistry
{
    public E_AdType adType;
    public string date = "";

    /// <summary>Revenue in US dollars.</summary>
    public double revenue;
}

public sealed class AdsRevenueRegistryData
{
    public List<AdRevenueRegistry> ads = [];
}

/// <summary>Revenue from ads: the total, and that of each ad in the last 24 hours.</summary>
public sealed class AdsRevenueSO
{
    public const string ADS_REVENUE_ACCUMULATED_FILE_NAME = "AdsRevenueAccumulated.qdrz", ADS_REVENUE_REGISTRY_FILE_NAME = "AdsRevenueRegistry.qdrz";

    /// <summary>Minutes for which the revenue of each ad is stored.</summary>
    private const int TIME_LIMIT = 1440;

    /// <summary>Number of interstitials within <see cref="TIME_LIMIT"/> after which the revenue from all ads in that period is reported.</summary>
    private const int AMOUNT_OF_IS_TO_SEND_EVENT = 25;

    /// <summary>Number of watched ads in each report. Banners don't count.</summary>
    private const int AdsPerReport = 10;

    /// <summary>Seconds after the player's first session during which watched ads are reported.</summary>
    private const int ReportPeriodSeconds = 30 * 24 * 60 * 60, DevelopmentReportPeriodSeconds = 1800;

    private readonly StoredRecord<AdsRevenueAccumulatedData> _totalRevenue = new(ADS_REVENUE_ACCUMULATED_FILE_NAME);
    private readonly StoredRecord<AdsRevenueRegistryData> _revenueOfLast24Hours = new(ADS_REVENUE_REGISTRY_FILE_NAME);

    public double AccumulatedRevenue => _totalRevenue.Record.accumulatedRevenue;

    public IEnumerator<Wait> C_LoadAdsAccumulatedRevenueFile()
    {
        _totalRevenue.Read();
        _revenueOfLast24Hours.Read();
        yield return Wait.NextFrame;
    }

    public void AddAdRegistry(E_AdType adType, double revenue)
    {
        Accumulate(adType, revenue);
        var now = LocalTime.Now;
        var ads = _revenueOfLast24Hours.Record.ads;
        ads.RemoveAll(ad => !IsInLast24Hours(ad, now));
        ads.Add(new AdRevenueRegistry { adType = adType, date = LocalTime.Format(now), revenue = revenue });
        if (ads.Count(ad => ad.adType == E_AdType.interstitial) >= AMOUNT_OF_IS_TO_SEND_EVENT)
        {
            EventsManager.LogTotalRevenueFromAds24h(ads.Sum(ad => ad.revenue));
            ads.Clear();
        }
        _revenueOfLast24Hours.Save();
    }

    private static bool IsInLast24Hours(AdRevenueRegistry ad, DateTime now)
    {
        var date = LocalTime.Parse(ad.date);
        return date >= now.AddMinutes(-TIME_LIMIT) && date <= now;
    }

    /// <summary>Adds the revenue to the totals. For new players, also reports the revenue after every tenth watched ad.</summary>
    private void Accumulate(E_AdType adType, double revenue)
    {
        var totals = _totalRevenue.Record;
        totals.accumulatedRevenue += revenue;
        totals.accumulatedRevenueForWatchedN += revenue;
        if (adType != E_AdType.banner)
            totals.totalISAndRATriggered++;
        if (totals.totalISAndRATriggered >= AdsPerReport && IsInReportPeriod())
        {
            EventsManager.WatchedNAds(AdsPerReport, totals.accumulatedRevenueForWatchedN);
            totals.totalISAndRATriggered = 0;
            totals.accumulatedRevenueForWatchedN = 0;
        }
        _totalRevenue.Save();
    }

    private static bool IsInReportPeriod()
    {
        var game = GameManager.Instance;
        var periodSeconds = game.InDevelopment ? DevelopmentReportPeriodSeconds : ReportPeriodSeconds;
        return (LocalTime.Now - game.FirstSessionDateTime).TotalSeconds < periodSeconds;
    }
}
