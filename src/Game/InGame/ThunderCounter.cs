using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Displays the number of the player's thunderbolts at the start of a level. It counts down when lightning strikes, and then disappears. It also appears
/// for a moment when the player buys thunderbolts during the level.
/// </summary>
internal sealed class ThunderCounter
{
    /// <summary>Seconds for which the counter is visible after a purchase. The thunderbolts must arrive within this time.</summary>
    private const float PurchaseDisplayDuration = 2.5f;

    private readonly Counter _counter;
    private readonly UIElementAnimation _animation;

    /// <summary>Hides the counter some time after a purchase.</summary>
    private GameTask? _hideAfterPurchaseTask;

    public ThunderCounter(UIRect container)
    {
        _counter = container.AddCounter(Picture.thunder, "0").Fill();
        _animation = _counter.AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    /// <summary>Shows how many thunderbolts the player has, before the first one strikes. Players without thunderbolts don't see the panel.</summary>
    public void ShowThunderPanel()
    {
        // Cancel the timer of an earlier purchase. Otherwise, it would hide the counter too early.
        _hideAfterPurchaseTask?.Kill();
        var thunders = Inventory.GetBoosterAmount(E_BoosterName.thunder);
        _counter.Amount = thunders;
        _animation.Show(thunders > 0);
    }

    /// <summary>Shows for a moment how many thunderbolts the player has after a purchase.</summary>
    /// <returns>The icon that the purchased thunderbolts fly to.</returns>
    public SceneObject ShowPurchase()
    {
        ShowThunderPanel();
        _hideAfterPurchaseTask = _counter.App.Tasks.RunDelayed(PurchaseDisplayDuration, HideThundersPanel, _counter.Object);
        return _counter.Icon;
    }

    public void ThunderPanelBounceAndRemove()
    {
        _animation.Bounce();
        _counter.Amount = Math.Max(0, _counter.Amount - 1);
    }

    public void HideThundersPanel() => _animation.Show(false);
}
