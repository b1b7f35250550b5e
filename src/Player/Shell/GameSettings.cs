using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Settings that differ between installations, or must not be in the source code. They are in settings.json beside the program. A file of that name
/// in the home folder can override each of them.
/// </summary>
public sealed class GameSettings
{
    private const string FileName = "settings.json", ServersFolder = "servers";

    /// <summary>Shortens long waits and enables the developer tools.</summary>
    public bool Development { get; set; }

    /// <summary>Factor by which the game's clock runs faster. Only used with <see cref="Development"/>, see <see cref="LocalServerSO"/>.</summary>
    public float DaySpeed { get; set; } = 1;

    /// <summary>Salt for the signatures of requests. The server must use the same one.</summary>
    public string Salt { get; set; } = "";

    /// <summary>Address of a web socket, e.g. wss://example.org:8443. Empty for the built-in server in the game's own process.</summary>
    public string LiveServer { get; set; } = "";
    public string DevelopmentServer { get; set; } = "";

    /// <summary>SHA-256 of the server's certificate. Only needed if the system doesn't trust the certificate.</summary>
    public string ServerCertificate { get; set; } = "";

    // Sources of texts, pictures and pages; empty to use the server above.
    public string TranslationsServer { get; set; } = "";
    public string ContentNetwork { get; set; } = "";

    /// <summary>Page with new versions of the game.</summary>
    public string StorePage { get; set; } = "";

    /// <summary>Support page. The player's id is added to the address.</summary>
    public string SupportPage { get; set; } = "";
    public string TermsPage { get; set; } = "";
    public string PrivacyPage { get; set; } = "";

    // Pages with a player's stored data, and for deleting the account. {0} is replaced by the player's token.
    public string PlayerDataPage { get; set; } = "";
    public string DeletionPage { get; set; } = "";

    // Pages of other games by the same developer.
    public string VostrandPage { get; set; } = "";
    public string TessivarPage { get; set; } = "";
    public string OrrindelPage { get; set; } = "";

    public bool HasOtherGames => VostrandPage.Length + TessivarPage.Length + OrrindelPage.Length > 0;

    /// <summary>Address of the game server; empty for the built-in one.</summary>
    public string Server => Development ? DevelopmentServer : LiveServer;

    public bool HasServer => Server.Length > 0;

    /// <summary>Base address of the server's texts, pictures and pages; empty for the built-in one.</summary>
    public string WebServer => Server.Replace("wss:", "https:").Replace("ws:", "http:").TrimEnd('/');

    /// <summary>
    /// Returns the id by which the server recognises this machine, to offer the player an earlier account. Each server gets a different id,
    /// otherwise one server could use it to take over accounts on another.
    /// </summary>
    /// <param name="id">The machine's own id. Only the built-in server gets it unchanged.</param>
    public string GetDeviceId(string id) => ParseAddress(Server) is var (host, path) ? ComputeHash($"{id} {host}{path}") : id;

    /// <summary>
    /// The first invalid name of a setting in the player's own settings file. Empty if the file is damaged; null if there is no error.
    /// </summary>
    public string? InvalidSettingName { get; private set; }

    public static GameSettings Load(App app)
    {
        var (home, servers) = (app.Storage.Home, Path.GetDirectoryName(app.Storage.Home));
        // The folder of a server is inside the default home folder, whose settings also apply to it.
        string[] parentHomes = Path.GetFileName(servers) == ServersFolder ? [Path.GetDirectoryName(servers)!] : [];
        return Read([AppContext.BaseDirectory, .. parentHomes, home], app.ReportError);
    }

    /// <summary>
    /// The home folder for the current server. Each server has its own folder inside the default one, as a player's data is only valid for one
    /// server. Null for the built-in server, which uses the default folder.
    /// </summary>
    public static string? GetHomeFolder(AppOptions options)
    {
        var defaultHome = Storage.GetDefaultHome(options);
        if (ParseAddress(Read([AppContext.BaseDirectory, defaultHome], _ => { }).Server) is not var (host, path))
            return null;
        // Colons, as in "[2001:db8::1]", aren't allowed in file names on Windows.
        var home = Path.Combine(defaultHome, ServersFolder, OperatingSystem.IsWindows() ? host.Replace(':', '-') : host);
        return path.Length == 0 ? home : MovePreviousHome(home, $"{home}_{ComputeHash(path)}", Path.Combine(defaultHome, FileName));
    }

    /// <summary>
    /// Moves the home folder of an earlier version of the game, which used one folder for all servers of a host. The folder is only moved if the
    /// settings haven't changed since the last game, so that no other server gets the access token in it.
    /// </summary>
    /// <returns>The home folder to use.</returns>
    private static string MovePreviousHome(string previousHome, string home, string settings)
    {
        var lastGame = File.GetLastWriteTimeUtc(Path.Combine(previousHome, "logs", "morvane.log"));
        if (Directory.Exists(home) || !Directory.Exists(previousHome) || lastGame < File.GetLastWriteTimeUtc(settings))
            return home;
        try
        {
            Directory.Move(previousHome, home);
            return home;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // An earlier version of the game is still running, or the folder is write-protected.
            return previousHome;
        }
    }

    /// <summary>
    /// Returns the parts of an address that identify a server. Its certificate isn't used for this, as it is renewed from time to time.
    /// </summary>
    /// <returns>Host with port, and the path, which may be empty; null for the built-in server.</returns>
    private static (string Host, string Path)? ParseAddress(string server) => Uri.TryCreate(server, UriKind.Absolute, out var address)
        ? ($"{address.Host}_{address.Port}", address.AbsolutePath.TrimEnd('/')) : null;

    private static string ComputeHash(string text) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(text)))[..32];

    private static GameSettings Read(IEnumerable<string> folders, Action<Exception> report)
    {
        var settings = new GameSettings();
        foreach (var path in folders.Select(folder => Path.Combine(folder, FileName)).Where(File.Exists))
            try
            {
                var text = File.ReadAllText(path);
                settings = Json.Read(text, defaults: settings);
                // Only check the player's own file. The one beside the program comes with the game.
                if (!path.StartsWith(AppContext.BaseDirectory, StringComparison.Ordinal) && JsonData.TryParse(text, out var lines))
                    settings.InvalidSettingName ??= lines.Members.Select(static line => line.Name).FirstOrDefault(static name => !IsSetting(name));
            }
            catch (Exception error) when (error is JsonException or IOException or UnauthorizedAccessException)
            {
                if (error is JsonException)
                    settings.InvalidSettingName ??= "";
                report(new InvalidDataException($"{path} is damaged, and is ignored", error));
            }
        return settings;
    }

    private static bool IsSetting(string name) => typeof(GameSettings).GetProperty(name) is { SetMethod.IsPublic: true };
}
