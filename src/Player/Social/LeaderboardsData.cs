using System.Globalization;

namespace Morvane.Player;

public enum E_TimeFrameType { ThisMonth, AllTime }

public enum E_RankingsSelection { World, Region }

/// <summary>The rankings, as sent by the server and as saved.</summary>
public sealed class LeaderboardsData
{
    public string country = LocalizationManager.GetPlayerCountryCode();
    public string month = MorvaneGame.App.Clock.UtcNow.ToString("yyyy-MM", CultureInfo.InvariantCulture);

    /// <summary>Wisdom points that the player has won this month.</summary>
    public int month_wisdom;

    /// <summary>Seconds left in the month when the server sent the rankings.</summary>
    public int time_left;

    // Rankings of this month and of all time, worldwide and in the player's country.
    public List<RankingsItem> month_world = [];
    public List<RankingsItem> month_country = [];
    public List<RankingsItem> alltime_world = [];
    public List<RankingsItem> alltime_country = [];

    /// <summary>End of the month as UTC text. Calculated from the local date until the server has sent the time left.</summary>
    public string next_month_date = FormatUtc(FirstOfNextMonth);

    private static DateTime FirstOfNextMonth => LocalTime.Now.Date.AddDays(1 - LocalTime.Now.Day).AddMonths(1);

    public static string FormatUtc(DateTime date) => date.ToString("yyyy'-'MM'-'dd'T'HH':'mm':'ss'.'fff'Z'", CultureInfo.InvariantCulture);
}

/// <summary>A player in a ranking.</summary>
public sealed class RankingsItem
{
    /// <summary>Position of players who aren't among the first hundred, or whose rank is unknown.</summary>
    public const int UnknownPosition = 101;

    public string user_id = "";
    public string username = "";
    public int avatar;
    public string avatar_url = "";
    public int wisdom;
    public int position;
    public int crown_level;
    public bool is_self;
    public AvatarData avatarData = new(false, 0, "");
}
