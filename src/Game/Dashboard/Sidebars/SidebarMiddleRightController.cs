using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>Gifts, and what an ad can be watched for.</summary>
public sealed class SidebarMiddleRightController : SideColumn
{
    /// <summary>Seconds that a player waits for an ad.</summary>
    private const int Patience = 10;

    private TaskSlot _updateAdsButtonHandle = null!;

    public HolidayGiftButtonController holidayGiftButtonController { get; private set; } = null!;
    public PiggyBankButtonController piggyBankButtonController { get; private set; } = null!;
    public DailyRewardButtonController dailyRewardButtonController { get; private set; } = null!;
    public BoltsForAdButtonController boltsForAdButtonController { get; private set; } = null!;
    public CoinsForAdButtonController coinsForAdButtonController { get; private set; } = null!;

    protected override IEnumerable<DashboardButtonController> Buttons =>
    [
        holidayGiftButtonController, piggyBankButtonController, dailyRewardButtonController, boltsForAdButtonController, coinsForAdButtonController,
    ];

    public IReadOnlyList<DashboardButtonController> CurrentMiddleRightButtons => Displayed;

    /// <summary>None while there is no gift.</summary>
    public UIRect? DailyGiftButton => Displayed.Contains(dailyRewardButtonController) ? dailyRewardButtonController.Rect : null;

    protected override void OnCreated()
    {
        base.OnCreated();
        _updateAdsButtonHandle = new TaskSlot(App);
        holidayGiftButtonController = Rect.AddRect("HolidayGift").Add<HolidayGiftButtonController>();
        piggyBankButtonController = Rect.AddRect("PiggyBank").Add<PiggyBankButtonController>();
        dailyRewardButtonController = Rect.AddRect("DailyGift").Add<DailyRewardButtonController>();
        boltsForAdButtonController = Rect.AddRect("BoltsForAd").Add(new BoltsForAdButtonController(this));
        coinsForAdButtonController = Rect.AddRect("CoinsForAd").Add(new CoinsForAdButtonController(this));
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Hear(DailyRewardSO.DailyRewardReceived, ButtonControllersDisplayedListChanged);
        Hear(APIManager.OnGameGotDisconnected, ButtonControllersDisplayedListChanged);
        Hear(APIManager.OnGameGotConnected, LookForAds);
        Hear(AdsMediatorManager.RewardedAdLoaded, LookForAds);
        Hear(GameManager.TimerTicked, LookForDailyGift);
    }

    /// <summary>Many a window stays open over night.</summary>
    private void LookForDailyGift()
    {
        if (GameManager.CurrentGameState == dashboard && !Displayed.Contains(dailyRewardButtonController) && DailyReward.IsDailyRewardReady)
            ButtonControllersDisplayedListChanged();
    }

    /// <summary>There may be ads now for what wasn't offered without them.</summary>
    public void LookForAds()
    {
        var state = GameManager.CurrentGameState;
        if (state is dashboard or game_result_final && !dailyRewardButtonController.Object.Active
            || state == dashboard && !holidayGiftButtonController.Object.Active && holidayGiftButtonController.HolidayGiftButtonCanBeShown())
            ButtonControllersDisplayedListChanged();
    }

    protected override IEnumerable<DashboardButtonController> Choose(E_CurrentGameState state)
    {
        var home = state == dashboard;
        if (home && holidayGiftButtonController.HolidayGiftButtonCanBeShown())
            yield return holidayGiftButtonController;
        if (Progress.IsPiggyBankReady)
            yield return piggyBankButtonController;
        // A gift that nobody has explained yet waits at home.
        if (DailyReward.IsDailyRewardReady && (home || TutorialSO.IsSeen(TutorialSO.DailyGift)))
            yield return dailyRewardButtonController;
        else if (boltsForAdButtonController.BoltsForAdButtonShouldBeShown())
            yield return boltsForAdButtonController;
        else if (!home && coinsForAdButtonController.CoinsForAdButtonShouldBeShown())
            yield return coinsForAdButtonController;
    }

    /// <summary>The piggy bank comes before the others: the coins of the level fall into it, where it will stand.</summary>
    public void ShowPiggyBankForCoinsAfterLevel(bool showFlyingCoins)
    {
        SetDashboardButtons(game_result_final);
        piggyBankButtonController.PiggyBankAnimationElementBehaviour(showFlyingCoins,
            HeightOf(Math.Max(0, Displayed.IndexOf(piggyBankButtonController)), Math.Max(1, Displayed.Count)));
    }

    protected override IEnumerator<Wait> C_UpdateUIElements(E_CurrentGameState previous, E_CurrentGameState current)
    {
        _updateAdsButtonHandle.Kill();
        yield return Wait.For(base.C_UpdateUIElements(previous, current));
        if (current != dashboard)
            yield break;
        // The page from which the player comes home closes after this.
        yield return Wait.Frame;
        Tutorials.CheckForDashboardButtonTutorial();
    }

    /// <summary>Shows an ad as soon as there is one.</summary>
    /// <param name="loadingIcon">Turns until the wait is over, however it ends.</param>
    public void WaitForRewardedAd(UIRect loadingIcon, Action reward) => _updateAdsButtonHandle.Run(() => C_Wait(loadingIcon, reward), bound: Object);

    private static IEnumerator<Wait> C_Wait(UIRect loadingIcon, Action reward)
    {
        var ads = AdsMediatorManager.Instance;
        loadingIcon.Active = true;
        try
        {
            yield return Wait.Frame;
            for (var second = 0; second < Patience && !ads.IsRewardedAdAvailable; second++)
                yield return Wait.Seconds(1);
        }
        finally
        {
            loadingIcon.Active = false;
        }
        if (ads.IsRewardedAdAvailable)
            ads.ShowRewardedAd(null, reward, "");
        else
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.no_ad_available);
    }
}
