using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// The tournament in which clubs are ranked by the golden tiles of their members. It runs at the same time as <see cref="GoldenTileTournamentSO"/>, the
/// tournament between players.
/// <para>
/// Saved flags mark the steps of a tournament: <c>playerIsParticipating</c> when the player takes part, <c>tournamentHasFinished</c> while the results are
/// pending, and <c>playerHasCompletedTournament</c> when they have been shown.
/// </para>
/// </summary>
public sealed class ClubTournamentSO : Tournament
{
    public const string CLUB_TOURNAMENT_FILENAME = "club_tournament_data.qdrz";

    private readonly StoredRecord<ClubTournamentData> _storedTournament = new(CLUB_TOURNAMENT_FILENAME);

    private ClubTournamentData SavedState => _storedTournament.Record;
    private protected override ITournamentParticipation Participation => SavedState;

    public DateTime StartOfTournamentDate => ParseDateOrNow(SavedState.startDate);
    public DateTime EndOfTournamentDate => ParseDateOrNow(SavedState.endDate);
    public override DateTime EndDate => EndOfTournamentDate;
    public bool TheresATournamentInProgress => IsNowBetween(SavedState.startDate, SavedState.endDate);

    public int CurrentPlayersClubPosition => Position;
    public List<ClubTournamentRankingsItem> RankingsList => SavedState.rankingsList;
    public List<ClubTournamentClubmateItem> ClubmatesList => SavedState.clubmatesList;

    /// <summary>The club's final position in the last tournament whose results the player has seen.</summary>
    public int EndOfTournamentPosition { get; private set; }

    /// <summary>Season of the last tournament whose results the player has seen. The current season may already be the next one.</summary>
    public string EndOfTournamentSeason { get; private set; } = "";

    /// <summary>Coins won by the whole club.</summary>
    public int EndOfTournamentClubReward { get; private set; }

    /// <summary>The player's share of the club's reward.</summary>
    public TournamentReward EndOfTournamentPlayersShare { get; private set; } = new();

    /// <summary>
    /// False during a tournament if the player isn't in a club, or has joined their club after the tournament began. Their score then doesn't count for
    /// the club.
    /// </summary>
    public bool WasInAClubBefore { get; private set; } = true;

    /// <summary>Selected tab of the tournament screen.</summary>
    public E_ClubTournamentScreenTab CurrentScreenTab { get; set; }

    /// <summary>Scroll position of the list on the selected tab, from 0 (top) to 1 (end).</summary>
    public float ClubRankingsNormalizedPosition { get; set; }

    /// <summary>
    /// Makes the tournament screen inform the player once that their score doesn't count. Never set at present. The screen also informs the player while
    /// <see cref="WasInAClubBefore"/> is false.
    /// </summary>
    public bool PlayersScoreWontCount { get; set; }

    /// <summary>Raised when the player closes the results.</summary>
    public static Signal PlayerParticipationCompleted { get; } = new();

    public IEnumerator<Wait> LoadTournamentData()
    {
        yield return Wait.For(_storedTournament.Load("[ClubTournamentSO][LoadTournamentData] club tournament file is Null or Empty"));
        var hasEnded = LocalTime.TryParse(SavedState.endDate, out var endDate) && endDate < LocalTime.Now;
        if (hasEnded && PlayerIsParticipating)
            SavedState.tournamentHasFinished = true;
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
        ResetUnsavedState();
    }

    /// <summary>Updates the tournament from the server, which sends dates as seconds from now.</summary>
    /// <param name="tournament">Data from the response to "user_reload".</param>
    /// <param name="accountRestored">Whether the account was just recovered.</param>
    /// <param name="eventLengthSeconds">Length of the tournament in seconds. Used for dates that the server doesn't send.</param>
    public void SetServerTournamentData(JsonData tournament, bool accountRestored, int eventLengthSeconds)
    {
        var position = tournament["position"].Int;
        var hasSeenResults = PlayerHasCompletedTournament;
        SavedState.tournamentHasFinished = tournament["tournament_has_finished"].Int == 1;
        var claimsInstantly = HasPendingRewards && accountRestored;
        var keepsPendingResults = HasPendingRewards && !claimsInstantly;
        UpdateNextDates(tournament, eventLengthSeconds);
        UpdateParticipation(position, keepsPendingResults);
        if (keepsPendingResults)
            SavedState.newPosition = position;
        // While results are pending, keep the stored dates, which are those of the finished tournament. But if the player has already seen the results for
        // these dates, the pending results belong to another tournament. Then replace the dates: the built-in server uses them to find pending results,
        // and would otherwise send the same results again.
        if (!keepsPendingResults || hasSeenResults)
            ReplaceDatesWithNextOnes();
        SavedState.currentPosition = position;
        var canParticipate = tournament["can_participate"].Int == 1;
        WasInAClubBefore = canParticipate || HasPendingRewards || !TheresATournamentInProgress;
        SaveClubTournameData();
        if (claimsInstantly)
            APIManager.TournamentAPI.ClubTournamentResult(instantClaim: true);
    }

