using System.Runtime.CompilerServices;
using Morvane.Base;
using Morvane.Rules;
using Morvane.World.Clubs;
using Morvane.World.Profiles;
using Morvane.World.Rankings;
using Morvane.World.Tournaments;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>A real player, stored as one JSON text. Data that grows over the years (levels, chat, scores) has its own tables.</summary>
/// <remarks>Each feature stores its data in members of this class. All changes by a request are on disk before the response is sent.</remarks>
internal sealed class Player
{
    public int id;

    /// <summary>Country code from the game's own files. Empty on a remote server, which doesn't get them.</summary>
    public string country = "";

    /// <summary>Settings and profile, by their names in the request "settings_update".</summary>
    public Dictionary<string, string> settings = [];
    public List<TestGroup> testGroups = [];
    public Wallet wallet = new();

    public List<int> tilesets = [(int)E_TilesetName.original], avatars = [];

    /// <summary>
    /// Tilesets that were bought since the game last sent its data. If the game was closed before the response arrived, it hasn't paid for them.
    /// </summary>
    public List<int> unheardTilesets = [];
    public ObjectiveLists objectives = new();

    /// <summary>
    /// Number of golden triples (three matching golden tiles) that can still earn coins. Each level that the player starts adds some. Unused ones
    /// remain, as unfinished levels can be continued later.
    /// </summary>
    public int goldenLeft = Progress.GoldenTriplesPerLevel;

    /// <summary>Number of the level that the player has paid to play with a time limit; 0 for none.</summary>
    public int timeLimitOn;

    /// <summary>
    /// Whether the player has started a level. Before that, the game chooses the name and the portrait, which doesn't count for objectives.
    /// </summary>
    public bool hasPlayed;

    /// <summary>Whether the player has received the coins for starting the first level after chapter 1.</summary>
    public bool isWelcomed;

    public PlayerStatistics diary = new();
    public LevelRate rhythm = new();
    public WinLimit pace = new();
    public SeasonRecord season = new();
    public List<ZenEventProgress> zen = [];

    /// <summary>
    /// When a club has kicked the player, and when the player first applied to a club. The keys are ids of clubs. Only recent times are kept.
    /// </summary>
    public Dictionary<string, DateTime> kickedFrom = [], askedFirst = [];

    /// <summary>Id of the player's club, and ids of the clubs to which they have applied. The club may have removed the player since.</summary>
    public int club;
    public List<int> applications = [];

    /// <summary>Counts the clubs that the player has founded, joined or applied to today.</summary>
    public DailyLimit clubs = new();

    /// <summary>When the player last asked the club for help, and last read its chat.</summary>
    public DateTime askedForHelp, readClub;

    /// <summary>
    /// Signature of the last new request. If the game has repeated stored requests since, the signature of the last one follows after a space. If
    /// the server is restored from a backup, the game repeats all requests after these. Not used by the built-in server.
    /// </summary>
    public string lastTold = "";

    /// <summary>When the player last received a daily gift, and a holiday gift.</summary>
    public DateTime dailyGift, holidayGift;

    /// <summary>Number of the latest day whose daily gift the player has received.</summary>
    public int lastDailyGift;

    /// <summary>Counts today's rewards for watching ads, and today's purchases.</summary>
    public DailyLimit ads = new();

    /// <summary>Ids of announcements whose gifts were collected.</summary>
    public List<string> collected = [];

    /// <summary>When the offer for new players started. It is the Unix epoch if the player has bought the offer.</summary>
    public DateTime starterOffer;

    /// <summary>When the offer to remove ads started.</summary>
    public DateTime quietOffer;

    /// <summary>Whether the player has received the reward for linking a sign-in.</summary>
    public bool isConnectRewarded;

    /// <summary>Original values of times that were in the future when the player was loaded, by field name. See <see cref="PastTimestamp"/>.</summary>
    public Dictionary<string, CorrectedTime> ahead = [];

    /// <summary>
    /// Corrects the times of past events that are in the future because of a wrong clock. Otherwise, some features would be blocked until then.
    /// </summary>
    public void CorrectFutureTimes(DateTime now)
    {
        var today = DateOnly.FromDateTime(now).DayNumber + 1;
        LimitDay(ref lastDailyGift, today);
        CorrectTime(ref dailyGift);
        CorrectTime(ref holidayGift);
        foreach (var counted in typeof(Player).GetFields().Select(field => field.GetValue(this)).OfType<DailyLimit>())
            LimitDay(ref counted.day, today);
        CorrectTime(ref askedForHelp);
        CorrectTime(ref readClub);
        CorrectTime(ref starterOffer);
        CorrectTime(ref quietOffer);
        CorrectTime(ref diary.began);
        CorrectTime(ref rhythm.began);
        CorrectTime(ref rhythm.last);
        CorrectTime(ref pace.at);
        foreach (var clubs in (Dictionary<string, DateTime>[])[kickedFrom, askedFirst])
            foreach (var (club, _) in clubs.Where(one => one.Value > now).ToList())
                clubs[club] = now;

        static void LimitDay(ref int day, int latest) => day = Math.Min(day, latest);

        void CorrectTime(ref DateTime moment, [CallerArgumentExpression(nameof(moment))] string name = "")
        {
            // Discard the original value if the time was changed after the correction.
            var originalTime = ahead.Remove(name, out var before) && before.countsAs == moment ? before.told : moment;
            (moment, originalTime) = new PastTimestamp(moment, originalTime).CorrectFor(now);
            if (originalTime != moment)
                ahead[name] = new() { countsAs = moment, told = originalTime };
        }
    }

    internal sealed class CorrectedTime
    {
        public DateTime countsAs, told;
    }

    public string Name => settings.GetValueOrDefault("username", "");
    public string Country => country.Length > 0 ? country : People.Country.GetLargestByLanguage(LocalizedTexts.ParseLanguage(Language)).Code;
    public string Language => settings.GetValueOrDefault("language", "en");
    public int Avatar => int.TryParse(settings.GetValueOrDefault("avatar"), out var avatar) ? avatar : 1;
}
