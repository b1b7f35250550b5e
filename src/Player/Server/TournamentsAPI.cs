using Morvane.Engine;
using Morvane.Base;

namespace Morvane.Player;

/// <summary>Requests the rankings and results of the tournaments.</summary>
public sealed class TournamentsAPI : APIModule
{
    public TournamentsAPI()
    {
        Receive("user_reload", OnUserReload);
    }

    /// <summary>Raised when the rankings were received, or if there is no response.</summary>
    public static Signal GoldenTournamentDataReceived { get; } = new();
    public static Signal ClubTournamentDataReceived { get; } = new();

    /// <summary>Raised when the results were received, or if there is no response. The argument is true if the server has no results.</summary>
    public static Signal<bool> GoldenTournamentResultReceived { get; } = new();
    public static Signal<bool> ClubTournamentResultReceived { get; } = new();

    private void Ask(string request, APIResponseReceiver receiver, Action? noAnswer = null) =>
        InternetRequiredRequest(request, receiver, noInternetCallback: noAnswer, openNoInternetConnectionPopUp: false);

    public void GoldenTournament() => Ask("golden_tournament", answer =>
    {
        GoldenTileTournament.UpdateRankings(answer);
        GoldenTournamentDataReceived.Raise();
    }, () => GoldenTournamentDataReceived.Raise());

    public void ClubTournament() => Ask("club_tournament", answer =>
    {
        Stores.ClubTournament.UpdateRankings(answer);
        ClubTournamentDataReceived.Raise();
    }, () => ClubTournamentDataReceived.Raise());

    /// <param name="instantClaim">Whether to credit the rewards without showing the results.</param>
    public void GoldenTournamentResult(bool instantClaim)
    {
        if (instantClaim)
            Ask("golden_tournament_result", answer =>
            {
                if (answer["reward"].Exists)
                    GoldenTileTournament.SetTournamentInstantClaimResult(answer);
            });
        else
            Ask("golden_tournament_result", answer =>
            {
                GoldenTileTournament.SetTournamentResult(answer);
                GoldenTournamentResultReceived.Raise(!answer["rankings"].Exists && !answer["season"].Exists);
            }, () => GoldenTournamentResultReceived.Raise(false));
    }

    /// <param name="instantClaim">Whether to credit the rewards without showing the results.</param>
    public void ClubTournamentResult(bool instantClaim)
    {
        if (instantClaim)
            Ask("club_tournament_result", Stores.ClubTournament.SetTournamentInstantClaimResult);
        else
            Ask("club_tournament_result", answer =>
            {
                Stores.ClubTournament.TournamentResult(answer);
                ClubTournamentResultReceived.Raise(!answer["rankings"].Exists && !answer["clubmates"].Exists);
            }, () => ClubTournamentResultReceived.Raise(false));
    }

    private static int CrownReached => GoldenTileTournament.GetNextCrownIndexAccordingToFlowersAmount(GoldenTileTournament.CurrentFlowers) + 1;

    private static void OnUserReload(JsonData answer)
    {
        var (players, clubs) = (answer["golden_tournament"], answer["club_tournament"]);
        // If the player has already taken part on another computer, mark all tournament tutorials as seen. If they have seen the first tutorial on
        // this computer, the others are still to be shown.
        if ((players["position"].Int > 0 || clubs["position"].Int > 0) && !TutorialSO.IsSeen(TutorialSO.GoldenTileTournament))
            foreach (var tutorial in (int[])[TutorialSO.GoldenTileTournament, TutorialSO.TournamentRank, TutorialSO.ClubTournament])
                TutorialSO.MarkSeen(tutorial);
        var restored = GameManager.Instance.AccountRecoveredFromProvider;
        // Only change what the response contains.
        if (players.Exists)
        {
            GoldenTileTournament.NoteEndOfSeason(players);
            GoldenTileTournament.CurrentFlowers = answer["flowers"].Int;
            Profile.LastClaimedCrownLevel = CrownReached;
            Profile.SavePlayerProfile();
            GoldenTileTournament.SetServerTournamentData(players, restored);
        }
        if (clubs.Exists)
            Stores.ClubTournament.SetServerTournamentData(clubs, restored, players["event_length"].Int);
        GameManager.Instance.AccountRecoveredFromProvider = false;
    }
}
