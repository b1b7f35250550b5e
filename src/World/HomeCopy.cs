using System.Globalization;
using Morvane.Rules;

namespace Morvane.World;

/// <summary>
/// What the player has by the files of his own game. At home it goes with each request for the player's data, and the world takes
/// it over before it answers: no fault of a ledger, no lost file of the world and no month before there was one can cost him anything.
/// </summary>
public sealed record HomeCopy
{
    public int Coins { get; init; }
    public int Wisdom { get; init; }
    public int ZenSilver { get; init; }
    public int PiggyBank { get; init; }
    public int Undo { get; init; }
    public int MagicWand { get; init; }
    public int Shuffle { get; init; }
    public int Thunder { get; init; }
    public bool AdsRemoved { get; init; }
    public string Country { get; init; } = "";

    /// <summary>By the names of "settings_update".</summary>
    public IReadOnlyDictionary<string, string> Settings { get; init; } = new Dictionary<string, string>();

    /// <summary>All won levels, ascending.</summary>
    public IReadOnlyList<(int Level, int Stars)> Levels { get; init; } = [];

    /// <summary>Won daily challenges, as yyyy-MM-dd.</summary>
    public IReadOnlyList<DateOnly> Days { get; init; } = [];
    public IReadOnlyList<int> Tilesets { get; init; } = [];
    public IReadOnlyList<int> Avatars { get; init; } = [];
    public IReadOnlyList<ObjectiveData> AllTimeObjectives { get; init; } = [];
    public IReadOnlyList<ObjectiveData> WeeklyObjectives { get; init; } = [];

    /// <summary>When the player began, in universal time, and how often he has won since.</summary>
    public DateTime FirstSession { get; init; }
    public int GamesPlayed { get; init; }
    public EventsCopy Events { get; init; } = new();

    internal void TakenBy(Call call)
    {
        var (player, store) = (call.Player, call.Store);
        player.wallet = new()
        {
            coins = Coins, wisdom = Wisdom, zenSilver = ZenSilver, piggyBank = PiggyBank, adsRemoved = AdsRemoved,
            undo = Undo, magicWand = MagicWand, shuffle = Shuffle, thunder = Thunder,
        };
        player.country = Country;
        foreach (var (key, value) in Settings)
            player.settings[key] = value;
        // Nobody loses what he has bought, though its file may be lost. But what his game never heard of is not paid for either.
        player.tilesets.RemoveAll(tileset => player.unheardTilesets.Contains(tileset) && !Tilesets.Contains(tileset));
        player.unheardTilesets.Clear();
        (player.tilesets, player.avatars) = ([.. player.tilesets.Union(Tilesets)], [.. player.avatars.Union(Avatars)]);
        if (AllTimeObjectives.Count > 0)
            TakeObjectives(player.objectives);
        store.Win(player.id, Levels.Except(store.Wins(player.id)));
        foreach (var day in Days)
            store.WinDay(player.id, day);
        player.diary.Copy(FirstSession, GamesPlayed, [.. store.WonDays(player.id).Select(static day => DateOnly.Parse(day, CultureInfo.InvariantCulture))]);
        Events.TakenBy(call);
    }

    /// <summary>What the game doesn't show, as the goals of a week for which it has not asked yet, stays as it is.</summary>
    private void TakeObjectives(ObjectiveLists known)
    {
        // The game has begun them all.
        (known.allTime, known.newestKind) = ([.. AllTimeObjectives], ObjectivesLocalDatabase.Newest);
        known.weekly.RemoveAll(entry => WeeklyObjectives.Any(own => (own.week, own.objectiveType) == (entry.week, entry.objectiveType)));
        known.weekly.AddRange(WeeklyObjectives);
        // It calls a goal reached only when the world has said so.
        known.weekly.ForEach(static entry => entry.SetProgress(entry.progress));
    }
}
