using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Sells the zen pass for the current week, which adds a second reward to every tier.</summary>
public sealed class PurchaseZenEventPass : ScreenBase
{
    private Label _time = null!;
    private Button _buy = null!;
    private bool _isLeaving;

    private static E_ShopItemType Product =>
        Profile.selfPlayerProfileData.playerCountryCode == "US" ? E_ShopItemType.zen_b : E_ShopItemType.zen_a;

    protected override void Build(UIRect page)
    {
        var words = page.AddLabel(Text("zen_pass_desc",
            ("num", CoinsFor.ZenPass)), Look.Text).With(label => (label.Size, label.LineSpacing) = (52, 1.2f)).Balance(840);
        var more = MathF.Max(words.Measure().Y - 137, 0);
        var window = page.AddWindow(Text("zen_pass_upper"), 1030, 1500 + more, CloseScreen);
        var stage = window.AddStage(Color.Hex("#8A68C4"), Color.Hex("#C3A6EC")).At(44, 44, 942, 720);
        stage.AddPicture(Picture.zen_pass).Sized(700, 560).Centred();
        stage.AddEffect(Emissions.Twinkle).Play();
        _time = window.AddRow().Centred(515, 766, 900, 96).AddPill("", Picture.clock).Label;
        words.Object.SetParent(window);
        words.Centred(515, 900 + more / 2);
        var gifts = window.AddRow(spacing: 26).Centred(515, 1074 + more, 900, 148);
        foreach (var gift in (Picture[])[Picture.coin, Picture.zen_silver, Picture.thunder, Picture.magic_wand, Picture.shuffle])
            gifts.AddRound(gift, 74);
        _buy = window.AddPebble(Look.Jade, "", PurchaseZenEventTicketButtonClicked, size: 92).At(195, 1210 + more, 640, 190).Named("Buy");
    }

    protected override void OnEnabled()
    {
        Hear(ZenEventSO.ZenPassPurchased, PurchasedZenEventPassCallback);
        Hear(ZenEventSO.EventTimerTick, UpdateTimeLeft);
        Hear(ZenEventSO.EventFinished, OnZenEventFinished);
    }

    public override void ShowScreen(bool open)
    {
        if (open == isScreenOpen)
            return;
        if (open)
        {
            _buy.Label!.Text = IAPManager.Instance.GetProductPrice(Product);
            _isLeaving = false;
            UpdateTimeLeft();
        }
        base.ShowScreen(open);
    }

    private void UpdateTimeLeft()
    {
        _time.Text = Text("time_value_left", ("time_value", LocalTime.Countdown(ZenEvent.EventEndDate)));
        // Return to the event screen even if the player has closed the thank-you dialog with Escape.
        if (isScreenOpen && !_isLeaving && ZenEvent.PlayerPurchasedZenPass && PopUpsManager.Instance is { simpleDialog.isScreenOpen: false })
            ZenEvent.PurchaseZenPass();
    }

    private void OnZenEventFinished()
    {
        if (!isScreenOpen)
            return;
        // Cancel a purchase in progress, because the pass would be useless now.
        Till.Instance.Leave();
        ScreensManager.Instance?.CloseAllScreens();
    }

    private static void PurchaseZenEventTicketButtonClicked() =>
        IAPManager.Instance.BuyProduct(Product, [new() { itemType = E_RewardType.coin, amount = CoinsFor.ZenPass }]);

    private void PurchasedZenEventPassCallback()
    {
        if (!isScreenOpen)
            return;
        _isLeaving = true;
        (ScreensManager.Instance!.Find(E_ScreenName.ZenEvent) as ZenEventScreen)?.PurchasedZenPassAction();
        App.Tasks.Call(0.5f, static () => ScreensManager.Instance?.Close(E_ScreenName.PurchaseZenPass), Object);
    }
}
