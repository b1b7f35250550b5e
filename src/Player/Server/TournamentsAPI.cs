using Morvane.Engine;
using Morvane.Base;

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

    private void SendRequest(string request, APIResponseReceiver receiver, Action? onNoResponse = null) =>
        InternetRequiredRequest(request, receiver, noInternetCallback: onNoResponse, openNoInternetConnectionPopUp: false);

    public void GoldenTournament() => SendRequest("golden_tournament", response =>
    {
        GoldenTileTournament.UpdateRankings(response);
        GoldenTournamentDataReceived.Raise();
    }, () => GoldenTournamentDataReceived.Raise());

    public void ClubTournament() => SendRequest("club_tournament", response =>
    {
        DataStores.ClubTournament.UpdateRankings(response);
        ClubTournamentDataReceived.Raise();
    }, () => ClubTournamentDataReceived.Raise());

    /// <param name="instantClaim">Whether to credit the rewards without showing the results.</param>
    public void GoldenTournamentResult(bool instantClaim)
    {
        if (instantClaim)
            SendRequest("golden_tournament_result", response =>
            {
                if (response["reward"].Exists)
                    GoldenTileTournament.SetTournamentInstantClaimResult(response);
            });
        else
            SendRequest("golden_tournament_result", response =>
            {
                GoldenTileTournament.SetTournamentResult(response);
                GoldenTournamentResultReceived.Raise(!response["rankings"].Exists && !response["season"].Exists);
            }, () => GoldenTournamentResultReceived.Raise(false));
    }

    /// <param name="instantClaim">Whether to credit the rewards without showing the results.</param>
    public void ClubTournamentResult(bool instantClaim)
    {
        if (instantClaim)
            SendRequest("club_tournament_result", DataStores.ClubTournament.SetTournamentInstantClaimResult);
        else
            SendRequest("club_tournament_result", response =>
            {
                DataStores.ClubTournament.TournamentResult(response);
                ClubTournamentResultReceived.Raise(!response["rankings"].Exists && !response["clubmates"].Exists);
            }, () => ClubTournamentResultReceived.Raise(false));
    }

    private static int ReachedCrownLevel => GoldenTileTournament.GetNextCrownIndexAccordingToFlowersAmount(GoldenTileTournament.CurrentFlowers) + 1;

    private static void OnPlayerDataReceived(JsonData response)
    {
        var players = response["golden_tournament"];
        var clubs = response["club_tournament"];
        // If the player has already taken part on another computer, mark all tournament tutorials as seen. If they have seen the first tutorial on
        // this computer, the others are still to be shown.
        if ((players["position"].Int > 0 || clubs["position"].Int > 0) && !TutorialSO.IsSeen(TutorialSO.GoldenTileTournament))
            foreach (var tutorial in (int[])[TutorialSO.GoldenTileTournament, TutorialSO.TournamentRank, TutorialSO.ClubTournament])
                TutorialSO.MarkSeen(tutorial);
        var restored = GameManager.Instance.AccountRecoveredFromProvider;
        // Update only the data that the response contains.
        if (players.Exists)
        {
            GoldenTileTournament.CheckForEndedSeason(players);
            GoldenTileTournament.CurrentFlowers = response["flowers"].Int;
            Profile.LastClaimedCrownLevel = ReachedCrownLevel;
            Profile.SavePlayerProfile();
            GoldenTileTournament.SetServerTournamentData(players, restored);
        }
        if (clubs.Exists)
            DataStores.ClubTournament.SetServerTournamentData(clubs, restored, players["event_length"].Int);
        GameManager.Instance.AccountRecoveredFromProvider = false;
    }
}
