using System.Globalization;
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Player;

// Tournaments earn flowers, and the flowers of a season earn its crowns.
public sealed partial class GoldenTileTournamentSO
{
    public const string GOLDEN_TILE_TOURNAMENT_CURRENT_INTRODUCED_SEASON = "goldentTiletournamentCurrentIntroducedSeason";
    public const int LEVEL_TO_START_CHECKING_SEASON_DOWNLOAD = 3, TOTAL_CROWNS_PER_SEASON = 15;

    /// <summary>The level of the crown that the last results earned; none below 1.</summary>
    public int EndOfTournamentEarnedCrown
    {
        get => Record.earnedCrown;
        set => Record.earnedCrown = value;
    }

    public string CurrentSeason => Record.season;
    public DateTime SeasonStartDate { get; private set; }
    public DateTime SeasonEndDate { get; private set; }

    /// <summary>The season of the last results.</summary>
    public string EndedSeason
    {
        get => Record.endedSeason;
        set => Record.endedSeason = value;
    }

    /// <summary>The player is still to be told of the crown of a season that has ended.</summary>
    public bool TriggerEndOfSeasonOnDashboard
    {
        get => Record.endOfSeasonIsNews;
        set
        {
            Record.endOfSeasonIsNews = value;
            SaveGoldenTileTournamentData();
        }
    }

    /// <summary>As many as count for crowns.</summary>
    public int CurrentFlowers
    {
        get => Math.Clamp(Record.currentFlowers, 0, Crowns.MaxFlowers);
        set => Record.currentFlowers = value;
    }

    /// <summary>Before the last gain.</summary>
    public int PreviousFlowersValue
    {
        get => Math.Clamp(Record.previousFlowers, 0, Crowns.MaxFlowers);
        set => Record.previousFlowers = value;
    }

    public bool CanStartDownloadingSeasons =>
        Progress.LastAvailableLevel >= LEVEL_TO_START_CHECKING_SEASON_DOWNLOAD;

    /// <summary>"none" before the first. An empty text forgets it.</summary>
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

    /// <summary>0 for an index that no crown has.</summary>
    public int GetNeededFlowersToUnlockCrownIndex(int index) => Crowns.FlowersFor(index);

    /// <summary>The highest crown that is reached, from 0; -1 before the first. Its level is one more.</summary>
    public int GetNextCrownIndexAccordingToFlowersAmount(int flowers) => Crowns.LevelAt(flowers) - 1;

    public void UpdateFlowers(int flowersToAdd)
    {
        Record.currentFlowers += flowersToAdd;
        SaveGoldenTileTournamentData();
    }

    public void UpdateSeasonDates(JsonData answer) =>
        (SeasonStartDate, SeasonEndDate) = (ReadDay(answer["season_start"].Text), ReadDay(answer["season_end"].Text));

    private static DateTime ReadDay(string text)
    {
        if (DateTime.TryParseExact(text, "yyyy-MM-dd", CultureInfo.InvariantCulture, DateTimeStyles.None, out var day))
            return day;
        if (text.Length > 0)
            Log.Debug($"[GoldenTileTournamentSO] Was not possible to parse {text}");
        return LocalTime.Now;
    }

    /// <summary>Who has missed the last tournament of a season gets no results that would tell him of its crown.</summary>
    internal void NoteEndOfSeason(JsonData tournament)
    {
        if (tournament["tournament_has_finished"].Int == 0 && tournament["season"].Text is { Length: > 0 } next && next != CurrentSeason
            && CurrentSeason.Length > 0 && Crowns.LevelAt(CurrentFlowers) is > 0 and var crown)
            (EndedSeason, EndOfTournamentEarnedCrown, TriggerEndOfSeasonOnDashboard) = (CurrentSeason, crown, true);
    }

    public void SetTournamentEndCrown(JsonData answer)
    {
        EndOfTournamentEarnedCrown = GetNextCrownIndexAccordingToFlowersAmount(Record.currentFlowers) + 1;
        if (!SeasonFinished)
            return;
        // The server knows better, if it says so: by the reward, or by a text like "spring_7".
        if (answer["reward"]["crown"].Text is { Length: > 0 })
            EndOfTournamentEarnedCrown = answer["reward"]["crown"].Int;
        else if (answer["season_crown"].Text.Split('_') is [_, var level, ..] && int.TryParse(level, CultureInfo.InvariantCulture, out var crown))
            EndOfTournamentEarnedCrown = crown;
        TriggerEndOfSeasonOnDashboard = EndOfTournamentEarnedCrown > 0;
    }
}
