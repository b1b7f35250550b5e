namespace Morvane.Game;

/// <summary>Turns a picture for as long as it can be seen: something is on its way.</summary>
public sealed class LoadingIconRotation : Behaviour
{
    protected override void OnEnabled() =>
        Object.RotateTo(-45, 0.25f).Relative().Ease(Ease.Linear).Loops(-1, Loop.Increment).On(this);

    protected override void OnDisabled() => App.Tweens.Kill(this);
}
