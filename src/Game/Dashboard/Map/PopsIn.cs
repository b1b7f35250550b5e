namespace Morvane.Game;

/// <summary>Shows a card of a list with a pop-up animation whenever it scrolls into view.</summary>
public sealed class PopsIn(string id) : Behaviour
{
    protected override void OnCreated() => Object.LocalScale = default;

    protected override void OnEnabled() => Object.ScaleTo(1, 0.6f).Ease(Ease.OutBack).Delay(0.1f).On(this).Id($"{id}_{Id}");

    protected override void OnDisabled()
    {
        App.Tweens.Kill(this);
        Object.LocalScale = default;
    }
}
