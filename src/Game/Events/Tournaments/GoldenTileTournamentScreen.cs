using Morvane.Rules;

namespace Morvane.Game;

public enum E_GoldenTileTournamentScreenMode { Active, Finished }

/// <summary>Screen of the tournament between players, with their ranking, the crowns of the season, and finally the results.</summary>
public sealed class GoldenTileTournamentScreen : TournamentScreen
{
    private const float CrownsTop = 380;

    private Label _title = null!, _seasonDatesLabel = null!;
    private SeasonPicture _seasonBackground = null!;
    private CrownStrip _crowns = null!;
    private RankingList<GoldenTileTournamentRankingsItem, GoldenTileTournamentRankingCellView> _rankings = null!;

    /// <summary>Adds newly won flowers to the bar below the crowns.</summary>
    private TaskSlot _flowersTask = null!;

    /// <summary>Whether the player is returning from a profile that was opened on this screen.</summary>
    private bool _profileScreenWasBefore;

    /// <summary>The player's rank when this screen was last shown; 0 if unknown.</summary>
    private int _lastSeenRank;

    /// <summary>Null until the screen is opened for the first time.</summary>
    public static GoldenTileTournamentScreen? Instance { get; private set; }

    public E_GoldenTileTournamentScreenMode ScreenMode { get; private set; }
    public UIRect FlowersIcon => _crowns.FlowersIcon;

    protected override Tournament Tournament => GoldenTileTournament;

    /// <summary>Whether to offer the tournament's pack of thunderbolts, which players can buy once per tournament.</summary>
    private static bool ShouldShowOffer
    {
        get
        {
            var isTournamentRunning = Tournaments.GoldenTileTournamentActive && !GoldenTileTournament.HasPendingRewards;
            return isTournamentRunning && !GoldenTileTournament.HasPurchasedBoltsOffer && ScreensManager.Instance!.Exists(E_ScreenName.Shop);
        }
    }

    /// <summary>Background in the colours of the season. It is tinted darker, so that the highlighted crown stands out.</summary>
    protected override Visual BuildUnderlay(UIRect canvas)
    {
        var ground = canvas.AddBox(Color.FromHex("#D2AECF")).Fill();
        _seasonBackground = ground.Object.Add<SeasonPicture>();
        ground.HidesWithoutSprite = false;
        ground.CoversRectangle = true;
        return ground;
    }

    protected override void BuildTournamentContent(UIRect content)
    {
        _flowersTask = new TaskSlot(App);
        _crowns = content.AddRect("Crowns").Add(new CrownStrip(top: CrownsTop));
        _title = content.AddRibbon("").At(241, 104, 760).Label;
        var pills = content.AddRow(spacing: 30).Centred(621, 328, 1100, 90);
        _seasonDatesLabel = pills.AddPill("", isDark: true).Label;
        AddTimeLeftLabel(pills);

        var below = content.AddRect("Below").Fill();
        var sheet = below.AddBox(Theme.Paper, 64).Fill(new Edges(0, 0, 0, -80));
        sheet.Shadow = new Shadow(Theme.Ink.WithAlpha(0.35f), new(0, 10), 34);
        RankingsContainer = below.AddRect("Sheet").Fill();
        _rankings = RankingsContainer.AddRankingList<GoldenTileTournamentRankingsItem, GoldenTileTournamentRankingCellView>(30);
        // The height of the crowns depends on the width of the window.
        _crowns.Arranged += () => below.Fill(new Edges(0, CrownsTop + _crowns.Rect.Height + 20, 0, 0));
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Instance = this;
        Listen(TournamentsAPI.GoldenTournamentDataReceived, InitializeScreen);
        Listen(TournamentsAPI.GoldenTournamentResultReceived, InitializeScreenOrShowPopupIfEmptyResponse);
        Listen(GameManager.GameStateChanged, CheckForProfileScreen);
        APIManager.ShopApiModule.onShopPurchaseConfirmed += RemovePurchasedOffer;
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        APIManager.ShopApiModule.onShopPurchaseConfirmed -= RemovePurchasedOffer;
    }

    /// <summary>Removes the offer if the server grants its pack while this screen is open, e.g. after a lost connection.</summary>
    private void RemovePurchasedOffer()
    {
        if (isScreenOpen && GoldenTileTournament.HasPurchasedBoltsOffer)
            ShowRows();
    }

    private void CheckForProfileScreen(E_CurrentGameState previous, E_CurrentGameState current)
    {
        if (previous == E_CurrentGameState.profile && current == E_CurrentGameState.golden_tile_tournament)
            _profileScreenWasBefore = true;
    }

    protected override void OnVisibilityChanged(bool open)
    {
        // The tournament may have ended while a profile was open. Then request the results.
        var hasUnseenResults = GoldenTileTournament.HasPendingRewards && ScreenMode == E_GoldenTileTournamentScreenMode.Active;
        if (!open)
            _flowersTask.Kill();
        else if (_profileScreenWasBefore && !hasUnseenResults)
            // Show the same rankings or results as before, without another request.
            InitializeScreen();
        else
        {
            ScreenMode = E_GoldenTileTournamentScreenMode.Active;
            ShowBackgroundOfKnownSeason();
            LoadData();
        }
    }

    /// <summary>
    /// Shows the background while the server's response is pending. After the last tournament of a season, the current season may already be the next one,
    /// which the player hasn't been introduced to. Then the background stays as it is until the response arrives.
    /// </summary>
    private void ShowBackgroundOfKnownSeason()
    {
        var season = GoldenTileTournament.CurrentSeason;
        if (season == GoldenTileTournament.GoldenTileTournamentLastSeasonIntroduced)
            _seasonBackground.Show(season, "gradient");
    }

