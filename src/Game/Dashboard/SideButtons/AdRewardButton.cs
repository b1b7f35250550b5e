namespace Morvane.Game;

/// <summary>Base class of side buttons that give a small reward for watching an ad.</summary>
public abstract class AdRewardButton(SidebarMiddleRightController column, Picture icon, string adPlace) : DashboardButtonController
{
    private UIRect _loadingIcon = null!;

    protected static Preferences Preferences => MorvaneGame.App.Preferences;
    protected SidebarMiddleRightController Column => column;
    protected Label Word { get; private set; } = null!;

    protected override void Build()
    {
        Word = Rect.AddSideFace(icon, Clicked);
        Rect.AddPicture(Picture.ad, 72).Centred(148, 22);
        _loadingIcon = Rect.AddPicture(Picture.spinner).Sized(120, 120).Centred(85, 78).Object.Add<LoadingIconRotation>().Rect;
        _loadingIcon.Active = false;
    }

    protected abstract void Reward();

    private void Clicked()
    {
        if (AdsMediatorManager.Instance.IsRewardedAdAvailable)
            AdsMediatorManager.Instance.ShowRewardedAd(null, Reward, adPlace);
        else
            column.WaitForRewardedAd(_loadingIcon, Reward);
    }

    protected static bool No(string button, string why)
    {
        if (LogsEnabled)
            Log.Debug($"[SideBarMiddleRightController][{button}] False. {why}");
        return false;
    }
}
