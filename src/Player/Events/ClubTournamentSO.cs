using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// The tournament in which clubs are ranked by the golden tiles of their members. It runs at the same time as <see cref="GoldenTileTournamentSO"/>.
/// </summary>
public sealed partial class ClubTournamentSO : Tournament
{
    public const string CLUB_TOURNAMENT_FILENAME = "club_tournament_data.qdrz";

    /// <summary>
    /// Makes the tournament screen inform the player once that their score doesn't count. Never set at present. The screen also informs the player while
    /// <see cref="WasInAClubBefore"/> is false.
    /// </summary>
    public bool PlayersScoreWontCount;

    /// <summary>Scroll position of the list on the selected tab, from 0 (top) to 1 (end).</summary>
    public float ClubRankingsNormalizedPosition;

    private readonly StoredRecord<ClubTournamentData> _storedTournament = new(CLUB_TOURNAMENT_FILENAME);

    /// <summary>Raised when the player closes the results.</summary>
    public static Signal PlayerParticipationCompleted { get; } = new();

    private ClubTournamentData SavedState => _storedTournament.Record;
    private protected override ITournamentParticipation Participation => SavedState;

    public E_ClubTournamentScreenTab CurrentScreenTab { get; set; }
    public int CurrentPlayersClubPosition => Position;
    public List<ClubTournamentRankingsItem> RankingsList => SavedState.rankingsList;
    public List<ClubTournamentClubmateItem> ClubmatesList => SavedState.clubmatesList;

    /// <summary>
    /// False during a tournament if the player isn't in a club, or has joined their club after the tournament began. Their score then doesn't count for
    /// the club.
    /// </summary>
    public bool WasInAClubBefore { get; set; } = true;

    public DateTime StartOfTournamentDate => ParseDateOrNow(SavedState.startDate);
    public DateTime EndOfTournamentDate => ParseDateOrNow(SavedState.endDate);
    public override DateTime EndDate => EndOfTournamentDate;
    public bool TheresATournamentInProgress => StartOfTournamentDate <= LocalTime.Now && LocalTime.Now < EndOfTournamentDate;

    private static DateTime ParseDateOrNow(string text) => LocalTime.TryParse(text, out var date) ? date : LocalTime.Now;

    public void SetNewPosition(int position) => UpdatePosition(position);

    /// <summary>Changes the position without announcing it to the player.</summary>
    public void SetCurrentPosition(int position) => SavedState.currentPosition = position;

    public void HasStartedParticipating()
    {
        SavedState.playerIsParticipating = true;
        SaveClubTournameData();
    }

    /// <summary>Excludes the player from the current tournament, because they have joined or left a club.</summary>
    public void RemovePlayerParticipationAndCantParticipate()
    {
        WasInAClubBefore = false;
        SavedState.playerIsParticipating = false;
        SaveClubTournameData();
    }

    /// <summary>
    /// Marks the tournament as completed when its results are shown. If the club already takes part in the next tournament, its position there becomes the
    /// current one.
    /// </summary>
    public void MarkPlayerHasCompleteTheirParticipation()
    {
        if (PlayerHasCompletedTournament)
            return;
        SavedState.playerHasCompletedTournament = true;
        SavedState.playerIsParticipating = SavedState.newPosition > 0;
        if (PlayerIsParticipating)
            (SavedState.currentPosition, SavedState.newPosition) = (SavedState.newPosition, 0);
        SaveClubTournameData();
    }

    /// <summary>Called when the player closes the results. Prepares the next tournament.</summary>
    public void CheckIfTheresAnewTournamentToStart()
    {
        (SavedState.tournamentHasFinished, SavedState.playerHasCompletedTournament) = (false, false);
        // Replace the dates of the finished tournament. Otherwise, the next tournament would count as finished when the game starts again, and the same reward
        // would be credited twice.
        if (NextDates is { } dates)
            (SavedState.startDate, SavedState.endDate) = dates;
        SocialEventsManager.Instance.UpdateSocialEventsToDisplay();
        SaveClubTournameData();
        PlayerParticipationCompleted.Raise();
    }

    /// <summary>Called when the tournament between players has ended, as the club tournament ends at the same time.</summary>
    public void SetTournamentHasFinished()
    {
        Log.Debug($"WasInAClubBefore {WasInAClubBefore}, PlayerIsParticipating {PlayerIsParticipating}");
        if (WasInAClubBefore)
            SavedState.tournamentHasFinished |= PlayerIsParticipating;
        else
        {
            (SavedState.playerIsParticipating, SavedState.tournamentHasFinished, SavedState.playerHasCompletedTournament) = (false, false, false);
            WasInAClubBefore = true;
        }
        SaveClubTournameData();
    }

    public void CheckCompletion() => SavedState.playerHasCompletedTournament &= PlayerIsParticipating || HasPendingRewards;

    public IEnumerator<Wait> LoadTournamentData()
    {
        yield return Wait.For(_storedTournament.Load("[ClubTournamentSO][LoadTournamentData] club tournament file is Null or Empty"));
        SavedState.tournamentHasFinished |= PlayerIsParticipating && LocalTime.TryParse(SavedState.endDate, out var end) && end < LocalTime.Now;
    }

    public void SaveClubTournameData() => _storedTournament.Save();

    public void DeleteAllData()
    {
        _storedTournament.Delete();
        Reset();
    }

    public void Reset()
    {
        _storedTournament.Replace(new ClubTournamentData());
        PlayerHasReachedNewPosition = false;
    }
}
