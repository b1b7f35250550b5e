using System.Diagnostics.CodeAnalysis;
using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>A reward's icon that flies to its target, and then returns to the pool.</summary>
public sealed class FlyingItemController(FlyingItemsManager manager) : Behaviour, IUpdate
{
    /// <summary>Height of the flying icon, which is the same as that of a counter's icon.</summary>
    private const float IconHeight = 104;

    private const float BurstSeconds = 0.3f, CurveSeconds = 0.5f, BounceSeconds = 0.1f;

    private Image _itemImage = null!;
    private TaskSlot _flightTask = null!;
    private bool _wasTargetVisible;

    /// <summary>Target of the current or last flight.</summary>
    public SceneObject? Target { get; private set; }

    protected override void OnCreated()
    {
        _itemImage = Rect.AddImage(null);
        _flightTask = new TaskSlot(App);
    }

    protected override void OnDisabled()
    {
        App.Tweens.Kill(this);
        App.Tweens.Kill(Object);
        manager.flyingItemsPool.RecycleObject(this);
    }

    /// <summary>Ends the flight if the target has disappeared, because its window was closed.</summary>
    public void Update(float seconds)
    {
        if (_wasTargetVisible && !IsVisible(Target))
            EndFlight();
    }

    /// <summary>Ends the flight. <see cref="OnDisabled"/> then returns the icon to the pool.</summary>
    internal void EndFlight() => Object.Active = false;

    internal static bool IsVisible([NotNullWhen(true)] SceneObject? target) => target.IsAlive() && target.ActiveInTree;

    public void AnimateFlyingItem(Vector2 from, SceneObject? target, E_RewardType rewardType, FlyingItemAnimationType animationType,
        Action? onIconArrived)
    {
        var icon = RewardSprites.GetRewardSprite(rewardType);
        var aspectRatio = icon is null ? 1 : icon.Width / icon.Height;
        _itemImage.Show(icon).Sized(IconHeight * aspectRatio, IconHeight).Centred();
        Object.Position = from;
        Object.MoveToFront();
        Target = target;
        _wasTargetVisible = IsVisible(target);
        if (animationType == FlyingItemAnimationType.UpperCurve)
            _flightTask.Run(() => C_FlyInCurve(target), owner: Object);
        else
            _flightTask.Run(() => C_FlyToTarget(from, target, rewardType, onIconArrived), owner: Object);
    }

    private IEnumerator<Wait> C_FlyToTarget(Vector2 from, SceneObject? target, E_RewardType rewardType, Action? onIconArrived)
    {
        var isGoldenTile = rewardType == E_RewardType.golden_tile;
        var time = isGoldenTile ? 0.6f : 0.35f;
        Object.LocalScale = new Vector2(isGoldenTile ? 3 : 1.5f);
        Object.ScaleTo(1, time).SetDelay(isGoldenTile ? 0 : 0.15f);

        var burstPosition = from + new Vector2(App.Random.Range(-1f, 1f), App.Random.Range(-1f, 1f));
        yield return Wait.For(Object.MoveTo(burstPosition, BurstSeconds).SetEase(Ease.OutQuad));
        yield return Wait.For(App.Tweens.AnimateValue(0, 1, time, MoveToTarget).SetEase(Ease.InQuad).SetTarget(this));

        // Leave the scale of a hidden target alone. It may be 0, so that the target can grow when it appears.
        if (IsVisible(target))
            BounceTarget(target);
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_coin_hit_ui);
        if (onIconArrived is not null)
            App.Tasks.RunDelayed(BounceSeconds, onIconArrived, manager.Object);
        EndFlight();

        // Get the position of the target in each frame, because it may move during the flight.
        void MoveToTarget(float progress) => Object.Position = Vector2.Lerp(burstPosition, GetPosition(target), progress);
    }

    /// <summary>Enlarges the target for a moment. If several icons arrive in quick succession, each restarts the animation.</summary>
    private static void BounceTarget(SceneObject target)
    {
        var id = $"FlyingItemBump_{target.Id}";
        target.App.Tweens.Kill(id);
        target.App.Tweens.CreateSequence()
            .Append(target.ScaleTo(1.2f, BounceSeconds))
            .Append(target.ScaleTo(1, BounceSeconds))
            .SetId(id);
    }

    private IEnumerator<Wait> C_FlyInCurve(SceneObject? target)
    {
        Object.LocalScale = new Vector2(1.4f);
        var to = Object.Parent!.WorldToLocal(GetPosition(target));
        Object.MoveXTo(to.X, CurveSeconds).SetEase(Ease.OutSine);
        yield return Wait.For(Object.MoveYTo(to.Y, CurveSeconds).SetEase(Ease.InSine));
        EndFlight();
    }

    private static Vector2 GetPosition(SceneObject? target) => target.IsAlive() ? target.Position : Vector2.Zero;
}

public sealed class FlyingItemPool(Func<SceneObject, FlyingItemController> factory) : GenericPool<FlyingItemController>(factory);
