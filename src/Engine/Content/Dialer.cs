using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;

namespace Morvane.Engine;

/// <summary>Finds the first address of a server that answers.</summary>
internal static class Dialer
{
    /// <summary>What the last look-up has found, or the first is about to find.</summary>
    private static readonly ConcurrentDictionary<string, Task<IPAddress[]>> _known = [];

    /// <param name="server">Its name, or its address.</param>
    /// <param name="answers">Hears false when the server is asked, and true as soon as it answers.</param>
    /// <param name="stop">Nobody waits any more.</param>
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
    /// Some lines announce IPv6, and then nothing comes through; and of a server's machines one may be dead. So the next address is tried after a
    /// moment, too, and at once where one refuses.
    /// </summary>
    internal static async Task<Socket> FirstToAnswer(IPAddress[] addresses, int port, CancellationToken stop)
    {
        using var found = CancellationTokenSource.CreateLinkedTokenSource(stop);
        var tries = new List<Task<Socket>>();
        // The first of each kind, then the second.
        foreach (var (_, address) in addresses.GroupBy(static address => address.AddressFamily).SelectMany(Enumerable.Index).OrderBy(static one => one.Index))
        {
            // Who has refused would call each next one at once.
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
    /// Those of now, if that doesn't take long: servers at somebody's home get others now and then. Where each look-up takes longer than anybody
    /// waits, an earlier one helps the next who asks.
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
