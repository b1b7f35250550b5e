using System.Collections.Concurrent;
using System.Diagnostics;
using System.Net;
using System.Net.Sockets;

namespace Morvane.Engine;

/// <summary>Finds the first address of a server that answers.</summary>
internal static class Dialer
{
    private sealed record LookUp(Task<IPAddress[]> Addresses, long Began)
    {
        /// <summary>Nobody needs what failed. Servers at somebody's home get other addresses now and then.</summary>
        public bool IsOver => Addresses.IsFaulted || Stopwatch.GetElapsedTime(Began) > TimeSpan.FromMinutes(1);
    }

    /// <summary>Those that nobody has used yet. Where one takes longer than anybody waits, it is there for the next who asks.</summary>
    private static readonly ConcurrentDictionary<string, LookUp> _lookUps = [];

    /// <summary>Some lines announce IPv6, and then nothing comes through: after a moment the addresses of the other kind are tried, too.</summary>
    /// <param name="server">Its name, or its address.</param>
    /// <param name="answers">Hears false when the server is asked, and true as soon as it answers.</param>
    /// <param name="stop">Nobody waits any more.</param>
    public static async ValueTask<Stream> Connect(DnsEndPoint server, Action<bool>? answers, CancellationToken stop)
    {
        var addresses = await AddressesOf(server.Host).WaitAsync(stop);
        _lookUps.TryRemove(server.Host, out _);
        if (addresses.Length == 0)
            throw new SocketException((int)SocketError.HostNotFound);
        answers?.Invoke(false);
        using var found = CancellationTokenSource.CreateLinkedTokenSource(stop);
        var tries = new List<Task<Socket>>();
        foreach (var kind in addresses.GroupBy(static address => address.AddressFamily))
        {
            tries.Add(Try([.. kind], server.Port, found.Token));
            if (await Task.WhenAny([.. tries, Task.Delay(300, stop)]) is Task<Socket> { IsCompletedSuccessfully: true })
                break;
        }
        var first = await Task.WhenAny(tries);
        tries.Remove(first);
        while (!first.IsCompletedSuccessfully && tries.Count > 0)
        {
            first = await Task.WhenAny(tries);
            tries.Remove(first);
        }
        await found.CancelAsync();
        foreach (var late in tries)
            _ = late.ContinueWith(static late => late.Result.Dispose(), TaskContinuationOptions.OnlyOnRanToCompletion);
        var socket = await first;
        answers?.Invoke(true);
        return new NetworkStream(socket, ownsSocket: true);
    }

    private static Task<IPAddress[]> AddressesOf(string name) =>
        _lookUps.AddOrUpdate(name, Begin, static (name, known) => known.IsOver ? Begin(name) : known).Addresses;

    private static LookUp Begin(string name) => new(Dns.GetHostAddressesAsync(name), Stopwatch.GetTimestamp());

    private static async Task<Socket> Try(IPAddress[] addresses, int port, CancellationToken stop)
    {
        var socket = new Socket(addresses[0].AddressFamily, SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        try
        {
            await socket.ConnectAsync(addresses, port, stop);
            return socket;
        }
        catch
        {
            socket.Dispose();
            throw;
        }
    }
}
