using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Requests the rankings and results of the tournaments.</summary>
public sealed class TournamentsAPI : APIModule
{
    public TournamentsAPI()
    {
        RegisterReceiver("user_reload", OnPlayerDataReceived);
    }

    /// <summary>Raised when the rankings have been received or the request has failed.</summary>
    public static Signal GoldenTournamentDataReceived { get; } = new();
    public static Signal ClubTournamentDataReceived { get; } = new();

    /// <summary>Raised when the server has responded or the request has failed. The argument is true if the response contains no results.</summary>
    public static Signal<bool> GoldenTournamentResultReceived { get; } = new();
    public static Signal<bool> ClubTournamentResultReceived { get; } = new();

    public void GoldenTournament()
    {
        SendRequest("golden_tournament", OnRankingsReceived, onNoResponse: () => GoldenTournamentDataReceived.Raise());

        static void OnRankingsReceived(JsonData response)
        {
            GoldenTileTournament.UpdateRankings(response);
            GoldenTournamentDataReceived.Raise();
        }
    }

    public void ClubTournament()
    {
        SendRequest("club_tournament", OnRankingsReceived, onNoResponse: () => ClubTournamentDataReceived.Raise());

        static void OnRankingsReceived(JsonData response)
        {
            DataStores.ClubTournament.UpdateRankings(response);
            ClubTournamentDataReceived.Raise();
        }
    }

    /// <param name="instantClaim">Whether to credit the rewards without showing the results.</param>
    public void GoldenTournamentResult(bool instantClaim)
    {
        const string request = "golden_tournament_result";
        if (instantClaim)
            SendRequest(request, CreditReward);
        else
            SendRequest(request, ShowResult, onNoResponse: () => GoldenTournamentResultReceived.Raise(false));

        static void CreditReward(JsonData response)
        {
            if (response["reward"].Exists)
                GoldenTileTournament.SetTournamentInstantClaimResult(response);
        }

        static void ShowResult(JsonData response)
        {
            GoldenTileTournament.SetTournamentResult(response);
            var hasNoResult = !response["rankings"].Exists && !response["season"].Exists;
            GoldenTournamentResultReceived.Raise(hasNoResult);
        }
    }

    /// <param name="instantClaim">Whether to credit the rewards without showing the results.</param>
    public void ClubTournamentResult(bool instantClaim)
    {
        const string request = "club_tournament_result";
        if (instantClaim)
            SendRequest(request, DataStores.ClubTournament.SetTournamentInstantClaimResult);
        else
            SendRequest(request, ShowResult, onNoResponse: () => ClubTournamentResultReceived.Raise(false));

        static void ShowResult(JsonData response)
        {
            DataStores.ClubTournament.TournamentResult(response);
            var hasNoResult = !response["rankings"].Exists && !response["clubmates"].Exists;
            ClubTournamentResultReceived.Raise(hasNoResult);
        }
    }

    private void SendRequest(string request, APIResponseReceiver receiver, Action? onNoResponse = null) =>
        InternetRequiredRequest(request, receiver, noInternetCallback: onNoResponse, openNoInternetConnectionPopUp: false);

    private static void OnPlayerDataReceived(JsonData response)
    {
        var golden = response["golden_tournament"];
        var club = response["club_tournament"];
        var hasTakenPart = golden["position"].Int > 0 || club["position"].Int > 0;
        if (hasTakenPart && !TutorialSO.IsSeen(TutorialSO.GoldenTileTournament))
            SkipTutorials();

        // Update only the data that the response contains.
        var isAccountRestored = GameManager.Instance.AccountRecoveredFromProvider;
        if (golden.Exists)
        {
            GoldenTileTournament.CheckForEndedSeason(golden);
            GoldenTileTournament.CurrentFlowers = response["flowers"].Int;
            var crownIndex = GoldenTileTournament.GetNextCrownIndexAccordingToFlowersAmount(GoldenTileTournament.CurrentFlowers);
            Profile.LastClaimedCrownLevel = crownIndex + 1;
            Profile.SavePlayerProfile();
            GoldenTileTournament.SetServerTournamentData(golden, isAccountRestored);
        }
        if (club.Exists)
            DataStores.ClubTournament.SetServerTournamentData(club, isAccountRestored, golden["event_length"].Int);
        GameManager.Instance.AccountRecoveredFromProvider = false;
    }

    /// <summary>
    /// Marks all tournament tutorials as seen, because the player has already taken part on another computer. If they had seen the first tutorial on this
    /// computer, the others would still have to be shown.
    /// </summary>
    private static void SkipTutorials()
    {
        TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
        TutorialSO.MarkSeen(TutorialSO.TournamentRank);
        TutorialSO.MarkSeen(TutorialSO.ClubTournament);
    }
}
