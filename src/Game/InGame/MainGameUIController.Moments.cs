using Morvane.Rules;

namespace Morvane.Game;

// Panel with the number of the player's thunderbolts. The number counts down when lightning strikes at the start of a level.
public sealed partial class MainGameUIController
{
    private UIElementAnimation _thundersPanel = null!;
    private Counter _thundersCounter = null!;

    private void AddThundersPanel(UIRect container)
    {
        _thundersCounter = container.AddCounter(Picture.thunder, "0").Fill();
        _thundersPanel = _thundersCounter.AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    /// <summary>Shows the panel before lightning strikes, if the player has any thunderbolts.</summary>
    private void ShowThunderPanel()
    {
        var thunders = Inventory.GetBoosterAmount(E_BoosterName.thunder);
        _thundersCounter.Amount = thunders;
        _thundersPanel.Show(thunders > 0);
    }

    private void ThunderPanelBounceAndRemove()
    {
        _thundersPanel.Bounce();
        _thundersCounter.Amount = Math.Max(0, _thundersCounter.Amount - 1);
    }

    private void HideThundersPanel() => _thundersPanel.Show(false);
}
