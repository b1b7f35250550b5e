using Morvane.Rules;

namespace Morvane.Game;

// Panel with the number of the player's thunderbolts. The number counts down when lightning strikes at the start of a level.
public sealed partial class MainGameUIController
{
    private UIElementAnimation _thunderPanelAnimation = null!;
    private Counter _thunderCounter = null!;

    private void AddThunderPanel(UIRect container)
    {
        _thunderCounter = container.AddCounter(Picture.thunder, "0").Fill();
        _thunderPanelAnimation = _thunderCounter.AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    /// <summary>Shows how many thunderbolts the player has, before the first one strikes. Players without thunderbolts don't see the panel.</summary>
    private void ShowThunderPanel()
    {
        var thunders = Inventory.GetBoosterAmount(E_BoosterName.thunder);
        _thunderCounter.Amount = thunders;
        _thunderPanelAnimation.Show(thunders > 0);
    }

    private void ThunderPanelBounceAndRemove()
    {
        _thunderPanelAnimation.Bounce();
        _thunderCounter.Amount = Math.Max(0, _thunderCounter.Amount - 1);
    }

    private void HideThundersPanel() => _thunderPanelAnimation.Show(false);
}
