using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

// The ways to the live events.
public sealed partial class SidebarMiddleLeftController
{
    private static DataManager Stores => DataManager.Instance;

    protected override void OnCreated()
    {
        base.OnCreated();
        Add(E_SocialEvent.zenEvent, new ZenEventButtonController(OpenZenEvent));
        Add(E_SocialEvent.goldenTileTournament, new GTTAndClubButtonsController(OpenGoldenTileTournament, OpenClubTournament));
    }

    private static void Open(E_ScreenName window) => ScreensManager.Instance?.ShowScreen(window);

    public void OpenZenEvent()
    {
        if (Stores.ZenEventSO is { PlayerIsParticipating: true } or { HasPendingRewards: true })
            Enter();
        else
            APIManager.InternetChecker(_ => Enter());

        static void Enter()
        {
            MasterCanvasManager.Instance?.EnableCanvasInteractionByTime(0.2f);
            Places.Enter(zenEvent);
        }
    }

    public void OpenGoldenTileTournament() => APIManager.InternetChecker(_ =>
    {
        if (Stores.TournamentsSO.GoldenTileTournament.PlayerIsParticipating)
            Places.Enter(golden_tile_tournament);
        else
            Open(E_ScreenName.GoldenTileIntroPopup);
    });

    public void OpenClubTournament()
    {
        var tournament = Stores.TournamentsSO.ClubTournament;
        if (!Stores.ClubDataSO.IsPlayerInAClub)
            Open(E_ScreenName.ClubTournamentIntroPopup);
        else if (!tournament.WasInAClubBefore)
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.your_score_doesnt_count);
        else
            APIManager.InternetChecker(_ =>
            {
                if (tournament.PlayerIsParticipating)
                    Places.Enter(club_tournament);
                else
                    Open(E_ScreenName.ClubTournamentIntroPopup);
            });
    }
}
