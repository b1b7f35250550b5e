using System.Net.NetworkInformation;
using System.Net.Sockets;

namespace Morvane.Player;

public enum ADDRESSFAM { IPv4, IPv6 }

public static class IPManager
{
    /// <summary>The machine's last address of a family; empty if it has none, and none at all where there is no such family.</summary>
    public static string? GetIP(ADDRESSFAM family)
    {
        if (family == ADDRESSFAM.IPv6 && !Socket.OSSupportsIPv6)
            return null;
        var wanted = family == ADDRESSFAM.IPv4 ? AddressFamily.InterNetwork : AddressFamily.InterNetworkV6;
        try
        {
            return NetworkInterface.GetAllNetworkInterfaces()
                .SelectMany(network => network.GetIPProperties().UnicastAddresses)
                .LastOrDefault(found => found.Address.AddressFamily == wanted)?.Address.ToString() ?? "";
        }
        catch (NetworkInformationException)
        {
            return "";
        }
    }
}
