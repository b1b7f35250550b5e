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

/// <summary>What the ads have earned.</summary>
public sealed class AdsRevenueSO
{
    public const string ADS_REVENUE_ACCUMULATED_FILE_NAME = "AdsRevenueAccumulated.qdrz";

    private AdsRevenueAccumulatedData _adsRevenueAccumulatedData = new();

    public double AccumulatedRevenue => _adsRevenueAccumulatedData.accumulatedRevenue;

    public IEnumerator<Wait> C_LoadAdsAccumulatedRevenueFile()
    {
        if (!Json.TryRead(SaveLoadManager.LoadFile(ADS_REVENUE_ACCUMULATED_FILE_NAME, "Data"), out _adsRevenueAccumulatedData!))
            _adsRevenueAccumulatedData = new AdsRevenueAccumulatedData();
        yield return Wait.Frame;
    }
}
