using System.Collections.Concurrent;
using System.Net;

namespace Morvane.Server;

/// <summary>Keeps one address from filling the world with players, or from guessing at devices.</summary>
internal sealed class RegistrationLimit
{
    private const int AnHour = 20;

    private readonly ConcurrentDictionary<IPAddress, int> _counts = [];
    private long _hour;

    /// <param name="message">The first of a connection.</param>
    public bool Allow(IPAddress guest, string message)
    {
        if (!message.StartsWith("""{"request":"user_register",""", StringComparison.Ordinal) || IPAddress.IsLoopback(guest))
            return true;
        var hour = Environment.TickCount64 / 3_600_000;
        if (Interlocked.Exchange(ref _hour, hour) != hour)
            _counts.Clear();
        return _counts.AddOrUpdate(guest, 1, (_, count) => count + 1) <= AnHour;
    }
}
