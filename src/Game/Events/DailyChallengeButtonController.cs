using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The way from the dashboard to the daily challenge. It asks for attention until that of today is won.</summary>
public sealed class DailyChallengeButtonController : Behaviour
{
    private UIElementAnimation _element = null!;
    private UIRect _badge = null!;

    protected override void OnCreated()
    {
        var button = Rect.AddPebble(Look.Gold, LocalizationManager.GetKeyValue("daily_challenge_upper"),
            () => SidebarCenterController.Instance?.DailyChallengeButton(), size: 56).Fill().Named("DailyChallengeButton");
        (button.Label!.Rect.Parent as UIRect)!.OffsetMin = new(130, 0);
        button.AddPicture(Picture.calendar).Centred(85, 54, 132, 132 * Picture.calendar.Height / Picture.calendar.Width);
        _badge = button.AddBadge().Centred(640, 12).Rect;
        _element = button.AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    /// <summary>It comes only for players who have been here before.</summary>
    public void Show(bool enable)
    {
        _element.Show(enable && GameManager.Instance.DailyChallengeEnabled, 0.3f);
        _badge.Active = !DataManager.Instance.DailyChallengeSO.IsTodayChallengeCompleted;
    }
}
