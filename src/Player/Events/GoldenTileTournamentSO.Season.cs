using System.Globalization;
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Player;

// Players win flowers in tournaments. The flowers of a season determine the level of the crown that they earn.
public sealed partial class GoldenTileTournamentSO
{
    public const string GOLDEN_TILE_TOURNAMENT_CURRENT_INTRODUCED_SEASON = "goldentTiletournamentCurrentIntroducedSeason";
    public const int LEVEL_TO_START_CHECKING_SEASON_DOWNLOAD = 3, TOTAL_CROWNS_PER_SEASON = 15;

    /// <summary>No season lasts longer than this.</summary>
    private const int MaxSeasonDays = 100;

    /// <summary>Season of the pending results if the next season has already begun. Empty otherwise, and after a restart.</summary>
    private string _seasonBeforeCurrent = "";

    /// <summary>Level of the crown that the player had earned by the end of the last tournament; 0 if they had none.</summary>
    public int EndOfTournamentEarnedCrown
    {
        get => SavedState.earnedCrown;
        internal set => SavedState.earnedCrown = value;
    }

    public string CurrentSeason => SavedState.season;

    /// <summary>
    /// Season whose crowns must be downloaded before the tournament can be shown. While results are pending, this is still the season of the finished
    /// tournament. Otherwise, the results would disappear until the crowns of the next season are downloaded.
    /// </summary>
    internal string DisplayedSeason => HasPendingRewards && _seasonBeforeCurrent.Length > 0 ? _seasonBeforeCurrent : CurrentSeason;

    public DateTime SeasonStartDate { get; private set; }
    public DateTime SeasonEndDate { get; private set; }

    /// <summary>Whether the season of the last tournament has ended, according to the server.</summary>
    public bool SeasonFinished { get; private set; }

    /// <summary>Name of the season of the last finished tournament.</summary>
    public string EndedSeason
    {
        get => SavedState.endedSeason;
        internal set => SavedState.endedSeason = value;
    }

    /// <summary>Whether the dashboard still has to show the player the crown that they won in <see cref="EndedSeason"/>.</summary>
    public bool TriggerEndOfSeasonOnDashboard
    {
        get => SavedState.endOfSeasonIsNews;
        set
        {
            SavedState.endOfSeasonIsNews = value;
            SaveGoldenTileTournamentData();
        }
    }

    /// <summary>Flowers of the current season, limited to the number needed for the highest crown.</summary>
    public int CurrentFlowers
    {
        get => Math.Clamp(SavedState.currentFlowers, 0, Crowns.FlowersForHighestCrown);
        set => SavedState.currentFlowers = value;
    }

    /// <summary>
    /// Number of flowers already shown to the player. Lower than <see cref="CurrentFlowers"/> until the latest reward has been shown.
    /// </summary>
    public int PreviousFlowersValue
    {
        get => Math.Clamp(SavedState.previousFlowers, 0, Crowns.FlowersForHighestCrown);
        set => SavedState.previousFlowers = value;
    }

    public bool CanStartDownloadingSeasons => Progress.LastAvailableLevel >= LEVEL_TO_START_CHECKING_SEASON_DOWNLOAD;

    /// <summary>The last season that was introduced to the player, or "none". Set this to an empty string to delete the saved season.</summary>
    public string GoldenTileTournamentLastSeasonIntroduced
    {
        get => MorvaneGame.App.Preferences.GetText(GOLDEN_TILE_TOURNAMENT_CURRENT_INTRODUCED_SEASON, "none");
        set
        {
            if (value.Length > 0)
                MorvaneGame.App.Preferences.Set(GOLDEN_TILE_TOURNAMENT_CURRENT_INTRODUCED_SEASON, value);
            else
                MorvaneGame.App.Preferences.Delete(GOLDEN_TILE_TOURNAMENT_CURRENT_INTRODUCED_SEASON);
        }
    }

    /// <summary>Number of flowers needed for a crown; 0 if the index is invalid.</summary>
    public int GetNeededFlowersToUnlockCrownIndex(int index) => Crowns.GetRequiredFlowers(index);

