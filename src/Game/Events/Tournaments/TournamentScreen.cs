namespace Morvane.Game;

/// <summary>
/// Base class of the screens for the player tournament and the club tournament, which end at the same time. The screen shows a countdown until the
/// end, and then the results with a button to continue.
/// </summary>
public abstract class TournamentScreen : ScreenBase
{
    private const float FooterHeight = 286;

    private CanvasGroup _content = null!;

    /// <summary>Loading animation.</summary>
    private LoaderController _loader = null!;
    private Label _timeLeftLabel = null!;

    /// <summary>Icon beside the time left.</summary>
    private UIRect _clock = null!;

    /// <summary>Whether the screen shows the time left, with a clock beside it. It closes when the time is up.</summary>
    private bool IsCountingDown
    {
        get;
        set
        {
            field = value;
            _clock.Active = value;
        }
    }

    /// <summary>Container of the rankings. It shrinks to make room for the <see cref="Footer"/>.</summary>
    protected UIRect RankingsContainer { get; set; } = null!;

    /// <summary>Area below the results, with the button to continue.</summary>
    protected UIRect Footer { get; private set; } = null!;

    protected abstract Tournament Tournament { get; }

    /// <summary>
    /// Builds everything except the <see cref="Footer"/>. Must set <see cref="RankingsContainer"/> and call <see cref="AddTimeLeftLabel"/>.
    /// </summary>
    protected abstract void BuildTournamentContent(UIRect content);

    /// <summary>Requests the results from the server if the player hasn't collected them yet, otherwise the rankings.</summary>
    protected abstract void RequestData();

    /// <summary>Shows the rankings or results that the server has sent. If it can't be reached, shows the last ones.</summary>
    protected abstract void ShowTournament();

    /// <summary>
    /// Called when the player presses the button below the results. In the golden tile tournament, also called when the player goes back from them.
    /// </summary>
    protected abstract void ContinueButtonPressed();

    protected override void Build(UIRect page)
    {
        var content = page.AddRect("Tournament").Fill();
        _content = content.Add<CanvasGroup>();
        BuildTournamentContent(content);
        Footer = content.AddRect("Foot").At(0, 2688 - FooterHeight, 1242, FooterHeight).Pin(Side.Bottom);
        Footer.AddButton(Theme.Jade, Text("continue_upper"), ContinueButtonPressed, fontSize: 84).At(311, 44, 620, 184);
        _loader = page.AddLoader();
    }

    protected void AddTimeLeftLabel(Row row)
    {
        var time = row.AddPill("", Picture.clock);
        _timeLeftLabel = time.Label;
        _clock = time.Icon!.Rect;
    }

    protected override void OnEnabled()
    {
        Listen(GoldenTileTournamentSO.TournamentTicked, UpdateTimer);
        Listen(GoldenTileTournamentSO.TournamentFinished, UpdateTimer);
    }

    protected void LoadData()
    {
        _loader.StartLoader(0.3f);
        _content.Alpha = 0;
        Footer.Active = false;
        // Stop the countdown after the end of the tournament. Otherwise it would close the screen before the results arrive.
        IsCountingDown = LocalTime.GetSecondsUntil(Tournament.EndDate) > 0;
        LockButtons();
        RequestData();
    }

    protected void InitializeScreen()
    {
        if (!isScreenOpen)
            return;
        _loader.StopLoader();
        ShowTournament();
        _content.FadeTo(1, 0.2f).SetTarget(this);
    }

    /// <summary>Shows the tournament. If the server's response was empty, shows an error message instead.</summary>
    protected void InitializeScreenOrShowPopupIfEmptyResponse(bool isEmptyResponse)
    {
        if (!isEmptyResponse)
            InitializeScreen();
        else if (isScreenOpen)
        {
            _loader.StopLoader();
            UnlockButtons();
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.empty_tournament_response);
            // The server has no results for the player, e.g. because they have left the club that took part. Update the player's data, otherwise the
            // dashboard would keep offering these results.
            APIManager.RequestUserReloadIfItIsNotInTheQueue();
        }
    }

    /// <summary>Opens the window with the results after a delay, so that the player can see the final rankings first.</summary>
    protected void ShowResultWindowAfter(float seconds, E_ScreenName window) => App.Tasks.RunDelayed(seconds, () => ShowResultWindow(window), Object);

    private void ShowResultWindow(E_ScreenName window)
    {
        Footer.Active = true;
        UnlockButtons();
        SocialEventsManager.Instance.UpdateSocialEventsToDisplay();
        if (isScreenOpen)
            ScreensManager.Instance!.ShowScreen(window);
    }

    /// <summary>Shows the time left or, after the tournament, makes room for the footer.</summary>
    protected void UpdateFinishedState(bool isFinished)
    {
        IsCountingDown = !isFinished;
        var spaceForFooter = isFinished ? FooterHeight : 0;
        RankingsContainer.OffsetMin = RankingsContainer.OffsetMin with { Y = spaceForFooter };
        if (isFinished)
            _timeLeftLabel.Text = Text("finished_upper");
        else
            UpdateTimer();
    }

    /// <summary>Updates the time left. Leaves the screen when the time is up.</summary>
    private void UpdateTimer()
    {
        if (!isScreenOpen || !IsCountingDown)
            return;
        _timeLeftLabel.Text = LocalTime.FormatTimeLeft(Tournament.EndDate);
        if (LocalTime.GetSecondsUntil(Tournament.EndDate) <= 0)
            LeaveScreen();
    }

    protected static void LeaveScreen() => Places.Leave();
}
