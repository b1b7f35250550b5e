namespace Morvane.Game;

/// <summary>Plays a pop-up animation whenever a card scrolls into view.</summary>
public sealed class PopInAnimation(string tweenIdPrefix) : Behaviour
{
    protected override void OnCreated() => Object.LocalScale = default;

    protected override void OnEnabled() => Object.ScaleTo(1, 0.6f).SetEase(Ease.OutBack).SetDelay(0.1f).SetTarget(this).SetId($"{tweenIdPrefix}_{Id}");

    protected override void OnDisabled()
    {
        App.Tweens.Kill(this);
        Object.LocalScale = default;
    }
}
