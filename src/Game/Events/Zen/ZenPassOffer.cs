using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Button that offers the zen pass. When the player has bought the pass, a badge replaces the button.</summary>
internal sealed class ZenPassOffer
{
    private const float CentreX = ZenEventUITier.PassRewardX, ArrowY = 592;

    private readonly UIRect _page;
    private readonly UIRect _offerButton;
    private readonly UIRect _activePassBadge;

    /// <summary>Arrow that moves up and down above the button.</summary>
    private readonly UIRect _arrow;

    /// <param name="page">Page of the event, to which the button is added.</param>
    /// <param name="onTapped">Called when the player wants to buy the pass.</param>
    public ZenPassOffer(UIRect page, Action onTapped)
    {
        _page = page;
        var offer = page.AddButton(Theme.Gold, Text("get_zen_pass_upper"), onTapped, Picture.zen_ticket, 54).At(CentreX - 242, 642, 484, 152);
        offer.Label!.Object.Parent!.GetBehaviour<Caption>()!.Padding = new Edges(42, 16);
        _offerButton = offer.Rect;

        var badge = page.AddBox(Color.FromHex("#6A4BA0"), 66).At(CentreX - 236, 650, 472, 132);
        badge.BorderWidth = 5;
        badge.BorderColor = Color.FromHex("#E6DAF8");
        _activePassBadge = badge.Rect;
        var line = _activePassBadge.AddRow(spacing: 18).Fill();
        line.AddPicture(Picture.zen_ticket).Sized(84, 84);
        line.AddLabel(Text("zen_pass_active_upper")).StyleForColor(Theme.Violet, 46).Sized(290, 90);
        _arrow = page.AddPicture(Picture.hint_arrow).Centred(CentreX, ArrowY, 72, 84).Rect;
    }

    /// <summary>Shows whether the player has the pass. If not, offers it while the event is running.</summary>
    public void UpdateState()
    {
        var hasPass = ZenEvent.PlayerPurchasedZenPass;
        var canBuyPass = !hasPass && ZenEvent.IsDisplayedWeekRunning;
        _activePassBadge.Active = hasPass;
        _offerButton.Active = canBuyPass;
        _arrow.Active = canBuyPass;
        _page.App.Tweens.Kill(_arrow);
        _arrow.Centred(CentreX, ArrowY);
        if (canBuyPass)
            _arrow.MoveAnchoredYTo(20, 0.8f).SetRelative().SetEase(Ease.InOutSine).SetLoops(-1, LoopMode.YoYo).SetTarget(_arrow);
    }

    /// <summary>Shows the purchased pass, which flies to its badge, and the coins that come with it.</summary>
    public IEnumerator<Wait> C_PurchaseZenTicketAnimation()
    {
        var ticket = _page.AddPicture(Picture.zen_pass).Centred(621, 1240, 480, 384);
        ticket.Color = Color.Clear;
        try
        {
            // The window that sells the pass closes a moment after the purchase. Until then, it covers the page.
            yield return Wait.Until(static () => ScreensManager.Instance is not { currentScreenName: E_ScreenName.PurchaseZenPass });
            AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_daily_challenge_medal_won);
            ticket.FadeTo(1, 0.5f).From(0);
            yield return Wait.For(ticket.Object.ScaleTo(1.3f, 0.5f).SetEase(Ease.OutSine));
            ticket.Object.ScaleTo(0.25f, 0.5f);
            yield return Wait.For(ticket.Object.MoveTo(_activePassBadge.Position, 0.5f).SetEase(Ease.InSine));
        }
        finally
        {
            ticket.Object.Destroy();
            // The coins were credited with the purchase. Update the displayed balance even if the player leaves during the animation.
            Inventory.RunDelayedCoinsUpdate();
        }
        SidebarTopController.Instance?.ShowShopButtonTimed(2);
        var canvas = MasterCanvasManager.Instance;
        canvas?.ShowFlyingItems(E_RewardType.coin, amount: 5, _activePassBadge, canvas.coinsIconRectTransform);
        UpdateState();
        _activePassBadge.ScaleTo(1.1f, 0.2f).SetEase(Ease.InOutSine).SetLoops(2, LoopMode.YoYo);
        var sparks = _activePassBadge.AddEffect(Emissions.SparkExplosion);
        sparks.Play();
        try
        {
            yield return Wait.Seconds(2);
        }
        finally
        {
            sparks.Object.Destroy();
        }
    }
}
