namespace Morvane.Game;

/// <summary>Rotates an object once per minute.</summary>
public sealed class SlowRotation : Behaviour
{
    protected override void OnEnabled() => Object.RotateTo(90, 15).SetRelative().SetEase(Ease.Linear).SetLoops(-1, LoopMode.Increment).SetTarget(this);
    protected override void OnDisabled() => App.Tweens.Kill(this);
}
