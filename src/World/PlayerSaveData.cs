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
    public int PiggyBank { get; init; }

    // Number of boosters of each kind.
    public int Undo { get; init; }
    public int MagicWand { get; init; }
    public int Shuffle { get; init; }
    public int Thunder { get; init; }

    public bool AdsRemoved { get; init; }

    /// <summary>ISO code of the country that is set on the player's device; empty if it is unknown.</summary>
    public string Country { get; init; } = "";

    /// <summary>The player's settings, by their names in the request "settings_update".</summary>
    public IReadOnlyDictionary<string, string> Settings { get; init; } = new Dictionary<string, string>();

    /// <summary>All won levels, in ascending order.</summary>
    public IReadOnlyList<(int Level, int Stars)> WonLevels { get; init; } = [];

    /// <summary>Dates of the daily challenges that the player has won.</summary>
    public IReadOnlyList<DateOnly> WonDailyChallenges { get; init; } = [];
    public IReadOnlyList<int> Tilesets { get; init; } = [];
    public IReadOnlyList<int> Avatars { get; init; } = [];
    public IReadOnlyList<ObjectiveData> AllTimeObjectives { get; init; } = [];
    public IReadOnlyList<ObjectiveData> WeeklyObjectives { get; init; } = [];

    /// <summary>Start of the player's first session, in UTC.</summary>
    public DateTime FirstSession { get; init; }

    /// <summary>Number of levels and daily challenges won, including repeated ones.</summary>
    public int GamesPlayed { get; init; }
    public EventSaveData Events { get; init; } = new();

    internal void ApplyTo(RequestContext context)
    {
        var (player, store) = (context.Player, context.Store);
        player.wallet = new()
        {
            coins = Coins, wisdom = Wisdom, zenSilver = ZenSilver, piggyBank = PiggyBank, adsRemoved = AdsRemoved,
            undo = Undo, magicWand = MagicWand, shuffle = Shuffle, thunder = Thunder,
        };
        player.country = Country;
        foreach (var (key, value) in Settings)
            player.settings[key] = value;
        // Keep tilesets and avatars that the server knows, even if the game has lost its list. But remove tilesets whose purchase was never
        // confirmed to the game, as the game hasn't deducted their price.
        player.tilesets.RemoveAll(tileset => player.unheardTilesets.Contains(tileset) && !Tilesets.Contains(tileset));
        player.unheardTilesets.Clear();
        (player.tilesets, player.avatars) = ([.. player.tilesets.Union(Tilesets)], [.. player.avatars.Union(Avatars)]);
        if (AllTimeObjectives.Count > 0)
            ApplyObjectives(player.objectives);
        store.AddWonLevels(player.id, WonLevels.Except(store.GetWonLevels(player.id)));
        foreach (var day in WonDailyChallenges)
            store.TryAddWonDailyChallenge(player.id, day);
        player.diary.ApplySaveData(FirstSession, GamesPlayed,
            [.. store.GetWonDailyChallenges(player.id).Select(static day => DateOnly.Parse(day, CultureInfo.InvariantCulture))]);
        Events.ApplyTo(context);
    }

    /// <summary>
    /// Replaces objectives by those that the game has sent. Others stay unchanged, such as those of a week that the game hasn't requested yet.
    /// </summary>
    private void ApplyObjectives(ObjectiveLists lists)
    {
        // The game's list already contains the newest types of objectives, so the server doesn't have to add them.
        (lists.allTime, lists.newestKind) = ([.. AllTimeObjectives], ObjectivesLocalDatabase.NewestType);
        lists.weekly.RemoveAll(entry => WeeklyObjectives.Any(own => (own.week, own.objectiveType) == (entry.week, entry.objectiveType)));
        lists.weekly.AddRange(WeeklyObjectives);
        // The game counts the progress of weekly objectives, but only the server marks them as completed when they have reached their goal.
        lists.weekly.ForEach(static entry => entry.SetProgress(entry.progress));
    }
}
