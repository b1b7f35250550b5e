namespace Morvane.Game;

/// <summary>
/// Locks a button and shows a spinner on it until a rewarded ad is available. After ten seconds, a message says that there is no ad. Its OK button
/// starts waiting again. If the player closes the message with the back key, the button is unlocked, and grants the reward without an ad.
/// </summary>
public sealed class PaidByAd(Button button) : Behaviour
{
    private const int Patience = 10;

    private UIRect _loader = null!;
    private TaskSlot _waiting = null!;

    private static AdsMediatorManager Ads => AdsMediatorManager.Instance;

    protected override void OnCreated()
    {
        _waiting = new TaskSlot(App);
        _loader = Rect.AddPicture(Picture.spinner).Sized(120, 120).Centred().Rect;
        _loader.Add<LoadingIconRotation>();
        _loader.Active = false;
    }

    public void Begin() => _waiting.Run(C_Wait, bound: Object);
    public void End() => _waiting.Kill();

    private IEnumerator<Wait> C_Wait()
    {
        yield return Wait.Frame;
        // Don't lock the button before this check. If an ad is available, the button would look disabled for a moment.
        Offer(Ads.IsRewardedAdAvailable);
        for (var seconds = 0; !Ads.IsRewardedAdAvailable; seconds++)
        {
            if (seconds == Patience)
            {
                PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.no_ad_available, Begin);
                break;
            }
            yield return Wait.Seconds(1);
        }
        Offer(true);
    }

    private void Offer(bool ready)
    {
        button.Lock(!ready);
        button.Label!.Object.Parent!.Active = ready;
        _loader.Active = !ready;
    }
}
