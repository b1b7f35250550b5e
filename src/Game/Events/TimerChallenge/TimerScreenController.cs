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

    private UIRect _offerWindow = null!, _rewardWindow = null!, _clock = null!, _reward = null!;
    private Label _timeLimitLabel = null!;
    private Button _acceptButton = null!;

    /// <summary>Whether the player has accepted or declined the offer, or collected the reward.</summary>
    private bool _inputReceived;

    private static LevelStructure Level => Gameplay.currentLevel;
    private static bool CanPay => Inventory.Coins >= ChallengePriceInCoins;

    /// <summary>Whether the shop has replaced this screen temporarily. The screen opens again afterwards.</summary>
    private bool ReopensAfterShop => ScreensManager.Instance is { } screens && screens.queuedScreensList.Contains(this);

    protected override void Build(UIRect page)
    {
        _offerWindow = page.AddWindow(Text("timer_challenge_upper"), 1030, 1420);
        var stage = _offerWindow.AddSunburstPanel(Color.FromHex("#6A4F96"), Color.FromHex("#4B3563")).At(44, 44, 942, 1040);
        stage.AddLabel(Text("finish_in_time_upper"), ApplyTitleStyle).AutoFit(40, 76).Centred(471, 166, 862, 100);
        _clock = AddClock(stage);
        _timeLimitLabel = _clock.AddLabel("", Theme.StyleTitle).With(label => label.FontSize = 108).Centred(256, 292);
        stage.AddLabel(Text("and_win_x_upper", ("num", $"{Theme.FormatHighlight(CoinRewards.WinWithinTimeLimit)} <sprite name=\"coinIcon\">")), ApplyTitleStyle)
            .AutoFit(40, 76).Centred(471, 936, 862, 100);
        _offerWindow.AddPicture(Picture.slab_stone).MakeButton(CloseScreen).At(60, 1128, 300, 230).Named("Refuse").AddPicture(Picture.cross).Centred(150, 108);
        _acceptButton = _offerWindow.AddPicture(Picture.slab_jade).MakeButton(AcceptChallengePressed).At(400, 1128, 570, 230).Named("Accept");
        _acceptButton.AddPicture(Picture.check_white).Centred(285, 66);
        _acceptButton.AddLabel($"{ChallengePriceInCoins} <sprite name=\"coinIcon\">", ApplyTitleStyle).Centred(285, 160);

        _rewardWindow = page.AddWindow(Text("timer_challenge_won_upper"), 1030, 1460);
        stage = _rewardWindow.AddSunburstPanel(Color.FromHex("#FFEDB8"), Color.FromHex("#F4A93F")).At(44, 44, 942, 990);
        stage.AddRect("Confetti").Fill().AddEffect(Emissions.Twinkle).Play();
        AddClock(stage).AddPicture(Picture.check_jade).Centred(256, 292);
        var card = _rewardWindow.AddPicture(Picture.card_white).Centred(515, 1046, 440, 168);
        _reward = card.AddPicture(Picture.coin).Sized(108, 108).Centred(140, 80).Rect;
        card.AddLabel($"{CoinRewards.WinWithinTimeLimit}", Theme.StyleTitle).Centred(280, 80);
        _rewardWindow.AddButton(Theme.Jade, Text("collect_upper"), CloseScreen, fontSize: 84).At(195, 1210, 640, 196).Named("Collect");
    }

    private static UIRect AddClock(UIRect stage) => stage.AddPicture(Picture.timer_clock).Centred(471, 613, 512, 506).Rect;

    private static void ApplyTitleStyle(Label label) =>
        (label.FontSize, label.Weight, label.Color, label.Shadow) = (76, FontWeight.Black, Color.White, new Shadow(Theme.Ink.WithAlpha(0.5f), new(0, -4)));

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
        var win = TimerChallenge.TimerScreenWinActive;
        _inputReceived = false;
        _offerWindow.Parent!.Active = !win;
        _rewardWindow.Parent!.Active = win;
        LockButtons(ButtonLockDuration);
        if (win)
        {
            // Enable the buttons, so that the player can close this screen. The result of the level appears afterwards.
            TransitionLock.Release();
            return;
        }
        Level.totalSeconds = Level.remainingSeconds = TimerChallengeSO.GetTimeLimitSeconds(Level.currentLevelTotalTiles);
        _timeLimitLabel.Text = LevelTimer.FormatTime(Level.totalSeconds);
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
        {
            CollectReward();
            return;
        }
        Progress.RemoveTimerChallengeFromLevel();
        Level.totalSeconds = Level.remainingSeconds = 0;
        BeginLevel(0);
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
        canvas?.ShowFlyingItems(TimerChallenge.ChallengeRewardTypeEarned, TimerChallenge.ChallengeRewardAmountEarned, _reward, canvas.coinsIconRectTransform);
        Inventory.RunDelayedCoinsUpdate(CoinFlightDuration);
        TimerChallenge.CleanChallengeReward();
        TimerChallenge.TimerScreenWinActive = false;
        TransitionLock.Acquire();
    }
}
