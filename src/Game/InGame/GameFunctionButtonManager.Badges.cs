namespace Morvane.Game;

// Badge on the button of a booster. It shows the number of available boosters, the price, or an ad icon.
public partial class GameFunctionButtonManager
{
    private UIRect _inventoryModeContainer = null!, _buyModeContainer = null!, _adModeContainer = null!, _adIcon = null!, _loadingIconGO = null!;
    private Label _booserAmountText = null!;

    private void BuildBadges(UIRect container)
    {
        var count = container.AddPicture(Picture.booster_count).Centred(178, 172);
        _booserAmountText = count.AddLabel("", Theme.StyleText).With(label => (label.Weight, label.WordWrap) = (FontWeight.Black, false)).AutoFit(22, 46)
            .Fill(new Edges(6, 4, 6, 8));
        _inventoryModeContainer = count.Rect;

        _buyModeContainer = container.AddPill(Notation.SpacedNumber(boosterCost), Picture.coin).Centred(98, 186).Rect;

        var ad = container.AddPicture(Picture.booster_count).Centred(178, 172);
        _adIcon = ad.AddPicture(Picture.ad).Centred(37, 35, 54, 54).Rect;
        _loadingIconGO = ad.AddPicture(Picture.spinner).Centred(37, 35, 54, 54).Rect;
        _loadingIconGO.Add<LoadingIconRotation>();
        _adModeContainer = ad.Rect;
    }

    private void UpdateBadge(bool isPaidByAd)
    {
        _inventoryModeContainer.Active = _thisBoosterAmount > 0;
        _buyModeContainer.Active = _thisBoosterAmount <= 0 && !isPaidByAd;
        _adModeContainer.Active = isPaidByAd;
        _booserAmountText.Text = Notation.SpacedNumber(_thisBoosterAmount);
    }

    private void SetLoadingIconVisible(bool isVisible)
    {
        _loadingIconGO.Active = isVisible;
        _adIcon.Active = !isVisible;
    }
}
