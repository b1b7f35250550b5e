using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// What differs from one installation to the next, and what no source may hold. The values stand in settings.json beside the
/// program; a file of that name in the home folder can replace any of them.
/// </summary>
public sealed class GameSettings
{
    private const string FileName = "settings.json", Servers = "servers";

    /// <summary>Shortens the long waits and opens the developers' tools.</summary>
    public bool Development { get; set; }

    /// <summary>With Development: how many times as fast days pass; see <see cref="LocalServerSO"/>.</summary>
    public float DaySpeed { get; set; } = 1;

    /// <summary>Signs the requests; the server knows it too.</summary>
    public string Salt { get; set; } = "";

    /// <summary>A web socket, as in wss://example.org:8443. Empty means a world of one's own, in the game's own process.</summary>
    public string LiveServer { get; set; } = "";
    public string DevelopmentServer { get; set; } = "";

    /// <summary>The SHA-256 of the server's certificate, if it is one that the system does not trust by itself.</summary>
    public string ServerCertificate { get; set; } = "";

    // Where texts, pictures and pages come from; empty for those of the server above.
    public string TranslationsServer { get; set; } = "";
    public string ContentNetwork { get; set; } = "";

    /// <summary>Where new versions of this game come from.</summary>
    public string StorePage { get; set; } = "";

    /// <summary>For questions; it is told who asks.</summary>
    public string SupportPage { get; set; } = "";
    public string TermsPage { get; set; } = "";
    public string PrivacyPage { get; set; } = "";

    // What is known of one player, and how he leaves; {0} stands for who asks.
    public string PlayerDataPage { get; set; } = "";
    public string DeletionPage { get; set; } = "";

    // Other games of the same maker.
    public string VostrandPage { get; set; } = "";
    public string TessivarPage { get; set; } = "";
    public string OrrindelPage { get; set; } = "";

    public bool HasOtherGames => VostrandPage.Length + TessivarPage.Length + OrrindelPage.Length > 0;

    /// <summary>The server of this installation; empty for the world at home.</summary>
    public string Server => Development ? DevelopmentServer : LiveServer;

    public bool HasServer => Server.Length > 0;

    /// <summary>Where the server has its texts, pictures and pages; empty at home.</summary>
    public string WebServer => Server.Replace("wss:", "https:").Replace("ws:", "http:").TrimEnd('/');

    /// <summary>
    /// By what this machine is known to the server, which offers its player his account again. Each server hears another name: what one knows
    /// must open nothing on the next.
    /// </summary>
    /// <param name="id">That of the machine. The world at home is a part of it, and hears that.</param>
    public string DeviceFor(string id) => AddressOf(Server) is var (host, path) ? Digest($"{id} {host}{path}") : id;

    /// <summary>A name in the player's own file that is no setting, or an empty text for a file that is damaged; none if all is well.</summary>
    public string? Slip { get; private set; }

    public static GameSettings Load(App app)
    {
        var (home, servers) = (app.Storage.Home, Path.GetDirectoryName(app.Storage.Home));
        // What the usual home says holds for those of its servers too.
        string[] above = Path.GetFileName(servers) == Servers ? [Path.GetDirectoryName(servers)!] : [];
        return Read([AppContext.BaseDirectory, .. above, home], app.Report);
    }

    /// <summary>
    /// What a player has with one server means nothing to another, so each has a home of its own, in the usual one. None for the world
    /// at home.
    /// </summary>
    public static string? HomeFor(AppOptions options)
    {
        var usual = Storage.UsualHome(options);
        if (AddressOf(Read([AppContext.BaseDirectory, usual], _ => { }).Server) is not var (host, path))
            return null;
        // Windows has no colons in names, as there are in "[2001:db8::1]".
        var home = Path.Combine(usual, Servers, OperatingSystem.IsWindows() ? host.Replace(':', '-') : host);
        return path.Length == 0 ? home : MoveFormer(home, $"{home}_{Digest(path)}", Path.Combine(usual, FileName));
    }

    /// <summary>
    /// Earlier versions had one folder for all servers of a host. It goes on with the one of the last game in it, which is this one if nobody
    /// has touched the settings since. Another must not get the key that is in there.
    /// </summary>
    /// <returns>The home.</returns>
    private static string MoveFormer(string former, string home, string settings)
    {
        var lastGame = File.GetLastWriteTimeUtc(Path.Combine(former, "logs", "morvane.log"));
        if (Directory.Exists(home) || !Directory.Exists(former) || lastGame < File.GetLastWriteTimeUtc(settings))
            return home;
        try
        {
            Directory.Move(former, home);
            return home;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // The earlier version still runs, or the folder is not to be written.
            return former;
        }
    }

    /// <summary>What makes a server the one that it is. Its certificate doesn't: that will be renewed.</summary>
    /// <returns>Host and port, and the path if there is one; nothing for the world at home.</returns>
    private static (string Host, string Path)? AddressOf(string server) => Uri.TryCreate(server, UriKind.Absolute, out var address)
        ? ($"{address.Host}_{address.Port}", address.AbsolutePath.TrimEnd('/')) : null;

    private static string Digest(string text) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(text)))[..32];

    private static GameSettings Read(IEnumerable<string> folders, Action<Exception> report)
    {
        var settings = new GameSettings();
        foreach (var path in folders.Select(folder => Path.Combine(folder, FileName)).Where(File.Exists))
            try
            {
                var text = File.ReadAllText(path);
                settings = Json.Read(text, over: settings);
                // What stands beside the program came with it.
                if (!path.StartsWith(AppContext.BaseDirectory, StringComparison.Ordinal) && JsonData.TryParse(text, out var lines))
                    settings.Slip ??= lines.Members.Select(static line => line.Name).FirstOrDefault(static name => !IsSetting(name));
            }
            catch (Exception error) when (error is JsonException or IOException or UnauthorizedAccessException)
            {
                if (error is JsonException)
                    settings.Slip ??= "";
                report(new InvalidDataException($"{path} is damaged and counts for nothing", error));
            }
        return settings;
    }

    private static bool IsSetting(string name) => typeof(GameSettings).GetProperty(name) is { SetMethod.IsPublic: true };
}
