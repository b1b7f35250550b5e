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
    private const string FileName = "settings.json";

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

    // Other games of the same maker.
    public string VostrandPage { get; set; } = "";
    public string TessivarPage { get; set; } = "";
    public string OrrindelPage { get; set; } = "";

    /// <summary>The server of this installation; empty for the world at home.</summary>
    public string Server => Development ? DevelopmentServer : LiveServer;

    /// <summary>Where the server has its texts, pictures and pages; empty at home.</summary>
    public string WebServer => Server.Replace("wss:", "https:").Replace("ws:", "http:").TrimEnd('/');

    public static GameSettings Load(App app)
    {
        var settings = new GameSettings();
        foreach (var folder in new[] { AppContext.BaseDirectory, app.Storage.Home })
        {
            var path = Path.Combine(folder, FileName);
            if (!File.Exists(path))
                continue;
            try
            {
                settings = Json.Read(File.ReadAllText(path), over: settings);
            }
            catch (Exception error) when (error is JsonException or IOException or UnauthorizedAccessException)
            {
                app.Report(new InvalidDataException($"{path} can't be read and counts for nothing", error));
            }
        }
        return settings;
    }
}
