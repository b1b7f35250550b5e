using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

// Creates the buttons of the live events, and opens the event or its introduction when one is tapped.
public sealed partial class SidebarMiddleLeftController
{
    protected override void OnCreated()
    {
        base.OnCreated();
        AddButton(E_SocialEvent.zenEvent, new ZenEventButtonController(OpenZenEvent));
        AddButton(E_SocialEvent.goldenTileTournament, new GTTAndClubButtonsController(OpenGoldenTileTournament, OpenClubTournament));
    }

    private static void OpenScreen(E_ScreenName screen) => ScreensManager.Instance?.ShowScreen(screen);

    public void OpenZenEvent()
    {
        if (ZenEvent.CanBeShownOffline)
            Enter();
        else
            APIManager.InternetChecker(_ => Enter());

        static void Enter()
        {
            ButtonLock.HoldFor(0.2f, "zen event");
            Places.Enter(zenEvent);
        }
    }

    public void OpenGoldenTileTournament() => APIManager.InternetChecker(_ =>
    {
        if (GoldenTileTournament.PlayerIsParticipating)
            Places.Enter(golden_tile_tournament);
        else
            OpenScreen(E_ScreenName.GoldenTileIntroPopup);
    });

    public void OpenClubTournament()
    {
        if (!Club.IsPlayerInAClub)
            OpenScreen(E_ScreenName.ClubTournamentIntroPopup);
        else if (!ClubTournament.WasInAClubBefore)
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.your_score_doesnt_count);
        else
            APIManager.InternetChecker(_ =>
            {
                if (ClubTournament.PlayerIsParticipating)
                    Places.Enter(club_tournament);
                else
                    OpenScreen(E_ScreenName.ClubTournamentIntroPopup);
            });
    }
}
