namespace Morvane.Game;

public enum E_GoldenTileTournamentScreenMode { Active, Finished }

/// <summary>The tournament of the players: its rivals, the crowns of the season, and in the end what it has brought.</summary>
public sealed partial class GoldenTileTournamentScreen : TournamentScreen
{
    private TaskSlot _flowersAnimation = null!;

    /// <summary>The player comes back from a profile that he opened here.</summary>
    private bool _profileScreenWasBefore;

    /// <summary>Where the player stood when he looked last.</summary>
    private int _seenPosition;

    /// <summary>None before it was opened for the first time.</summary>
    public static GoldenTileTournamentScreen? Instance { get; private set; }

    public E_GoldenTileTournamentScreenMode ScreenMode { get; private set; }
    public UIRect FlowersIcon => _crowns.FlowersIcon;

    protected override Tournament Tournament => GoldenTileTournament;

    /// <summary>The bolts can be bought once in each tournament.</summary>
    private static bool ShowsOffer => Tournaments.GoldenTileTournamentActive
        && GoldenTileTournament is { HasPendingRewards: false, HasPurchasedBoltsOffer: false } && ScreensManager.Instance!.Has(E_ScreenName.Shop);

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Instance = this;
        Hear(TournamentsAPI.GoldenTournamentDataReceived, InitializeScreen);
        Hear(TournamentsAPI.GoldenTournamentResultReceived, InitializeScreenOrShowPopupIfEmptyResponse);
        Hear(GameManager.GameStateChanged, CheckForProfileScreen);
    }

    private void CheckForProfileScreen(E_CurrentGameState previous, E_CurrentGameState current) =>
        _profileScreenWasBefore |= (previous, current) is (E_CurrentGameState.profile, E_CurrentGameState.golden_tile_tournament);

    protected override void OnShown(bool open)
    {
        if (!open)
        {
            _flowersAnimation.Kill();
            return;
        }
        if (_profileScreenWasBefore)
        {
            InitializeScreen();
            return;
        }
        ScreenMode = E_GoldenTileTournamentScreenMode.Active;
        AskAndWait();
    }

    protected override void Ask()
    {
        if (GoldenTileTournament.HasPendingRewards)
            APIManager.TournamentAPI.GoldenTournamentResult(instantClaim: false);
        else
            APIManager.TournamentAPI.GoldenTournament();
    }

    protected override void ShowTournament()
    {
        _profileScreenWasBefore = false;
        // Results that did not come are asked for at the next opening: until then the last rankings are all there is.
        var isNew = GoldenTileTournament.TakeTournamentResult();
        if (isNew)
            ScreenMode = E_GoldenTileTournamentScreenMode.Finished;
        var finished = ScreenMode == E_GoldenTileTournamentScreenMode.Finished;
        ShowSeason(finished && GoldenTileTournament.EndedSeason.Length > 0 ? GoldenTileTournament.EndedSeason : GoldenTileTournament.CurrentSeason);
        ShowTime(finished || GoldenTileTournament.HasPendingRewards);
        ShowRankings(finished);
        if (isNew)
            ShowResultIn(1, E_ScreenName.GoldenTileTournamentEnd);
        else
        {
            Foot.Active = finished;
            GiveButtonsBack();
        }
    }

    private void ShowSeason(string season)
    {
        _title.Text = Text($"{season}_season_upper");
        _dates.Text = Text("tournament_duration_date_format",
            ("start_month", LocalizationManager.GetShortMonthTranslation(GoldenTileTournament.SeasonStartDate.Month)),
            ("end_month", LocalizationManager.GetShortMonthTranslation(GoldenTileTournament.SeasonEndDate.Month)),
            ("start_day", GoldenTileTournament.SeasonStartDate.Day),
            ("end_day", GoldenTileTournament.SeasonEndDate.Day));
        _colors.Show(season, "gradient");
        _crowns.SetSeason(season);
        // What the results have brought is played when they are collected.
        _crowns.SetFlowers(GoldenTileTournament.PreviousFlowersValue);
        _crowns.ScrollToCrown(GoldenTileTournament.GetNextCrownIndexAccordingToFlowersAmount(GoldenTileTournament.PreviousFlowersValue) + 2, 0);
    }

    private void ShowRankings(bool finished)
    {
        List<GoldenTileTournamentRankingsItem> rows = [.. GoldenTileTournament.RankingList];
        if (!finished && ShowsOffer)
            rows.Insert(0, GoldenTileTournamentRankingCellView.Offer);
        // Who has looked at a rival goes on where he was.
        _rankings.Show(rows, static row => row.is_self, _rankings.List.Progress);
        if (finished || GoldenTileTournament.RankingList.Find(static row => row.is_self) is not { } own)
            return;
        GoldenTileTournament.SetPosition(own.position);
        GoldenTileTournament.PlayerHasReachedNewPosition = false;
        if (own.position < _seenPosition)
            _rankings.Climb(rows.IndexOf(own), _seenPosition - own.position);
        _seenPosition = own.position;
    }

    /// <summary>What every way out of the screen does.</summary>
    public static void Leave()
    {
        if (Instance is { isScreenOpen: true, ScreenMode: E_GoldenTileTournamentScreenMode.Finished } screen)
            screen.ContinueButtonPressed();
        else
            LeaveScreen();
    }

    /// <summary>Out of a finished tournament: with its crown, or into the end of the season.</summary>
    protected override void ContinueButtonPressed()
    {
        ScreenMode = E_GoldenTileTournamentScreenMode.Active;
        _seenPosition = 0;
        var crown = GoldenTileTournament.EndOfTournamentEarnedCrown;
        if (crown > 0 && !GoldenTileTournament.SeasonFinished)
        {
            TriggerCrownWonAnimation(crown);
            return;
        }
        Profile.LastClaimedCrownLevel = -1;
        Profile.SavePlayerProfile();
        LeaveScreen();
        if (crown > 0)
            ScreensManager.Instance!.ShowScreen(E_ScreenName.EndOfSeasonPopup);
    }

    private void TriggerCrownWonAnimation(int crown)
    {
        TakeButtons(1);
        _crowns.ScrollToCrown(crown, 0.4f);
        // That closes the screen, too.
        App.Tasks.Call(0.9f, () => SidebarsManager.Instance!.TriggerCrownToProfileAnimation(_crowns.CrownImage(crown)), Object);
    }

    /// <summary>The player has collected the results.</summary>
    public void TriggerFlowersEarnedAnimation()
    {
        if (!isScreenOpen || GoldenTileTournament.CurrentFlowers <= GoldenTileTournament.PreviousFlowersValue)
            return;
        GoldenTileTournament.PreviousFlowersValue = GoldenTileTournament.CurrentFlowers;
        GoldenTileTournament.SaveGoldenTileTournamentData();
        _flowersAnimation.Run(_crowns.C_FlowersEarnedAnimation, bound: Object);
    }
}
