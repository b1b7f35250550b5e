/*
 * Shows a popup that sells only pack_remove_ads. Build lays out the window with an empty price and
 * a background without a sprite, and ShowScreen fills in both each time the popup opens, so Build
 * has to run first.
 */
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Sells the pack that removes ads, without opening the shop.</summary>
public sealed class RemoveAdsPopupsScreen : ScreenBase
{
    private Image _background = null!;
    private Button _buyButton = null!;

    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("remove_ads_upper"), 1030, 1330, CloseScreen);
        var pond = window.AddRect("Pond").At(44, 44, 942, 700);
        pond.Add(new Mask { CornerRadius = 42 });
        // Keeps the 1242 to 2688 proportions of the image: a width of 942 gives a height of about
        // 2039, and the pond's mask crops that to 700.
        _background = pond.AddImage(null).Centred(471, 350, 942, 942 * 2688 / 1242f);
        _background.HidesWithoutSprite = true;
        pond.AddPicture(Picture.remove_ads, 620).Centred(471, 376);
        window.AddLabel(Text("remove_ads_desc"), Theme.StyleText).With(label => label.FontSize = 56).WrapEvenly(860).Centred(515, 862);
        _buyButton = window.AddButton(Theme.Jade, "", PurchaseRemoveAds, fontSize: 112).At(165, 1056, 700, 204).Named("Buy");
    }

    public override void ShowScreen(bool open)
    {
        if (open)
        {
            // The thumbnail is unloaded whenever the window closes.
            ContentPacksManager.ShowThumbnailWhenLoaded(2, 1, _background);
            _buyButton.Label!.Text = IAPManager.Instance.GetProductPrice(E_ShopItemType.pack_remove_ads);
        }
        base.ShowScreen(open);
    }

    /// <summary>
    /// An item of type none stands for the removal of ads, as in ShopPackController.IsAdRemoval.
    /// </summary>
    private static void PurchaseRemoveAds() =>
        IAPManager.Instance.BuyProduct(E_ShopItemType.pack_remove_ads, [new() { itemType = E_RewardType.none, amount = 1 }]);
}
