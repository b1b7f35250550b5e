using System.Runtime.CompilerServices;
using Morvane.Base;
using Morvane.Rules;
using Morvane.World.Clubs;
using Morvane.World.Profiles;
using Morvane.World.Rankings;
using Morvane.World.Tournaments;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>A real player, as he is kept in one piece. What grows with the years (levels, chat, scores) has tables of its own.</summary>
/// <remarks>Each feature has a member here, made of plain records. Whatever a request changes is on disk before its answer leaves.</remarks>
internal sealed class Player
{
    public int id;

    /// <summary>As his own game says; from elsewhere nobody tells.</summary>
    public string country = "";

    /// <summary>What the settings screen and the profile hold, by the names of "settings_update".</summary>
    public Dictionary<string, string> settings = [];
    public List<TestGroup> testGroups = [];
    public Wallet wallet = new();

    public List<int> tilesets = [(int)E_TilesetName.original], avatars = [];

    /// <summary>Bought since his game has last told what it has: it may have ended before it heard of them.</summary>
    public List<int> unheardTilesets = [];
    public ObjectiveLists objectives = new();

    /// <summary>Golden triples that can still be cleared: also in a level that was left, and goes on after another.</summary>
    public int goldenLeft = Progress.GoldInALevel;

    /// <summary>The level that is played against the clock.</summary>
    public int timeLimitOn;

    /// <summary>Has begun a level. Before that the game chooses name and portrait by itself.</summary>
    public bool hasPlayed;

    /// <summary>Has had the coins of the first level after chapter 1.</summary>
    public bool isWelcomed;

    public Diary diary = new();
    public Rhythm rhythm = new();
    public Pace pace = new();
    public SeasonRecord season = new();
    public List<ZenWeek> zen = [];

    /// <summary>Clubs that have put him out, and those that he has asked to let him in, of late: since when.</summary>
    public Dictionary<string, DateTime> kickedFrom = [], askedFirst = [];

    /// <summary>The club whose member he is, if that still knows him, and those that he asked to join.</summary>
    public int club;
    public List<int> applications = [];

    /// <summary>Clubs that he has founded, joined or asked today.</summary>
    public DailyLimit clubs = new();

    /// <summary>When he last asked his club for help, and when he last read what is said there.</summary>
    public DateTime askedForHelp, readClub;

    /// <summary>
    /// On a shared server, the signature of the last request that surely was new, and of the last that a game had stored since: his game tells again
    /// what came later, if this is an older copy.
    /// </summary>
    public string lastTold = "";

    // Gifts: when the last ones came, the day up to which daily ones have been had, and what ads brought.
    public DateTime dailyGift, holidayGift;
    public int lastDailyGift;
    public DailyLimit ads = new();

    /// <summary>Announcements whose gifts are taken.</summary>
    public List<string> collected = [];

    /// <summary>Since when the offer for new players is shown.</summary>
    public DateTime starterOffer;

    /// <summary>The same for a game without ads.</summary>
    public DateTime quietOffer;

    /// <summary>An account of another service is linked, which is rewarded once.</summary>
    public bool isConnectRewarded;

    /// <summary>What lay ahead when he came, and counts as something else since: see <see cref="PastMoment"/>.</summary>
    public Dictionary<string, Corrected> ahead = [];

    /// <summary>Nothing of the past lies in the future, or it would keep things from him until then.</summary>
    public void Correct(DateTime now)
    {
        var today = DateOnly.FromDateTime(now).DayNumber + 1;
        Limit(ref lastDailyGift, today);
        Settle(ref dailyGift);
        Settle(ref holidayGift);
        foreach (var counted in typeof(Player).GetFields().Select(field => field.GetValue(this)).OfType<DailyLimit>())
            Limit(ref counted.day, today);
        Settle(ref askedForHelp);
        Settle(ref readClub);
        Settle(ref starterOffer);
        Settle(ref quietOffer);
        Settle(ref diary.began);
        Settle(ref rhythm.began);
        Settle(ref rhythm.last);
        Settle(ref pace.at);
        foreach (var clubs in (Dictionary<string, DateTime>[])[kickedFrom, askedFirst])
            foreach (var (club, _) in clubs.Where(one => one.Value > now).ToList())
                clubs[club] = now;

        static void Limit(ref int day, int latest) => day = Math.Min(day, latest);

        void Settle(ref DateTime moment, [CallerArgumentExpression(nameof(moment))] string name = "")
        {
            // If it has happened again since, nothing else matters.
            var told = ahead.Remove(name, out var before) && before.countsAs == moment ? before.told : moment;
            (moment, told) = new PastMoment(moment, told).At(now);
            if (told != moment)
                ahead[name] = new() { countsAs = moment, told = told };
        }
    }

    internal sealed class Corrected
    {
        public DateTime countsAs, told;
    }

    public string Name => settings.GetValueOrDefault("username", "");
    public string Country => country.Length > 0 ? country : People.Country.WhereSpoken(Words.Language(Language)).Code;
    public string Language => settings.GetValueOrDefault("language", "en");
    public int Avatar => int.TryParse(settings.GetValueOrDefault("avatar"), out var avatar) ? avatar : 1;
}
