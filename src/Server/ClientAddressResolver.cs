using System.Net;
using Microsoft.AspNetCore.Http;

namespace Morvane.Server;

/// <summary>Finds the IP address of a client, even behind a proxy.</summary>
internal sealed class ClientAddressResolver(IEnumerable<string> proxies, FaultLog faultLog)
{
    private const string ForwardedForHeader = "X-Forwarded-For";

    /// <summary>Headers that only proxies send.</summary>
    private static readonly string[] _proxyHeaders = [ForwardedForHeader, "X-Forwarded-Proto", "X-Forwarded-Host", "X-Real-IP", "Forwarded", "Via"];

    private readonly HashSet<IPAddress> _trustedProxies = [.. proxies.Select(IPAddress.Parse)];

    /// <summary>Whether one of the trusted proxies runs on another machine.</summary>
    public bool HasRemoteProxy => _trustedProxies.Any(static proxy => !IPAddress.IsLoopback(proxy));

    public bool IsTrustedProxy(IPAddress? address) => address is not null && _trustedProxies.Contains(UnmapIPv4(address));

    /// <returns>Null if the client runs on this machine, and has connected without a proxy.</returns>
    public IPAddress? ResolveAddress(HttpContext context)
    {
        var senderAddress = UnmapIPv4(context.Connection.RemoteIpAddress ?? IPAddress.None);
        var headers = context.Request.Headers;
        var isForwarded = _proxyHeaders.Any(headers.ContainsKey);
        if (!isForwarded && IPAddress.IsLoopback(senderAddress) && IsLocalHostName(context.Request.Host.Host))
            return null;
        if (_trustedProxies.Contains(senderAddress))
            return ReadForwardedAddress(proxyAddress: senderAddress, $"{headers[ForwardedForHeader]}");
        if (isForwarded)
            faultLog.Report($"All players behind {senderAddress} share the limits for one address. If it is your proxy, add it to Proxies in server.json.",
                isCausedByClient: true);
        return senderAddress;
    }

    /// <summary>Finds the client's address in a header that a trusted proxy has sent.</summary>
    private IPAddress ReadForwardedAddress(IPAddress proxyAddress, string header)
    {
        // Each proxy appends the address of its client. So read the list backwards: the first address that doesn't belong to a trusted proxy is the
        // client's. Everything before it in the header may be forged.
        IPAddress? lastProxyAddress = null;
        foreach (var text in header.Split(',').Reverse())
        {
            // Some proxies add the port to the address.
            if (!IPEndPoint.TryParse(text.Trim(), out var endpoint))
                break;
            var address = UnmapIPv4(endpoint.Address);
            if (!_trustedProxies.Contains(address))
                return address;
            lastProxyAddress = address;
        }
        // All addresses in the header are those of trusted proxies, so the client runs on a proxy's machine.
        if (lastProxyAddress is not null)
            return lastProxyAddress;
        faultLog.Report($"All players behind the proxy at {proxyAddress} share the limits for one address. Configure it to send {ForwardedForHeader}.");
        return proxyAddress;
    }

    private static IPAddress UnmapIPv4(IPAddress address) => address.IsIPv4MappedToIPv6 ? address.MapToIPv4() : address;

    /// <summary>
    /// Whether a host name, such as "localhost", always refers to the local machine. A request from this machine with any other host name probably
    /// comes through a proxy that sends no headers, so the player may be on another machine.
    /// </summary>
    private static bool IsLocalHostName(string hostName)
    {
        if (hostName == "localhost")
            return true;
        // IPv6 addresses are in brackets.
        return IPAddress.TryParse(hostName.Trim('[', ']'), out var address) && IPAddress.IsLoopback(address);
    }
}
