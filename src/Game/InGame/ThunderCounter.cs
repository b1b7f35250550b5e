using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Displays the number of the player's thunderbolts at the start of a level. It counts down when lightning strikes, and then disappears.
/// </summary>
public sealed class ThunderCounter : Behaviour
{
    private Counter _counter = null!;
    private UIElementAnimation _animation = null!;

    protected override void OnCreated()
    {
        _counter = Rect.AddCounter(Picture.thunder, "0").Fill();
        _animation = _counter.AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    protected override void OnEnabled()
    {
        Listen(LevelLoader.ShowThundersPanel, ShowThunderPanel);
        Listen(LevelLoader.CountThunder, ThunderPanelBounceAndRemove);
        Listen(LevelLoader.HideThundersPanel, HideThundersPanel);
    }

    /// <summary>Shows how many thunderbolts the player has, before the first one strikes. Players without thunderbolts don't see the panel.</summary>
    private void ShowThunderPanel()
    {
        var thunders = Inventory.GetBoosterAmount(E_BoosterName.thunder);
        _counter.Amount = thunders;
        _animation.Show(thunders > 0);
    }

    private void ThunderPanelBounceAndRemove()
    {
        _animation.Bounce();
        _counter.Amount = Math.Max(0, _counter.Amount - 1);
    }

    private void HideThundersPanel() => _animation.Show(false);
}
