using System.Globalization;
using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Rankings by wisdom, for this month and for all time. There is a worldwide ranking and one for the player's country.</summary>
public sealed class LeaderboardsSO
{
    public const string LEADERBOARDS_DATA_FILE_NAME = "leaderboards_data.qdrz",
        ACTIVE_TIME_FRAME_PLAYER_PREF_KEY = "active_time_frame",
        ACTIVE_RANKINGS_SELECTION_PREF_KEY = "actinve_rankings_selection";

    /// <summary>Scroll position of the ranking, from 0 (top) to 1 (end).</summary>
    public float NormalizedScrollerPosition;

    private readonly StoredRecord<LeaderboardsData> _storedRankings = new(LEADERBOARDS_DATA_FILE_NAME);

    private LeaderboardsData SavedState => _storedRankings.Record;
    private static Preferences Preferences => MorvaneGame.App.Preferences;

    /// <summary>Whether the server has ever sent the rankings.</summary>
    public bool HasReceivedRankings => SavedState.time_left > 0;

    public string CountryCode => SavedState.country;
    public int MonthWisdom => SavedState.month_wisdom;
    public DateTime CurrentMonthDateTime =>
        DateTime.TryParseExact(SavedState.month, "yyyy-MM", CultureInfo.InvariantCulture, DateTimeStyles.None, out var month) ? month : LocalTime.Now;

    /// <summary>Whole seconds left in the current month; 0 or less if it is over.</summary>
    public int ThisMonthTimeLeft
    {
        get
        {
            if (!DateTime.TryParse(SavedState.next_month_date, CultureInfo.InvariantCulture, DateTimeStyles.AdjustToUniversal, out var end))
                return 0;
            var timeLeft = end - MorvaneGame.App.Clock.UtcNow;
            return int.CreateSaturating(Math.Ceiling(timeLeft.TotalSeconds));
        }
    }

    public E_TimeFrameType ActiveTimeFrame
    {
        get => (E_TimeFrameType)Preferences.GetInt(ACTIVE_TIME_FRAME_PLAYER_PREF_KEY);
        set => Preferences.Set(ACTIVE_TIME_FRAME_PLAYER_PREF_KEY, (int)value);
    }

    public E_RankingsSelection ActiveRankingsSelection
    {
        get => (E_RankingsSelection)Preferences.GetInt(ACTIVE_RANKINGS_SELECTION_PREF_KEY, (int)E_RankingsSelection.Region);
        set => Preferences.Set(ACTIVE_RANKINGS_SELECTION_PREF_KEY, (int)value);
    }

    private List<RankingsItem> ActiveRankings => (ActiveTimeFrame, ActiveRankingsSelection) switch
    {
        (E_TimeFrameType.ThisMonth, E_RankingsSelection.World) => SavedState.month_world,
        (E_TimeFrameType.ThisMonth, _) => SavedState.month_country,
        (_, E_RankingsSelection.World) => SavedState.alltime_world,
        _ => SavedState.alltime_country,
    };

    /// <summary>Returns the selected ranking, with the player's own row updated from local data. Updates the positions of all rows accordingly.</summary>
    public List<RankingsItem> GetRankingListToDisplay()
    {
        var rows = ActiveRankings.ToList();
        UpdateOwnRow(rows);
        // Sort players with equal wisdom by id, as the server does. Otherwise, two friends would each see themselves below the other.
        rows = [.. rows.OrderByDescending(row => row.wisdom).ThenBy(ParseUserId)];
        for (var i = 0; i < rows.Count; i++)
            rows[i].position = HasReceivedRankings ? i + 1 : RankingsItem.UnknownPosition;
        return rows;
    }

    private static int ParseUserId(RankingsItem row) => int.TryParse(row.user_id, CultureInfo.InvariantCulture, out var id) ? id : 0;

    /// <summary>Updates the player's own row, or adds it if it is missing. A row from the server keeps its name and crown.</summary>
    private void UpdateOwnRow(List<RankingsItem> rows)
    {
        var ownRow = CreateOwnRow();
        var index = rows.FindIndex(static row => row.is_self);
        if (index < 0)
        {
            rows.Add(ownRow);
            return;
        }
        ownRow.username = rows[index].username;
        ownRow.crown_level = rows[index].crown_level;
        rows[index] = ownRow;
    }

    private RankingsItem CreateOwnRow()
    {
        var profile = Profile.selfPlayerProfileData;
        return new RankingsItem
        {
            user_id = DataManager.Instance.UserId,
            username = profile.playerName,
            avatar = profile.PlayerAvatarIndex,
            wisdom = ActiveTimeFrame == E_TimeFrameType.AllTime ? Inventory.Wisdom : MonthWisdom,
            crown_level = Profile.CurrentCrownLevel,
            is_self = true,
        };
    }

    /// <summary>Saves the rankings from the response to the request "leaderboards".</summary>
    public void UpdateLocalLeaderboards(JsonData response)
    {
        if (!Json.TryRead<LeaderboardsData>(response.ToString(), out var received))
            return;
        _storedRankings.Replace(received);
        List<RankingsItem>[] rankings = [received.alltime_world, received.alltime_country, received.month_world, received.month_country];
        foreach (var rows in rankings)
            rows.RemoveAll(static row => string.IsNullOrEmpty(row.user_id));
        SavedState.next_month_date = LeaderboardsData.FormatUtc(MorvaneGame.App.Clock.UtcNow.AddSeconds(SavedState.time_left));
        SaveLocalLeaderboards();
    }

    public void IncreaseMonthWisdom(int amount)
    {
        SavedState.month_wisdom += amount;
        SaveLocalLeaderboards();
    }

    public IEnumerator<Wait> LoadLocalLeaderboards() => _storedRankings.Load("[LeaderboardsSO][LoadLocalLeaderboards] fileContent Null or Empty");
    public void SaveLocalLeaderboards() => _storedRankings.Save();

    public void DeleteData()
    {
        Preferences.Delete(ACTIVE_TIME_FRAME_PLAYER_PREF_KEY);
        Preferences.Delete(ACTIVE_RANKINGS_SELECTION_PREF_KEY);
        _storedRankings.Delete();
    }
}
