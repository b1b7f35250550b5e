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

    /// <summary>True in development: shortens long waits, and enables the developer tools.</summary>
    public bool Development { get; set; }

    /// <summary>Speed of the game's clock: 1 is real time, 2 is twice as fast. Only used in development, see <see cref="LocalServerSO"/>.</summary>
    public float DaySpeed { get; set; } = 1;

    /// <summary>Salt for the signatures of requests. The server must use the same salt.</summary>
    public string Salt { get; set; } = "";

    /// <summary>Address of the game server's web socket, e.g. wss://example.org:8443. Empty for the built-in server in the game's own process.</summary>
    public string LiveServer { get; set; } = "";

    /// <summary>Address that replaces <see cref="LiveServer"/> in development. Empty for the built-in server.</summary>
    public string DevelopmentServer { get; set; } = "";

    /// <summary>SHA-256 of the server's certificate. Only needed if the system doesn't trust the certificate.</summary>
    public string ServerCertificate { get; set; } = "";

    /// <summary>Base address for downloading texts. Empty to use the game server.</summary>
    public string TranslationsServer { get; set; } = "";

    /// <summary>Base address for downloading pictures. Empty to use the game server.</summary>
    public string ContentNetwork { get; set; } = "";

    // Addresses of web pages. If one is empty, the game opens the game server's own page.

    /// <summary>Address of the page from which players can download or rate the game.</summary>
    public string StorePage { get; set; } = "";

    /// <summary>Address of the support page. The game adds the player's id to it.</summary>
    public string SupportPage { get; set; } = "";

    /// <summary>Address of the page with the terms of use.</summary>
    public string TermsPage { get; set; } = "";

    /// <summary>Address of the page with the privacy policy.</summary>
    public string PrivacyPage { get; set; } = "";

    /// <summary>Address of the page with the player's data on the server. The game replaces {0} with a secret token that identifies the player.</summary>
    public string PlayerDataPage { get; set; } = "";

    /// <summary>Address of the page for deleting the account. The game replaces {0} with a secret token that identifies the player.</summary>
    public string DeletionPage { get; set; } = "";

    // Addresses of the pages about the other games by the same developer: Vostrand, Tessivar and Orrindel.
    public string VostrandPage { get; set; } = "";
    public string TessivarPage { get; set; } = "";
    public string OrrindelPage { get; set; } = "";

    /// <summary>Whether there is a page for at least one of the other games.</summary>
    public bool HasOtherGamePages => VostrandPage.Length + TessivarPage.Length + OrrindelPage.Length > 0;

    /// <summary>Address of the game server's web socket; empty if the game uses the built-in server.</summary>
    public string ServerAddress => Development ? DevelopmentServer : LiveServer;

    public bool HasRemoteServer => ServerAddress.Length > 0;

    /// <summary>Base address of the game server's texts, pictures and pages; empty if the game uses the built-in server.</summary>
    public string WebServerAddress => ServerAddress.Replace("wss:", "https:").Replace("ws:", "http:").TrimEnd('/');

    /// <summary>
    /// The first name in the player's own settings file that isn't a setting. Empty if the file is damaged; null if there is no error.
    /// </summary>
    public string? InvalidSettingName { get; private set; }

    public static GameSettings Load(App app)
    {
        var home = app.Storage.Home;
        var folders = new List<string> { AppContext.BaseDirectory };
        // A server's home folder is inside the default home folder, whose settings also apply.
        var parentFolder = Path.GetDirectoryName(home);
        if (Path.GetFileName(parentFolder) == ServersFolder)
            folders.Add(Path.GetDirectoryName(parentFolder)!);
        folders.Add(home);
        return Read(folders, app.ReportError);
    }

    /// <summary>
    /// Returns the local folder for the player's data. Each server has its own folder, as the data is only valid for one server. Returns null for the
    /// built-in server, which uses the default folder.
    /// </summary>
    public static string? GetHomeFolder(AppOptions options)
    {
        var defaultHome = Storage.GetDefaultHomeFolder(options);
        var settings = Read([AppContext.BaseDirectory, defaultHome], reportError: static _ => { });
        if (ParseAddress(settings.ServerAddress) is not var (host, path))
            return null;
        // Colons, as in "[2001:db8::1]", aren't allowed in file names on Windows.
        var folderName = OperatingSystem.IsWindows() ? host.Replace(':', '-') : host;
        var hostFolder = Path.Combine(defaultHome, ServersFolder, folderName);
        if (path.Length == 0)
            return hostFolder;
        return MoveOldHomeFolder(oldFolder: hostFolder, newFolder: $"{hostFolder}_{ComputeHash(path)}", settingsFile: Path.Combine(defaultHome, FileName));
    }

    /// <summary>
    /// Renames the home folder of an earlier version of the game, which used one folder for all servers on the same host. Does nothing if the settings have
    /// changed since the last run: they may name another server, which must not receive the access token in the folder.
    /// </summary>
    /// <returns>The home folder to use.</returns>
    private static string MoveOldHomeFolder(string oldFolder, string newFolder, string settingsFile)
    {
        if (Directory.Exists(newFolder) || !Directory.Exists(oldFolder))
            return newFolder;
        var lastRunTime = File.GetLastWriteTimeUtc(Path.Combine(oldFolder, "logs", "morvane.log"));
        var haveSettingsChanged = lastRunTime < File.GetLastWriteTimeUtc(settingsFile);
        if (haveSettingsChanged)
            return newFolder;
        try
        {
            Directory.Move(oldFolder, newFolder);
            return newFolder;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // An earlier version of the game is still running, or the folder is write-protected.
            return oldFolder;
        }
    }

    /// <summary>
    /// Returns the id by which the server recognises this machine, to offer the player an earlier account. The id differs for each server. Otherwise, the
    /// operator of one server could use it to take over accounts on another.
    /// </summary>
    /// <param name="machineId">The machine's own id. Only the built-in server gets it unchanged.</param>
    public string GetDeviceId(string machineId)
    {
        if (ParseAddress(ServerAddress) is not var (host, path))
            return machineId;
        return ComputeHash($"{machineId} {host}{path}");
    }

    /// <summary>
    /// Returns the parts of an address that identify a server. The certificate can't identify it, as certificates are renewed from time to time.
    /// </summary>
    /// <returns>Host with port, and the path, which may be empty; null for the built-in server.</returns>
    private static (string Host, string Path)? ParseAddress(string server)
    {
        if (!Uri.TryCreate(server, UriKind.Absolute, out var address))
            return null;
        return ($"{address.Host}_{address.Port}", address.AbsolutePath.TrimEnd('/'));
    }

    private static string ComputeHash(string text) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(text)))[..32];

    private static GameSettings Read(IEnumerable<string> folders, Action<Exception> reportError)
    {
        var settings = new GameSettings();
        var existingFiles = folders.Select(static folder => Path.Combine(folder, FileName)).Where(File.Exists);
        foreach (var path in existingFiles)
            try
            {
                var text = File.ReadAllText(path);
                settings = Json.Read(text, defaults: settings);
                // Only check the player's own files. The file beside the program comes with the game.
                var comesWithGame = path.StartsWith(AppContext.BaseDirectory, StringComparison.Ordinal);
                if (!comesWithGame)
                    settings.InvalidSettingName ??= FindInvalidSettingName(text);
            }
            catch (Exception error) when (error is JsonException or IOException or UnauthorizedAccessException)
            {
                if (error is JsonException)
                    settings.InvalidSettingName ??= "";
                reportError(new InvalidDataException($"{path} is damaged, and is ignored", error));
            }
        return settings;
    }

    private static string? FindInvalidSettingName(string json)
    {
        if (!JsonData.TryParse(json, out var settings))
            return null;
        return settings.Members.Select(static setting => setting.Name).FirstOrDefault(static name => !IsSetting(name));
    }

    private static bool IsSetting(string name) => typeof(GameSettings).GetProperty(name) is { SetMethod.IsPublic: true };
}
