using System.Diagnostics;

namespace Morvane.Server;

/// <summary>Something of which somebody may take much at once, but only little for long.</summary>
internal sealed class Allowance(double most, double aSecond)
{
    private double _taken;
    private long _at;

    private double Taken => Math.Max(0, _taken - aSecond * Stopwatch.GetElapsedTime(_at).TotalSeconds);

    public void Take(double amount) => (_taken, _at) = (Taken + amount, Stopwatch.GetTimestamp());

    /// <summary>For how long whoever has taken too much has to wait.</summary>
    public TimeSpan Wait => Taken - most is > 0 and var tooMuch ? TimeSpan.FromSeconds(tooMuch / aSecond) : TimeSpan.Zero;

    public bool IsWhole => Taken == 0;
}
