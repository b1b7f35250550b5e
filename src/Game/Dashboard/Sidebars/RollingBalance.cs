namespace Morvane.Game;

/// <summary>Shows what the player has, and counts on to the new value when it changes.</summary>
/// <param name="balance">The value that it goes to.</param>
/// <param name="tweenId">Of the count.</param>
public sealed class RollingBalance(Counter counter, Func<int> balance, string tweenId) : Behaviour
{
    protected override void OnStart() => Refresh();

    /// <summary>Shows it without counting: nothing has come or gone before the player's eyes.</summary>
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
