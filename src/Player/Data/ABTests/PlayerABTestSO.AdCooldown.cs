using System.Globalization;

namespace Morvane.Player;

// The minimum time between two interstitial ads. It changes after each of the player's first four days.
public sealed partial class PlayerABTestSO
{
    public const string SERVER_GEO_AD_COOLDOWNS = "server_geo_ad_cooldowns", LAST_NO_ADS_POPUP_DATE = "LastNoAdsPopupDate";

    /// <summary>Times at which the cooldown changes, in hours since the player's first session.</summary>
    private static readonly int[] _hoursUntilAdCooldownChanges = [24, 48, 72, 96];

    /// <summary>Times at which the cooldown changes in development mode, in minutes since the player's first session.</summary>
    private static readonly int[] _minutesUntilAdCooldownChanges = [15, 25, 35, 42];

    /// <summary>Cooldowns of each test group in seconds: one for each of the first four days, and one for all later days.</summary>
    private static readonly Dictionary<string, int[]> _adCooldownSecondsByGroup = new()
    {
        ["A"] = [90, 90, 90, 90, 90],
        ["B"] = [300, 240, 180, 120, 90],
        ["C"] = [400, 320, 240, 160, 120],
        ["D"] = [200, 160, 120, 80, 60],
        ["E"] = [0, 0, 0, 0, 0],
    };

    /// <summary>Cooldowns from the server in seconds. If there are exactly five, they replace those of the test group.</summary>
    private List<int> _serverAdCooldownSeconds = [];

    public static DateTime FirstSesionDate => DataManager.Instance.GetPlayerInfoCompleteDate();

    /// <summary>Date of the last offer to remove ads; the date of the first session if there was none. The game doesn't use this date yet.</summary>
    public static DateTime LastNoAdsPopupDate
    {
        get
        {
            if (!Preferences.HasKey(LAST_NO_ADS_POPUP_DATE))
                LastNoAdsPopupDate = GameManager.Instance.FirstSessionDateTime;
            return DateTime.TryParse(Preferences.GetText(LAST_NO_ADS_POPUP_DATE), CultureInfo.InvariantCulture, out var date)
                ? date
                : GameManager.Instance.FirstSessionDateTime;
        }
        set => Preferences.Set(LAST_NO_ADS_POPUP_DATE, value.ToString(CultureInfo.InvariantCulture));
    }

    /// <summary>Whole hours since the first session. In development mode, whole minutes.</summary>
    private static int HoursOrMinutesSinceFirstSession
    {
        get
        {
            var time = MorvaneGame.App.Clock.Now - FirstSesionDate;
            return (int)(GameManager.Instance.InDevelopment ? time.TotalMinutes : time.TotalHours);
        }
    }

    /// <summary>
    /// Index of the current cooldown in a list of five: 0 on the first day, 4 from the fifth day on. Also 4 if the clock was set back to before the
    /// first session.
    /// </summary>
    private static int CurrentAdCooldownIndex
    {
        get
        {
            var elapsed = HoursOrMinutesSinceFirstSession;
            var changes = GameManager.Instance.InDevelopment ? _minutesUntilAdCooldownChanges : _hoursUntilAdCooldownChanges;
            return elapsed < 0 ? 4 : changes.Count(change => elapsed >= change);
        }
    }

    /// <summary>Minimum seconds between two interstitial ads. The server's cooldowns take precedence over those of the test group.</summary>
    public int GetAdCooldown() => LoadGEOAdCooldowns() ? GetServerAdCooldown() : GetClientAdCooldown();

    public int GetClientAdCooldown()
    {
        Log.Debug($"{AdCooldownLogText}");
        return _adCooldownSecondsByGroup[AdCooldownGeo][CurrentAdCooldownIndex];
    }

    public int GetServerAdCooldown()
    {
        if (GameManager.Instance.enableAdsMediationDebugs)
            Log.Debug($"{AdCooldownLogText}");
        return _serverAdCooldownSeconds[CurrentAdCooldownIndex];
    }

    private string AdCooldownLogText => string.Create(CultureInfo.InvariantCulture,
        $"AdCooldownGeo {AdCooldownGeo}, 1st session date {FirstSesionDate},{GetHoursSinceFirstSession()}");

    /// <summary>
    /// Loads the cooldowns that the server has sent. Returns false unless there are exactly five: one for each of the first four days, and one for all
    /// later days.
    /// </summary>
    public bool LoadGEOAdCooldowns()
    {
        if (_serverAdCooldownSeconds.Count == 5)
            return true;
        var parts = Preferences.GetText(SERVER_GEO_AD_COOLDOWNS).Split(',');
        var seconds = parts.Select(part => int.TryParse(part, CultureInfo.InvariantCulture, out var value) ? value : -1).ToList();
        _serverAdCooldownSeconds = seconds.Contains(-1) ? [] : seconds;
        return _serverAdCooldownSeconds.Count == 5;
    }

    public void UpdateGEOAdsCooldown(IReadOnlyList<int> seconds)
    {
        _serverAdCooldownSeconds = [.. seconds];
        Preferences.Set(SERVER_GEO_AD_COOLDOWNS, string.Join(',', seconds));
    }

    /// <summary>
    /// Allows only one interstitial ad per half hour until the server has sent its cooldowns. That can take days if a new player is offline.
    /// </summary>
    private void SetInitialAdCooldown() => UpdateGEOAdsCooldown([1800, 1800, 1800, 1800, 1800]);

    /// <summary>Text for log messages, e.g. " Hours since first session: 5".</summary>
    public static string GetHoursSinceFirstSession() =>
        $" {(GameManager.Instance.InDevelopment ? "Minutes" : "Hours")} since first session: {HoursOrMinutesSinceFirstSession}";
}
