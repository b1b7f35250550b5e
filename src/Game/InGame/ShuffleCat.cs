using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Lets a cat offer to shuffle the board when the player has been inactive for a while. It appears from
/// behind the shuffle button, at most twice per level, and not again soon after an accepted offer.
/// </summary>
public sealed class ShuffleCat(GameFunctionButtonManager shuffleButton) : Behaviour, ILateUpdate
{
    private const string OfferCountKey = "PromptsInLevel", LastAcceptedTimeKey = "LastShuffleCatPressedTime";
    private const int MaxOffersPerLevel = 2;

    /// <summary>Minimum seconds between an accepted offer and the next one.</summary>
    private const double CoolDownSeconds = 240;

    private ShuffleCatFigure _cat = null!;
    private TaskSlot _idleTimer = null!;

    /// <summary>Seconds since the player's last action. Seconds in which the player can't pick tiles aren't counted.</summary>
    private int _idleSeconds;

    /// <summary>Number of offers in this level.</summary>
    private int _offerCount;

    public bool IsVisible => _cat.IsVisible;

    private static Preferences Preferences => MorvaneGame.App.Preferences;

    protected override void OnCreated()
    {
        _idleTimer = new TaskSlot(App);
        _cat = new ShuffleCatFigure(Rect, AcceptOffer);
    }

    protected override void OnEnabled()
    {
        if (PlayerABTestSO.GetCatShuffleTime() == 0)
            return;
        Listen(LevelLoader.HasFinishedInitialization, OnFinishedInitialization);
        Listen(GameFunctionButtonManager.BoosterButtonPressed, use => OnBoosterButtonPressed(use.Booster));
        Listen(QueueBarVisualController.Match3, Hide);
        Listen(MorvaneTile.TileSelected, OnTileSelected);
        Listen(MorvaneBoardManager.NoMoreMovesLeft, Hide);
        Listen(GameManager.GameStateChanged, OnGameStateChanged);
        Listen(PlayerInventorySO.PlayerBoosterUpdated, OnBoosterUpdated);
    }

    protected override void OnDisabled()
    {
        _cat.StopAnimation();
        _idleTimer.Kill();
    }

    // This happens late in the frame, after the buttons and the board have moved.
    public void LateUpdate() => _cat.FollowSurroundings();

    private void OnFinishedInitialization()
    {
        if (!Object.GetBehaviour<LockedBoosterModeSelector>()!.UnLocked)
            return;
        if (MorvaneBoardManager.Instance is not { levelLoader.IsResumed: true })
            Preferences.Delete(OfferCountKey);
        _offerCount = Preferences.GetInt(OfferCountKey);
        _idleTimer.Run(C_RunTimer, owner: Object);
    }

    /// <summary>Counts the seconds in which the player could pick a tile but doesn't, and shows the cat when there are enough of them.</summary>
    private IEnumerator<Wait> C_RunTimer()
    {
        _idleSeconds = 0;
        while (_offerCount < MaxOffersPerLevel)
        {
            yield return Wait.Seconds(1);
            if (IsVisible || !CanPlayerPickTiles())
                continue;
            _idleSeconds++;
            if (_idleSeconds >= PlayerABTestSO.GetCatShuffleTime() && IsCoolDownOver() && shuffleButton.InternalInteractable)
                Show();
        }
    }

    /// <summary>Whether the player can pick tiles, and no screen covers the board.</summary>
    private static bool CanPlayerPickTiles()
    {
        if (GameManager.CurrentGameState != E_CurrentGameState.game || MorvaneBoardManager.ArePicksBlocked)
            return false;
        var isScreenOpen = ScreensManager.Instance is { AreAllScreensClosed: false };
        var isDialogOpen = PopUpsManager.Instance is { simpleDialog.isScreenOpen: true };
        return !isScreenOpen && !isDialogOpen;
    }

    private static bool IsCoolDownOver() => (LocalTime.Now - LocalTime.ReadLastTime(LastAcceptedTimeKey)).TotalSeconds > CoolDownSeconds;

    private void OnTileSelected(MorvaneTile tile) => _idleSeconds = 0;
    private void OnGameStateChanged(E_CurrentGameState previous, E_CurrentGameState current) => _idleSeconds = 0;

    private void OnBoosterButtonPressed(E_BoosterName booster)
    {
        _idleSeconds = 0;
        if (booster != E_BoosterName.shuffle)
            return;
        if (IsVisible)
            Preferences.Set(LastAcceptedTimeKey, LocalTime.Format(LocalTime.Now));
        Hide();
    }

    /// <summary>Stops asking for an ad or coins if the player gets shuffles during the offer, e.g. by a purchase.</summary>
    private void OnBoosterUpdated(E_BoosterName booster)
    {
        if (booster == E_BoosterName.shuffle && IsVisible && Inventory.GetBoosterAmount(booster) > 0)
            _cat.ShowPayment(E_BoosterOrigin.inventory);
    }

    private void Show()
    {
        _offerCount++;
        Preferences.Set(OfferCountKey, _offerCount);
        _cat.Show(GetPayment());
    }

    /// <summary>Returns how the player would pay for the offered shuffle. The cat prefers an ad to coins.</summary>
    private static E_BoosterOrigin GetPayment()
    {
        if (Inventory.GetBoosterAmount(E_BoosterName.shuffle) > 0)
            return E_BoosterOrigin.inventory;
        return AdsMediatorManager.Instance.IsRewardedAdAvailable ? E_BoosterOrigin.ad : E_BoosterOrigin.coins;
    }

    private void Hide()
    {
        _idleSeconds = 0;
        _cat.Hide();
    }

    /// <summary>
    /// Accepts the offer. If the cat asks for an ad, this shows the ad. Otherwise, it has the same effect as the shuffle button. The shuffle then hides
    /// the cat.
    /// </summary>
    private void AcceptOffer()
    {
        if (!IsVisible)
            return;
        if (_cat.AsksForAd)
            shuffleButton.UseBoosterButtonWithAd();
        else
            shuffleButton.UseBoosterButton();
    }
}
