using System.Globalization;

namespace Morvane.Player;

/// <summary>How many seconds must lie between two ads that interrupt the player: fewer from day to day.</summary>
public sealed partial class PlayerABTestSO
{
    public const string SERVER_GEO_AD_COOLDOWNS = "server_geo_ad_cooldowns", LAST_NO_ADS_POPUP_DATE = "LastNoAdsPopupDate";

    /// <summary>Where the bands begin: hours since the first session, for developers minutes.</summary>
    private static readonly int[] _hours = [24, 48, 72, 96], _minutes = [15, 25, 35, 42];

    private static readonly Dictionary<string, int[]> _cooldowns = new()
    {
        ["A"] = [90, 90, 90, 90, 90],
        ["B"] = [300, 240, 180, 120, 90],
        ["C"] = [400, 320, 240, 160, 120],
        ["D"] = [200, 160, 120, 80, 60],
        ["E"] = [0, 0, 0, 0, 0],
    };

    private List<int> _cooldownsSentByServer = [];

    public static DateTime FirstSesionDate => DataManager.Instance.GetPlayerInfoCompleteDate();

    /// <summary>When the player was last offered a game without ads; the first session, if never.</summary>
    public static DateTime LastNoAdsPopupDate
    {
        get
        {
            if (!Preferences.Has(LAST_NO_ADS_POPUP_DATE))
                LastNoAdsPopupDate = GameManager.Instance.FirstSessionDateTime;
            return DateTime.TryParse(Preferences.GetText(LAST_NO_ADS_POPUP_DATE), CultureInfo.InvariantCulture, out var date)
                ? date
                : GameManager.Instance.FirstSessionDateTime;
        }
        set => Preferences.Set(LAST_NO_ADS_POPUP_DATE, value.ToString(CultureInfo.InvariantCulture));
    }

    private static string TimeUnit => GameManager.Instance.InDevelopment ? "minutes" : "hours";

    private static int Elapsed
    {
        get
        {
            var time = MorvaneGame.App.Clock.Now - FirstSesionDate;
            return (int)(GameManager.Instance.InDevelopment ? time.TotalMinutes : time.TotalHours);
        }
    }

    /// <summary>From 0 for the first day to 4. Whose clock runs backwards is no new player.</summary>
    private static int Band
    {
        get
        {
            var elapsed = Elapsed;
            return elapsed < 0 ? 4 : (GameManager.Instance.InDevelopment ? _minutes : _hours).Count(begin => elapsed >= begin);
        }
    }

    public int GetAdCooldown() => LoadGEOAdCooldowns() ? GetServerAdCooldown() : GetClientAdCooldown();

    public int GetClientAdCooldown()
    {
        Log.Debug($"{Situation}");
        return _cooldowns[AdCooldownGeo][Band];
    }

    public int GetServerAdCooldown()
    {
        if (GameManager.Instance.enableAdsMediationDebugs)
            Log.Debug($"{Situation}");
        return _cooldownsSentByServer[Band];
    }

    private string Situation => string.Create(CultureInfo.InvariantCulture,
        $"AdCooldownGeo {AdCooldownGeo}, 1st session date {FirstSesionDate}, {TimeUnit} since {Elapsed}");

    /// <summary>Whether the server has sent a pause for each of the five bands.</summary>
    public bool LoadGEOAdCooldowns()
    {
        if (_cooldownsSentByServer.Count == 5)
            return true;
        var parts = Preferences.GetText(SERVER_GEO_AD_COOLDOWNS).Split(',');
        var seconds = parts.Select(part => int.TryParse(part, CultureInfo.InvariantCulture, out var value) ? value : -1).ToList();
        _cooldownsSentByServer = seconds.Contains(-1) ? [] : seconds;
        return _cooldownsSentByServer.Count == 5;
    }

    public void UpdateGEOAdsCooldown(IReadOnlyList<int> seconds)
    {
        _cooldownsSentByServer = [.. seconds];
        Preferences.Set(SERVER_GEO_AD_COOLDOWNS, string.Join(',', seconds));
    }

    /// <summary>A server may not be reached for days. Until it says how often ads may interrupt a new player, one in half an hour is enough.</summary>
    private void LetAdsRest() => UpdateGEOAdsCooldown([1800, 1800, 1800, 1800, 1800]);

    /// <summary>For log lines.</summary>
    public static string GetHoursSinceFirstSession() => $" {(GameManager.Instance.InDevelopment ? "Minutes" : "Hours")} since first session: {Elapsed}";
}
