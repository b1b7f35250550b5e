namespace Morvane.Game;

/// <summary>
/// Locks a button and shows a spinner on it until a rewarded ad is available. If there is still no ad after ten seconds, unlocks the button and
/// shows a message. The message's OK button starts waiting again. If the player closes the message with Escape instead, the unlocked button grants the
/// reward without an ad.
/// </summary>
public sealed class RewardedAdButton(Button button) : Behaviour
{
    private const int AdTimeoutSeconds = 10;

    private UIRect _spinner = null!;
    private TaskSlot _adWaitTask = null!;

    private static AdsMediatorManager Ads => AdsMediatorManager.Instance;

    protected override void OnCreated()
    {
        _adWaitTask = new TaskSlot(App);
        _spinner = Rect.AddPicture(Picture.spinner).Sized(120, 120).Centred().Rect;
        _spinner.Add<LoadingIconRotation>();
        _spinner.Active = false;
    }

    public void StartWaitingForAd() => _adWaitTask.Run(C_WaitForAd, owner: Object);
    public void StopWaitingForAd() => _adWaitTask.Kill();

    private IEnumerator<Wait> C_WaitForAd()
    {
        yield return Wait.NextFrame;
        // Don't lock the button before this check. If an ad is available, the button would look disabled for a moment.
        SetReady(Ads.IsRewardedAdAvailable);
        for (var seconds = 0; !Ads.IsRewardedAdAvailable; seconds++)
        {
            if (seconds == AdTimeoutSeconds)
            {
                PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.no_ad_available, StartWaitingForAd);
                break;
            }
            yield return Wait.Seconds(1);
        }
        SetReady(true);
    }

    private void SetReady(bool ready)
    {
        button.SetLocked(!ready);
        // The spinner replaces the text and its icon.
        button.Label!.Object.Parent!.Active = ready;
        _spinner.Active = !ready;
    }
}