    protected override void RequestData()
    {
        if (GoldenTileTournament.HasPendingRewards)
            APIManager.TournamentAPI.GoldenTournamentResult(instantClaim: false);
        else
            APIManager.TournamentAPI.GoldenTournament();
    }

    protected override void ShowTournament()
    {
        _profileScreenWasBefore = false;
        // If no results have arrived, show the last rankings. The results are requested again the next time the screen opens.
        var hasNewResults = GoldenTileTournament.TryClaimTournamentResult();
        if (hasNewResults)
            ScreenMode = E_GoldenTileTournamentScreenMode.Finished;
        var isFinished = ScreenMode == E_GoldenTileTournamentScreenMode.Finished;
        // After the last tournament of a season, the current season may already be the next one.
        var showsEndedSeason = isFinished && GoldenTileTournament.EndedSeason.Length > 0;
        ShowSeason(showsEndedSeason ? GoldenTileTournament.EndedSeason : GoldenTileTournament.CurrentSeason);
        UpdateFinishedState(isFinished || GoldenTileTournament.HasPendingRewards);
        ShowRankings(isFinished);
        if (hasNewResults)
            ShowResultWindowAfter(1, E_ScreenName.GoldenTileTournamentEnd);
        else
        {
            Footer.Active = isFinished;
            UnlockButtons();
        }
    }

    private void ShowSeason(string season)
    {
        _title.Text = Text($"{season}_season_upper");
        var start = GoldenTileTournament.SeasonStartDate;
        var end = GoldenTileTournament.SeasonEndDate;
        _seasonDatesLabel.Text = Text("tournament_duration_date_format",
            ("start_month", LocalizationManager.GetShortMonthTranslation(start.Month)),
            ("end_month", LocalizationManager.GetShortMonthTranslation(end.Month)),
            ("start_day", start.Day),
            ("end_day", end.Day));
        _seasonBackground.Show(season, "gradient");

        _crowns.SetSeason(season);
        // Don't show the flowers from new results yet: they are added when the player collects them.
        var flowerCount = GoldenTileTournament.PreviousFlowersValue;
        _crowns.SetFlowerCount(flowerCount);
        // Highlight the next crown, which the player can win now.
        _crowns.ScrollToCrown(level: Crowns.GetCrownLevel(flowerCount) + 1, seconds: 0);
    }

    private void ShowRankings(bool isFinished)
    {
        var rows = ShowRows();
        var ownRow = rows.Find(static row => row.is_self);
        if (isFinished || ownRow is null)
            return;
        StoreSeenPosition(ownRow.position);
        if (ownRow.position < _lastSeenRank)
            _rankings.AnimateClimb(rows.IndexOf(ownRow), _lastSeenRank - ownRow.position);
        _lastSeenRank = ownRow.position;
    }

    /// <summary>Fills the list with the players. During the tournament, the offer can be above them.</summary>
    /// <returns>The rows of the list.</returns>
    private List<GoldenTileTournamentRankingsItem> ShowRows()
    {
        List<GoldenTileTournamentRankingsItem> rows = [.. GoldenTileTournament.RankingList];
        if (ScreenMode == E_GoldenTileTournamentScreenMode.Active && ShouldShowOffer)
            rows.Insert(0, GoldenTileTournamentRankingCellView.OfferPlaceholder);
        // Keep the scroll position, because the player may be returning from a rival's profile.
        _rankings.Show(rows, static row => row.is_self, _rankings.List.Progress);
        return rows;
    }

    /// <summary>Stores the player's position, and that they have seen it. From now on, only a better position counts as new.</summary>
    private static void StoreSeenPosition(int position)
    {
        GoldenTileTournament.SetPosition(position);
        GoldenTileTournament.PlayerHasReachedNewPosition = false;
    }

    /// <summary>Leaves the screen when the player goes back. After a tournament, this does the same as the button below the results.</summary>
    public static void Leave()
    {
        if (Instance is { isScreenOpen: true, ScreenMode: E_GoldenTileTournamentScreenMode.Finished } screen)
            screen.ContinueButtonPressed();
        else
            LeaveScreen();
    }

    /// <summary>
    /// Closes the results. If the player has won crowns this season, the highest one flies to the profile button, even if it isn't new. At the end of
    /// the season, a window presents this crown instead.
    /// </summary>
    protected override void ContinueButtonPressed()
    {
        ScreenMode = E_GoldenTileTournamentScreenMode.Active;
        _lastSeenRank = 0;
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
        LockButtons(1);
        // Complete the flower bar if it is still growing. Otherwise, its animation would soon scroll to another crown.
        _flowersTask.Kill();
        _crowns.SetFlowerCount(GoldenTileTournament.CurrentFlowers);
        _crowns.ScrollToCrown(crown, 0.4f);
        var image = _crowns.GetCrownImage(crown);
        // The animation of the crown also closes this screen.
        App.Tasks.RunDelayed(0.9f, () => SidebarsManager.Instance!.TriggerCrownToProfileAnimation(image), Object);
    }

    /// <summary>Adds the flowers won in the tournament to the bar with an animation. Called when the player has collected them.</summary>
    public void TriggerFlowersEarnedAnimation()
    {
        if (!isScreenOpen || GoldenTileTournament.CurrentFlowers <= GoldenTileTournament.PreviousFlowersValue)
            return;
        GoldenTileTournament.PreviousFlowersValue = GoldenTileTournament.CurrentFlowers;
        GoldenTileTournament.SaveGoldenTileTournamentData();
        _flowersTask.Run(_crowns.C_FlowersEarnedAnimation, owner: Object);
    }
}