    /// <summary>Returns the index of the highest crown that this number of flowers earns; -1 if it earns none. The first crown has index 0.</summary>
    public int GetNextCrownIndexAccordingToFlowersAmount(int flowers) => Crowns.GetCrownLevel(flowers) - 1;

    public void UpdateFlowers(int flowersToAdd)
    {
        SavedState.currentFlowers += flowersToAdd;
        SaveGoldenTileTournamentData();
    }

    /// <summary>Updates the season, and <see cref="DisplayedSeason"/>.</summary>
    private void UpdateSeason(JsonData response)
    {
        var previousSeason = CurrentSeason;
        if (response["season"].Text is { Length: > 0 } season)
            SavedState.season = season;
        if (!HasPendingRewards)
            _seasonBeforeCurrent = "";
        else if (CurrentSeason != previousSeason)
            _seasonBeforeCurrent = previousSeason;
    }

    public void UpdateSeasonDates(JsonData response)
    {
        SeasonStartDate = ParseDay(response["season_start"].Text);
        SeasonEndDate = ParseDay(response["season_end"].Text);
    }

    private static DateTime ParseDay(string text)
    {
        if (DateTime.TryParseExact(text, "yyyy-MM-dd", CultureInfo.InvariantCulture, DateTimeStyles.None, out var day))
            return day;
        if (text.Length > 0)
            Log.Debug($"[GoldenTileTournamentSO] Could not parse {text}");
        return LocalTime.Now;
    }

    /// <summary>
    /// Makes the dashboard show the crown of an ended season to players who missed the season's last tournament. All other players see their crown
    /// after the results of that tournament.
    /// </summary>
    internal void CheckForEndedSeason(JsonData tournament)
    {
        var hasResults = tournament["tournament_has_finished"].Int != 0;
        var nextSeason = tournament["season"].Text;
        var isSeasonKnown = CurrentSeason.Length > 0 && nextSeason.Length > 0;
        var hasSeasonEnded = isSeasonKnown && (nextSeason != CurrentSeason || HasMissedWholeSeason);
        // True in the first response after the results of the season's last tournament. The player gets the crown with those results.
        var hasCollectedResults = SeasonFinished && EndedSeason == CurrentSeason;
        var crown = Crowns.GetCrownLevel(CurrentFlowers);
        if (hasResults || hasCollectedResults || !hasSeasonEnded || crown == 0)
            return;
        EndedSeason = CurrentSeason;
        EndOfTournamentEarnedCrown = crown;
        TriggerEndOfSeasonOnDashboard = true;
    }

    /// <summary>
    /// Whether the last known tournament ended more than a season ago. The names of seasons recur after nine months, so a player who returns then finds
    /// a new season with the name of their last one.
    /// </summary>
    private bool HasMissedWholeSeason => TournamentEndDate.Year > 1 && LocalTime.Now > TournamentEndDate.AddDays(MaxSeasonDays);

    private void HandleEndOfSeason(JsonData response)
    {
        SeasonFinished = response["season_finished"].Int == 1;
        EndedSeason = response["season"].Text;
        SetTournamentEndCrown(response);
    }

    /// <summary>Sets the player's crown after a tournament. At the end of a season, also makes the dashboard show this crown.</summary>
    public void SetTournamentEndCrown(JsonData response)
    {
        EndOfTournamentEarnedCrown = Crowns.GetCrownLevel(SavedState.currentFlowers);
        if (!SeasonFinished)
            return;
        // Prefer the server's crown level.
        EndOfTournamentEarnedCrown = ReadSeasonCrown(response) ?? EndOfTournamentEarnedCrown;
        TriggerEndOfSeasonOnDashboard = EndOfTournamentEarnedCrown > 0;
    }

    /// <summary>
    /// Returns the level of the crown for the finished season; null if the response doesn't contain it. The level is either part of the reward, or the number
    /// in a text like "spring_7".
    /// </summary>
    private static int? ReadSeasonCrown(JsonData response)
    {
        var crown = response["reward"]["crown"];
        if (crown.Text.Length > 0)
            return crown.Int;
        var nameParts = response["season_crown"].Text.Split('_');
        return nameParts.Length > 1 && int.TryParse(nameParts[1], CultureInfo.InvariantCulture, out var level) ? level : null;
    }
}
