namespace Morvane.Game;

// Badge on the button of a booster. It shows the number of available boosters, the price, or an ad icon.
public partial class GameFunctionButtonManager
{
    // The three badges. Only one of them is visible.
    private UIRect _inventoryModeContainer = null!, _buyModeContainer = null!, _adModeContainer = null!;
    private Label _boosterAmountText = null!;

    // Icons of the badge for an ad. The second one replaces the first while no ad is available.
    private UIRect _adIcon = null!, _loadingIcon = null!;

    private void BuildBadges(UIRect container)
    {
        _inventoryModeContainer = container.AddPicture(Picture.booster_count).Centred(178, 172).Rect;
        _boosterAmountText = _inventoryModeContainer.AddLabel("", Theme.StyleText);
        _boosterAmountText.Weight = FontWeight.Black;
        _boosterAmountText.WordWrap = false;
        _boosterAmountText.AutoFit(22, 46).Fill(new Edges(6, 4, 6, 8));

        _buyModeContainer = container.AddPill(Notation.SpacedNumber(boosterCost), Picture.coin).Centred(98, 186).Rect;

        _adModeContainer = container.AddPicture(Picture.booster_count).Centred(178, 172).Rect;
        _adIcon = _adModeContainer.AddPicture(Picture.ad).Centred(37, 35, 54, 54).Rect;
        _loadingIcon = _adModeContainer.AddPicture(Picture.spinner).Centred(37, 35, 54, 54).Rect;
        _loadingIcon.Add<LoadingIconRotation>();
    }

    private void UpdateBadge(bool isPaidByAd)
    {
        _inventoryModeContainer.Active = _thisBoosterAmount > 0;
        _buyModeContainer.Active = _thisBoosterAmount <= 0 && !isPaidByAd;
        _adModeContainer.Active = isPaidByAd;
        _boosterAmountText.Text = Notation.SpacedNumber(_thisBoosterAmount);
    }

    private void SetLoadingIconVisible(bool isVisible)
    {
        _loadingIcon.Active = isVisible;
        _adIcon.Active = !isVisible;
    }
}
