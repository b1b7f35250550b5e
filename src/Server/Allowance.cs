using System.Diagnostics;

namespace Morvane.Server;

/// <summary>A rate limit that allows bursts.</summary>
/// <param name="most">Amount that can be used at once.</param>
/// <param name="aSecond">Amount that becomes available again each second.</param>
internal sealed class Allowance(double most, double aSecond)
{
    private double _taken;
    private long _at;

    private double Taken => Math.Max(0, _taken - aSecond * Stopwatch.GetElapsedTime(_at).TotalSeconds);

    public void Take(double amount) => (_taken, _at) = (Taken + amount, Stopwatch.GetTimestamp());

    /// <summary>Time to wait until the usage is within the limit again.</summary>
    public TimeSpan Wait => Taken - most is > 0 and var tooMuch ? TimeSpan.FromSeconds(tooMuch / aSecond) : TimeSpan.Zero;

    public bool IsWhole => Taken == 0;
}
