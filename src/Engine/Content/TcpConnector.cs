using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;

namespace Morvane.Engine;

/// <summary>Connects to a server, using the first of its addresses that responds.</summary>
internal static class TcpConnector
{
    /// <summary>
    /// Last successful DNS lookup for each host name. If none has succeeded yet, the first lookup, which may still be running or have failed.
    /// </summary>
    private static readonly ConcurrentDictionary<string, Task<IPAddress[]>> _lastLookups = [];

    /// <param name="server">Host name or IP address, and port.</param>
    /// <param name="onTcpConnectedChanged">Called with false after the DNS lookup, and with true when a TCP connection is open.</param>
    public static async ValueTask<Stream> Connect(DnsEndPoint server, Action<bool>? onTcpConnectedChanged, CancellationToken cancellation)
    {
        var addresses = await GetAddresses(server.Host, cancellation);
        if (addresses.Length == 0)
            throw new SocketException((int)SocketError.HostNotFound);
        onTcpConnectedChanged?.Invoke(false);
        var socket = await ConnectToFirstReachable(addresses, server.Port, cancellation);
        onTcpConnectedChanged?.Invoke(true);
        return new NetworkStream(socket, ownsSocket: true);
    }

    /// <summary>
    /// Connects to the first address that accepts the connection. The next address is tried after 0.3 seconds, or as soon as the previous attempt
    /// fails. So the player doesn't have to wait if IPv6 doesn't work in their network, or if one of the server's machines is down.
    /// </summary>
    internal static async Task<Socket> ConnectToFirstReachable(IPAddress[] addresses, int port, CancellationToken cancellation)
    {
        using var attemptCancellation = CancellationTokenSource.CreateLinkedTokenSource(cancellation);
        var attempts = new List<Task<Socket>>();
        // Alternate between IPv4 and IPv6.
        foreach (var (_, address) in addresses.GroupBy(static address => address.AddressFamily).SelectMany(Enumerable.Index).OrderBy(static one => one.Index))
        {
            // Remove failed attempts, otherwise WhenAny would return at once.
            attempts.RemoveAll(static one => one.Exception is not null);
            attempts.Add(ConnectSocket(address, port, attemptCancellation.Token));
            var completed = await Task.WhenAny([.. attempts, Task.Delay(300, attemptCancellation.Token)]);
            if (completed.IsCanceled || completed is Task<Socket> { IsCompletedSuccessfully: true })
                break;
        }
        // Wait for a successful attempt, or until all have failed.
        Task<Socket> first;
        do
        {
            first = await Task.WhenAny(attempts);
            attempts.Remove(first);
        }
        while (first.Exception is not null && attempts.Count > 0);
        await attemptCancellation.CancelAsync();
        foreach (var late in attempts)
            _ = late.ContinueWith(static late => late.Result.Dispose(), TaskContinuationOptions.OnlyOnRanToCompletion);
        return await first;
    }

    /// <summary>
    /// Looks up the addresses of a host name for each connection, because a private server may have a new address every day. A lookup that takes
    /// longer than 0.3 seconds is replaced by the previous result. Without this, all connections would time out in networks with slow DNS.
    /// </summary>
    private static async Task<IPAddress[]> GetAddresses(string hostName, CancellationToken cancellation)
    {
        var lookup = LookUpAddresses(hostName);
        var lastLookup = _lastLookups.GetOrAdd(hostName, lookup);
        await Task.WhenAny(lookup, Task.Delay(300, cancellation));
        var completedLookup = lastLookup.IsFaulted ? lookup : await Task.WhenAny(lookup, lastLookup).WaitAsync(cancellation);
        return await completedLookup.WaitAsync(cancellation);
    }

    private static async Task<IPAddress[]> LookUpAddresses(string hostName)
    {
        var addresses = await Dns.GetHostAddressesAsync(hostName);
        _lastLookups[hostName] = Task.FromResult(addresses);
        return addresses;
    }

    private static async Task<Socket> ConnectSocket(IPAddress address, int port, CancellationToken cancellation)
    {
        var socket = new Socket(address.AddressFamily, SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        try
        {
            await socket.ConnectAsync(address, port, cancellation);
            return socket;
        }
        catch
        {
            socket.Dispose();
            throw;
        }
    }
}
