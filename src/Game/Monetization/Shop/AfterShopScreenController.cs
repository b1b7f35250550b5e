using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Offers coins for watching an ad when the player leaves the shop.</summary>
public sealed class AfterShopScreenController : ScreenBase
{
    private const int RewardInCoins = CoinRewards.AdAfterShop;

    private RewardedAdButton _adButton = null!;

    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("free_coins_upper"), 950, 1130, CloseScreen);
        window.AddSunburstPanel(Color.FromHex("#FFF1C2"), Color.FromHex("#FBC668")).At(44, 44, 862, 560)
            .AddPicture(Picture.coins_1).Centred(431, 310, 540, 472);
        window.AddLabel(Text("free_coins_desc", ("num", RewardInCoins)), Theme.StyleText).With(label => label.FontSize = 54).WrapEvenly(820).Centred(475, 712);
        var button = window.AddButton(Theme.Jade, Text("watch_an_ad"), WatchAdCoinsRewardButton, Picture.ad, 72).At(115, 870, 720, 190);
        _adButton = button.Rect.Add(new RewardedAdButton(button));
    }

    public override void ShowScreen(bool open)
    {
        base.ShowScreen(open);
        // Show the coin balance in front of the darkened page, because the coins fly to it.
        SidebarTopController.Instance?.HighlightShopIcon(open);
        if (open)
            _adButton.StartWaitingForAd();
        else
            _adButton.StopWaitingForAd();
    }

    private void WatchAdCoinsRewardButton() =>
        AdsMediatorManager.Instance.ShowRewardedAd(afterCloseAction: _adButton.StartWaitingForAd, earnedRewardAction: RewardCoins, "CoinsAfterShop");

    private static void RewardCoins()
    {
        APIManager.AdsAPIModule.AdFreeCoinsTrigger();
        var canvas = MasterCanvasManager.Instance;
        Inventory.IncreaseCoins(RewardInCoins, updateUI: false, save: true);
        canvas?.ShowFlyingItems(E_RewardType.coin, RewardInCoins, canvas.canvasCenterTargetTransform, canvas.coinsIconRectTransform);
        Inventory.RunDelayedCoinsUpdate();
    }
}
