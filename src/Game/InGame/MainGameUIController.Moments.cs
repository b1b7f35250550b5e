using Morvane.Rules;

namespace Morvane.Game;

// What comes and goes while a level is played.
public sealed partial class MainGameUIController
{
    private UIElementAnimation _thundersPanel = null!;
    private Counter _thunders = null!;

    private void AddThundersPanel(UIRect place)
    {
        _thunders = place.AddCounter(Picture.thunder, "0").Fill();
        _thundersPanel = _thunders.AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    /// <summary>They are about to strike.</summary>
    private void ShowThunderPanel()
    {
        var thunders = Inventory.GetBoosterAmount(E_BoosterName.thunder);
        _thunders.Amount = thunders;
        _thundersPanel.Show(thunders > 0);
    }

    private void ThunderPanelBounceAndRemove()
    {
        _thundersPanel.Bounce();
        _thunders.Amount = Math.Max(0, _thunders.Amount - 1);
    }

    private void HideThundersPanel() => _thundersPanel.Show(false);
}
