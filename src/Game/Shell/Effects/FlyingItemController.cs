using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>A reward's icon that flies to its target, and then returns to the pool.</summary>
public sealed class FlyingItemController(FlyingItemsManager manager) : Behaviour, IUpdate
{
    /// <summary>Height of the icon, which matches the counters that it flies to. Times are in seconds.</summary>
    private const float IconHeight = 104, BurstTime = 0.3f, BowTime = 0.5f, BumpTime = 0.1f;

    private Image _itemImage = null!;
    private TaskSlot _flight = null!;
    private bool _hasSeenTarget;

    /// <summary>Target of the current or last flight.</summary>
    public SceneObject? Target { get; private set; }

    protected override void OnCreated()
    {
        _itemImage = Rect.AddImage(null);
        _flight = new TaskSlot(App);
    }

    /// <summary>Ends the flight if the window with the target was closed.</summary>
    public void Update(float seconds)
    {
        if (_hasSeenTarget && !IsInSight(Target))
            Object.Active = false;
    }

    internal static bool IsInSight(SceneObject? target) => target.IsAlive() && target.ActiveInTree;

    protected override void OnDisabled()
    {
        App.Tweens.Kill(this);
        App.Tweens.Kill(Object);
        manager.flyingItemsPool.RecycleObject(this);
    }

    public void AnimateFlyingItem(Vector2 from, SceneObject? target, E_RewardType rewardType, FlyingItemAnimationType animationType,
        Action? finishedFlyCallback)
    {
        var icon = RewardSprites.GetRewardSprite(rewardType);
        _itemImage.Show(icon).Sized(IconHeight * (icon?.Width / icon?.Height ?? 1), IconHeight).Centred();
        Object.Position = from;
        Object.MoveToFront();
        (Target, _hasSeenTarget) = (target, IsInSight(target));
        _flight.Run(() => animationType == FlyingItemAnimationType.UpperCurve
            ? FlyInABow(target) : Fly(from, target, rewardType, finishedFlyCallback), bound: Object);
    }

    private IEnumerator<Wait> Fly(Vector2 from, SceneObject? target, E_RewardType rewardType, Action? finishedFlyCallback)
    {
        var isGoldenTile = rewardType == E_RewardType.golden_tile;
        var time = isGoldenTile ? 0.6f : 0.35f;
        Object.LocalScale = new Vector2(isGoldenTile ? 3 : 1.5f);
        Object.ScaleTo(1, time).Delay(isGoldenTile ? 0 : 0.15f);

        var burst = from + new Vector2(App.Random.Range(-1f, 1f), App.Random.Range(-1f, 1f));
        yield return Wait.For(Object.MoveTo(burst, BurstTime).Ease(Ease.OutQuad));
        yield return Wait.For(App.Tweens.Value(0, 1, time, Approach).Ease(Ease.InQuad).On(this));

        if (target.IsAlive())
            Bump(target);
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_coin_hit_ui);
        if (finishedFlyCallback is not null)
            App.Tasks.Call(BumpTime, finishedFlyCallback, manager.Object);
        Object.Active = false;

        // Look up the target in each frame, as it may move during the flight.
        void Approach(float part) => Object.Position = Vector2.Lerp(burst, PlaceOf(target), part);
    }

    /// <summary>Enlarges the target for a moment. If several icons arrive in quick succession, the animation starts again with each.</summary>
    private static void Bump(SceneObject target)
    {
        var id = $"FlyingItemBump_{target.Id}";
        target.App.Tweens.Kill(id);
        target.App.Tweens.Sequence().Append(target.ScaleTo(1.2f, BumpTime)).Append(target.ScaleTo(1, BumpTime)).Id(id);
    }

    private IEnumerator<Wait> FlyInABow(SceneObject? target)
    {
        Object.LocalScale = new Vector2(1.4f);
        var to = Object.Parent!.ToLocal(PlaceOf(target));
        Object.MoveXTo(to.X, BowTime).Ease(Ease.OutSine);
        yield return Wait.For(Object.MoveYTo(to.Y, BowTime).Ease(Ease.InSine));
        Object.Active = false;
    }

    private static Vector2 PlaceOf(SceneObject? target) => target.IsAlive() ? target.Position : Vector2.Zero;
}

public sealed class FlyingItemPool(Func<SceneObject, FlyingItemController> template) : GenericPool<FlyingItemController>(template);
