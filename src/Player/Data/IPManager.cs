using System.Net.NetworkInformation;
using System.Net.Sockets;

namespace Morvane.Player;

public enum ADDRESSFAM { IPv4, IPv6 }

public static class IPManager
{
    /// <summary>Returns an IP address of this machine. Empty if there is none; null if IPv6 is requested but not supported.</summary>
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
