using System.Globalization;
using Morvane.Rules;

namespace Morvane.World;

/// <summary>
/// The player's data from the game's own files. The game adds this copy to requests whose responses depend on it. The built-in server then updates
/// its own data before it responds. So the player loses nothing if the server has lost its file, or has counted something wrong.
/// </summary>
public sealed record PlayerSaveData
{
    public int Coins { get; init; }
    public int Wisdom { get; init; }
    public int ZenSilver { get; init; }
    public int PiggyBankCoins { get; init; }

    // Numbers of boosters that the player owns.
    public int UndoCount { get; init; }
    public int MagicWandCount { get; init; }
    public int ShuffleCount { get; init; }
    public int ThunderCount { get; init; }

    public bool AdsRemoved { get; init; }

    /// <summary>ISO code of the country that is set on the player's device; empty if it is unknown.</summary>
    public string CountryCode { get; init; } = "";

    /// <summary>The player's settings, by their names in the request "settings_update".</summary>
    public IReadOnlyDictionary<string, string> Settings { get; init; } = new Dictionary<string, string>();

    /// <summary>All won levels, in ascending order.</summary>
    public IReadOnlyList<(int Level, int Stars)> WonLevels { get; init; } = [];

    /// <summary>Dates of the daily challenges that the player has won.</summary>
    public IReadOnlyList<DateOnly> WonDailyChallenges { get; init; } = [];
    public IReadOnlyList<int> TilesetIds { get; init; } = [];
    public IReadOnlyList<int> AvatarNumbers { get; init; } = [];
    public IReadOnlyList<ObjectiveData> AllTimeObjectives { get; init; } = [];
    public IReadOnlyList<ObjectiveData> WeeklyObjectives { get; init; } = [];

    /// <summary>Start of the player's first session, in UTC.</summary>
    public DateTime FirstSessionTime { get; init; }

    /// <summary>Number of levels and daily challenges won, including repeated ones.</summary>
    public int GamesPlayed { get; init; }
    public EventSaveData Events { get; init; } = new();

    /// <summary>Updates the built-in server's own data.</summary>
    internal void UpdateServerData(RequestContext context)
    {
        var player = context.Player;
        var database = context.Database;
        player.wallet = new()
        {
            coins = Coins,
            wisdom = Wisdom,
            zenSilver = ZenSilver,
            piggyBank = PiggyBankCoins,
            adsRemoved = AdsRemoved,
            undo = UndoCount,
            magicWand = MagicWandCount,
            shuffle = ShuffleCount,
            thunder = ThunderCount,
        };
        player.country = CountryCode;
        foreach (var (key, value) in Settings)
            player.settings[key] = value;
        // Keep tilesets and avatars that the server knows, even if the game has lost its list. But remove tilesets whose purchase was never
        // confirmed to the game, as the game hasn't deducted their price.
        player.tilesets.RemoveAll(tileset => player.unheardTilesets.Contains(tileset) && !TilesetIds.Contains(tileset));
        player.unheardTilesets.Clear();
        player.tilesets = [.. player.tilesets.Union(TilesetIds)];
        player.avatars = [.. player.avatars.Union(AvatarNumbers)];
        if (AllTimeObjectives.Count > 0)
            ApplyObjectives(player.objectives);
        foreach (var (level, stars) in WonLevels.Except(database.Progress.GetWonLevels(player.id)))
            database.Progress.AddWonLevel(player.id, level, stars);
        foreach (var day in WonDailyChallenges)
            database.Progress.TryAddWonDailyChallenge(player.id, day);
        var allWonChallenges = database.Progress.GetWonDailyChallenges(player.id).ConvertAll(static day => DateOnly.Parse(day, CultureInfo.InvariantCulture));
        player.diary.ApplySaveData(FirstSessionTime, GamesPlayed, allWonChallenges);
        Events.UpdateServerData(context);
    }

    /// <summary>
    /// Replaces the server's objectives with those of the game. The server's weekly objectives are only kept if the game doesn't have them, e.g.
    /// because it hasn't requested that week's objectives yet.
    /// </summary>
    private void ApplyObjectives(ObjectiveLists lists)
    {
        // The game has already added all new types of objectives to its list, so the server needn't add them.
        lists.allTime = [.. AllTimeObjectives];
        lists.newestKind = ObjectivesLocalDatabase.NewestType;
        lists.weekly.RemoveAll(entry => WeeklyObjectives.Any(known => known.week == entry.week && known.objectiveType == entry.objectiveType));
        lists.weekly.AddRange(WeeklyObjectives);
        // The game doesn't mark weekly objectives as completed. SetProgress does that if their goal is reached.
        lists.weekly.ForEach(static entry => entry.SetProgress(entry.progress));
    }
}
