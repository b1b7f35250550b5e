using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Before a level, offers a reward for winning within a time limit. After a win in time, shows the reward. Closing the screen declines the offer or
/// collects the reward.
/// </summary>
public sealed class TimerScreenController : ScreenBase
{
    private const int ChallengePriceInCoins = Prices.TimeLimit;
    private const float ButtonLockDuration = 0.5f, CoinFlightDuration = 0.8f;

    /// <summary>Markup that shows the picture of a coin in a text.</summary>
    private const string CoinMarkup = "<sprite name=\"coinIcon\">";

    private UIRect _offerWindow = null!;
    private UIRect _clock = null!;
    private Label _timeLimitLabel = null!;
    private Button _acceptButton = null!;

    private UIRect _rewardWindow = null!;
    private UIRect _rewardCoin = null!;

    /// <summary>Whether the player has accepted or declined the offer, or collected the reward.</summary>
    private bool _inputReceived;

    private static LevelStructure Level => Gameplay.currentLevel;
    private static bool CanPay => Inventory.Coins >= ChallengePriceInCoins;

    /// <summary>Whether the shop has replaced this screen temporarily. The screen opens again afterwards.</summary>
    private bool ReopensAfterShop => ScreensManager.Instance is { } screens && screens.queuedScreensList.Contains(this);

    protected override void Build(UIRect page)
    {
        AddOfferWindow(page);
        AddRewardWindow(page);
    }

    private void AddOfferWindow(UIRect page)
    {
        _offerWindow = page.AddWindow(Text("timer_challenge_upper"), 1030, 1420);
        var stage = _offerWindow.AddSunburstPanel(Color.FromHex("#6A4F96"), Color.FromHex("#4B3563")).At(44, 44, 942, 1040);
        stage.AddLabel(Text("finish_in_time_upper"), ApplyTitleStyle).AutoFit(40, 76).Centred(471, 166, 862, 100);
        _clock = AddClock(stage);
        _timeLimitLabel = _clock.AddLabel("", Theme.StyleTitle).Centred(256, 292);
        _timeLimitLabel.FontSize = 108;
        var reward = $"{Theme.FormatHighlight(CoinRewards.WinWithinTimeLimit)} {CoinMarkup}";
        stage.AddLabel(Text("and_win_x_upper", ("num", reward)), ApplyTitleStyle).AutoFit(40, 76).Centred(471, 936, 862, 100);

        var declineButton = _offerWindow.AddPicture(Picture.slab_stone).MakeButton(CloseScreen).At(60, 1128, 300, 230).Named("Refuse");
        declineButton.AddPicture(Picture.cross).Centred(150, 108);
        _acceptButton = _offerWindow.AddPicture(Picture.slab_jade).MakeButton(AcceptChallengePressed).At(400, 1128, 570, 230).Named("Accept");
        _acceptButton.AddPicture(Picture.check_white).Centred(285, 66);
        _acceptButton.AddLabel($"{ChallengePriceInCoins} {CoinMarkup}", ApplyTitleStyle).Centred(285, 160);
    }

    private void AddRewardWindow(UIRect page)
    {
        _rewardWindow = page.AddWindow(Text("timer_challenge_won_upper"), 1030, 1460);
        var stage = _rewardWindow.AddSunburstPanel(Color.FromHex("#FFEDB8"), Color.FromHex("#F4A93F")).At(44, 44, 942, 990);
        stage.AddRect("Confetti").Fill().AddEffect(Emissions.Twinkle).Play();
        AddClock(stage).AddPicture(Picture.check_jade).Centred(256, 292);

        var card = _rewardWindow.AddPicture(Picture.card_white).Centred(515, 1046, 440, 168);
        _rewardCoin = card.AddPicture(Picture.coin).Sized(108, 108).Centred(140, 80).Rect;
        card.AddLabel($"{CoinRewards.WinWithinTimeLimit}", Theme.StyleTitle).Centred(280, 80);
        _rewardWindow.AddButton(Theme.Jade, Text("collect_upper"), CloseScreen, fontSize: 84).At(195, 1210, 640, 196).Named("Collect");
    }

