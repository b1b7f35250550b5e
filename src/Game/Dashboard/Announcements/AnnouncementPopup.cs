namespace Morvane.Game;

/// <summary>
/// Window with an announcement from the server, which may include a gift. The gift is credited when the window opens. The button only plays the
/// animation of the gift, and closes the window.
/// </summary>
public sealed class AnnouncementPopup : EventWindow
{
    /// <summary>Height of the window with a description of one line.</summary>
    private const float HeightWithGift = 1220, HeightWithoutGift = 710;

    /// <summary>Maximum height of the announcement, so that it fits into game windows of any shape. Longer descriptions get a smaller font.</summary>
    private const float MaxHeight = 2000;
    private const float HeaderHeight = 120;

    /// <summary>Height of the area below the description, which contains the gift and the button.</summary>
    private const float FooterHeightWithGift = 896, FooterHeightWithoutGift = 250;

    private const float TextWidth = 860, FontSize = 56, LineHeight = 66;

    /// <summary>Minimum free space above and below the description.</summary>
    private const float MinTextMargin = 30;

    private Announcement? _currentAnnouncement;

    /// <summary>Null if the announcement includes no gift.</summary>
    private GiftContents? _gift;
    private bool _hasPlayedGiftAnimation;

    protected override void BuildWindow(UIRect page)
    {
        _gift = null;
        _hasPlayedGiftAnimation = false;
        _currentAnnouncement = DataStores.Announcements.NextToShow;
        if (_currentAnnouncement is null)
            return;
        ShowAnnouncement(page, _currentAnnouncement);
        // All changes of a frame are saved together, so a crash can neither lose the gift nor repeat it.
        DataStores.Announcements.MarkAnnouncementAsShown(_currentAnnouncement.id);
        if (_currentAnnouncement.annType == E_AnnouncementType.Gift)
            AddGiftsToInventory(_currentAnnouncement);
    }

    private void ShowAnnouncement(UIRect page, Announcement announcement)
    {
        var hasGift = announcement.annType == E_AnnouncementType.Gift;
        var description = announcement.description.Length > 0 ? Text(announcement.description) : "";
        var height = GetWindowHeight(page, description, hasGift);
        var footerY = height - (hasGift ? FooterHeightWithGift : FooterHeightWithoutGift);

        var window = page.AddWindow(Text(announcement.title), 1000, height);
        AddDescription(window, description, maxHeight: footerY - HeaderHeight);
        if (hasGift)
            AddGift(window, announcement, footerY);
        var buttonText = Text(hasGift ? "collect_gift_upper" : "ok_upper");
        window.AddButton(Theme.Jade, buttonText, ButtonPressed, fontSize: 72).At(180, height - 246, 640, 190);
    }

    private static float GetWindowHeight(UIRect page, string description, bool hasGift)
    {
        if (description.Length == 0)
            return HeaderHeight + LineHeight + (hasGift ? FooterHeightWithGift : FooterHeightWithoutGift);
        var heightWithOneLine = hasGift ? HeightWithGift : HeightWithoutGift;
        return Math.Clamp(heightWithOneLine + MeasureTextHeight(page, description) - LineHeight, HeightWithoutGift, MaxHeight);
    }

    private static float MeasureTextHeight(UIRect page, string text)
    {
        var label = AddText(page, text);
        var height = label.Measure(TextWidth).Y;
        label.Object.Destroy();
        return height;
    }

    /// <summary>Adds the description, in a smaller font if it is too long.</summary>
    private static void AddDescription(UIRect window, string description, float maxHeight)
    {
        var label = AddText(window, description);
        var maxTextHeight = maxHeight - 2 * MinTextMargin;
        if (label.Measure(TextWidth).Y <= maxTextHeight)
            label.WrapEvenly(TextWidth).Centred(500, HeaderHeight + maxHeight / 2);
        else
            label.AutoFit(26, FontSize).At(70, HeaderHeight + MinTextMargin, TextWidth, maxTextHeight);
    }

    private static Label AddText(UIRect parent, string text)
    {
        var label = parent.AddLabel(text, Theme.StyleText);
        label.FontSize = FontSize;
        return label;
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

    protected override void OnWindowClosed() => PlayGiftAnimation();

    /// <summary>Shows the gift flying to the player's inventory, unless this has already happened.</summary>
    private void PlayGiftAnimation()
    {
        if (_hasPlayedGiftAnimation || _gift is null || _currentAnnouncement is not { } announcement)
            return;
        _hasPlayedGiftAnimation = true;
        Rewards.AnimateRewardAndUpdateBalance(announcement.gift_type, announcement.gift_amount, _gift.PictureObject);
    }
}
