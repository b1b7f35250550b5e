namespace Morvane.Game;

/// <summary>Side button that opens the daily gift. Visible while a gift is available.</summary>
public sealed class DailyRewardButtonController : DashboardButtonController
{
    protected override void Build() =>
        Rect.AddSideButtonContent(Picture.gift, DailyRewardButtonClicked).Text = Text("free_upper");

    /// <summary>
    /// Whether a gift is available. Until the player has seen the tutorial about the daily gift, the button only appears on the dashboard.
    /// </summary>
    public override bool ShouldBeShown(E_CurrentGameState state) =>
        DailyReward.IsDailyRewardReady && (state == E_CurrentGameState.dashboard || TutorialSO.IsSeen(TutorialSO.DailyGift));

    public override void SetButton() => uIElementAnimation.ContinuousBounce();
    public override void StopAnimations() => uIElementAnimation.StopContinuousBump();

    private static void DailyRewardButtonClicked() => ScreensManager.Instance?.ShowScreen(E_ScreenName.DailyReward);
}
