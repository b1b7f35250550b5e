using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;

namespace Morvane.Engine;

/// <summary>Connects to a server, using the first of its addresses that responds.</summary>
internal static class Dialer
{
    /// <summary>
    /// Result of the last successful DNS lookup for each host name. Until a lookup succeeds, this is the first one, which may still be running.
    /// </summary>
    private static readonly ConcurrentDictionary<string, Task<IPAddress[]>> _known = [];

    /// <param name="server">Host name or IP address, and port.</param>
    /// <param name="answers">Called with false after the DNS lookup, and with true when a TCP connection is open.</param>
    public static async ValueTask<Stream> Connect(DnsEndPoint server, Action<bool>? answers, CancellationToken stop)
    {
        var addresses = await AddressesOf(server.Host, stop);
        if (addresses.Length == 0)
            throw new SocketException((int)SocketError.HostNotFound);
        answers?.Invoke(false);
        var socket = await FirstToAnswer(addresses, server.Port, stop);
        answers?.Invoke(true);
        return new NetworkStream(socket, ownsSocket: true);
    }

    /// <summary>
    /// Connects to the first address that accepts the connection. The next address is tried after 0.3 seconds, or as soon as the previous attempt
    /// fails. So the player doesn't have to wait if IPv6 doesn't work in their network, or if one of the server's machines is down.
    /// </summary>
    internal static async Task<Socket> FirstToAnswer(IPAddress[] addresses, int port, CancellationToken stop)
    {
        using var found = CancellationTokenSource.CreateLinkedTokenSource(stop);
        var tries = new List<Task<Socket>>();
        // Alternate between IPv4 and IPv6.
        foreach (var (_, address) in addresses.GroupBy(static address => address.AddressFamily).SelectMany(Enumerable.Index).OrderBy(static one => one.Index))
        {
            // Remove failed attempts, otherwise WhenAny would return at once.
            tries.RemoveAll(static one => one.Exception is not null);
            tries.Add(Try(address, port, found.Token));
            if (await Task.WhenAny([.. tries, Task.Delay(300, found.Token)]) is { IsCanceled: true } or Task<Socket> { IsCompletedSuccessfully: true })
                break;
        }
        Task<Socket> first;
        do
            tries.Remove(first = await Task.WhenAny(tries));
        while (first.Exception is not null && tries.Count > 0);
        await found.CancelAsync();
        foreach (var late in tries)
            _ = late.ContinueWith(static late => late.Result.Dispose(), TaskContinuationOptions.OnlyOnRanToCompletion);
        return await first;
    }

    /// <summary>
    /// Looks up the addresses of a host name each time, as a private server may have a new address every day. If the lookup takes longer than 0.3
    /// seconds, the previous result is used. Otherwise, each connection would time out in networks with slow DNS.
    /// </summary>
    private static async Task<IPAddress[]> AddressesOf(string name, CancellationToken stop)
    {
        var now = LookUp(name);
        var known = _known.GetOrAdd(name, now);
        await Task.WhenAny(now, Task.Delay(300, stop));
        return await (known.IsFaulted ? now : await Task.WhenAny(now, known).WaitAsync(stop)).WaitAsync(stop);
    }

    private static async Task<IPAddress[]> LookUp(string name)
    {
        var addresses = await Dns.GetHostAddressesAsync(name);
        _known[name] = Task.FromResult(addresses);
        return addresses;
    }

    private static async Task<Socket> Try(IPAddress address, int port, CancellationToken stop)
    {
        var socket = new Socket(address.AddressFamily, SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        try
        {
            await socket.ConnectAsync(address, port, stop);
            return socket;
        }
        catch
        {
            socket.Dispose();
            throw;
        }
    }
}
