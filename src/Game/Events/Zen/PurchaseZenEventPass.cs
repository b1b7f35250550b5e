using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Sells the zen pass, which adds a second reward to every tier of the current week.</summary>
public sealed class PurchaseZenEventPass : ScreenBase
{
    private Label _timeLeftLabel = null!;
    private Button _buyButton = null!;

    /// <summary>Whether the screen is about to close, because the purchase is complete.</summary>
    private bool _isClosing;

    private static E_ShopItemType Product =>
        Profile.selfPlayerProfileData.playerCountryCode == "US" ? E_ShopItemType.zen_b : E_ShopItemType.zen_a;

    protected override void Build(UIRect page)
    {
        // The window must be high enough for the description, so measure that first.
        var description = page.AddLabel(Text("zen_pass_desc", ("num", CoinRewards.ZenPass)), Theme.StyleText);
        description.FontSize = 52;
        description.LineSpacing = 1.2f;
        description.WrapEvenly(840);
        var extraHeight = MathF.Max(description.Measure().Y - 137, 0);

        var window = page.AddWindow(Text("zen_pass_upper"), 1030, 1500 + extraHeight, CloseScreen);
        var stage = window.AddSunburstPanel(Color.FromHex("#8A68C4"), Color.FromHex("#C3A6EC")).At(44, 44, 942, 720);
        stage.AddPicture(Picture.zen_pass).Sized(700, 560).Centred();
        stage.AddEffect(Emissions.Twinkle).Play();
        _timeLeftLabel = window.AddRow().Centred(515, 766, 900, 96).AddPill("", Picture.clock).Label;
        description.Object.SetParent(window);
        description.Centred(515, 900 + extraHeight / 2);
        Picture[] rewards = [Picture.coin, Picture.zen_silver, Picture.thunder, Picture.magic_wand, Picture.shuffle];
        var rewardRow = window.AddRow(spacing: 26).Centred(515, 1074 + extraHeight, 900, 148);
        foreach (var reward in rewards)
            rewardRow.AddRoundIcon(reward, 74);
        _buyButton = window.AddButton(Theme.Jade, "", PurchaseZenEventTicketButtonClicked, fontSize: 92).At(195, 1210 + extraHeight, 640, 190).Named("Buy");
    }

    protected override void OnEnabled()
    {
        Listen(ZenEventSO.ZenPassPurchased, PurchasedZenEventPassCallback);
        Listen(ZenEventSO.EventTimerTick, UpdateTimeLeft);
        Listen(ZenEventSO.EventTimerTick, CompletePurchaseWithoutDialog);
        Listen(ZenEventSO.EventFinished, OnZenEventFinished);
    }

    public override void ShowScreen(bool open)
    {
        if (open == isScreenOpen)
            return;
        if (open)
        {
            _buyButton.Label!.Text = IAPManager.Instance.GetProductPrice(Product);
            _isClosing = false;
            UpdateTimeLeft();
        }
        else
            // Cancel the payment if it is still open. If the week has ended meanwhile, the player would otherwise pay for the next one.
            Checkout.Instance.CancelPurchase();
        base.ShowScreen(open);
    }

    private void UpdateTimeLeft() =>
        _timeLeftLabel.Text = Text("time_value_left", ("time_value", LocalTime.FormatTimeLeft(ZenEvent.EventEndDate)));

    /// <summary>
    /// Calls <see cref="ZenEventSO.PurchaseZenPass"/> after a purchase, and so closes this screen. Usually, the thank-you dialog does this when the player
    /// closes it, but another message may have replaced that dialog.
    /// </summary>
    private void CompletePurchaseWithoutDialog()
    {
        var isWaitingForDialog = isScreenOpen && !_isClosing && ZenEvent.PlayerPurchasedZenPass;
        if (isWaitingForDialog && PopUpsManager.Instance is { simpleDialog.isScreenOpen: false })
            ZenEvent.PurchaseZenPass();
    }

    private void OnZenEventFinished()
    {
        if (isScreenOpen)
            ScreensManager.Instance?.CloseAllScreens();
    }

    private static void PurchaseZenEventTicketButtonClicked() =>
        IAPManager.Instance.BuyProduct(Product, [new() { itemType = E_RewardType.coin, amount = CoinRewards.ZenPass }]);

    private void PurchasedZenEventPassCallback()
    {
        if (!isScreenOpen)
            return;
        _isClosing = true;
        // Notify the screen behind this window directly. The signal is also raised when the player closes the message about an earlier purchase, but that
        // screen only has to animate a purchase that was made in this window.
        var zenEventScreen = ScreensManager.Instance!.FindOrCreate(E_ScreenName.ZenEvent) as ZenEventScreen;
        zenEventScreen?.PurchasedZenPassAction();
        App.Tasks.RunDelayed(0.5f, static () => ScreensManager.Instance?.Close(E_ScreenName.PurchaseZenPass), Object);
    }
}
