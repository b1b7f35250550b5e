namespace Morvane.World;

public sealed class WorldSettings
{
    /// <summary>The file that keeps everything.</summary>
    public required string DataFile { get; init; }

    /// <summary>Signs the requests; the game knows it too.</summary>
    public required string Salt { get; init; }

    /// <summary>One player at home, whose game holds the truth: see <see cref="HomeCopy"/>.</summary>
    public bool AtHome { get; init; }

    /// <summary>Whether simulated people fill the places that no real player takes.</summary>
    public bool People { get; init; } = true;

    /// <summary>Worlds of one number have the same people.</summary>
    public long Seed { get; init; } = 1;

    /// <summary>Whether the readers of simulated names can see these signs.</summary>
    public Func<string, bool> CanWrite { get; init; } = _ => true;

    /// <summary>The folder with the tables of texts; by default those of the game.</summary>
    public string Words { get; init; } = Path.Combine(AppContext.BaseDirectory, "content", "Languages");

    /// <summary>The folder with the published game, a file for each system, for those who are invited. There may be none.</summary>
    public string Games { get; init; } = "";

    /// <summary>Where browsers elsewhere find the pages of this world; empty if it doesn't know.</summary>
    public Func<string> Pages { get; init; } = static () => "";

    /// <summary>Purchases are granted without a receipt.</summary>
    public bool PlayMoney { get; init; }

    /// <summary>The world vouches for players who only name themselves: at home, or among friends.</summary>
    public bool LocalIdentities { get; init; }
    public IReadOnlyList<IdentityProvider> IdentityProviders { get; init; } = [];

    /// <summary>Players are asked whether data about them may be used.</summary>
    public bool AsksConsent { get; init; }

    /// <summary>Games watch themselves for hangs and crashes, and tell of them at their next start.</summary>
    public bool WatchesGames { get; init; } = true;

    /// <summary>What its keepers want to tell all players.</summary>
    public IReadOnlyList<Announcement> Announcements { get; init; } = [];

    /// <summary>Games before this version are not let in, and those before the other one are told of an update.</summary>
    public string OldestVersion { get; init; } = "";
    public string NewestVersion { get; init; } = "";

    /// <summary>Universal time.</summary>
    public Func<DateTime> Clock { get; init; } = () => DateTime.UtcNow;

    /// <summary>Hears of faults; a request that fails is answered all the same.</summary>
    public Action<Exception> Report { get; init; } = _ => { };
}
