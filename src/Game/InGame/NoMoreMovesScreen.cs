using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// How the player pays for a second chance: by watching an ad, or with coins. The names are sent to the server. <c>gameplay</c> isn't used.
/// </summary>
public enum ReviveButtonAction { gameplay, ad, coins }

/// <summary>
/// Screen for a level that is lost because the queue is full. The player can continue the level once, skip it, restart it, or leave it.
/// </summary>
public sealed class NoMoreMovesScreen : ScreenBase
{
    private NoMoreMovesPanel _panel = null!;

    /// <summary>
    /// True once the player has chosen how to go on. Further presses are then ignored. Reset by <see cref="InitScreen"/>, which is
    /// also called when the player returns from the shop.
    /// </summary>
    private bool _buttonPressed;

    /// <summary>
    /// Whether an ad was available at the last check: when the screen opened, or when the player closed the ad for a second chance early. Without an ad,
    /// the level can't be skipped, and a second chance costs coins.
    /// </summary>
    private bool _rewardedAdAvailable;

    /// <summary>Raised when the player restarts the level.</summary>
    public static Signal LevelRestart { get; } = new();

    private static AdsMediatorManager Ads => AdsMediatorManager.Instance;
    private static MorvaneBoardManager? Board => MorvaneBoardManager.Instance;
    private ReviveButtonAction RevivePayment => _rewardedAdAvailable ? ReviveButtonAction.ad : ReviveButtonAction.coins;

    protected override void Build(UIRect page) => _panel = new NoMoreMovesPanel(page, Revive, SkipLevel, GoHome, Replay);

    public override void ShowScreen(bool open)
    {
        if (open)
            InitScreen();
        base.ShowScreen(open);
    }

    protected override void OnEnabled() => Listen(ScreensManager.OnCurrentScreenClosed, LeaveIfNothingWasChosen);

    /// <summary>Leaves the level if the player closes the screen without pressing a button.</summary>
    private void LeaveIfNothingWasChosen(E_ScreenName closedScreen)
    {
        if (closedScreen == E_ScreenName.NoMoreMoves && !_buttonPressed)
            LeaveLevel();
    }

    private void InitScreen()
    {
        _buttonPressed = false;
        _rewardedAdAvailable = Ads.IsRewardedAdAvailable;
        Log.Breadcrumb($"[NoMoreMoves][InitScreen] reviveUsed: {Gameplay.reviveUsed}, IsRewardedAdAvailable: {_rewardedAdAvailable}");
        _panel.RefreshPicture();
        _panel.ShowChoices(canRevive: !Gameplay.reviveUsed, _rewardedAdAvailable);
        App.Tasks.RunDelayed(0.4f, TransitionLock.Release, Object);
        // Disable the buttons for a moment. They appear where the player may be about to tap a tile.
        LockButtons(0.8f);
    }

    /// <summary>Returns true for the first button that the player presses, and false for any further ones.</summary>
    private bool TryRegisterFirstPress()
    {
        if (_buttonPressed)
            return false;
        _buttonPressed = true;
        return true;
    }

    private void Revive()
    {
        if (!TryRegisterFirstPress())
            return;
        Log.Breadcrumb($"[NoMoreMoves][Revive] Action: {RevivePayment}");
        if (RevivePayment == ReviveButtonAction.ad)
            ReviveAfterAd();
        else if (Inventory.Coins < Prices.Revive)
            GoToShop();
        else
        {
            Inventory.PayForRevive(Prices.Revive);
            ContinueLevel();
        }
    }

    /// <summary>Shows an ad, and then continues the level. If the player closes the ad early, shows the choices again.</summary>
    private void ReviveAfterAd()
    {
        var isRewardEarned = false;
        Ads.ShowRewardedAd(OnAdClosed, () => isRewardEarned = true, "Revive");

        void OnAdClosed()
        {
            if (isRewardEarned)
            {
                ContinueLevel();
                return;
            }
            _buttonPressed = false;
            _rewardedAdAvailable = Ads.IsRewardedAdAvailable;
            _panel.ShowChoices(canRevive: true, _rewardedAdAvailable);
        }
    }

    /// <summary>Opens the shop, so that the player can buy coins. If the game has no shop, lets the player press another button.</summary>
    private void GoToShop()
    {
        if (ScreensManager.Instance?.Exists(E_ScreenName.Shop) == true)
            Places.Enter(E_CurrentGameState.shop);
        else
            _buttonPressed = false;
    }

    private void ContinueLevel()
    {
        ScreensManager.Instance?.Close(E_ScreenName.NoMoreMoves);
        Board?.GiveSecondChance($"{RevivePayment}");
    }

    /// <summary>
    /// Shows an ad, and then skips the level. If the player closes the ad early, they can try again, but are no longer offered a second chance.
    /// </summary>
    private void SkipLevel()
    {
        if (!_rewardedAdAvailable || !TryRegisterFirstPress())
            return;
        Log.Breadcrumb("[NoMoreMoves][SkipLevel]");
        var isRewardEarned = false;
        Ads.ShowRewardedAd(OnAdClosed, () => isRewardEarned = true, "SkipLevel");

        void OnAdClosed()
        {
            if (isRewardEarned)
            {
                ScreensManager.Instance?.Close(E_ScreenName.NoMoreMoves);
                Board?.SkipLevel();
                return;
            }
            _buttonPressed = false;
            // Don't offer a second chance. If no other ad has loaded yet, the player would get it without watching an ad.
            _panel.ShowChoices(canRevive: false, _rewardedAdAvailable);
        }
    }

    private void Replay() => RunAfterAd(ResetCurrentLevelAction);
    private void GoHome() => RunAfterAd(GoToDashboard);

    private void RunAfterAd(Action action)
    {
        if (!TryRegisterFirstPress())
            return;
        Progress.RemoveTimerChallengeFromLevel();
        if (Ads.IsInterstitialAdAvailable)
            Ads.ShowInterstitialAd(action, "NoMoreMoves");
        else
            action();
    }

    private static void ResetCurrentLevelAction()
    {
        TransitionLock.Acquire();
        Board?.RestoreTilesForLevelReplay();
        ScreensManager.Instance?.Close(E_ScreenName.NoMoreMoves);
        if (Tournaments.IsTournamentActiveAndCurrentLevelParticipates)
            Gameplay.GoldenTilesCounter = 0;
        LevelRestart.Raise();
        GameSceneManager.Instance.MoveToScene(E_GameScenes.MainGame);
    }

    private static void GoToDashboard()
    {
        ScreensManager.Instance?.Close(E_ScreenName.NoMoreMoves);
        LeaveLevel();
    }

    private static void LeaveLevel()
    {
        if (Board is null)
            return;
        Board.HideBoard(p_saveState: false);
        GameManager.Instance.MoveToGameState(E_CurrentGameState.dashboard);
    }
}
