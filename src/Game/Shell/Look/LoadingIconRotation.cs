namespace Morvane.Game;

/// <summary>Loading animation: rotates a picture while it is visible.</summary>
public sealed class LoadingIconRotation : Behaviour
{
    protected override void OnEnabled() =>
        Object.RotateTo(-45, 0.25f).Relative().Ease(Ease.Linear).Loops(-1, Loop.Increment).On(this);

    protected override void OnDisabled() => App.Tweens.Kill(this);
}
