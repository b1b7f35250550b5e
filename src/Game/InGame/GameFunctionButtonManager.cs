using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Button of a booster. Its badge shows how the player would pay for the booster: from the inventory, with coins, or by watching
/// an ad. The button only raises <see cref="BoosterButtonPressed"/>. The board then applies the booster, and takes the payment.
/// </summary>
public class GameFunctionButtonManager(E_BoosterName boosterType, int boosterCost) : Behaviour
{
    /// <summary>
    /// For this many seconds after a level has started, the player has to confirm a press of this button. The
    /// press may be accidental, because a button of the results screen was in the same place.
    /// </summary>
    private const float AccidentalPressSeconds = 1;

    private LockedBoosterModeSelector _lockedButtonSelector = null!;
    private Button _myButton = null!;
    private BoosterBadge _badge = null!;
    private TaskSlot _adWaitTask = null!;
    private int _thisBoosterAmount;
    private double _levelStartTime = double.MinValue;

    /// <summary>Raised when the player uses a booster. <c>Cost</c> is its price in coins; 0 if the player owns the booster or has watched an ad.</summary>
    public static Signal<(E_BoosterName Booster, E_BoosterOrigin Origin, int Cost)> BoosterButtonPressed { get; } = new();

    /// <summary>Raised when an ad for a booster has been closed, even if the player hasn't earned the booster.</summary>
    public static Signal RewardedAdWatched { get; } = new();

    public E_BoosterName BoosterType => boosterType;

    /// <summary>Whether the button is enabled. For an unlocked booster, this means that the player can use and pay for it now.</summary>
    public bool InternalInteractable
    {
        get;
        private set
        {
            field = value;
            _myButton.SetLocked(!value);
        }
    }

    private static AdsMediatorManager Ads => AdsMediatorManager.Instance;

    /// <summary>Name of this button in logs and crash reports that concern ads.</summary>
    protected virtual string AdPlacement => "BoosterAd";

    /// <summary>
    /// How the player would pay for the booster now: with a booster that they own, otherwise with coins, or with an ad if they don't have enough coins.
    /// </summary>
    private E_BoosterOrigin PaymentMethod
    {
        get
        {
            if (_thisBoosterAmount > 0)
                return E_BoosterOrigin.inventory;
            return Inventory.Coins >= boosterCost ? E_BoosterOrigin.coins : E_BoosterOrigin.ad;
        }
    }

    /// <summary>Whether the booster would change anything. An undo needs a tile in the queue.</summary>
    private bool WouldBoosterHaveEffect => boosterType != E_BoosterName.undo || Gameplay.tilesCachedQueue.Count > 0;

    internal static void TriggerBooster(E_BoosterName booster, E_BoosterOrigin origin, int cost) => BoosterButtonPressed.Raise((booster, origin, cost));

    protected override void OnCreated()
    {
        _adWaitTask = new TaskSlot(App);
        _lockedButtonSelector = Object.GetBehaviour<LockedBoosterModeSelector>()!;
        _badge = new BoosterBadge(_lockedButtonSelector.activeModeContainer, boosterCost);
        _myButton = Object.Add(new TouchArea()).MakeButton(UseBoosterButton);
    }

    protected override void OnStart() => UpdateButtonStatus();

    protected override void OnEnabled()
    {
        if (boosterType == E_BoosterName.undo)
        {
            Listen(MorvaneBoardManager.QueueUpdated, UpdateButtonStatus);
            Listen(MorvaneBoardManager.TripleMatch, UpdateButtonStatus);
        }
        Listen(LevelLoader.HasFinishedInitialization, () => _levelStartTime = App.Clock.ElapsedSeconds);
        Listen(PlayerInventorySO.PlayerBoosterUpdated, UpdateButtonStatus);
        Listen(PlayerInventorySO.PlayerCoinsUpdated, UpdateButtonStatus);
        Listen(RewardedAdWatched, UpdateButtonStatus);
    }

    protected override void OnDisabled() => _adWaitTask.Kill();

    private void UpdateButtonStatus(E_BoosterName changedBooster)
    {
        if (changedBooster == boosterType)
            UpdateButtonStatus();
    }

