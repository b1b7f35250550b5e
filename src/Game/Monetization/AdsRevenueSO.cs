using Morvane.Engine;

namespace Morvane.Game;

/// <summary>What the ads have earned.</summary>
public sealed class AdsRevenueSO
{
    public IEnumerator<Wait> C_LoadAdsAccumulatedRevenueFile() { yield break; }
}
