using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Displays the number of the player's thunderbolts at the start of a level. It counts down when lightning strikes, and then disappears.
/// </summary>
internal sealed class ThunderCounter
{
    private readonly Counter _counter;
    private readonly UIElementAnimation _animation;

    public ThunderCounter(UIRect container)
    {
        _counter = container.AddCounter(Picture.thunder, "0").Fill();
        _animation = _counter.AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    /// <summary>Shows how many thunderbolts the player has, before the first one strikes. Players without thunderbolts don't see the panel.</summary>
    public void ShowThunderPanel()
    {
        var thunders = Inventory.GetBoosterAmount(E_BoosterName.thunder);
        _counter.Amount = thunders;
        _animation.Show(thunders > 0);
    }

    public void ThunderPanelBounceAndRemove()
    {
        _animation.Bounce();
        _counter.Amount = Math.Max(0, _counter.Amount - 1);
    }

    public void HideThundersPanel() => _animation.Show(false);
}
