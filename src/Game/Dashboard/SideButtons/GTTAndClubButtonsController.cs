namespace Morvane.Game;

/// <summary>Buttons of the golden tile tournament (GTT) and the club tournament, one above the other. The side column treats them as one button.</summary>
public sealed class GTTAndClubButtonsController(Action openPlayerTournament, Action openClubTournament) : DashboardButtonController
{
    /// <summary>Vertical distance of each button from the centre while both are visible.</summary>
    public const float Y_OFFSET = 150.5f;

    private TaskSlot _statusChangeTask = null!;

    public TournamentButtonController goldenTileTournamentButtonController { get; private set; } = null!;
    public TournamentButtonController clubTournamentButtonController { get; private set; } = null!;

    /// <summary>Button of the club tournament. Null while it isn't displayed.</summary>
    public UIRect? clubTournamentRT => Tournaments.ClubTournamentShouldBeDisplayed ? clubTournamentButtonController.Rect : null;

    protected override void OnCreated()
    {
        base.OnCreated();
        _statusChangeTask = new TaskSlot(App);
        // Keep this object always visible. Only the two buttons inside are shown and hidden.
        Object.Active = true;
        Object.LocalScale = new(1);
    }

    protected override void Build()
    {
        goldenTileTournamentButtonController = Rect.AddRect("GoldenTileTournament").Centred()
            .Add(new TournamentButtonController(E_TournamentType.GoldenTilesTournament, Picture.golden_tile, openPlayerTournament));
        clubTournamentButtonController = Rect.AddRect("ClubTournament").Centred()
            .Add(new TournamentButtonController(E_TournamentType.ClubTournament, Picture.club, openClubTournament));
    }

    protected override void OnEnabled()
    {
        Listen(APIManager.OnGameGotConnected, ShowAsOnline);
        Listen(APIManager.OnGameGotDisconnected, ShowAsOffline);
        Listen(TournamentsSO.PositionsReceived, ShowLatePositions);
        Listen(ClubChatAPI.OnPlayerWasKicked, SetButton);
    }

    /// <summary>
    /// Shows the new ranks if they arrive after the animation of the level's result, e.g. because the player has skipped it. Otherwise, that animation
    /// shows them.
    /// </summary>
    private void ShowLatePositions()
    {
        if (GameManager.CurrentGameState is not (E_CurrentGameState.game_result_final or E_CurrentGameState.dashboard))
            return;
        GoldenTilesAnimation.ShowNewPositions(this);
        // A button with the results of an earlier tournament must not show a rank.
        SetButton();
    }

    protected override void OnStart() => SetOnlineStatus(APIManager.IsConnected);

    private void ShowAsOnline() => AnimateOnlineStatus(true);
    private void ShowAsOffline() => AnimateOnlineStatus(false);

    private void SetOnlineStatus(bool online)
    {
        goldenTileTournamentButtonController.SetOnlineStatus(online);
        clubTournamentButtonController.SetOnlineStatus(online);
    }

    /// <summary>
    /// Hides both buttons, and shows them again with the new connection status. Offline buttons are grey, and don't show the player's rank.
    /// </summary>
    private void AnimateOnlineStatus(bool isOnline)
    {
        var isShownAsOnline = !goldenTileTournamentButtonController.IsOffline;
        if (isOnline != isShownAsOnline)
            _statusChangeTask.Run(C_AnimateOnlineStatus, owner: Object);
    }

    private IEnumerator<Wait> C_AnimateOnlineStatus()
    {
        TournamentButtonController[] buttons = [goldenTileTournamentButtonController, clubTournamentButtonController];
        var shownButtons = Array.FindAll(buttons, static button => button.Animation.IsShown);
        foreach (var button in shownButtons)
            button.Animation.Show(false);
        if (shownButtons.Length > 0)
            yield return Wait.Seconds(0.5f);
        // Read the status again, because the connection to the built-in server may already be back.
        SetOnlineStatus(APIManager.IsConnected);
        SidebarsManager.Instance?.sidebarMiddleLeftController.ButtonControllersDisplayedListChanged();
    }

    /// <summary>Shows the buttons of the tournaments that should be displayed, or hides both buttons. Only uses the first argument.</summary>
    public override void ShowButton(bool show, float yPos = 0, bool setButton = true)
    {
        var showsPlayers = show && Tournaments.GoldenTournamentShouldBeDisplayed;
        var showsClubs = show && Tournaments.ClubTournamentShouldBeDisplayed;
        var offset = showsPlayers && showsClubs ? Y_OFFSET : 0;
        Show(goldenTileTournamentButtonController, show, showsPlayers, offset);
        Show(clubTournamentButtonController, show, showsClubs, -offset);
    }

    /// <summary>
    /// Shows or hides one of the two buttons. A button that disappears stays in its place. If it moved to the centre, it would overlap the other button,
    /// which moves there.
    /// </summary>
    private void Show(TournamentButtonController button, bool isColumnShown, bool shouldBeShown, float y)
    {
        var isShown = button.Animation.IsShown && button.Object.ActiveInTree;
        if (shouldBeShown)
        {
            button.SetButton();
            App.Tweens.Kill(button);
            if (isShown)
                button.Rect.MoveAnchoredYTo(y, 0.25f).SetEase(Ease.InOutSine).SetTarget(button);
            else
            {
                button.Rect.AnchoredPosition = button.Rect.AnchoredPosition with { Y = y };
                button.Object.Active = true;
                button.Animation.Show(true);
            }
        }
        else if (isShown)
            button.Animation.Show(false);
        else if (!isColumnShown && !button.Animation.IsDisappearing)
            button.Object.Active = false;
    }

    public override void SetButton()
    {
        goldenTileTournamentButtonController.SetButton();
        clubTournamentButtonController.SetButton();
    }

    /// <summary>Shows the buttons beside the result of a level, with light behind those that will show a better rank.</summary>
    public void ShowTournamentIcons()
    {
        ShowButton(true);
        goldenTileTournamentButtonController.SunrayAnimation(GoldenTileTournament.PlayerHasReachedNewPosition);
        clubTournamentButtonController.SunrayAnimation(ClubTournament.PlayerHasReachedNewPosition);
    }
}
