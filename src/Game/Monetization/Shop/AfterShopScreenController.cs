using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Some coins for an ad, offered to whoever leaves the shop.</summary>
public sealed class AfterShopScreenController : ScreenBase
{
    private const int Reward = 25, Patience = 10;

    private Button _rewardButton = null!;
    private UIRect _rewardButtonLoader = null!;
    private TaskSlot _updateAdsButtonHandle = null!;

    private static AdsMediatorManager Ads => AdsMediatorManager.Instance;
    private static SidebarTopController? TopBar => SidebarsManager.Instance?.sidebarTopBarController;

    protected override void Build(UIRect page)
    {
        _updateAdsButtonHandle = new TaskSlot(App);
        var window = page.AddWindow(Text("free_coins_upper"), 950, 1130, CloseScreen);
        window.AddStage(Color.Hex("#FFF1C2"), Color.Hex("#FBC668")).At(44, 44, 862, 560).AddPicture(Picture.coins_1).Centred(431, 310, 400, 350);
        window.AddLabel(Text("free_coins_desc").Replace("{num}", $"{Reward}"), Look.Text).With(label => label.Size = 54).Balance(820).Centred(475, 712);
        _rewardButton = window.AddPebble(Look.Jade, Text("watch_an_ad"), WatchAdCoinsRewardButton, Picture.ad, 72).At(115, 870, 720, 190);
        _rewardButtonLoader = window.AddPicture(Picture.spinner).Centred(475, 958, 120, 120).Rect;
        _rewardButtonLoader.Add<LoadingIconRotation>();
    }

    public override void ShowScreen(bool open)
    {
        base.ShowScreen(open);
        // The coins fly to their balance, which is to be seen above the veil.
        TopBar?.HighlightShopIcon(open);
        if (open)
            UpdateAdsButton();
        else
            _updateAdsButtonHandle.Kill();
    }

    private void UpdateAdsButton() => _updateAdsButtonHandle.Run(C_UpdateAdsButtonAction, bound: Object);

    /// <summary>Waits for an ad. After a while the player is told that there is none; the button pays all the same.</summary>
    private IEnumerator<Wait> C_UpdateAdsButtonAction()
    {
        yield return Wait.Frame;
        Offer(false);
        for (var seconds = 0; !Ads.IsRewardedAdAvailable; seconds++)
        {
            if (seconds == Patience)
            {
                PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.no_ad_available, UpdateAdsButton);
                break;
            }
            yield return Wait.Seconds(1);
        }
        Offer(true);
    }

    private void Offer(bool ready)
    {
        _rewardButton.Lock(!ready);
        _rewardButton.Label!.Object.Parent!.Active = ready;
        _rewardButtonLoader.Active = !ready;
    }

    private void WatchAdCoinsRewardButton() => Ads.ShowRewardedAd(UpdateAdsButton, RewardCoins, "CoinsAfterShop");

    private static void RewardCoins()
    {
        APIManager.AdsAPIModule.AdFreeCoinsTrigger();
        var (wallet, canvas) = (DataManager.Instance.Inventory, MasterCanvasManager.Instance);
        wallet.IncreaseCoins(Reward, updateUI: false, save: true);
        canvas?.ShowFlyingItems(E_RewardType.coin, Reward, canvas.canvasCenterTargetTransform, canvas.coinsIconRectTransform);
        wallet.RunDelayedCoinsUpdate(0.65f);
    }
}
