namespace Morvane.Game;

/// <summary>
/// Window with an announcement from the server, which may include a gift. The gift is credited when the window opens. The button only plays the
/// animation of the gift, and closes the window.
/// </summary>
public sealed class AnnouncementPopup : EventWindow
{
    private const float HeightWithGift = 1220, HeightWithoutGift = 710, TextWidth = 860, FontSize = 56, LineHeight = 66, MaxHeight = 2300, HeaderHeight = 120;

    private Announcement? _currentAnnouncement;
    private GiftContents? _gift;
    private bool _hasPlayedGiftAnimation;

    protected override void BuildWindow(UIRect page)
    {
        _currentAnnouncement = DataStores.Announcements.NextToShow;
        _gift = null;
        _hasPlayedGiftAnimation = false;
        if (_currentAnnouncement is not { } announcement)
            return;
        var isGift = announcement.annType == E_AnnouncementType.Gift;
        var description = announcement.description.Length > 0 ? Text(announcement.description) : "";
        var footerHeight = isGift ? 896 : 250;
        var height = description.Length == 0 ? HeaderHeight + LineHeight + footerHeight
            : Math.Clamp((isGift ? HeightWithGift : HeightWithoutGift) + MeasureTextHeight(page, description) - LineHeight, HeightWithoutGift, MaxHeight);
        var window = page.AddWindow(Text(announcement.title), 1000, height);
        var textHeight = height - footerHeight - HeaderHeight;
        var text = window.AddLabel(description, Theme.StyleText).With(static label => label.FontSize = FontSize);
        if (text.Measure(TextWidth).Y <= textHeight)
            text.WrapEvenly(TextWidth).Centred(500, HeaderHeight + textHeight / 2);
        else
            text.AutoFit(26, FontSize).At(70, HeaderHeight, TextWidth, textHeight);
        if (isGift)
            AddGift(window, announcement, height - 896);
        window.AddButton(Theme.Jade, Text(isGift ? "collect_gift_upper" : "ok_upper"), ButtonPressed, fontSize: 72).At(180, height - 246, 640, 190);
        DataStores.Announcements.MarkAnnouncementAsShown(announcement.id);
        if (isGift)
            AddGiftsToInventory(announcement);
    }

    private static float MeasureTextHeight(UIRect page, string content)
    {
        var text = page.AddLabel(content, Theme.StyleText).With(static label => label.FontSize = FontSize);
        var height = text.Measure(TextWidth).Y;
        text.Object.Destroy();
        return height;
    }

    private void AddGift(UIRect window, Announcement announcement, float y)
    {
        var giftPanel = window.AddSunburstPanel(Color.FromHex("#FFF1C2"), Color.FromHex("#FBD27C")).At(60, y, 880, 520);
        giftPanel.AddEffect(Emissions.Twinkle).Play();
        _gift = giftPanel.AddRect("Gift").Centred(440, 206, 256, 256).Add(new GiftContents(112));
        _gift.Show(announcement.gift_type, announcement.gift_amount);
    }

    private static void AddGiftsToInventory(Announcement announcement)
    {
        Log.Breadcrumb($"Adding {announcement.gift_type}, amount: {announcement.gift_amount}");
        APIManager.AnnouncementsAPI.AnnouncementCollect(announcement.id);
        Inventory.AddReward(announcement.gift_type, announcement.gift_amount, "");
    }

    private void ButtonPressed()
    {
        PlayGiftAnimation();
        if (_gift is null)
            CloseScreen();
        else
            CloseIn(1.2f);
    }

    private void PlayGiftAnimation()
    {
        if (_hasPlayedGiftAnimation || _gift is null || _currentAnnouncement is not { } announcement)
            return;
        _hasPlayedGiftAnimation = true;
        Rewards.AnimateRewardAndUpdateBalance(announcement.gift_type, announcement.gift_amount, _gift.PictureObject);
    }

    protected override void OnWindowClosed() => PlayGiftAnimation();
}
