namespace Morvane.Game;

/// <summary>Rotates an object once per minute.</summary>
public sealed class SlowTurn : Behaviour
{
    protected override void OnEnabled() => Object.RotateTo(90, 15).Relative().Ease(Ease.Linear).Loops(-1, Loop.Increment).On(this);
    protected override void OnDisabled() => App.Tweens.Kill(this);
}
