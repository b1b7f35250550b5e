namespace Morvane.Game;

/// <summary>Base class of side buttons that give a small reward for watching an ad.</summary>
public abstract class AdRewardButton(SidebarMiddleRightController column, Picture icon, string adPlacement) : DashboardButtonController
{
    private UIRect _loadingIcon = null!;

    protected static Preferences Preferences => MorvaneGame.App.Preferences;
    protected SidebarMiddleRightController Column => column;
    protected Label AmountLabel { get; private set; } = null!;

    protected override void Build()
    {
        AmountLabel = Rect.AddSideButtonContent(icon, OnClicked);
        Rect.AddPicture(Picture.ad, 72).Centred(148, 22);
        _loadingIcon = Rect.AddPicture(Picture.spinner).Sized(120, 120).Centred(85, 78).Object.Add<LoadingIconRotation>().Rect;
        _loadingIcon.Active = false;
    }

    /// <summary>Gives the reward to the player. Called after the ad.</summary>
    protected abstract void Reward();

    private void OnClicked()
    {
        var ads = AdsMediatorManager.Instance;
        if (!ads.IsRewardedAdAvailable)
        {
            column.WaitForRewardedAd(_loadingIcon, Reward);
            return;
        }
        // An earlier tap may still be waiting for an ad. Cancel that wait, otherwise it would open a second ad.
        column.StopWaitingForRewardedAd();
        ads.ShowRewardedAd(afterCloseAction: null, Reward, adPlacement);
    }

    /// <param name="checkName">Name of the check in the log.</param>
    protected static void LogReasonToHide(string checkName, string reason)
    {
        if (LogsEnabled)
            Log.Debug($"[SideBarMiddleRightController][{checkName}] False. {reason}");
    }
}