    /// <summary>Updates the button after a change of the inventory, the queue, or the available ads.</summary>
    public void UpdateButtonStatus()
    {
        if (!_lockedButtonSelector.UnLocked)
        {
            InternalInteractable = !Gameplay.Paused;
            return;
        }
        _thisBoosterAmount = Inventory.GetBoosterAmount(boosterType);
        var isPaidByAd = PaymentMethod == E_BoosterOrigin.ad;
        if (GameManager.Instance.enableGameplayDebugs)
            Log.Debug($"{boosterType} unlocked, Amount: {_thisBoosterAmount}, Queue: {Gameplay.tilesCachedQueue.Count}");
        _badge.Show(_thisBoosterAmount, isPaidByAd);
        if (isPaidByAd)
            UpdateAdModeStatus();
        else
        {
            _adWaitTask.Kill();
            InternalInteractable = WouldBoosterHaveEffect;
        }
    }

    /// <summary>Disables the button until an ad is available.</summary>
    private void UpdateAdModeStatus()
    {
        InternalInteractable = false;
        _badge.ShowAdIcon(isAdLoading: false);
        if (WouldBoosterHaveEffect)
            _adWaitTask.Run(C_WaitForAd, owner: Object);
    }

    private IEnumerator<Wait> C_WaitForAd()
    {
        while (!Ads.IsRewardedAdAvailable)
        {
            _badge.ShowAdIcon(isAdLoading: true);
            yield return Wait.Seconds(1);
        }
        _badge.ShowAdIcon(isAdLoading: false);
        InternalInteractable = WouldBoosterHaveEffect && !Gameplay.Paused;
    }

    public void UseBoosterButton()
    {
        if (!_lockedButtonSelector.UnLocked)
            return;
        Gameplay.SelectedBoosterToBeConfirmed = boosterType;
        switch (PaymentMethod)
        {
            case E_BoosterOrigin.inventory:
                ConfirmAndUse(() => TriggerBooster(boosterType, E_BoosterOrigin.inventory, cost: 0));
                break;
            case E_BoosterOrigin.coins:
                ConfirmAndUse(() => TriggerBooster(boosterType, E_BoosterOrigin.coins, boosterCost));
                break;
            case E_BoosterOrigin.ad when Ads.IsRewardedAdAvailable:
                ConfirmAndUse(WatchAd);
                break;
        }
    }

    /// <summary>Lets the player watch an ad for the booster, even if they could pay for it in another way.</summary>
    public void UseBoosterButtonWithAd()
    {
        Gameplay.SelectedBoosterToBeConfirmed = boosterType;
        if (_lockedButtonSelector.UnLocked && Ads.IsRewardedAdAvailable)
            ConfirmAndUse(WatchAd);
    }

    /// <summary>
    /// Calls <paramref name="use"/>. Asks for a confirmation first if the settings require it, or if the press may have been accidental.
    /// </summary>
    private void ConfirmAndUse(Action use)
    {
        var mayBeAccidental = App.Clock.ElapsedSeconds - _levelStartTime < AccidentalPressSeconds;
        var needsConfirmation = Settings.confirmUsingBoosters || mayBeAccidental;
        if (needsConfirmation && PopUpsManager.Instance is { } popUps)
            popUps.ShowSimpleDialog(E_SimpleDialogType.confirm_booster_purchase, use);
        else
            use();
    }

    private void WatchAd()
    {
        var isRewardEarned = false;
        Ads.ShowRewardedAd(OnAdClosed, () => isRewardEarned = true, AdPlacement);

        void OnAdClosed()
        {
            RewardedAdWatched.Raise();
            if (isRewardEarned)
                TriggerBooster(boosterType, E_BoosterOrigin.ad, cost: 0);
        }
    }

    /// <summary>Stops waiting for an ad. Called when the boosters are disabled.</summary>
    public void DisableButton()
    {
        if (!_adWaitTask.IsRunning)
            return;
        _adWaitTask.Kill();
        _badge.ShowAdIcon(isAdLoading: false);
        InternalInteractable = false;
    }
}
