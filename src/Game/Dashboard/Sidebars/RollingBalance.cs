namespace Morvane.Game;

/// <summary>Shows one of the player's balances, such as coins, and animates its changes.</summary>
/// <param name="getBalance">Returns the current balance.</param>
public sealed class RollingBalance(Counter counter, Func<int> getBalance, string tweenId) : Behaviour
{
    // OnStart would be too late for a hidden counter: it is called when the first reward flies there, which is already part of the balance.
    protected override void OnCreated() => Refresh();

    /// <summary>Shows the current balance without an animation.</summary>
    public void Refresh()
    {
        App.Tweens.Kill(tweenId);
        DisplayAmount(getBalance());
    }

    public void AnimateChange()
    {
        App.Tweens.Kill(tweenId);
        App.Tweens.AnimateNumber(counter.Amount, getBalance(), 1, DisplayAmount).SetEase(Ease.OutExpo).SetId(tweenId).SetTarget(this);
    }

    private void DisplayAmount(int value) => counter.Amount = value;
}
