using System.Net;
using Morvane.World;

namespace Morvane.Server;

/// <summary>
/// The settings of a server. Operators change them in server.json, which updates of the program don't touch. Environment variables such as
/// MORVANE_PORT take precedence. <see cref="ServerSettingsLoader"/> reads both.
/// </summary>
public sealed class ServerSettings
{
    /// <summary>TCP port on which the server accepts connections. 0 selects any free port.</summary>
    public int Port { get; set; } = 8443;

    /// <summary>
    /// Path of a PEM file with the certificate for encrypted connections, and its chain. If it is empty, only clients on the server's own machine can
    /// connect, such as a proxy.
    /// </summary>
    public string Certificate { get; set; } = "";

    /// <summary>Path of a PEM file with the certificate's private key. If it is empty, the certificate's file must contain the key.</summary>
    public string Key { get; set; } = "";

    /// <summary>
    /// Address for games on other machines, and for links in invitations, such as wss://example.org:8443. If it is empty, the host name in the
    /// certificate is used.
    /// </summary>
    public string Address { get; set; } = "";

    /// <summary>IP addresses of trusted proxies. If a request comes from one of them, the client's address is read from its headers.</summary>
    public List<string> Proxies { get; set; } = ["127.0.0.1", "::1"];

    /// <summary>Path of the server's database, relative to the folder of server.json.</summary>
    public string DataFile { get; set; } = "world.db";

    /// <summary>Salt for the signatures of requests. The server rejects games that use another salt.</summary>
    public string Salt { get; set; } = "";

    /// <summary>Oldest version of the game that can log in, such as "1.2". If it is empty, all versions can.</summary>
    public string OldestVersion { get; set; } = "";

    /// <summary>Latest version of the game, such as "1.3". If players have an older version, the game tells them that an update is available.</summary>
    public string NewestVersion { get; set; } = "";

    /// <summary>Whether purchases for real money are granted without a payment. If not, they are refused, as the server can't verify payments.</summary>
    public bool PlayMoney { get; set; }

    /// <summary>
    /// Whether players on the server's own machine can sign in with only a name. Ignored if there is a certificate: games on other machines can connect
    /// then, and a name doesn't prove who the player is.
    /// </summary>
    public bool LocalIdentities { get; set; }

    /// <summary>Whether games ask players for consent to the use of their data. Players can change their answer in the game's settings.</summary>
    public bool AskConsent { get; set; }

    /// <summary>Whether games detect their own hangs and crashes, and log them at the next start.</summary>
    public bool WatchGames { get; set; } = true;

    /// <summary>Whether there are simulated players in rankings, tournaments and clubs.</summary>
    public bool People { get; set; } = true;

    /// <summary>External services with which players can sign in.</summary>
    public List<IdentityProvider> IdentityProviders { get; set; } = [];

    /// <summary>News and gifts for all players.</summary>
    public List<Announcement> Announcements { get; set; } = [];

    /// <param name="warn">Called with warnings about probable mistakes that do no harm.</param>
    /// <exception cref="InvalidDataException">A setting is invalid.</exception>
    internal void Validate(Action<string> warn)
    {
        if (Port is < 0 or > 65535)
            throw new InvalidDataException($"Port is {Port}, but must be from 0 to 65535");
        var isAddressValid = Uri.TryCreate(Address, UriKind.Absolute, out var address) && address.Scheme == Uri.UriSchemeWss;
        if (Address.Length > 0 && !isAddressValid)
            throw new InvalidDataException($"Address is \"{Address}\", but must look like wss://example.org:8443");
        ValidateVersion(nameof(OldestVersion), OldestVersion);
        ValidateVersion(nameof(NewestVersion), NewestVersion);
        var invalidProxy = Proxies.Find(proxy => !IPAddress.TryParse(proxy, out _));
        if (invalidProxy is not null)
            throw new InvalidDataException($"Proxies contains \"{invalidProxy}\", but may only contain IP addresses");
        foreach (var announcement in Announcements.Where(static one => string.IsNullOrEmpty(one.description)))
            warn($"The announcement {announcement.id} has no description: players only see its title");

        static void ValidateVersion(string name, string version)
        {
            if (version.Length > 0 && !Version.TryParse(version, out _))
                throw new InvalidDataException($"{name} is \"{version}\", but must look like 1.2");
        }
    }
}
