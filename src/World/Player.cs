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

    /// <summary>ISO code of the country that is set on the player's device. Empty on a remote server, as games don't send it there.</summary>
    public string country = "";

    /// <summary>Settings and profile, by their names in the request "settings_update".</summary>
    public Dictionary<string, string> settings = [];
    public List<TestGroup> testGroups = [];
    public Wallet wallet = new();

    public List<int> tilesets = [(int)E_TilesetName.original], avatars = [];

    /// <summary>
    /// Tilesets whose purchase may be unknown to the game, as it hasn't sent its own data since. If the game was closed before it received the
    /// response, it hasn't deducted their price.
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

    /// <summary>Statistics that the player's profile shows.</summary>
    public PlayerStatistics diary = new();

    /// <summary>How many levels the player usually wins. Tournaments use this to choose rivals.</summary>
    public LevelRate rhythm = new();

    /// <summary>Limits how many of the player's wins count in rankings and tournaments.</summary>
    public WinLimit pace = new();

    /// <summary>The player's flowers and crowns.</summary>
    public SeasonRecord season = new();

    /// <summary>The player's progress in the zen events of the last few weeks.</summary>
    public List<ZenEventProgress> zen = [];

    /// <summary>
    /// Times at which the player was kicked out of clubs, and times of their first applications to clubs. The keys are the ids of the clubs. Old times
    /// are removed.
    /// </summary>
    public Dictionary<string, DateTime> kickedFrom = [], askedFirst = [];

    /// <summary>Id of the club that the player last joined; 0 after leaving it. The club may have removed the player since.</summary>
    public int club;

    /// <summary>Ids of the clubs to which the player has applied.</summary>
    public List<int> applications = [];

    /// <summary>Counts how many clubs the player has founded, joined or applied to today.</summary>
    public DailyLimit clubs = new();

    /// <summary>When the player last asked their club for help, and when they last opened its chat.</summary>
    public DateTime askedForHelp, readClub;

    /// <summary>
    /// Signature of the player's last request that wasn't stored while the game was offline. If the game has sent stored requests since, a space and
    /// the signature of the last stored request follow. If the server is restored from a backup, the game repeats all requests that are newer. Not used
    /// by the built-in server.
    /// </summary>
    public string lastTold = "";

    /// <summary>When the player last received a daily gift, and when they last received a holiday gift.</summary>
    public DateTime dailyGift, holidayGift;

    /// <summary>
    /// Latest day whose daily gift the player has received, see <see cref="DateOnly.DayNumber"/>. It can be tomorrow, see
    /// <see cref="Ledger.ClaimDailyGift"/>.
    /// </summary>
    public int lastDailyGift;

    /// <summary>Counts today's rewards for watching ads, and today's purchases.</summary>
    public DailyLimit ads = new();

    /// <summary>Ids of the announcements whose gifts the player has collected.</summary>
    public List<string> collected = [];

    /// <summary>When the shop's offer for new players started. The Unix epoch if the player has bought it.</summary>
    public DateTime starterOffer;

    /// <summary>When the shop's offer to remove ads started.</summary>
    public DateTime quietOffer;

    /// <summary>Whether the player has received the reward for linking an Apple or Google account.</summary>
    public bool isConnectRewarded;

    /// <summary>
    /// Original times that <see cref="CorrectFutureTimes"/> has replaced, by field name. They are used again if the clock was wrong when they were
    /// replaced, see <see cref="PastTimestamp"/>.
    /// </summary>
    public Dictionary<string, CorrectedTime> ahead = [];

    /// <summary>
    /// Corrects times of past events that are in the future, because a clock was wrong. Otherwise, some features would be blocked until these times.
    /// </summary>
    public void CorrectFutureTimes(DateTime now)
    {
        var today = DateOnly.FromDateTime(now).DayNumber + 1;
        LimitDay(ref lastDailyGift, today);
        CorrectTime(ref dailyGift);
        CorrectTime(ref holidayGift);
        foreach (var dailyLimit in typeof(Player).GetFields().Select(field => field.GetValue(this)).OfType<DailyLimit>())
            LimitDay(ref dailyLimit.day, today);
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

        static void LimitDay(ref int day, int maxDay) => day = Math.Min(day, maxDay);

        void CorrectTime(ref DateTime moment, [CallerArgumentExpression(nameof(moment))] string name = "")
        {
            // If the field was changed after its last correction, the recorded time belongs to an earlier event. Discard it.
            var originalTime = ahead.Remove(name, out var lastCorrection) && lastCorrection.countsAs == moment ? lastCorrection.told : moment;
            (moment, originalTime) = new PastTimestamp(moment, originalTime).LimitTo(now);
            if (originalTime != moment)
                ahead[name] = new() { countsAs = moment, told = originalTime };
        }
    }

    internal sealed class CorrectedTime
    {
        /// <summary>The corrected time, and the time that was recorded originally.</summary>
        public DateTime countsAs, told;
    }

    public string Name => settings.GetValueOrDefault("username", "");
    public string Country => country.Length > 0 ? country : People.Country.GetLargestByLanguage(LocalizedTexts.ParseLanguage(Language)).Code;
    public string Language => settings.GetValueOrDefault("language", "en");
    public int Avatar => int.TryParse(settings.GetValueOrDefault("avatar"), out var avatar) ? avatar : 1;
}
