using System.Diagnostics;

namespace Morvane.Server;

/// <summary>A rate limit that allows bursts.</summary>
/// <param name="burstSize">Amount that can be used at once.</param>
/// <param name="amountPerSecond">Amount that becomes available again each second.</param>
internal sealed class RateLimit(double burstSize, double amountPerSecond)
{
    /// <summary>Used amount when <see cref="_lastUpdateTimestamp"/> was set. Since then, a part of it has become available again.</summary>
    private double _usageAtLastUpdate;
    private long _lastUpdateTimestamp;

    private double CurrentUsage => Math.Max(0, _usageAtLastUpdate - amountPerSecond * Stopwatch.GetElapsedTime(_lastUpdateTimestamp).TotalSeconds);

    public void AddUsage(double amount)
    {
        _usageAtLastUpdate = CurrentUsage + amount;
        _lastUpdateTimestamp = Stopwatch.GetTimestamp();
    }

    /// <summary>Time to wait until the usage is within the limit again.</summary>
    public TimeSpan WaitTime
    {
        get
        {
            var excess = Math.Max(0, CurrentUsage - burstSize);
            return TimeSpan.FromSeconds(excess / amountPerSecond);
        }
    }

    /// <summary>True if no earlier usage counts any more, so that a full burst is allowed.</summary>
    public bool IsUnused => CurrentUsage == 0;
}
