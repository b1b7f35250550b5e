namespace Morvane.World;

public sealed class WorldSettings
{
    public required string DataFile { get; init; }

    /// <summary>Salt for the signatures of requests. Games must use the same salt.</summary>
    public required string SignatureSalt { get; init; }

    /// <summary>
    /// Whether this is the built-in server. It has only one player, and the data in the game's own files takes precedence, see
    /// <see cref="PlayerSaveData"/>.
    /// </summary>
    public bool IsBuiltInServer { get; init; }

    /// <summary>Whether there are simulated players in rankings, tournaments and clubs.</summary>
    public bool HasSimulatedPlayers { get; init; } = true;

    /// <summary>Servers with the same seed have the same simulated players.</summary>
    public long Seed { get; init; } = 1;

    /// <summary>Returns whether the player's machine has fonts for a text. If not, simulated players get names in Latin letters.</summary>
    public Func<string, bool> CanDisplayText { get; init; } = _ => true;

    /// <summary>Folder with the language files; by default those of the game.</summary>
    public string LanguageFolder { get; init; } = Path.Combine(AppContext.BaseDirectory, "content", "Languages");

    /// <summary>
    /// Folder with the published game, which invited players can download. It has one file per operating system, and may not exist.
    /// </summary>
    public string DownloadFolder { get; init; } = "";

    /// <summary>Returns the public address of the server's web pages; empty if that is unknown.</summary>
    public Func<string> GetPublicAddress { get; init; } = static () => "";

    /// <summary>Whether purchases are granted without a receipt.</summary>
    public bool GrantsFreePurchases { get; init; }

    /// <summary>Whether players on the server's own machine can sign in with only a name.</summary>
    public bool AllowsLocalSignIn { get; init; }
    public IReadOnlyList<IdentityProvider> IdentityProviders { get; init; } = [];

    /// <summary>Whether players are asked for consent to the use of their data.</summary>
    public bool AsksForConsent { get; init; }

    /// <summary>Whether games detect hangs and crashes, and log them at the next start.</summary>
    public bool EnablesCrashDetection { get; init; } = true;

    /// <summary>News from the server operator to all players.</summary>
    public IReadOnlyList<Announcement> Announcements { get; init; } = [];

    /// <summary>Minimum version of the game, such as "1.2". Earlier versions can't log in. Empty to accept all versions.</summary>
    public string MinGameVersion { get; init; } = "";

    /// <summary>Latest version of the game. Earlier versions can log in, but tell the player that there is an update.</summary>
    public string LatestGameVersion { get; init; } = "";

    /// <summary>Returns the current time in UTC.</summary>
    public Func<DateTime> Clock { get; init; } = () => DateTime.UtcNow;

    /// <summary>Called with each error in a request or in periodic work. The server then continues.</summary>
    public Action<Exception> ReportError { get; init; } = _ => { };
}
