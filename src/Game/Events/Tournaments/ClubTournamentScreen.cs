using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The tournament of the clubs: how they stand, and what each member of the player's own has done for it.</summary>
public sealed class ClubTournamentScreen : ScreenBase
{
    private const float FootHeight = 286;

    private UIRect _content = null!, _clock = null!, _sheet = null!, _foot = null!;
    private Label _timeLeft = null!, _header = null!;
    private Tabs _tabs = null!;
    private RankingList<ClubTournamentRankingsItem, ClubTournamentRankingsCellView> _rankings = null!;
    private RankingList<ClubTournamentClubmateItem, ClubTournamentClubmateCellView> _clubmates = null!;
    private LoaderController _loader = null!;

    private static MasterCanvasManager Gate => MasterCanvasManager.Instance!;

    protected override Visual BuildUnderlay(UIRect canvas) => canvas.AddRect("Underlay").Fill().Add(new Backdrop(Backdrop.Mist));

    protected override void Build(UIRect page)
    {
        page.AddRibbon(Text("club_tournament_upper")).At(241, 104, 760);
        _content = page.AddRect("Tournament").Fill();
        var time = _content.AddRow().Centred(621, 328, 1000, 90).AddPill("", Picture.clock);
        (_timeLeft, _clock) = (time.Object.GetAll<Label>()[0], time.Object.GetAll<Image>()[^1].Rect);
        _header = _content.AddRow().Centred(621, 436, 1100, 84).AddPill("", dark: true).Object.GetAll<Label>()[0];
        var paper = _content.AddTabbedPage(520, [Text("rankings_upper"), Text("clubmates_upper")], SelectClubTournamentTab);
        _tabs = paper.Tabs;
        _sheet = paper.Rect.AddRect("Lists").Fill();
        _rankings = _sheet.AddRankingList<ClubTournamentRankingsItem, ClubTournamentRankingsCellView>(26);
        _clubmates = _sheet.AddRankingList<ClubTournamentClubmateItem, ClubTournamentClubmateCellView>(26);
        _foot = _content.AddRect("Foot").At(0, 2688 - FootHeight, 1242, FootHeight).Pin(Engine.Side.Bottom);
        _foot.AddPebble(Look.Jade, Text("continue_upper"), ContinueButton, size: 84).At(311, 44, 620, 184);
        _loader = page.AddRect("Loader").Sized(700, 120).Centred().Add<LoaderController>();
    }

    protected override void OnEnabled()
    {
        Hear(TournamentsAPI.ClubTournamentDataReceived, InitializeScreen);
        Hear(TournamentsAPI.ClubTournamentResultReceived, InitializeScreenOrShowPopupIfEmptyResponse);
        Hear(GoldenTileTournamentSO.TournamentTicked, UpdateTimer);
        Hear(GoldenTileTournamentSO.TournamentFinished, UpdateTimer);
    }

    public override void ShowScreen(bool open)
    {
        if (open == isScreenOpen)
            return;
        base.ShowScreen(open);
        if (!open)
            return;
        _loader.StartLoader(0.3f);
        _content.Active = _foot.Active = false;
        Gate.KillCanvasInteractionByTime();
        Gate.EnableCanvasInteraction(false);
        if (ClubTournament.HasPendingRewards)
            APIManager.TournamentAPI.ClubTournamentResult(instantClaim: false);
        else
            APIManager.TournamentAPI.ClubTournament();
    }

    private void InitializeScreenOrShowPopupIfEmptyResponse(bool isEmptyResponse)
    {
        if (!isEmptyResponse)
            InitializeScreen();
        else if (isScreenOpen)
        {
            _loader.StopLoader();
            Gate.EnableCanvasInteraction(true);
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.empty_tournament_response, LeaveScreen);
        }
    }

    private void InitializeScreen()
    {
        if (!isScreenOpen)
            return;
        _loader.StopLoader();
        _content.Active = true;
        var isNew = ClubTournament.TakeTournamentResult();
        ShowTime(ClubTournament.HasPendingRewards);
        ShowTab();
        // Who has seen the results before only has to leave them.
        _foot.Active = !isNew && ClubTournament is { HasPendingRewards: true, PlayerHasCompletedTournament: true };
        if (isNew)
            App.Tasks.Call(0.5f, ShowResult, Object);
        else
            Gate.EnableCanvasInteraction(true);
        if (!ClubTournament.WasInAClubBefore || ClubTournament.PlayersScoreWontCount)
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.your_score_doesnt_count);
        ClubTournament.PlayersScoreWontCount = false;
    }

    private void ShowResult()
    {
        _foot.Active = true;
        Gate.EnableCanvasInteraction(true);
        SocialEventsManager.Instance.UpdateSocialEventsToDisplay();
        if (isScreenOpen)
            ScreensManager.Instance!.ShowScreen(E_ScreenName.ClubTournamentEndPopup);
    }

    private void ShowTime(bool finished)
    {
        _clock.Active = !finished;
        _sheet.OffsetMin = _sheet.OffsetMin with { Y = finished ? FootHeight : 0 };
        if (finished)
        {
            _timeLeft.Text = Text("finished_upper");
            return;
        }
        UpdateTimer();
    }

    /// <summary>It ends with the tournament of the players.</summary>
    private void UpdateTimer()
    {
        if (!isScreenOpen || !_clock.Active)
            return;
        var seconds = LocalTime.SecondsUntil(GoldenTileTournament.TournamentEndDate);
        _timeLeft.Text = Notation.ShortDate(seconds);
        if (seconds <= 0)
            LeaveScreen();
    }

    private void SelectClubTournamentTab(int tab)
    {
        (ClubTournament.CurrentScreenTab, ClubTournament.ClubRankingsNormalizedPosition) = ((E_ClubTournamentScreenTab)Math.Clamp(tab, 0, 1), 0);
        ShowTab();
    }

    private void ShowTab()
    {
        var showsClubs = ClubTournament.CurrentScreenTab == E_ClubTournamentScreenTab.Rankings;
        _tabs.Chosen = (int)ClubTournament.CurrentScreenTab;
        _header.Text = Text("club_tournament_screen_message", ("members_amount", ClubTournament.ClubmatesList.Count));
        _rankings.Show(showsClubs ? ClubTournament.RankingsList : [], static club => club.isSelfClub, ClubTournament.ClubRankingsNormalizedPosition);
        _clubmates.Show(showsClubs ? [] : ClubTournament.ClubmatesList, static mate => mate.isSelf, ClubTournament.ClubRankingsNormalizedPosition);
        (_rankings.Object.Active, _clubmates.Object.Active) = (showsClubs, !showsClubs);
        if (!ClubTournament.HasPendingRewards && ClubTournament.RankingsList.Find(static club => club.isSelfClub) is { } own)
            ClubTournament.SetCurrentPosition(own.position);
    }

    private static void LeaveScreen()
    {
        GameManager.Instance.UndoQueuqueGameState();
        ScreensManager.Instance!.CloseCurrentScreen();
    }

    /// <summary>What every way out of the screen does.</summary>
    public static void Leave()
    {
        if (ClubTournament is { HasPendingRewards: true, PlayerHasCompletedTournament: true })
            ClubTournament.CheckIfTheresAnewTournamentToStart();
        LeaveScreen();
    }

    private void ContinueButton() => Leave();
}
