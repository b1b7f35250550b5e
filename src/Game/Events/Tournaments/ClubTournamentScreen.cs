namespace Morvane.Game;

/// <summary>Screen of the club tournament, with the ranking of the clubs and the contribution of each member of the player's club.</summary>
public sealed class ClubTournamentScreen : TournamentScreen
{
    private Label _memberCountLabel = null!;
    private Tabs _tabs = null!;
    private RankingList<ClubTournamentRankingsItem, ClubTournamentRankingsCellView> _rankings = null!;
    private RankingList<ClubTournamentClubmateItem, ClubTournamentClubmateCellView> _clubmates = null!;

    protected override Gradient BackgroundTint => Backdrop.Mist;
    protected override Tournament Tournament => ClubTournament;

    /// <summary>Whether the player has seen the results of the finished tournament, but hasn't left them yet.</summary>
    private static bool HasSeenResults => ClubTournament.HasPendingRewards && ClubTournament.PlayerHasCompletedTournament;

    protected override void BuildTournamentContent(UIRect content)
    {
        content.AddRibbon(Text("club_tournament_upper")).At(241, 104, 760);
        AddTimeLeftLabel(content.AddRow().Centred(621, 328, 1000, 90));
        _memberCountLabel = content.AddRow().Centred(621, 436, 1100, 84).AddPill("", isDark: true).Label;
        var tabbedPage = content.AddTabbedPage(520, [Text("rankings_upper"), Text("clubmates_upper")], SelectClubTournamentTab);
        _tabs = tabbedPage.Tabs;
        RankingsContainer = tabbedPage.Rect.AddRect("Lists").Fill();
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
        var hasNewResults = ClubTournament.TryClaimTournamentResult();
        UpdateFinishedState(ClubTournament.HasPendingRewards);
        _memberCountLabel.Text = Text("club_tournament_screen_message", ("members_amount", ClubTournament.ClubmatesList.Count));
        ShowSelectedTab();
        StoreSeenPosition();
        if (hasNewResults)
        {
            // The footer appears together with the result window.
            Footer.Active = false;
            ShowResultWindowAfter(0.5f, E_ScreenName.ClubTournamentEndPopup);
        }
        else
        {
            Footer.Active = HasSeenResults;
            UnlockButtons();
        }
        InformPlayerIfScoreDoesntCount();
    }

    private void SelectClubTournamentTab(int tab)
    {
        ClubTournament.CurrentScreenTab = (E_ClubTournamentScreenTab)tab;
        ClubTournament.ClubRankingsNormalizedPosition = 0;
        ShowSelectedTab();
    }

    private void ShowSelectedTab()
    {
        _tabs.SelectedIndex = (int)ClubTournament.CurrentScreenTab;
        var showsClubs = ClubTournament.CurrentScreenTab == E_ClubTournamentScreenTab.Rankings;
        // The hidden list needs no rows.
        List<ClubTournamentRankingsItem> clubs = showsClubs ? ClubTournament.RankingsList : [];
        List<ClubTournamentClubmateItem> clubmates = showsClubs ? [] : ClubTournament.ClubmatesList;
        _rankings.Show(clubs, static club => club.isSelfClub, ClubTournament.ClubRankingsNormalizedPosition);
        _clubmates.Show(clubmates, static mate => mate.isSelf, ClubTournament.ClubRankingsNormalizedPosition);
        _rankings.Object.Active = showsClubs;
        _clubmates.Object.Active = !showsClubs;
    }

    /// <summary>Stores the club's position in the current tournament. From now on, only a better position counts as new.</summary>
    private static void StoreSeenPosition()
    {
        var ownClub = ClubTournament.RankingsList.Find(static club => club.isSelfClub);
        if (ownClub is not null && !ClubTournament.HasPendingRewards)
            ClubTournament.SetCurrentPosition(ownClub.position);
    }

    private static void InformPlayerIfScoreDoesntCount()
    {
        if (!ClubTournament.WasInAClubBefore || ClubTournament.PlayersScoreWontCount)
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.your_score_doesnt_count);
        ClubTournament.PlayersScoreWontCount = false;
    }

    protected override void ContinueButtonPressed() => Leave();

    /// <summary>Leaves the screen. Called by both the back button and the button below the results.</summary>
    public static void Leave()
    {
        if (HasSeenResults)
            ClubTournament.CheckIfTheresAnewTournamentToStart();
        LeaveScreen();
    }
}
