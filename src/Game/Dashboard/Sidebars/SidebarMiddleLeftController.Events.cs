using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

// Methods that open the live events.
public sealed partial class SidebarMiddleLeftController
{
    protected override void OnCreated()
    {
        base.OnCreated();
        Add(E_SocialEvent.zenEvent, new ZenEventButtonController(OpenZenEvent));
        Add(E_SocialEvent.goldenTileTournament, new GTTAndClubButtonsController(OpenGoldenTileTournament, OpenClubTournament));
    }

    private static void Open(E_ScreenName window) => ScreensManager.Instance?.ShowScreen(window);

    public void OpenZenEvent()
    {
        if (ZenEvent.CanBeShown)
            Enter();
        else
            APIManager.InternetChecker(_ => Enter());

        static void Enter()
        {
            Gate.HoldFor(0.2f, "zen event");
            Places.Enter(zenEvent);
        }
    }

    public void OpenGoldenTileTournament() => APIManager.InternetChecker(_ =>
    {
        if (GoldenTileTournament.PlayerIsParticipating)
            Places.Enter(golden_tile_tournament);
        else
            Open(E_ScreenName.GoldenTileIntroPopup);
    });

    public void OpenClubTournament()
    {
        if (!Club.IsPlayerInAClub)
            Open(E_ScreenName.ClubTournamentIntroPopup);
        else if (!ClubTournament.WasInAClubBefore)
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.your_score_doesnt_count);
        else
            APIManager.InternetChecker(_ =>
            {
                if (ClubTournament.PlayerIsParticipating)
                    Places.Enter(club_tournament);
                else
                    Open(E_ScreenName.ClubTournamentIntroPopup);
            });
    }
}
