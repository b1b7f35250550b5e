namespace Morvane.Game;

/// <summary>The way to the gift of the day. It is there while one waits.</summary>
public sealed class DailyRewardButtonController : DashboardButtonController
{
    protected override void Build() =>
        Rect.AddSideFace(Picture.gift, DailyRewardButtonClicked).Text = Text("free_upper");

    /// <summary>A gift that nobody has explained yet waits at home.</summary>
    public override bool IsDue(E_CurrentGameState state) =>
        DailyReward.IsDailyRewardReady && (state == E_CurrentGameState.dashboard || TutorialSO.IsSeen(TutorialSO.DailyGift));

    public override void SetButton() => uIElementAnimation.ContinuousBounce();
    public override void StopAnimations() => uIElementAnimation.StopContinuousBump();

    private static void DailyRewardButtonClicked() => ScreensManager.Instance?.ShowScreen(E_ScreenName.DailyReward);
}
