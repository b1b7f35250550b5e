using Morvane.World.Profiles;
using Morvane.World.Tournaments;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>A real player, as he is kept in one piece. What grows with the years (levels, chat, scores) has tables of its own.</summary>
/// <remarks>Each feature has a member here, made of plain records. Whatever a request changes is on disk before its answer leaves.</remarks>
internal sealed class Player
{
    public int id;
    public int logins;
    public string country = "";

    /// <summary>What the settings screen and the profile hold, by the names of "settings_update".</summary>
    public Dictionary<string, string> settings = [];
    public Wallet wallet = new();

    /// <summary>Has had the coins of the first level after chapter 1.</summary>
    public bool isWelcomed;

    public Diary diary = new();
    public Rhythm rhythm = new();
    public SeasonRecord season = new();
    public List<ZenWeek> zen = [];

    /// <summary>The club whose member he is, if that still knows him, and those that he asked to join.</summary>
    public int club;
    public List<int> applications = [];

    /// <summary>When he last asked his club for help, and when he last read what is said there.</summary>
    public DateTime askedForHelp, readClub;

    public string Name => settings.GetValueOrDefault("username", "");
    public string Language => settings.GetValueOrDefault("language", "en");
    public int Avatar => int.TryParse(settings.GetValueOrDefault("avatar"), out var avatar) ? avatar : 1;
}
