using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Gift box that reveals a reward, which then flies to the player's balance. The owner credits the reward. So far, only
/// <see cref="DevTools.EffectsDemo"/> uses the box.
/// </summary>
public sealed class TimerChallengeGiftRewardController : Behaviour
{
    // Positions of the badge, relative to the centre of the box.
    private static readonly Vector2 _badgeStart = default, _badgeTarget = new(430, 60);

    /// <summary>Seconds from the opening of the box until the reward flies away, and from then until the gift counts as collected.</summary>
    private const float RewardDuration = 2, FlightDuration = 0.5f;

    private GiftBoxUI _box = null!;
    private TaskSlot _collectTask = null!;
    private E_RewardType _activeReward;
    private int _activeAmount;

    public EventUIGenericReward Badge { get; private set; } = null!;

    protected override void OnCreated()
    {
        _collectTask = new TaskSlot(App);
        Rect.Sized(GiftBoxUI.BoxSize, GiftBoxUI.BoxSize);
        _box = Rect.AddRect("GiftBox").Fill().Add(new GiftBoxUI("lavender"));
        _box.Object.Active = false;
        Badge = Rect.AddRect("Badge").Centred().Add<EventUIGenericReward>();
        Badge.SetInitialValues(_badgeStart);
    }

    /// <summary>Puts a reward into the box.</summary>
    public void InitializeReward(E_RewardType type, int amount)
    {
        _activeReward = type;
        _activeAmount = amount;
        Badge.SetReward(type, amount);
        Badge.SetInitialValues(_badgeStart);
    }

    /// <summary>Shows the closed box, which waits to be opened.</summary>
    public void StartIdleGiftAnimation()
    {
        _box.ResetPose();
        _box.Object.Active = true;
        _box.StartIdleAnim();
    }

    /// <summary>Opens the box. If it is already opening, starts again.</summary>
    /// <param name="onCollected">Called when the reward has been shown.</param>
    public void CollectGift(Action onCollected)
    {
        ButtonLock.HoldFor(RewardDuration + FlightDuration, "gift");
        _collectTask.Run(() => C_CollectGift(onCollected), owner: Object);
    }

    private IEnumerator<Wait> C_CollectGift(Action onCollected)
    {
        Badge.SetInitialValues(_badgeStart);
        _box.OpenGiftAnimation();
        Badge.Animate(_badgeTarget, delay: 0.8f);
        yield return Wait.Seconds(RewardDuration);
        ShowFlyingReward();
        yield return Wait.Seconds(FlightDuration);
        onCollected();
    }

    /// <summary>Shows the reward flying to the player's balance. The icons follow each other more slowly than those of other rewards.</summary>
    private void ShowFlyingReward()
    {
        const float DestinationSeconds = 2.3f, BalanceUpdateDelay = 1;
        if (MasterCanvasManager.Instance is not { } canvas || SidebarsManager.Instance is not { } sidebars)
            return;
        var destination = Rewards.ShowRewardDestination(_activeReward, canvas, sidebars, DestinationSeconds, DestinationSeconds);
        canvas.ShowFlyingItems(_activeReward, _activeAmount, Badge.Object, destination, delayBetweenIcons: 0.1f);
        Rewards.UpdateBalanceAfter(BalanceUpdateDelay, _activeReward);
    }
}
