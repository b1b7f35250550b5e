using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Window with a gift of coins for new players. The coins are credited when the window opens, or at the next start if the
/// program is closed before that. They fly to the displayed balance when the window closes.
/// </summary>
public sealed class WelcomeGift(Action onCollect) : Behaviour
{
    private const int FlyingCoinCount = 6;
    private const float FlightTime = 0.5f;

    private Image _coins = null!;

    protected override void OnCreated()
    {
        var window = Rect.AddWindow(Text("welcome_gift_upper"), 1030, 1280);
        window.AddPicture(Picture.sun_rays).Centred(515, 430, 860, 860).Color = Theme.Gold.MainColor.WithAlpha(0.25f);
        _coins = window.AddPicture(Picture.coins_4).Centred(515, 430, 560, 560);
        _coins.KeepsAspectRatio = true;
        var text = Text("welcome_gift_desc", ("num", Theme.FormatHighlight(CoinRewards.WelcomeBonus)));
        var label = window.AddDarkTextPanel("").At(44, 760, 942, 210).AddLabel(text, Theme.StyleText);
        label.Color = Color.White;
        label.FontSize = 54;
        label.LineSpacing = 1.12f;
        label.WrapEvenly(700).Centred();
        window.AddButton(Theme.Jade, Text("collect_upper"), onCollect, fontSize: 76).At(165, 1022, 700, 190).Named("Collect");
    }

    public void Open()
    {
        Object.Active = true;
        Inventory.CreditOwedCoins(updateUI: false);
        // The server credits this gift only once. If the player has already received it on another computer,
        // the balance is now too high. Request the player's data to correct it.
        APIManager.RequestUserReloadIfItIsNotInTheQueue();
        SidebarTopController.Instance?.HighlightShopIcon(true);
    }

    public void Collect()
    {
        var canvas = MasterCanvasManager.Instance;
        canvas?.ShowFlyingItems(E_RewardType.coin, FlyingCoinCount, _coins.Object, canvas.coinsIconRectTransform);
        Inventory.RunDelayedCoinsUpdate(FlightTime);
        // Keep the balance bright until the dark overlay has faded out.
        if (SidebarTopController.Instance is { } topBar)
            App.Tasks.RunDelayed(ScreenBase.SCREEN_ANIM_TIME, () => topBar.HighlightShopIcon(false), topBar.Object);
    }
}