    private static UIRect AddClock(UIRect stage) => stage.AddPicture(Picture.timer_clock).Centred(471, 613, 512, 506).Rect;

    private static void ApplyTitleStyle(Label label)
    {
        label.FontSize = 76;
        label.Weight = FontWeight.Black;
        label.Color = Color.White;
        label.Shadow = new Shadow(Theme.Ink.WithAlpha(0.5f), new(0, -4));
    }

    public override void ShowScreen(bool open)
    {
        if (open == isScreenOpen)
            return;
        if (open)
            InitScreen();
        else if (!_inputReceived && !ReopensAfterShop)
            DeclineOfferOrCollectReward();
        base.ShowScreen(open);
    }

    private void InitScreen()
    {
        _inputReceived = false;
        var hasWon = TimerChallenge.TimerScreenWinActive;
        _offerWindow.Parent!.Active = !hasWon;
        _rewardWindow.Parent!.Active = hasWon;
        LockButtons(ButtonLockDuration);
        if (hasWon)
            // After a win, all buttons are locked until the results appear. Unlock them now, as the results wait until this screen is closed.
            TransitionLock.Release();
        else
            InitOffer();
    }

    private void InitOffer()
    {
        var timeLimit = TimerChallengeSO.GetTimeLimitSeconds(Level.currentLevelTotalTiles);
        Level.totalSeconds = timeLimit;
        Level.remainingSeconds = timeLimit;
        _timeLimitLabel.Text = LevelTimer.FormatTime(timeLimit);
        _clock.Active = true;
        SidebarTopController.Instance?.HighlightShopIcon(!CanPay);
        // The button sends players without enough coins to the shop. Disable it if there is no shop.
        _acceptButton.SetLocked(!CanPay && !ScreensManager.Instance!.Exists(E_ScreenName.Shop));
    }

    private void AcceptChallengePressed()
    {
        if (_inputReceived)
            return;
        if (!CanPay)
        {
            SidebarTopController.Instance?.ShopButton();
            return;
        }
        Inventory.PayForTimerChallenge(ChallengePriceInCoins);
        // Another clock takes the place of this one, and flies to the top of the level.
        MainGameUIController.Instance?.levelTimer.SetClock(_clock);
        _clock.Active = false;
        MorvaneBoardManager.Instance?.levelLoader.SaveLevelAfterPayment();
        BeginLevel(ChallengePriceInCoins);
        CloseScreen();
    }

    /// <summary>
    /// Declines the offer or collects the reward. Called when the screen closes, unless the player has accepted the offer or is only visiting the
    /// shop.
    /// </summary>
    private void DeclineOfferOrCollectReward()
    {
        if (TimerChallenge.TimerScreenWinActive)
            CollectReward();
        else
            DeclineOffer();
    }

    private void DeclineOffer()
    {
        Progress.RemoveTimerChallengeFromLevel();
        Level.totalSeconds = 0;
        Level.remainingSeconds = 0;
        BeginLevel(paidCoins: 0);
    }

    private void BeginLevel(int paidCoins)
    {
        _inputReceived = true;
        SidebarTopController.Instance?.HighlightShopIcon(false);
        APIManager.GameplayAPI.LevelStartRegular(Gameplay.currentLevelIndex, paidCoins);
        TimerChallenge.TimerChallengeScreenIsOpen = false;
    }

    /// <summary>Shows the coins flying to the balance. They were already added to the balance when the player won the level.</summary>
    private void CollectReward()
    {
        _inputReceived = true;
        var canvas = MasterCanvasManager.Instance;
        canvas?.ShowFlyingItems(TimerChallenge.ChallengeRewardTypeEarned, TimerChallenge.ChallengeRewardAmountEarned,
            _rewardCoin, canvas.coinsIconRectTransform);
        Inventory.RunDelayedCoinsUpdate(CoinFlightDuration);
        TimerChallenge.CleanChallengeReward();
        TimerChallenge.TimerScreenWinActive = false;
        TransitionLock.Acquire();
    }
}
