namespace Morvane.Game;

/// <summary>Base class for the rows of a ranking. Shows the place as a number or medal, and the name. The player's own row is mint green.</summary>
public abstract class RankedRow<TItem> : ListRow<TItem>
{
    /// <summary>X coordinate of the name's left edge within the row.</summary>
    protected const float NameX = 290;

    private Image _card = null!, _medal = null!;
    private Label _placeLabel = null!;

    /// <summary>Contains all other elements, so that the whole row works as one button.</summary>
    internal UIRect Card => _card.Rect;

    protected bool IsSelf { get; private set; }
    protected Label NameLabel { get; private set; } = null!;

    protected override void OnCreated()
    {
        _card = Rect.AddPicture(Picture.card_white).Fill();
        ((MultiTargetButton)_card.MakeButton(OpenProfile)).targetConfigs.pressEffect = E_ButtonEffects.None;
        _medal = _card.AddPicture(Picture.place_1).Centred(78, 74, 124, 124);
        _medal.KeepsAspectRatio = true;
        _placeLabel = _card.AddLabel("", Theme.StyleHeading).AutoFit(30, 58).Centred(78, 71, 116, 80);
        _placeLabel.WordWrap = false;
        NameLabel = _card.AddLabel("", Theme.StyleText).AutoFit(32, 48).At(NameX, 0, 500, 142);
        NameLabel.Align = Align.Left;
        NameLabel.Weight = FontWeight.Black;
        NameLabel.WordWrap = false;
        BuildIcon();
        Build();
    }

    /// <summary>Adds the portrait or emblem between the rank and the name.</summary>
    protected abstract void BuildIcon();

    /// <summary>Adds the elements at the right, such as the score.</summary>
    protected abstract void Build();

    /// <summary>Opens the profile of the player or club.</summary>
    protected abstract void OpenProfile();

    /// <param name="place">Place in the ranking, starting with 1, or <see cref="RankingsItem.UnknownPosition"/> if it is unknown.</param>
    protected void ShowPlace(int place, bool isSelf, string name)
    {
        IsSelf = isSelf;
        _card.Show(isSelf ? Picture.card_mint : Picture.card_white);
        var hasMedal = place is >= 1 and <= 3;
        _medal.Show(hasMedal ? Picture.Find($"place_{place}") : null);
        _placeLabel.Text = place switch
        {
            _ when hasMedal => "",
            RankingsItem.UnknownPosition => "...",
            _ => Notation.SpacedNumber(place),
        };
        NameLabel.Text = Markup.Escape(name);
    }
}

/// <summary>
/// Base class for a player's row in a ranking. Adds a portrait, and opens the player's profile on a tap. Subclasses add the score.
/// </summary>
public abstract class RankedPlayerRow<TItem> : RankedRow<TItem>
{
    private ProfileAvatarSetter _portrait = null!;
    private string _userId = "";

    protected sealed override void BuildIcon() => _portrait = Card.AddPortrait(108).Centred(208, 71);

    /// <param name="place">Place in the ranking, starting with 1, or <see cref="RankingsItem.UnknownPosition"/> if it is unknown.</param>
    protected void ShowPlayer(int place, bool isSelf, string name, int avatarNumber, string userId, int crownLevel)
    {
        _userId = userId;
        ShowPlace(place, isSelf, isSelf ? Profile.DisplayName : name);
        _portrait.SetAvatar(isSelf, avatarNumber, crownLevel);
    }

    protected override void OpenProfile() => Profiles.OpenProfile(IsSelf, _userId);
}
