namespace Morvane.Game;

/// <summary>
/// Locks a button and shows a spinner on it until a rewarded ad is available. If there is still no ad after ten seconds, unlocks the button and
/// shows a message. The message's OK button starts waiting again. If the player closes the message with Escape instead, the unlocked button grants the
/// reward without an ad.
/// </summary>
public sealed class RewardedAdButton(Button button) : Behaviour
{
    private const int AdTimeout = 10;

    private UIRect _loader = null!;
    private TaskSlot _waitTask = null!;

    private static AdsMediatorManager Ads => AdsMediatorManager.Instance;

    protected override void OnCreated()
    {
        _waitTask = new TaskSlot(App);
        _loader = Rect.AddPicture(Picture.spinner).Sized(120, 120).Centred().Rect;
        _loader.Add<LoadingIconRotation>();
        _loader.Active = false;
    }

    public void StartWaitingForAd() => _waitTask.Run(C_WaitForAd, owner: Object);
    public void StopWaitingForAd() => _waitTask.Kill();

    private IEnumerator<Wait> C_WaitForAd()
    {
        yield return Wait.NextFrame;
        // Don't lock the button before this check. If an ad is available, the button would look disabled for a moment.
        SetReady(Ads.IsRewardedAdAvailable);
        for (var seconds = 0; !Ads.IsRewardedAdAvailable; seconds++)
        {
            if (seconds == AdTimeout)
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
        button.Label!.Object.Parent!.Active = ready;
        _loader.Active = !ready;
    }
}
