using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

public sealed class AdsRevenueAccumulatedData
{
    public double accumulatedRevenue;

    /// <summary>Since the last report, as the number of ads.</summary>
    public double accumulatedRevenueForWatchedN;
    public int totalISAndRATriggered;
}

/// <summary>An ad that was seen.</summary>
public sealed class AdRevenueRegistry
{
    public E_AdType adType;
    public string date = "";

    /// <summary>In US dollars.</summary>
    public double revenue;
}

public sealed class AdsRevenueRegistryData
{
    public List<AdRevenueRegistry> ads = [];
}

/// <summary>What the ads have earned: in the last day ad by ad, and all together.</summary>
public sealed class AdsRevenueSO
{
    public const string ADS_REVENUE_ACCUMULATED_FILE_NAME = "AdsRevenueAccumulated.qdrz", ADS_REVENUE_REGISTRY_FILE_NAME = "AdsRevenueRegistry.qdrz";
    private const int TIME_LIMIT = 1440, AMOUNT_OF_IS_TO_SEND_EVENT = 25, WatchedAds = 10;

    /// <summary>Seconds since the first session in which watched ads are reported.</summary>
    private const int ReportTime = 30 * 24 * 60 * 60, ReportTimeInDevelopment = 1800;

    private AdsRevenueAccumulatedData _adsRevenueAccumulatedData = new();
    private AdsRevenueRegistryData? _adsRevenueRegistryData;

    public double AccumulatedRevenue => _adsRevenueAccumulatedData.accumulatedRevenue;

    public IEnumerator<Wait> C_LoadAdsAccumulatedRevenueFile()
    {
        _adsRevenueAccumulatedData = Load<AdsRevenueAccumulatedData>(ADS_REVENUE_ACCUMULATED_FILE_NAME);
        yield return Wait.Frame;
    }

    public void AddAdRegistry(E_AdType adType, double revenue)
    {
        Accumulate(adType, revenue);
        var (now, ads) = (LocalTime.Now, (_adsRevenueRegistryData ??= Load<AdsRevenueRegistryData>(ADS_REVENUE_REGISTRY_FILE_NAME)).ads);
        ads.RemoveAll(ad => LocalTime.Read(ad.date) < now.AddMinutes(-TIME_LIMIT));
        ads.Add(new AdRevenueRegistry { adType = adType, date = LocalTime.Write(now), revenue = revenue });
        if (ads.Count(ad => ad.adType == E_AdType.interstitial) >= AMOUNT_OF_IS_TO_SEND_EVENT)
        {
            EventsManager.LogTotalRevenueFromAds24h(ads.Sum(ad => ad.revenue));
            ads.Clear();
        }
        SaveLoadManager.SaveFile(Json.Write(_adsRevenueRegistryData), ADS_REVENUE_REGISTRY_FILE_NAME, "Data");
    }

    private void Accumulate(E_AdType adType, double revenue)
    {
        var all = _adsRevenueAccumulatedData;
        all.accumulatedRevenue += revenue;
        all.accumulatedRevenueForWatchedN += revenue;
        if (adType != E_AdType.banner)
            all.totalISAndRATriggered++;
        var game = GameManager.Instance;
        if (all.totalISAndRATriggered >= WatchedAds
            && (LocalTime.Now - game.FirstSessionDateTime).TotalSeconds < (game.InDevelopment ? ReportTimeInDevelopment : ReportTime))
        {
            EventsManager.WatchedNAds(WatchedAds, all.accumulatedRevenueForWatchedN);
            (all.totalISAndRATriggered, all.accumulatedRevenueForWatchedN) = (0, 0);
        }
        SaveLoadManager.SaveFile(Json.Write(all), ADS_REVENUE_ACCUMULATED_FILE_NAME, "Data");
    }

    private static T Load<T>(string file) where T : class, new() =>
        Json.TryRead<T>(SaveLoadManager.LoadFile(file, "Data"), out var saved) ? saved : new T();
}
