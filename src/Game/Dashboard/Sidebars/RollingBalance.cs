namespace Morvane.Game;

/// <summary>Shows one of the player's balances, such as coins, and animates its changes.</summary>
/// <param name="balance">Returns the current balance.</param>
public sealed class RollingBalance(Counter counter, Func<int> balance, string tweenId) : Behaviour
{
    protected override void OnStart() => Refresh();

    /// <summary>Shows the current balance without an animation.</summary>
    public void Refresh()
    {
        App.Tweens.Kill(tweenId);
        Show(balance());
    }

    public void Roll()
    {
        App.Tweens.Kill(tweenId);
        App.Tweens.Count(counter.Amount, balance(), 1, Show).Ease(Ease.OutExpo).Id(tweenId).On(this);
    }

    private void Show(int value) => counter.Amount = value;
}
