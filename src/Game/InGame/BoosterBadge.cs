namespace Morvane.Game;

/// <summary>
/// Badge on the button of a booster. It shows how many boosters the player has, or if there are none, their price in coins or the icon of an ad.
/// </summary>
internal sealed class BoosterBadge
{
    // The three versions of the badge. Only one of them is visible.
    private readonly UIRect _amountBadge, _priceBadge, _adBadge;
    private readonly Label _amountLabel;

    // Icons of the badge for an ad. The second one replaces the first while the player has to wait for an ad.
    private readonly UIRect _adIcon, _loadingIcon;

    public BoosterBadge(UIRect button, int price)
    {
        _amountBadge = button.AddPicture(Picture.booster_count).Centred(178, 172).Rect;
        _amountLabel = _amountBadge.AddLabel("", Theme.StyleText);
        _amountLabel.Weight = FontWeight.Black;
        _amountLabel.WordWrap = false;
        _amountLabel.AutoFit(22, 46).Fill(new Edges(6, 4, 6, 8));

        _priceBadge = button.AddPill(Notation.SpacedNumber(price), Picture.coin).Centred(98, 186).Rect;

        _adBadge = button.AddPicture(Picture.booster_count).Centred(178, 172).Rect;
        _adIcon = _adBadge.AddPicture(Picture.ad).Centred(37, 35, 54, 54).Rect;
        _loadingIcon = _adBadge.AddPicture(Picture.spinner).Centred(37, 35, 54, 54).Rect;
        _loadingIcon.Add<LoadingIconRotation>();

        // The badge extends beyond the button, and must react there, too.
        foreach (var badge in new[] { _amountBadge, _priceBadge, _adBadge })
            badge.GetBehaviour<Image>()!.ReceivesInput = true;
    }

    /// <param name="amount">Number of boosters that the player has.</param>
    /// <param name="isPaidByAd">Whether the player has to watch an ad for the booster.</param>
    public void Show(int amount, bool isPaidByAd)
    {
        _amountBadge.Active = amount > 0;
        _priceBadge.Active = amount <= 0 && !isPaidByAd;
        _adBadge.Active = isPaidByAd;
        _amountLabel.Text = Notation.SpacedNumber(amount);
    }

    /// <param name="isAdLoading">Whether the player has to wait for an ad.</param>
    public void ShowAdIcon(bool isAdLoading)
    {
        _loadingIcon.Active = isAdLoading;
        _adIcon.Active = !isAdLoading;
    }
}
