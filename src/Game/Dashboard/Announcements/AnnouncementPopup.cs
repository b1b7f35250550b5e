namespace Morvane.Game;

/// <summary>
/// An announcement from the server, which may contain a gift. The gift is credited as soon as the window opens. The button only starts its
/// animation.
/// </summary>
public sealed class AnnouncementPopup : EventWindow
{
    private const float HeightWithGift = 1220, HeightWithout = 710, TextWidth = 860, LetterSize = 56, OneLine = 66, Largest = 2300, Head = 120;

    private Announcement? _currentAnnouncement;
    private GiftContents? _gift;
    private bool _hasFlown;

    protected override void BuildWindow(UIRect page)
    {
        (_currentAnnouncement, _gift, _hasFlown) = (Stores.Announcements.NextToShow, null, false);
        if (_currentAnnouncement is not { } news)
            return;
        var isGift = news.annType == E_AnnouncementType.Gift;
        var description = news.description.Length > 0 ? Text(news.description) : "";
        var below = isGift ? 896 : 250;
        var height = description.Length == 0 ? Head + OneLine + below
            : Math.Clamp((isGift ? HeightWithGift : HeightWithout) + HeightOfText(page, description) - OneLine, HeightWithout, Largest);
        var window = page.AddWindow(Text(news.title), 1000, height);
        var room = height - below - Head;
        var text = window.AddLabel(description, Look.Text).With(static label => label.Size = LetterSize);
        if (text.Measure(TextWidth).Y <= room)
            text.Balance(TextWidth).Centred(500, Head + room / 2);
        else
            text.AutoFit(26, LetterSize).At(70, Head, TextWidth, room);
        if (isGift)
            AddGift(window, news, height - 896);
        window.AddPebble(Look.Jade, Text(isGift ? "collect_gift_upper" : "ok_upper"), ButtonPressed, size: 72).At(180, height - 246, 640, 190);
        Stores.Announcements.MarkAnnouncementAsShown(news.id);
        if (isGift)
            AddGiftsToInventory(news);
    }

    private static float HeightOfText(UIRect page, string words)
    {
        var text = page.AddLabel(words, Look.Text).With(static label => label.Size = LetterSize);
        var height = text.Measure(TextWidth).Y;
        text.Object.Destroy();
        return height;
    }

    private void AddGift(UIRect window, Announcement news, float y)
    {
        var stage = window.AddStage(Color.Hex("#FFF1C2"), Color.Hex("#FBD27C")).At(60, y, 880, 520);
        stage.AddEffect(Emissions.Twinkle).Play();
        _gift = stage.AddRect("Gift").Centred(440, 206, 256, 256).Add(new GiftContents(112));
        _gift.Show(news.gift_type, news.gift_amount);
    }

    private static void AddGiftsToInventory(Announcement news)
    {
        Log.Breadcrumb($"Adding {news.gift_type}, amount: {news.gift_amount}");
        APIManager.AnnouncementsAPI.AnnouncementCollect(news.id);
        Inventory.Credit(news.gift_type, news.gift_amount, "");
    }

    private void ButtonPressed()
    {
        Fly();
        if (_gift is null)
            CloseScreen();
        else
            CloseIn(1.2f);
    }

    private void Fly()
    {
        if (_hasFlown || _gift is null || _currentAnnouncement is not { } news)
            return;
        _hasFlown = true;
        Rewards.FlyAndCount(news.gift_type, news.gift_amount, _gift.Place);
    }

    protected override void Closed() => Fly();
}
