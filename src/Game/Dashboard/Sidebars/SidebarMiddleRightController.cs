using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>The right column: gifts, the piggy bank, and rewards for watching ads.</summary>
public sealed class SidebarMiddleRightController : SideColumn
{
    /// <summary>Maximum number of seconds to wait for an ad.</summary>
    private const int AdTimeoutSeconds = 10;

    /// <summary>Waits for an ad that the player has requested.</summary>
    private TaskSlot _updateAdsButtonHandle = null!;

    /// <summary>Buttons from top to bottom. If several buttons share a place, only the first available one is shown.</summary>
    private (int Place, string Name, DashboardButtonController Button)[] _buttonRows = [];

    protected override IEnumerable<DashboardButtonController> Buttons => _buttonRows.Select(static row => row.Button);

    public IReadOnlyList<DashboardButtonController> CurrentMiddleRightButtons => DisplayedButtons;

    /// <summary>Button of the daily gift. Null while there is no gift.</summary>
    public UIRect? DailyRewardButton => DisplayedButtons.OfType<DailyRewardButtonController>().FirstOrDefault()?.Rect;

    public T Button<T>() where T : DashboardButtonController => Buttons.OfType<T>().First();

    protected override void OnCreated()
    {
        base.OnCreated();
        _updateAdsButtonHandle = new TaskSlot(App);
        // Add a row for each new button.
        _buttonRows =
        [
            (1, "HolidayGift", new HolidayGiftButtonController()),
            (2, "PiggyBank", new PiggyBankButtonController()),
            (3, "DailyGift", new DailyRewardButtonController()),
            (3, "BoltsForAd", new BoltsForAdButtonController(this)),
            (3, "CoinsForAd", new CoinsForAdButtonController(this)),
        ];
        foreach (var (_, name, button) in _buttonRows)
            Rect.AddRect(name).Add(button);
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Listen(DailyRewardSO.DailyRewardReceived, ButtonControllersDisplayedListChanged);
        Listen(APIManager.OnGameGotDisconnected, ButtonControllersDisplayedListChanged);
        Listen(APIManager.OnGameGotConnected, RefreshAdButtons);
        Listen(AdsMediatorManager.RewardedAdLoaded, RefreshAdButtons);
        Listen(GameManager.TimerTicked, RefreshGiftButtons);
        Listen(GameManager.GameStateChanged, OnGameStateChanged);
    }

    /// <summary>
    /// Stops waiting for an ad when the player goes elsewhere, otherwise the ad would interrupt them there. Other updates of the column must not end the
    /// wait, because the column is also updated when the ad has loaded.
    /// </summary>
    private void OnGameStateChanged(E_CurrentGameState previous, E_CurrentGameState current)
    {
        if (previous != current)
            StopWaitingForRewardedAd();
    }

    /// <summary>Updates the buttons if a gift becomes available, or a holiday season begins or ends, while the dashboard is open.</summary>
    private void RefreshGiftButtons()
    {
        if (GameManager.CurrentGameState != dashboard)
            return;
        var isDailyGiftNew = DailyRewardButton is null && DailyReward.IsDailyRewardReady;
        if (isDailyGiftNew || Button<HolidayGiftButtonController>().UpdateSeasonAndCheckForNewOffer())
            ButtonControllersDisplayedListChanged();
    }

    /// <summary>
    /// Called when ads may have become available. Updates the column if a button for watching an ad may now appear. The daily gift takes the place of all
    /// such buttons except the holiday gift.
    /// </summary>
    public void RefreshAdButtons()
    {
        var isColumnVisible = GameManager.CurrentGameState is dashboard or game_result_final;
        // Don't check whether the button of the daily gift is active: it still is while it disappears.
        var isDailyGiftDisplayed = DailyRewardButton is not null;
        if (isColumnVisible && !isDailyGiftDisplayed || CanHolidayGiftAppear())
            ButtonControllersDisplayedListChanged();
    }

    /// <summary>Whether a holiday gift is available, but its button isn't displayed yet. Also updates the holiday season.</summary>
    private bool CanHolidayGiftAppear()
    {
        var button = Button<HolidayGiftButtonController>();
        return !DisplayedButtons.Contains(button) && button.ShouldBeShown(GameManager.CurrentGameState);
    }

    protected override IEnumerable<DashboardButtonController> SelectButtons(E_CurrentGameState state)
    {
        foreach (var place in _buttonRows.GroupBy(static row => row.Place, static row => row.Button))
        {
            var availableButton = place.FirstOrDefault(button => button.ShouldBeShown(state));
            if (availableButton is not null)
                yield return availableButton;
        }
    }

    /// <summary>Shows the piggy bank beside the result of a level, at its final position. The other buttons of the column only appear later.</summary>
    /// <param name="showFlyingCoins">Whether to show the coins of the level falling into the piggy bank.</param>
    public void ShowPiggyBankForCoinsAfterLevel(bool showFlyingCoins)
    {
        SetDashboardButtons(game_result_final);
        var piggyBank = Button<PiggyBankButtonController>();
        var index = Math.Max(0, DisplayedButtons.IndexOf(piggyBank));
        var count = Math.Max(1, DisplayedButtons.Count);
        piggyBank.PiggyBankAnimationElementBehaviour(showFlyingCoins, GetButtonY(index, count));
    }

    protected override IEnumerator<Wait> C_UpdateUIElements(E_CurrentGameState previous, E_CurrentGameState current)
    {
        yield return Wait.For(base.C_UpdateUIElements(previous, current));
        if (current != dashboard)
            yield break;
        // Wait until the previous screen has closed, because no tutorial starts before that.
        yield return Wait.NextFrame;
        Tutorials.CheckForDashboardButtonTutorial();
    }

    /// <summary>
    /// Shows an ad as soon as one is available. If there is still none after ten seconds, shows a message instead. Shows neither over an open window.
    /// </summary>
    /// <param name="loadingIcon">Loading animation that is visible during the wait.</param>
    public void WaitForRewardedAd(UIRect loadingIcon, Action reward) =>
        _updateAdsButtonHandle.Run(() => C_WaitForRewardedAd(loadingIcon, reward), owner: Object);

    public void StopWaitingForRewardedAd() => _updateAdsButtonHandle.Kill();

    private static IEnumerator<Wait> C_WaitForRewardedAd(UIRect loadingIcon, Action reward)
    {
        var ads = AdsMediatorManager.Instance;
        loadingIcon.Active = true;
        try
        {
            yield return Wait.NextFrame;
            for (var second = 0; second < AdTimeoutSeconds && !ads.IsRewardedAdAvailable; second++)
                yield return Wait.Seconds(1);
        }
        finally
        {
            loadingIcon.Active = false;
        }
        // Don't interrupt the player in a window that they have opened meanwhile, such as the piggy bank.
        if (!ScreensManager.IsNothingOpen)
            yield break;
        if (ads.IsRewardedAdAvailable)
            ads.ShowRewardedAd(afterCloseAction: null, reward, "");
        else
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.no_ad_available);
    }
}
