namespace Morvane.Game;

/// <summary>Shows the remaining time of an offer, and calls <paramref name="ended"/> once when the offer ends.</summary>
public sealed class OfferCountdown(DynamicPackData pack, Label label, Action? ended) : Behaviour
{
    private bool _isOver;

    protected override void OnEnabled()
    {
        Listen(GameManager.TimerTicked, UpdateText);
        UpdateText();
    }

    private void UpdateText()
    {
        var secondsLeft = pack.remainingTime.AccurateTimeLeftNotClamped;
        var timeText = secondsLeft > 0 ? Notation.ShortDate(secondsLeft) : Text("ended_upper");
        label.Text = Text("limited_time_value").Replace("{timer_value}", timeText);
        // An offer without an end date is displayed as ended, but doesn't invoke the callback.
        if (secondsLeft > 0 || _isOver || !pack.remainingTime.IsSet)
            return;
        _isOver = true;
        ended?.Invoke();
    }
}

public static class OfferCountdownExtensions
{
    public static OfferCountdown AddOfferCountdown(this IRect parent, DynamicPackData pack, Action? ended)
    {
        var pill = parent.AddPill(" ", Picture.clock);
        return pill.Object.Add(new OfferCountdown(pack, pill.Label, ended));
    }
}
