using Morvane.Base;
using Morvane.Rules;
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

    /// <summary>
    /// ISO code of the country that is set on the player's device. Empty on remote servers, as games only send it to the built-in server.
    /// </summary>
    public string country = "";

    /// <summary>Values of the player's settings and profile. The keys are the names of the parameters in the request "settings_update".</summary>
    public Dictionary<string, string> settings = [];
    public List<TestGroup> testGroups = [];
    public Wallet wallet = new();

    public List<int> tilesets = [(int)E_TilesetName.original], avatars = [];

    /// <summary>
    /// Tilesets that were bought since the game last sent its save data. The game may have been closed before it received the response to a purchase.
    /// It then lacks the tileset, and hasn't deducted the price.
    /// </summary>
    public List<int> unheardTilesets = [];
    public ObjectiveLists objectives = new();

    /// <summary>
    /// Number of golden triples (three matching golden tiles) that can still earn coins. Each level that the player starts adds some. Unused ones
    /// remain, as unfinished levels can be continued later.
    /// </summary>
    public int goldenLeft = Progress.MaxGoldenTriplesPerLevel;

    /// <summary>Number of the level for which the player has bought a challenge with a time limit; 0 for none.</summary>
    public int timeLimitOn;

    /// <summary>
    /// Whether the player has started a level. Until then, the game itself chooses the name and the portrait, and these changes don't count for
    /// objectives.
    /// </summary>
    public bool hasPlayed;

    /// <summary>Whether the player has received the coins for starting the first level after chapter 1.</summary>
    public bool isWelcomed;

    /// <summary>Statistics that the player's profile shows.</summary>
    public PlayerStatistics diary = new();

    /// <summary>How many levels the player usually wins per day. Tournaments use this to choose rivals.</summary>
    public LevelRate rhythm = new();

    /// <summary>Limits how many of the player's wins count in rankings and tournaments.</summary>
    public WinLimit pace = new();

    /// <summary>The player's flowers and crowns.</summary>
    public SeasonRecord season = new();

    /// <summary>The player's progress in the zen events of the last few weeks.</summary>
    public List<ZenEventProgress> zen = [];

    /// <summary>Time when each club last kicked the player out. The keys are club ids. Old entries are removed.</summary>
    public Dictionary<string, DateTime> kickedFrom = [];

    /// <summary>Time of the player's first application to each club. The keys are club ids. Old entries are removed.</summary>
    public Dictionary<string, DateTime> askedFirst = [];

    /// <summary>Id of the club that the player last joined; 0 after leaving it. The club may have removed the player since.</summary>
    public int club;

    /// <summary>Ids of the clubs to which the player has applied.</summary>
    public List<int> applications = [];

    /// <summary>Counts how many clubs the player has founded, joined or applied to today.</summary>
    public DailyLimit clubs = new();

    /// <summary>When the player last asked their club for help.</summary>
    public DateTime askedForHelp;

    /// <summary>When the player last opened the chat of their club.</summary>
    public DateTime readClub;

    /// <summary>
    /// Signature of the last request that the server has processed for this player. If the server is restored from a backup, the game repeats all
    /// requests after this one. Not used by the built-in server.
    /// </summary>
    /// <remarks>
    /// If the game had stored the last request while it was offline, this field contains two signatures, separated by a space: that of the last request
    /// that was sent immediately, and that of the last stored request.
    /// </remarks>
    public string lastTold = "";

    /// <summary>When the player last received a daily gift.</summary>
    public DateTime dailyGift;

    /// <summary>When the player last received a holiday gift.</summary>
    public DateTime holidayGift;

    /// <summary>
    /// Day for which the last daily gift counts, see <see cref="DateOnly.DayNumber"/>. A second gift on the same day counts for the next day, see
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
    /// Recorded times that were in the future, by field name. <see cref="CorrectFutureTimes"/> has set these fields to the current time. If it turns
    /// out that the clock was behind, the recorded times are restored, see <see cref="PastTimestamp"/>.
    /// </summary>
    public Dictionary<string, CorrectedTime> ahead = [];

    public string Name => settings.GetValueOrDefault("username", "");
    public string LanguageCode => settings.GetValueOrDefault("language", "en");
    public int Avatar => int.TryParse(settings.GetValueOrDefault("avatar"), out var avatar) ? avatar : 1;

    /// <summary>
    /// ISO code of the player's country. If the country is unknown, the code of the country with the most simulated players of the player's language.
    /// </summary>
    public string CountryCode => country.Length > 0 ? country : People.Country.GetLargestByLanguage(LocalizedTexts.ParseLanguage(LanguageCode)).Code;

    /// <summary>
    /// Corrects recorded times that lie in the future because a clock was wrong. Otherwise, some features would be blocked until these times.
    /// </summary>
    public void CorrectFutureTimes(DateTime now)
    {
        // In some time zones, it is already tomorrow.
        var maxDay = DateOnly.FromDateTime(now).DayNumber + 1;
        lastDailyGift = Math.Min(lastDailyGift, maxDay);
        // Find the limits by reflection, so that those of new features can't be forgotten.
        var dailyLimits = typeof(Player).GetFields().Select(field => field.GetValue(this)).OfType<DailyLimit>();
        foreach (var dailyLimit in dailyLimits)
            dailyLimit.day = Math.Min(dailyLimit.day, maxDay);
        // These texts are saved as keys of "ahead", and must not change.
        CorrectTime("dailyGift", ref dailyGift);
        CorrectTime("holidayGift", ref holidayGift);
        CorrectTime("askedForHelp", ref askedForHelp);
        CorrectTime("readClub", ref readClub);
        CorrectTime("starterOffer", ref starterOffer);
        CorrectTime("quietOffer", ref quietOffer);
        CorrectTime("diary.began", ref diary.began);
        CorrectTime("rhythm.began", ref rhythm.began);
        CorrectTime("rhythm.last", ref rhythm.last);
        CorrectTime("pace.at", ref pace.at);
        LimitTimes(kickedFrom);
        LimitTimes(askedFirst);

        void CorrectTime(string key, ref DateTime time)
        {
            var recordedTime = time;
            // An earlier call may have corrected this field. Then start from the originally recorded time, unless a later event has set the field
            // since.
            if (ahead.Remove(key, out var lastCorrection) && lastCorrection.countsAs == time)
                recordedTime = lastCorrection.told;
            var corrected = new PastTimestamp(time, recordedTime).LimitTo(now);
            time = corrected.EffectiveTime;
            if (corrected.RecordedTime != corrected.EffectiveTime)
                ahead[key] = new() { countsAs = corrected.EffectiveTime, told = corrected.RecordedTime };
        }

        void LimitTimes(Dictionary<string, DateTime> timesByClubId)
        {
            foreach (var (clubId, time) in timesByClubId.ToList())
                if (time > now)
                    timesByClubId[clubId] = now;
        }
    }

    internal sealed class CorrectedTime
    {
        /// <summary>Corrected time, which the field contains instead of <see cref="told"/>.</summary>
        public DateTime countsAs;

        /// <summary>Originally recorded time, which was in the future.</summary>
        public DateTime told;
    }
}
