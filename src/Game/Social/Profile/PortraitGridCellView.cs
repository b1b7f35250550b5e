using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Row of four portraits to choose from.</summary>
public sealed class PortraitGridCellView : ListRow<int[]>
{
    private readonly List<AvatarPortraitEditProfileScreenBox> _portraits = [];

    protected override void OnCreated()
    {
        for (var i = 0; i < 4; i++)
            _portraits.Add(Rect.AddRect("Box").Centred(133 + 256 * i, 125, 200, 200).Add<AvatarPortraitEditProfileScreenBox>());
    }

    public override void Show(int[] avatars)
    {
        for (var i = 0; i < _portraits.Count; i++)
            if (_portraits[i].Object.Active = i < avatars.Length)
                _portraits[i].SetAvatar(avatars[i]);
    }
}

/// <summary>A portrait that the player can select, or has to buy first.</summary>
public sealed class AvatarPortraitEditProfileScreenBox : Behaviour
{
    private ProfileAvatarSetter _portrait = null!;
    private Image _halo = null!, _checkMark = null!, _priceTag = null!;
    private Label _priceLabel = null!;
    private int _avatarNumber;

    private EditPlayerProfileScreenController Screen => Object.GetBehaviourInParents<EditPlayerProfileScreenController>()!;
    private int Price => Prices.GetAvatarPrice(_avatarNumber);
    private bool MustBeBought => Price > 0 && !PremiumAvatars.IsAvatarPurchased(_avatarNumber);

    protected override void OnCreated()
    {
        _halo = Rect.AddBox(Theme.Jade.MainColor.WithAlpha(0.18f), 130).Centred(100, 100, 260, 260);
        _portrait = Rect.AddPortrait(200).Fill();
        _portrait.avatarImage.MakeButton(AvatarClicked);
        _checkMark = Rect.AddPicture(Picture.check).Centred(174, 170, 74, 74);
        _priceTag = Rect.AddBox(Theme.Ink, 30).Centred(100, 192, 180, 60);
        _priceTag.BorderWidth = 3;
        _priceTag.BorderColor = Color.FromHex("#DDCDF4");
        var row = _priceTag.AddRow(spacing: 8).Fill(new Edges(22, 0, 8, 0));
        _priceLabel = row.AddLabel("", Theme.StyleText).With(static label => (label.FontSize, label.Weight, label.Color) = (42, FontWeight.Black, Color.White));
        row.AddPicture(Picture.zen_silver).Sized(52, 52);
        _priceTag.SizeToContent();
        // The price tag extends beyond the round portrait, so it needs its own tap handler.
        _priceTag.MakeSilentButton(AvatarClicked, Cursor.Hand);
    }

    public void SetAvatar(int avatarNumber)
    {
        _avatarNumber = avatarNumber;
        var isSelected = avatarNumber == Screen.SelectedAvatarNumber;
        _portrait.SetAvatar(false, avatarNumber, "", "", 0);
        _portrait.SetRing(isSelected ? Picture.ring_green : Price > 0 ? Picture.ring_gold : Picture.ring_white);
        _halo.Object.Active = _checkMark.Object.Active = isSelected;
        _priceTag.Object.Active = MustBeBought;
        _priceLabel.Text = Notation.SpacedNumber(Price);
    }

    public void AvatarClicked()
    {
        if (!MustBeBought)
            Screen.AvatarWasSelected(_avatarNumber);
        else if (Inventory.ZenSilver < Price)
            PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.cant_purchase_tileset);
        else
        {
            var avatarNumber = _avatarNumber;
            PremiumAvatars.AvatarToPurchasePrice = Price;
            PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.confirm_premium_avatar_purchase, () => BuyAvatar(avatarNumber));
        }
    }

    private void BuyAvatar(int avatarNumber)
    {
        Profile.AddPurchasedAvatar(avatarNumber);
        PremiumAvatars.AddAvatarToCollection(avatarNumber);
        APIManager.ZenEventAPI.PurchaseAvatar(avatarNumber);
        Inventory.ReduceZenSilver(Prices.GetAvatarPrice(avatarNumber), true);
        Screen.AvatarWasSelected(avatarNumber);
    }
}
