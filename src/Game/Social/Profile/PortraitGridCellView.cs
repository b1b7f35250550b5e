/*
 * Lets the player pick an avatar from rows of portraits, and sells those that have a price. The
 * row hands each number to a reusable box, which derives its ring, check mark and price tag from
 * the screen's selection and the purchase records. A tap either selects the avatar on the screen,
 * reports a lack of silver or asks for confirmation. Only a confirmed purchase reaches BuyAvatar,
 * which pays, records the avatar and then selects it.
 */
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Row of four portraits to choose from.</summary>
public sealed class PortraitGridCellView : ListRow<int[]>
{
    private readonly List<AvatarPortraitEditProfileScreenBox> _portraits = [];

    protected override void OnCreated()
    {
        // The centres are 256 apart, at 133, 389, 645 and so on, which leaves 56 between portraits
        // that are 200 wide.
        for (var i = 0; i < EditPlayerProfileScreenController.AvatarsPerRow; i++)
            _portraits.Add(Rect.AddRect("Box").Centred(133 + 256 * i, 125, 200, 200).Add<AvatarPortraitEditProfileScreenBox>());
    }

    public override void Show(int[] avatars)
    {
        for (var i = 0; i < _portraits.Count; i++)
        {
            var hasAvatar = i < avatars.Length;
            // The last row can have fewer avatars than boxes. The spare boxes are hidden, as they
            // may still hold portraits from an earlier use.
            _portraits[i].Object.Active = hasAvatar;
            if (hasAvatar)
                _portraits[i].SetAvatar(avatars[i]);
        }
    }
}

/// <summary>A portrait that the player can select, or has to buy first.</summary>
public sealed class AvatarPortraitEditProfileScreenBox : Behaviour
{
    private ProfileAvatarSetter _portrait = null!;
    private Image _halo = null!, _checkMark = null!, _priceTag = null!;
    private Label _priceLabel = null!;
    private int _avatarNumber;

    /// <summary>
    /// Searched among the parents at each access, so the box only works inside the edit screen.
    /// </summary>
    private EditPlayerProfileScreenController Screen => Object.GetBehaviourInParents<EditPlayerProfileScreenController>()!;
    private int Price => Prices.GetAvatarPrice(_avatarNumber);
    /// <summary>
    /// False for free avatars as well as for paid ones that the player already owns.
    /// </summary>
    private bool MustBeBought => Price > 0 && !PremiumAvatars.IsAvatarPurchased(_avatarNumber);

    protected override void OnCreated()
    {
        // The radius is half of 260, which makes a circle that extends 30 beyond the portrait on
        // each side.
        _halo = Rect.AddBox(Theme.Jade.MainColor.WithAlpha(0.18f), 130).Centred(100, 100, 260, 260);
        _portrait = Rect.AddPortrait(200).Fill();
        _portrait.avatarImage.MakeButton(AvatarClicked);
        _checkMark = Rect.AddPicture(Picture.check).Centred(174, 170, 74, 74);
        AddPriceTag();
    }

    private void AddPriceTag()
    {
        _priceTag = Rect.AddBox(Theme.Ink, 30).Centred(100, 192, 180, 60);
        _priceTag.BorderWidth = 3;
        _priceTag.BorderColor = Color.FromHex("#DDCDF4");
        var row = _priceTag.AddRow(spacing: 8).Fill(new Edges(22, 0, 8, 0));
        _priceLabel = row.AddLabel("", Theme.StyleText);
        _priceLabel.FontSize = 42;
        _priceLabel.Weight = FontWeight.Black;
        _priceLabel.Color = Color.White;
        row.AddPicture(Picture.zen_silver).Sized(52, 52);
        _priceTag.SizeToContent();
        // The price tag extends beyond the round portrait, so it needs its own tap handler.
        _priceTag.MakeSilentButton(AvatarClicked, Cursor.Hand);
    }

    public void SetAvatar(int avatarNumber)
    {
        // Must come first, because Price and MustBeBought below are calculated from this field.
        _avatarNumber = avatarNumber;
        var isSelected = avatarNumber == Screen.SelectedAvatarNumber;
        _portrait.SetAvatar(avatarNumber);
        _portrait.SetRing(GetRing(isSelected));
        _halo.Object.Active = isSelected;
        _checkMark.Object.Active = isSelected;
        _priceTag.Object.Active = MustBeBought;
        _priceLabel.Text = Notation.SpacedNumber(Price);
    }

    private Picture GetRing(bool isSelected)
    {
        if (isSelected)
            return Picture.ring_green;
        // Tests the price and not the ownership, so a premium avatar keeps its gold ring after the
        // purchase.
        return Price > 0 ? Picture.ring_gold : Picture.ring_white;
    }

    public void AvatarClicked()
    {
        // With a price of 500, a balance of 499 leads to the refusal, while exactly 500 is enough
        // to open the confirmation.
        if (!MustBeBought)
            Screen.AvatarWasSelected(_avatarNumber);
        else if (Inventory.ZenSilver < Price)
            PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.cant_purchase_tileset);
        else
        {
            // The list may reuse this cell for another portrait while the dialog is open.
            var avatarNumber = _avatarNumber;
            PremiumAvatars.AvatarToPurchasePrice = Price;
            PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.confirm_premium_avatar_purchase, () => BuyAvatar(avatarNumber));
        }
    }

    /// <summary>
    /// Buys and selects an avatar. Checks the balance and the player's avatars again, as both may have changed while the dialog was open, e.g. after a
    /// purchase on another computer.
    /// </summary>
    private void BuyAvatar(int avatarNumber)
    {
        // If the avatar has been bought in the meantime, it is selected without paying twice.
        if (PremiumAvatars.IsAvatarPurchased(avatarNumber))
        {
            Screen.AvatarWasSelected(avatarNumber);
            return;
        }
        // Looks up the price by the parameter. The Price property would follow the cell, which may
        // show another portrait by now.
        var price = Prices.GetAvatarPrice(avatarNumber);
        if (Inventory.ZenSilver < price)
        {
            PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.cant_purchase_tileset);
            return;
        }
        // Nothing below turns back, so every check has to come before the payment.
        Inventory.ReduceZenSilver(price, save: true);
        Profile.AddPurchasedAvatar(avatarNumber);
        PremiumAvatars.AddAvatarToCollection(avatarNumber);
        APIManager.ZenEventAPI.PurchaseAvatar(avatarNumber);
        Screen.AvatarWasSelected(avatarNumber);
    }
}
