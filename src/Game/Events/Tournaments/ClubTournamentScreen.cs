namespace Morvane.Game;

/// <summary>Screen of the club tournament, with the ranking of the clubs and the contribution of each member of the player's club.</summary>
public sealed class ClubTournamentScreen : TournamentScreen
{
    private Label _header = null!;
    private Tabs _tabs = null!;
    private RankingList<ClubTournamentRankingsItem, ClubTournamentRankingsCellView> _rankings = null!;
    private RankingList<ClubTournamentClubmateItem, ClubTournamentClubmateCellView> _clubmates = null!;

    protected override Gradient BackgroundTint => Backdrop.Mist;
    protected override Tournament Tournament => ClubTournament;

    protected override void BuildTournamentContent(UIRect content)
    {
        content.AddRibbon(Text("club_tournament_upper")).At(241, 104, 760);
        AddTimeLeftLabel(content.AddRow().Centred(621, 328, 1000, 90));
        _header = content.AddRow().Centred(621, 436, 1100, 84).AddPill("", isDark: true).Label;
        var paper = content.AddTabbedPage(520, [Text("rankings_upper"), Text("clubmates_upper")], SelectClubTournamentTab);
        _tabs = paper.Tabs;
        RankingsContainer = paper.Rect.AddRect("Lists").Fill();
        _rankings = RankingsContainer.AddRankingList<ClubTournamentRankingsItem, ClubTournamentRankingsCellView>(26);
        _clubmates = RankingsContainer.AddRankingList<ClubTournamentClubmateItem, ClubTournamentClubmateCellView>(26);
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Listen(TournamentsAPI.ClubTournamentDataReceived, InitializeScreen);
        Listen(TournamentsAPI.ClubTournamentResultReceived, InitializeScreenOrShowPopupIfEmptyResponse);
    }

    protected override void OnVisibilityChanged(bool open)
    {
        if (open)
            LoadData();
    }

    protected override void RequestData()
    {
        if (ClubTournament.HasPendingRewards)
            APIManager.TournamentAPI.ClubTournamentResult(instantClaim: false);
        else
            APIManager.TournamentAPI.ClubTournament();
    }

    protected override void ShowTournament()
    {
        var isNew = ClubTournament.TryClaimTournamentResult();
        UpdateFinishedState(ClubTournament.HasPendingRewards);
        ShowSelectedTab();
        // If the player has already seen the results, show the continue button now. For new results, it appears together with the result window.
        Footer.Active = !isNew && ClubTournament is { HasPendingRewards: true, PlayerHasCompletedTournament: true };
        if (isNew)
            ShowResultWindowAfter(0.5f, E_ScreenName.ClubTournamentEndPopup);
        else
            UnlockButtons();
        if (!ClubTournament.WasInAClubBefore || ClubTournament.PlayersScoreWontCount)
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.your_score_doesnt_count);
        ClubTournament.PlayersScoreWontCount = false;
    }

    private void SelectClubTournamentTab(int tab)
    {
        (ClubTournament.CurrentScreenTab, ClubTournament.ClubRankingsNormalizedPosition) = ((E_ClubTournamentScreenTab)Math.Clamp(tab, 0, 1), 0);
        ShowSelectedTab();
    }

    private void ShowSelectedTab()
    {
        var showsClubs = ClubTournament.CurrentScreenTab == E_ClubTournamentScreenTab.Rankings;
        _tabs.SelectedIndex = (int)ClubTournament.CurrentScreenTab;
        _header.Text = Text("club_tournament_screen_message", ("members_amount", ClubTournament.ClubmatesList.Count));
        _rankings.Show(showsClubs ? ClubTournament.RankingsList : [], static club => club.isSelfClub, ClubTournament.ClubRankingsNormalizedPosition);
        _clubmates.Show(showsClubs ? [] : ClubTournament.ClubmatesList, static mate => mate.isSelf, ClubTournament.ClubRankingsNormalizedPosition);
        (_rankings.Object.Active, _clubmates.Object.Active) = (showsClubs, !showsClubs);
        if (!ClubTournament.HasPendingRewards && ClubTournament.RankingsList.Find(static club => club.isSelfClub) is { } own)
            ClubTournament.SetCurrentPosition(own.position);
    }

    /// <summary>Leaves the screen. Called by both the back button and the button below the results.</summary>
    public static void Leave()
    {
        if (ClubTournament is { HasPendingRewards: true, PlayerHasCompletedTournament: true })
            ClubTournament.CheckIfTheresAnewTournamentToStart();
        LeaveScreen();
    }

    protected override void ContinueButtonPressed() => Leave();
}
