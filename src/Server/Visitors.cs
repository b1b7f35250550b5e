using System.Net;
using Microsoft.AspNetCore.Http;

namespace Morvane.Server;

/// <summary>Who is at the other end: with a proxy in between, whoever that one speaks for.</summary>
/// <param name="proxies">Addresses of those that are believed.</param>
internal sealed class Visitors(IEnumerable<string> proxies, FaultLog faults)
{
    private const string Addresses = "X-Forwarded-For";

    /// <summary>Each of them says that somebody else has asked.</summary>
    private static readonly string[] _forwarding = [Addresses, "X-Forwarded-Proto", "X-Forwarded-Host", "X-Real-IP", "Forwarded", "Via"];

    private readonly HashSet<IPAddress> _proxies = [.. proxies.Select(IPAddress.Parse)];

    /// <summary>A proxy on another machine speaks for them.</summary>
    public bool ComeFromElsewhere => _proxies.Any(static proxy => !IPAddress.IsLoopback(proxy));

    public bool IsProxy(IPAddress? address) => address is not null && _proxies.Contains(Plain(address));

    /// <returns>None for a program on this machine.</returns>
    public IPAddress? AddressOf(HttpContext context)
    {
        var (from, headers) = (Plain(context.Connection.RemoteIpAddress ?? IPAddress.None), context.Request.Headers);
        var isForwarded = _forwarding.Any(headers.ContainsKey);
        if (!isForwarded && IPAddress.IsLoopback(from) && IsOwnName(context.Request.Host.Host))
            return null;
        if (!_proxies.Contains(from))
        {
            if (isForwarded)
                faults.Tell($"Players come through {from}, and count as one: name it under Proxies in server.json if it is your proxy.",
                    isOfStrangers: true);
            return from;
        }
        // Each proxy adds whom it has heard to the end; what stands before the last unknown one may be a lie.
        var isSaid = false;
        foreach (var text in $"{headers[Addresses]}".Split(',').Reverse())
        {
            // Some proxies name the port as well.
            if (!IPEndPoint.TryParse(text.Trim(), out var end))
                break;
            if (!_proxies.Contains(from = Plain(end.Address)))
                return from;
            isSaid = true;
        }
        // Whoever sits at the proxy's own machine has its address.
        if (!isSaid)
            faults.Tell($"The proxy at {from} doesn't say who asks, so that all players count as one: let it send {Addresses}.");
        return from;
    }

    private static IPAddress Plain(IPAddress address) => address.IsIPv4MappedToIPv6 ? address.MapToIPv4() : address;

    /// <summary>Who comes by another name has come from elsewhere, though a proxy keeps silent about it.</summary>
    private static bool IsOwnName(string host) => host is "localhost"
        || IPAddress.TryParse(host.Trim('[', ']'), out var address) && IPAddress.IsLoopback(address);
}
