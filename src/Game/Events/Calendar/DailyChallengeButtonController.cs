namespace Morvane.Game;

/// <summary>Dashboard button for the daily challenge. Example: <c>page.AddDailyChallengeButton(Play).At(292, 2136)</c>.</summary>
public sealed class DailyChallengeButtonController(Action onTapped) : Behaviour
{
    private UIElementAnimation _animation = null!;
    private Image _badge = null!;
    private bool _shouldShow;

    protected override void OnCreated()
    {
        var button = Rect.AddButton(Theme.Gold, Text("daily_challenge_upper"), onTapped, fontSize: 56).Fill().Named("DailyChallengeButton");
        // Leave space for the calendar picture, which covers the left end of the button.
        button.Label!.Object.Parent!.GetBehaviour<Caption>()!.Padding = new Edges(160, 16, 50, 16);
        button.AddPicture(Picture.calendar).Centred(76, 60, 150, 150);
        _badge = button.AddBadge().Centred(Rect.Width - 20, 12).Pin(Side.TopRight);
        _animation = button.AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    protected override void OnEnabled() => Listen(GameManager.TimerTicked, CheckForNewDay);

    /// <summary>Shows or hides the button. It always stays hidden until the player has unlocked the daily challenge.</summary>
    public void Show(bool enable)
    {
        _shouldShow = enable;
        _animation.Show(enable && GameManager.Instance.DailyChallengeEnabled);
        UpdateBadge();
    }

    private void UpdateBadge() => _badge.Object.Active = !DailyChallenges.IsTodayChallengeCompleted;

    /// <summary>Called every second. Shows the button once the daily challenge is unlocked, and the badge once a new day has begun.</summary>
    private void CheckForNewDay()
    {
        if (_shouldShow && !_animation.IsShown && GameManager.Instance.DailyChallengeEnabled)
            Show(true);
        UpdateBadge();
    }
}

public static class DailyChallengeButtonExtensions
{
    public static DailyChallengeButtonController AddDailyChallengeButton(this IRect parent, Action onTapped) =>
        parent.Rect.AddRect("DailyChallenge").Sized(658, 146).Add(new DailyChallengeButtonController(onTapped));
}
