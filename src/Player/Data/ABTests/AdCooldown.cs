using System.Globalization;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// The minimum time between two interstitial ads. It changes after each of the player's first four days. The server sends the cooldowns. If it hasn't sent
/// any, they depend on the player's group in an A/B test.
/// </summary>
/// <param name="test">The test that compares different cooldowns.</param>
internal sealed class AdCooldown(ABTest test)
{
    /// <summary>Preference with the cooldowns that the server has sent.</summary>
    internal const string SERVER_GEO_AD_COOLDOWNS = "server_geo_ad_cooldowns";

    /// <summary>Times at which the cooldown changes, in hours since the player's first session.</summary>
    private static readonly int[] _hoursUntilChanges = [24, 48, 72, 96];

    /// <summary>Times at which the cooldown changes in development mode, in minutes since the player's first session.</summary>
    private static readonly int[] _minutesUntilChanges = [15, 25, 35, 42];

    /// <summary>Cooldowns of each test group in seconds: one for each of the first four days, and one for all later days.</summary>
    private static readonly Dictionary<string, int[]> _secondsByGroup = new()
    {
        ["A"] = [90, 90, 90, 90, 90],
        ["B"] = [300, 240, 180, 120, 90],
        ["C"] = [400, 320, 240, 160, 120],
        ["D"] = [200, 160, 120, 80, 60],
        ["E"] = [0, 0, 0, 0, 0],
    };

    /// <summary>Cooldowns from the server in seconds. If there are exactly five, they replace those of the test group.</summary>
    private int[] _serverSeconds = [];

    private static Preferences Preferences => MorvaneGame.App.Preferences;
    private static DateTime FirstSessionDate => DataManager.Instance.GetPlayerInfoCompleteDate();

    /// <summary>Whole hours since the first session. In development mode, whole minutes.</summary>
    private static int HoursOrMinutesSinceFirstSession
    {
        get
        {
            var time = MorvaneGame.App.Clock.Now - FirstSessionDate;
            return (int)(GameManager.Instance.InDevelopment ? time.TotalMinutes : time.TotalHours);
        }
    }

    /// <summary>
    /// Index of the current cooldown in a list of five: 0 on the first day, 4 from the fifth day on. Also 4 if the clock was set back to before the
    /// first session.
    /// </summary>
    private static int CurrentIndex
    {
        get
        {
            var elapsed = HoursOrMinutesSinceFirstSession;
            var changes = GameManager.Instance.InDevelopment ? _minutesUntilChanges : _hoursUntilChanges;
            return elapsed < 0 ? 4 : changes.Count(change => elapsed >= change);
        }
    }

    /// <summary>Returns the current cooldown in seconds.</summary>
    public int GetSeconds()
    {
        if (_serverSeconds.Length != 5)
            _serverSeconds = ReadServerSeconds();
        if (_serverSeconds.Length == 5)
        {
            if (GameManager.Instance.enableAdsMediationDebugs)
                LogState("GetServerAdCooldown");
            return _serverSeconds[CurrentIndex];
        }
        LogState("GetClientAdCooldown");
        return _secondsByGroup[test.SelectedGroup][CurrentIndex];
    }

    /// <returns>Empty if the server hasn't sent any cooldowns yet, or if the preference is damaged.</returns>
    private static int[] ReadServerSeconds()
    {
        var parts = Preferences.GetText(SERVER_GEO_AD_COOLDOWNS).Split(',');
        int[] seconds = [.. parts.Select(static part => int.TryParse(part, CultureInfo.InvariantCulture, out var value) ? value : -1)];
        return seconds.Contains(-1) ? [] : seconds;
    }

    /// <param name="source">Name under which the log shows this message.</param>
    private void LogState(string source)
    {
        var unit = GameManager.Instance.InDevelopment ? "Minutes" : "Hours";
        Log.Debug(string.Create(CultureInfo.InvariantCulture, $"[PlayerABTestSO][{source}] AdCooldownGeo {test.SelectedGroup}, " +
            $"1st session date {FirstSessionDate}, {unit} since first session: {HoursOrMinutesSinceFirstSession}"));
    }

    /// <summary>Stores the cooldowns that the server has sent, in seconds.</summary>
    public void SetServerSeconds(IReadOnlyList<int> seconds)
    {
        _serverSeconds = [.. seconds];
        Preferences.Set(SERVER_GEO_AD_COOLDOWNS, string.Join(',', seconds));
    }
}
