namespace Morvane.Game;

/// <summary>
/// Base class for the screens of the two tournaments, between players and between clubs, which end at the same time.
/// Until the end, the screen shows a countdown. After it, the screen shows the results once, and a button to continue.
/// </summary>
public abstract class TournamentScreen : ScreenBase
{
    private const float FootHeight = 286;

    private CanvasGroup _content = null!;
    private LoaderController _loader = null!;
    private Label _timeLeft = null!;
    private UIRect _clock = null!;

    /// <summary>Container of the rankings. It becomes lower to make room for the <see cref="Foot"/>.</summary>
    protected UIRect Sheet { get; set; } = null!;

    /// <summary>Area below the results, with the button to leave them.</summary>
    protected UIRect Foot { get; private set; } = null!;

    protected abstract Tournament Tournament { get; }

    /// <summary>Builds the screen, except for the <see cref="Foot"/>. Has to set <see cref="Sheet"/> and to call <see cref="AddTime"/>.</summary>
    protected abstract void BuildTournament(UIRect content);

    /// <summary>Requests the results from the server if the player hasn't collected them yet, otherwise the rankings.</summary>
    protected abstract void Ask();

    /// <summary>Shows the server's response.</summary>
    protected abstract void ShowTournament();

    protected abstract void ContinueButtonPressed();

    protected override void Build(UIRect page)
    {
        var content = page.AddRect("Tournament").Fill();
        _content = content.Add<CanvasGroup>();
        BuildTournament(content);
        Foot = content.AddRect("Foot").At(0, 2688 - FootHeight, 1242, FootHeight).Pin(Side.Bottom);
        Foot.AddPebble(Look.Jade, Text("continue_upper"), ContinueButtonPressed, size: 84).At(311, 44, 620, 184);
        _loader = page.AddLoader();
    }

    protected void AddTime(Row row)
    {
        var time = row.AddPill("", Picture.clock);
        (_timeLeft, _clock) = (time.Label, time.Icon!.Rect);
    }

    protected override void OnEnabled()
    {
        Hear(GoldenTileTournamentSO.TournamentTicked, UpdateTimer);
        Hear(GoldenTileTournamentSO.TournamentFinished, UpdateTimer);
    }

    protected void AskAndWait()
    {
        _loader.StartLoader(0.3f);
        (_content.Alpha, Foot.Active) = (0, false);
        // Stop the countdown after the end of the tournament. Otherwise it would close the screen before the results arrive.
        _clock.Active = LocalTime.SecondsUntil(Tournament.End) > 0;
        TakeButtons();
        Ask();
    }

    protected void InitializeScreen()
    {
        if (!isScreenOpen)
            return;
        _loader.StopLoader();
        ShowTournament();
        _content.FadeTo(1, 0.2f).On(this);
    }

    protected void InitializeScreenOrShowPopupIfEmptyResponse(bool isEmptyResponse)
    {
        if (!isEmptyResponse)
            InitializeScreen();
        else if (isScreenOpen)
        {
            _loader.StopLoader();
            GiveButtonsBack();
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.empty_tournament_response);
        }
    }

    /// <summary>Opens the window with the results after a delay, so that the player can see the final rankings first.</summary>
    protected void ShowResultIn(float delay, E_ScreenName window) => App.Tasks.Call(delay, () =>
    {
        Foot.Active = true;
        GiveButtonsBack();
        SocialEventsManager.Instance.UpdateSocialEventsToDisplay();
        if (isScreenOpen)
            ScreensManager.Instance!.ShowScreen(window);
    }, Object);

    protected void ShowTime(bool finished)
    {
        _clock.Active = !finished;
        Sheet.OffsetMin = Sheet.OffsetMin with { Y = finished ? FootHeight : 0 };
        if (finished)
            _timeLeft.Text = Text("finished_upper");
        else
            UpdateTimer();
    }

    private void UpdateTimer()
    {
        if (!isScreenOpen || !_clock.Active)
            return;
        _timeLeft.Text = LocalTime.Countdown(Tournament.End);
        if (LocalTime.SecondsUntil(Tournament.End) <= 0)
            LeaveScreen();
    }

    protected static void LeaveScreen() => Places.Leave();
}
