using Morvane.Base;

namespace Morvane.Player;

// Processes the tournament data from the server, which sends dates as seconds from now.
public sealed partial class ClubTournamentSO
{
    public int EndOfTournamentPosition { get; private set; }

    /// <summary>Coins won by the whole club.</summary>
    public int EndOfTournamentClubReward { get; private set; }

    /// <summary>The player's share of the club's reward.</summary>
    public TournamentReward EndOfTournamentPlayersShare { get; private set; } = new();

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
        var newDates = UpdateParticipationAndGetDates(tournament, keepsPendingResults, eventLengthSeconds);
        if (newDates is not null)
            (SavedState.startDate, SavedState.endDate) = newDates.Value;
        else
        {
            SavedState.newPosition = position;
            // The player has already seen the results for the stored dates, so the pending results belong to another tournament. Replace the stored dates:
            // the built-in server uses them to find pending results, and would send the same results again.
            if (hasSeenResults)
                ReplaceDatesWithNextOnes();
        }
        SavedState.currentPosition = position;
        var canParticipate = tournament["can_participate"].Int == 1;
        WasInAClubBefore = canParticipate || HasPendingRewards || !TheresATournamentInProgress;
        SaveClubTournameData();
        if (claimsInstantly)
            APIManager.TournamentAPI.ClubTournamentResult(instantClaim: true);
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

    /// <summary>Saves the rankings from the response to "club_tournament".</summary>
    public void UpdateRankings(JsonData response)
    {
        SavedState.rankingsList = ReadClubs(response);
        SavedState.clubmatesList = ReadClubmates(response);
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
        SavedState.rankingsList = ReadClubs(response);
        SavedState.clubmatesList = ReadClubmates(response);
        if (PlayerHasCompletedTournament)
            return false;
        var ownClub = RankingsList.FindLast(static club => club.isSelfClub);
        if (ownClub is not null)
        {
            EndOfTournamentPosition = ownClub.position;
            EndOfTournamentClubReward = ownClub.coins;
        }
        EndOfTournamentPlayersShare = new TournamentReward(response["reward"]["coins"].Int);
        MarkPlayerHasCompleteTheirParticipation();
        // The displayed balance is updated later, when the flying coins reach it.
        Inventory.IncreaseCoins(EndOfTournamentPlayersShare.Coins, updateUI: false, save: true);
        return true;
    }

    private static List<ClubTournamentRankingsItem> ReadClubs(JsonData response) => [.. response["rankings"].Select(ReadClub)];

    private static ClubTournamentRankingsItem ReadClub(JsonData row) => new()
    {
        position = row["position"].Int,
        club_id = row["club_id"].Int,
        club_name = row["club_name"].Text,
        club_color = row["club_color"].Int,
        club_icon = row["club_icon"].Int,
        score = row["score"].Int,
        coins = row["reward"]["coins"].Int,
        isSelfClub = row["is_self"].Int == 1,
    };

    private static List<ClubTournamentClubmateItem> ReadClubmates(JsonData response) => [.. response["clubmates"].Select(ReadClubmate)];

    private static ClubTournamentClubmateItem ReadClubmate(JsonData row) => new()
    {
        userId = row["user_id"].Text,
        username = row["username"].Text,
        avatar = row["avatar"].Int,
        avatar_url = row["avatar_url"].Text,
        score = row["score"].Int,
        position = row["position"].Int,
        coins = row["reward"]["coins"].Int,
        crown_level = row["crown_level"].Int,
        isSelf = row["is_self"].Int == 1,
    };
}
