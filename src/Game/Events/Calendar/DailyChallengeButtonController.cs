namespace Morvane.Game;

/// <summary>Dashboard button for the daily challenge. Example: <c>page.AddDailyChallengeButton(Play).At(292, 2136)</c>.</summary>
public sealed class DailyChallengeButtonController(Action tapped) : Behaviour
{
    private UIElementAnimation _animation = null!;
    private Image _badge = null!;
    private bool _isWanted;

    protected override void OnCreated()
    {
        var button = Rect.AddPebble(Look.Gold, Text("daily_challenge_upper"), tapped, size: 56).Fill().Named("DailyChallengeButton");
        // Leave space for the calendar picture, which covers the left end of the button.
        button.Label!.Object.Parent!.Get<Caption>()!.Padding = new Edges(160, 16, 50, 16);
        button.AddPicture(Picture.calendar).Centred(76, 60, 150, 150);
        _badge = button.AddBadge().Centred(Rect.Width - 20, 12).Pin(Side.TopRight);
        _animation = button.AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    protected override void OnEnabled() => Hear(GameManager.TimerTicked, LookForNewDay);

    /// <summary>Shows or hides the button. It always stays hidden until the player has unlocked the daily challenge.</summary>
    public void Show(bool enable)
    {
        _isWanted = enable;
        _animation.Show(enable && GameManager.Instance.DailyChallengeEnabled);
        ShowBadge();
    }

    private void ShowBadge() => _badge.Object.Active = !DailyChallenges.IsTodayChallengeCompleted;

    /// <summary>Updates the button when a new day begins, because the game may run overnight.</summary>
    private void LookForNewDay()
    {
        if (_isWanted && !_animation.IsShown && GameManager.Instance.DailyChallengeEnabled)
            Show(true);
        ShowBadge();
    }
}

public static class AddDailyChallengeButtons
{
    public static DailyChallengeButtonController AddDailyChallengeButton(this IRect parent, Action tapped) =>
        parent.Rect.AddRect("DailyChallenge").Sized(658, 146).Add(new DailyChallengeButtonController(tapped));
}