    /// <summary>Saves the rankings from the response to "club_tournament".</summary>
    public void UpdateRankings(JsonData response)
    {
        SavedState.ReadRankings(response);
        SaveClubTournameData();
    }

    public void TournamentResult(JsonData response) => StoreResults(response);

    /// <summary>
    /// Credits the player's share and marks the tournament as completed in the same frame, so that both changes are saved together.
    /// </summary>
    /// <returns>False if no results were received, or if the share was already credited.</returns>
    public bool TryClaimTournamentResult()
    {
        if (!TryTakeResults(out var response))
            return false;
        SavedState.ReadRankings(response);
        if (PlayerHasCompletedTournament)
            return false;
        var ownClub = RankingsList.FindLast(static club => club.isSelfClub);
        if (ownClub is not null)
        {
            EndOfTournamentPosition = ownClub.position;
            EndOfTournamentClubReward = ownClub.coins;
        }
        // Older servers don't send the season.
        EndOfTournamentSeason = response["season"].Text is { Length: > 0 } season ? season : GoldenTileTournament.CurrentSeason;
        EndOfTournamentPlayersShare = new TournamentReward(response["reward"]["coins"].Int);
        MarkPlayerHasCompleteTheirParticipation();
        // The displayed balance is updated later, when the flying coins reach it.
        Inventory.IncreaseCoins(EndOfTournamentPlayersShare.Coins, updateUI: false, save: true);
        return true;
    }

    /// <summary>Credits the player's share of the club's reward without showing the results.</summary>
    public void SetTournamentInstantClaimResult(JsonData response)
    {
        if (!HasPendingRewards)
            return;
        SavedState.tournamentHasFinished = false;
        SaveClubTournameData();
        Inventory.IncreaseCoins(response["reward"]["coins"].Int, updateUI: true, save: true);
    }

    /// <summary>Enters the player in the current tournament.</summary>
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

    /// <summary>Changes the position of the player's club. The dashboard announces it if it is better than the previous one.</summary>
    public void SetNewPosition(int position)
    {
        UpdatePosition(position);
        // The position is that in the current tournament. Keep it until the player has seen the results of the earlier one.
        var areOldResultsUnseen = HasPendingRewards && !PlayerHasCompletedTournament;
        if (!areOldResultsUnseen)
            return;
        SavedState.newPosition = position;
        SaveClubTournameData();
    }

    /// <summary>Changes the position of the player's club without announcing it.</summary>
    public void SetCurrentPosition(int position) => SavedState.currentPosition = position;

    /// <summary>Called when the tournament between players has ended, as the club tournament ends at the same time.</summary>
    public void SetTournamentHasFinished()
    {
        Log.Debug($"WasInAClubBefore {WasInAClubBefore}, PlayerIsParticipating {PlayerIsParticipating}");
        if (!WasInAClubBefore)
        {
            // The player's score didn't count, so there are no results to show. In the next tournament, it counts again.
            SavedState.playerIsParticipating = false;
            SavedState.tournamentHasFinished = false;
            SavedState.playerHasCompletedTournament = false;
            WasInAClubBefore = true;
        }
        else if (PlayerIsParticipating)
            SavedState.tournamentHasFinished = true;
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
        var isInNextTournament = SavedState.newPosition > 0;
        SavedState.playerIsParticipating = isInNextTournament;
        if (isInNextTournament)
        {
            SavedState.currentPosition = SavedState.newPosition;
            SavedState.newPosition = 0;
        }
        SaveClubTournameData();
    }

    /// <summary>Called when the player closes the results. Prepares the next tournament.</summary>
    public void CheckIfTheresAnewTournamentToStart()
    {
        SavedState.tournamentHasFinished = false;
        SavedState.playerHasCompletedTournament = false;
        // With the old dates, the next tournament would count as finished when the game starts again, and the same reward would be credited twice.
        ReplaceDatesWithNextOnes();
        SocialEventsManager.Instance.UpdateSocialEventsToDisplay();
        SaveClubTournameData();
        PlayerParticipationCompleted.Raise();
    }

    /// <summary>Called when the player has completed the tournament between players.</summary>
    public void CheckCompletion()
    {
        if (!PlayerIsParticipating && !HasPendingRewards)
            SavedState.playerHasCompletedTournament = false;
    }

    /// <summary>Replaces the saved dates with those of the current or next tournament, if the server has already sent them.</summary>
    private void ReplaceDatesWithNextOnes()
    {
        if (NextDates is not null)
            (SavedState.startDate, SavedState.endDate) = NextDates.Value;
    }

    private static DateTime ParseDateOrNow(string text) => LocalTime.TryParse(text, out var date) ? date : LocalTime.Now;
}
