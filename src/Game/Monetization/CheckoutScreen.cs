namespace Morvane.Game;

/// <summary>Lets the player pay or cancel, and explains that no real money is taken.</summary>
public sealed class CheckoutScreen : ScreenBase
{
    private Label _packNameLabel = null!, _priceLabel = null!;

    private static PlayMoneyStore Store => IAPManager.Instance.Store;

    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("store_upper"), 1030, 1220);
        window.AddSunburstPanel(Color.FromHex("#DDF1F7"), Color.FromHex("#A8D7E6")).At(44, 116, 942, 450)
            .AddPicture(Picture.purchase).Sized(500, 400).Centred();
        _packNameLabel = window.AddLabel("", Theme.StyleHeading).Centred(515, 632, 900, 80).AutoFit(40, 64);
        _priceLabel = window.AddLabel("", Theme.StyleTitle).Centred(515, 735, 900, 120).AutoFit(60, 104);
        window.AddLabel(Text("store_desc"), Theme.StyleText).BalanceLines().Centred(515, 872, 880, 130).AutoFit(32, 44).Color = Theme.SoftInk;
        window.AddButton(Theme.Lavender, Text("no_thanks_upper"), CancelPayment).At(70, 970, 430, 176);
        window.AddButton(Theme.Jade, Text("store_buy_upper"), Pay).At(530, 970, 430, 176)
            // Don't make this the main button, otherwise players could pay by accident with Enter or Space.
            .With(button => button.IsMain = false);
    }

    public void ShowScreen(StoreProduct product)
    {
        var pack = Shop.SavedPurchasedData.shopItemType;
        _packNameLabel.Text = Text(ShopDataSO.GetItemTranslationKey(pack));
        _priceLabel.Text = product.PriceText;
        ShowScreen(true);
    }

    private void Pay()
    {
        CloseScreen();
        Store.CompletePayment();
    }

    private void CancelPayment()
    {
        CloseScreen();
        Store.RejectPayment(E_PurchaseFailure.UserCancelled);
    }

    public override void CloseScreen() => ShowScreen(false);
}
