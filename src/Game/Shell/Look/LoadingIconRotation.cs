namespace Morvane.Game;

/// <summary>Loading animation: rotates a picture while it is visible.</summary>
public sealed class LoadingIconRotation : Behaviour
{
    protected override void OnEnabled() =>
        Object.RotateTo(-45, 0.25f).SetRelative().SetEase(Ease.Linear).SetLoops(-1, LoopMode.Increment).SetTarget(this);

    protected override void OnDisabled() => App.Tweens.Kill(this);
}
