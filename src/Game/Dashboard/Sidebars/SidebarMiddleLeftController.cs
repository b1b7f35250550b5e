using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>The left column: buttons of the live events, in the order of <see cref="SocialEventsManager"/>.</summary>
public sealed class SidebarMiddleLeftController : SideColumn
{
    private readonly Dictionary<E_SocialEvent, DashboardButtonController> _buttons = [];

    protected override IEnumerable<DashboardButtonController> Buttons => _buttons.Values;

    public IReadOnlyList<DashboardButtonController> CurrentMiddleLeftButtons => DisplayedButtons;

    /// <summary>Buttons of the golden tile tournament and the club tournament. Null if this column has none.</summary>
    public GTTAndClubButtonsController? TournamentButtons => _buttons.Values.OfType<GTTAndClubButtonsController>().FirstOrDefault();

    protected override void OnCreated()
    {
        base.OnCreated();
        AddButton(E_SocialEvent.zenEvent, new ZenEventButtonController(OpenZenEvent));
        AddButton(E_SocialEvent.goldenTileTournament, new GTTAndClubButtonsController(OpenGoldenTileTournament, OpenClubTournament));
    }

    /// <summary>Adds the button of an event. Events without a button aren't shown.</summary>
    public void AddButton(E_SocialEvent socialEvent, DashboardButtonController button) =>
        _buttons[socialEvent] = Rect.AddRect($"{socialEvent}").Add(button);

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Listen(SocialEventsManager.SocialEventsToDisplayChanged, ButtonControllersDisplayedListChanged);
    }

    /// <summary>
    /// Updates the buttons, and then starts a tutorial if one is due. The tutorial about a new event must come before the next level, otherwise the golden
    /// tiles of that level wouldn't count.
    /// </summary>
    protected override IEnumerator<Wait> C_UpdateUIElements(E_CurrentGameState previous, E_CurrentGameState current)
    {
        yield return Wait.For(base.C_UpdateUIElements(previous, current));
        if (current == dashboard)
            Tutorials.CheckForDashboardButtonTutorial();
    }

    protected override IEnumerable<DashboardButtonController> SelectButtons(E_CurrentGameState state) =>
        SocialEventsManager.Instance.SocialEventsDisplayed.Where(_buttons.ContainsKey).Select(socialEvent => _buttons[socialEvent]);

    /// <summary>Returns the button of an event. Null while the event isn't displayed.</summary>
    public UIRect? GetButton(E_SocialEvent socialEvent) =>
        _buttons.TryGetValue(socialEvent, out var button) && DisplayedButtons.Contains(button) ? button.Rect : null;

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

    private static void OpenScreen(E_ScreenName screen) => ScreensManager.Instance?.ShowScreen(screen);
}
