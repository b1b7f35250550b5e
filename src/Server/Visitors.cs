using System.Net;
using Microsoft.AspNetCore.Http;

namespace Morvane.Server;

/// <summary>Finds the IP address of a client, even behind a proxy.</summary>
internal sealed class Visitors(IEnumerable<string> proxies, FaultLog faults)
{
    private const string Addresses = "X-Forwarded-For";

    /// <summary>Headers that only proxies send.</summary>
    private static readonly string[] _forwarding = [Addresses, "X-Forwarded-Proto", "X-Forwarded-Host", "X-Real-IP", "Forwarded", "Via"];

    private readonly HashSet<IPAddress> _proxies = [.. proxies.Select(IPAddress.Parse)];

    /// <summary>Whether one of the trusted proxies runs on another machine.</summary>
    public bool ComeFromElsewhere => _proxies.Any(static proxy => !IPAddress.IsLoopback(proxy));

    public bool IsProxy(IPAddress? address) => address is not null && _proxies.Contains(Plain(address));

    /// <returns>Null for a program on this machine.</returns>
    public IPAddress? AddressOf(HttpContext context)
    {
        var (from, headers) = (Plain(context.Connection.RemoteIpAddress ?? IPAddress.None), context.Request.Headers);
        var isForwarded = _forwarding.Any(headers.ContainsKey);
        if (!isForwarded && IPAddress.IsLoopback(from) && IsOwnName(context.Request.Host.Host))
            return null;
        if (!_proxies.Contains(from))
        {
            if (isForwarded)
                faults.Tell($"All players behind {from} share the limits for one address. If it is your proxy, add it to Proxies in server.json.",
                    isOfStrangers: true);
            return from;
        }
        // Each proxy appends the address of its client. So read the list backwards: the first address that isn't a trusted proxy's is that of the
        // client. Anything before it may be forged.
        var isSaid = false;
        foreach (var text in $"{headers[Addresses]}".Split(',').Reverse())
        {
            // Some proxies add the port to the address.
            if (!IPEndPoint.TryParse(text.Trim(), out var end))
                break;
            if (!_proxies.Contains(from = Plain(end.Address)))
                return from;
            isSaid = true;
        }
        // The list contained only trusted proxies, so the client runs on the machine of one of them. If the list was empty, the proxy isn't set up
        // correctly.
        if (!isSaid)
            faults.Tell($"All players behind the proxy at {from} share the limits for one address. Configure it to send {Addresses}.");
        return from;
    }

    private static IPAddress Plain(IPAddress address) => address.IsIPv4MappedToIPv6 ? address.MapToIPv4() : address;

    /// <summary>
    /// Whether the client has connected to a local host name. With any other name, the request comes from another machine, through a proxy that
    /// doesn't send any headers.
    /// </summary>
    private static bool IsOwnName(string host) => host is "localhost"
        || IPAddress.TryParse(host.Trim('[', ']'), out var address) && IPAddress.IsLoopback(address);
}
