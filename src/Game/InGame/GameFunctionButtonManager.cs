using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// The button of a booster. It shows how it would be paid now: from what the player has, by coins, or by an ad. When the player has
/// decided, it tells so; the board does the rest, and pays.
/// </summary>
public partial class GameFunctionButtonManager(E_BoosterName boosterType, int boosterCost) : Behaviour
{
    private LockedBoosterModeSelector _lockedButtonSelector = null!;
    private Button _myButton = null!;
    private TaskSlot _waitForAd = null!;
    private int _thisBoosterAmount;
    private bool _afterAdActionCalled, _rewardedAdEarned;

    /// <summary>It is to be used: how it is paid, and what it costs in coins.</summary>
    public static Signal<(E_BoosterName Booster, E_BoosterOrigin Origin, int Cost)> BoosterButtonPressed { get; } = new();

    /// <summary>An ad for a booster is over, with or without a reward.</summary>
    public static Signal RewardedAdWatched { get; } = new();

    /// <summary>There is something to use it on, and a way to pay.</summary>
    public bool InternalInteractable
    {
        get;
        private set
        {
            field = value;
            _myButton.Lock(!value);
        }
    }

    private static AdsMediatorManager Ads => AdsMediatorManager.Instance;

    /// <summary>By which the ad is known.</summary>
    protected virtual string AdPlace => "BoosterAd";

    private bool CanPayByCoins => Inventory.Coins >= boosterCost;

    /// <summary>An undo needs a tile to bring back.</summary>
    private bool HasWork => boosterType != E_BoosterName.undo || Gameplay.tilesCachedQueue.Count > 0;

    internal static void Press(E_BoosterName booster, E_BoosterOrigin origin, int cost) => BoosterButtonPressed.Raise((booster, origin, cost));

    protected override void OnCreated()
    {
        _waitForAd = new TaskSlot(App);
        _lockedButtonSelector = Object.Get<LockedBoosterModeSelector>()!;
        BuildFaces(_lockedButtonSelector.activeModeContainer);
        _myButton = Object.Add(new TouchArea()).OnTap(UseBoosterButton);
    }

    protected override void OnStart() => UpdateButtonStatus();

    protected override void OnEnabled()
    {
        if (boosterType == E_BoosterName.undo)
        {
            Hear(MorvaneBoardManager.QueueUpdated, UpdateButtonStatus);
            Hear(MorvaneBoardManager.TripleMatch, UpdateButtonStatus);
        }
        Hear(PlayerInventorySO.PlayerBoosterUpdated, UpdateButtonStatus);
        Hear(PlayerInventorySO.PlayerCoinsUpdated, UpdateButtonStatus);
        Hear(RewardedAdWatched, UpdateButtonStatus);
    }

    protected override void OnDisabled() => _waitForAd.Kill();

    private void UpdateButtonStatus(E_BoosterName changed)
    {
        if (changed == boosterType)
            UpdateButtonStatus();
    }

    /// <summary>The wallet, the queue or the supply of ads has changed.</summary>
    public void UpdateButtonStatus()
    {
        if (!_lockedButtonSelector.UnLocked)
        {
            InternalInteractable = !Gameplay.Paused;
            return;
        }
        _thisBoosterAmount = Inventory.GetBoosterAmount(boosterType);
        if (GameManager.Instance.enableGameplayDebugs)
            Log.Debug($"{boosterType} unlocked, Amount: {_thisBoosterAmount}, Queue: {Gameplay.tilesCachedQueue.Count}");
        var paidByAd = _thisBoosterAmount <= 0 && !CanPayByCoins;
        ShowFace(paidByAd);
        if (paidByAd)
        {
            UpdateAdModeStatus();
            return;
        }
        _waitForAd.Kill();
        InternalInteractable = HasWork;
    }

    /// <summary>Can be used as soon as an ad is ready.</summary>
    private void UpdateAdModeStatus()
    {
        InternalInteractable = false;
        ShowLoadingIcon(false);
        if (HasWork)
            _waitForAd.Run(C_WaitForAd, bound: Object);
    }

    private IEnumerator<Wait> C_WaitForAd()
    {
        while (!Ads.IsRewardedAdAvailable)
        {
            ShowLoadingIcon(true);
            yield return Wait.Seconds(1);
        }
        ShowLoadingIcon(false);
        InternalInteractable = HasWork && !Gameplay.Paused;
    }

    public void UseBoosterButton()
    {
        if (!_lockedButtonSelector.UnLocked)
            return;
        Gameplay.SelectedBoosterToBeConfirmed = boosterType;
        if (_thisBoosterAmount > 0)
            Decide(() => Press(boosterType, E_BoosterOrigin.inventory, 0));
        else if (CanPayByCoins)
            Decide(() => Press(boosterType, E_BoosterOrigin.coins, boosterCost));
        else if (Ads.IsRewardedAdAvailable)
            Decide(WatchAd);
    }

    /// <summary>For an ad, also by who could pay otherwise.</summary>
    public void UseBoosterButtonWithAd()
    {
        Gameplay.SelectedBoosterToBeConfirmed = boosterType;
        if (_lockedButtonSelector.UnLocked && Ads.IsRewardedAdAvailable)
            Decide(WatchAd);
    }

    /// <summary>Uses a booster, or asks first: the player has chosen which.</summary>
    private static void Decide(Action use)
    {
        if (Settings.confirmUsingBoosters && PopUpsManager.Instance is { } popups)
            popups.ShowSimpleDialog(E_SimpleDialogType.confirm_booster_purchase, use);
        else
            use();
    }

    private void WatchAd()
    {
        (_afterAdActionCalled, _rewardedAdEarned) = (false, false);
        Ads.ShowRewardedAd(RewardedAdClosed, () => _rewardedAdEarned = true, AdPlace);
    }

    private void RewardedAdClosed()
    {
        if (_afterAdActionCalled)
            return;
        _afterAdActionCalled = true;
        RewardedAdWatched.Raise();
        if (_rewardedAdEarned)
            Press(boosterType, E_BoosterOrigin.ad, 0);
    }

    /// <summary>Boosters rest: no ad need be waited for.</summary>
    public void DisableButton()
    {
        if (!_waitForAd.Running)
            return;
        _waitForAd.Kill();
        ShowLoadingIcon(false);
        InternalInteractable = false;
    }
}
