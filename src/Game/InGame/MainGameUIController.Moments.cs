using System.Globalization;
using Morvane.Rules;

namespace Morvane.Game;

// What comes and goes while a level is played.
public sealed partial class MainGameUIController
{
    private TaskSlot _blockByTimeHandle = null!;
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
        _thunders.Text = $"{thunders}";
        _thundersPanel.Show(thunders > 0);
    }

    private void ThunderPanelBounceAndRemove()
    {
        _thundersPanel.Bounce();
        var left = int.Parse(_thunders.Text, CultureInfo.InvariantCulture) - 1;
        if (left >= 0)
            _thunders.Text = $"{left}";
    }

    private void HideThundersPanel() => _thundersPanel.Show(false);

    /// <summary>Blocks the boosters for some seconds. Of several calls the newest decides when they come back.</summary>
    public void EnableCanvasInteractionByTime(float seconds) => _blockByTimeHandle.Run(() => C_BlockByTime(seconds), bound: Object);

    private IEnumerator<Wait> C_BlockByTime(float seconds)
    {
        EnableCanvasInteraction(false);
        yield return Wait.Seconds(seconds);
        EnableCanvasInteraction(true);
    }

    public void EnableCanvasInteraction(bool state)
    {
        foreach (var button in Object.GetAll<GameFunctionButtonManager>())
            button.CanvasInteractable = state;
    }
}
