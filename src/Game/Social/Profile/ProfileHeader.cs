namespace Morvane.Game;

/// <summary>Top of a profile: portrait, name, country, online status and club.</summary>
/// <param name="editProfile">Called when the player's own portrait is tapped.</param>
/// <param name="openClub">Called when the club is tapped.</param>
public sealed class ProfileHeader(Action editProfile, Action openClub) : Behaviour
{
    private ProfileAvatarSetter _portrait = null!;
    private Button _portraitButton = null!;
    private Label _nameLabel = null!, _countryLabel = null!, _statusLabel = null!, _clubLabel = null!, _helpCountLabel = null!;
    private Flag _countryFlag = null!;
    private Image _statusIcon = null!;
    private Emblem _emblem = null!;
    private UIElementAnimation[] _animatedParts = null!;

    /// <summary>Shows and hides the button that opens the club.</summary>
    private UIElementAnimation _clubButton = null!;

    protected override void OnCreated()
    {
        var player = Rect.AddRect("Player").Fill();
        player.AddPicture(Picture.glow).Sized(900, 900).Centred(621, 328).Color = Color.FromHex("#FFF3D6");
        _portraitButton = player.AddPicture(Picture.round_stone).Centred(621, 330, 344, 344).MakeButton(editProfile).Named("Portrait");
        // Other players' portraits can't be tapped, but mustn't look disabled.
        _portraitButton.ControlFeedback = _portraitButton.ControlFeedback with { DisabledColor = Color.White };
        _portrait = _portraitButton.AddPortrait(290, makesRoomForCrown: false).Centred(172, 170);
        _nameLabel = player.AddRibbon("").At(241, 450, 760).Label;

        var pills = Rect.AddRow(spacing: 24).Centred(621, 683, 1160, 86);
        var region = pills.AddPicture(Picture.pill);
        var country = region.AddRow(spacing: 16).Fill(new Edges(32, 8, 32, 15));
        _countryFlag = country.AddFlag(84);
        _countryLabel = country.AddLabel("", Theme.StyleText).With(static label => (label.Weight, label.WordWrap) = (FontWeight.Black, false));
        region.SizeToContent(minHeight: 86);
        var status = pills.AddPill("", Picture.dot_online);
        (_statusIcon, _statusLabel) = (status.Icon!, status.Label);

        var club = Rect.AddPicture(Picture.slab_stone).At(156, 762, 930, 166);
        club.MakeButton(openClub);
        _emblem = club.AddEmblem(136).Centred(98, 77);
        _clubLabel = club.AddLabel("", Theme.StyleText).AutoFit(34, 54).At(182, 10, 440, 134)
            .With(static label => (label.Weight, label.Align) = (FontWeight.Black, Align.Left));
        var helps = club.AddRow(spacing: 10, Align.Right).At(620, 0, 236, 154);
        helps.AddPicture(Picture.help_clubmate, 84);
        _helpCountLabel = helps.AddLabel("", Theme.StyleText).With(static label => (label.FontSize, label.Weight) = (48, FontWeight.Black));
        club.AddPicture(Picture.chevron).Centred(884, 77);

        _clubButton = club.Named("ClubButton").AddAnimation(E_ElementAppearAnimationType.popUp);
        _animatedParts = [player.AddAnimation(E_ElementAppearAnimationType.popUp), _clubButton,
            region.AddAnimation(E_ElementAppearAnimationType.popUp), status.AddAnimation(E_ElementAppearAnimationType.popUp)];
    }

    public bool HasClub { get; private set; }

    public void Show(PlayerProfileData profile, bool isSelf)
    {
        _portraitButton.Interactable = isSelf;
        _portrait.SetAvatar(isSelf, profile.PlayerAvatarIndex, "", "", profile.crownLevel);
        _nameLabel.Text = Profiles.GetDisplayName(isSelf, profile.playerName);
        _countryFlag.Show(profile.playerCountryCode);
        _countryLabel.Text = LocalizationManager.GetCountryName(profile.playerCountryCode);
        _statusIcon.Show(profile.onlineStatus ? Picture.dot_online : Picture.dot_offline);
        _statusLabel.Text = Text(profile.onlineStatus ? "status_online" : "status_offline");
        HasClub = profile.clubName.Length > 0;
        _clubLabel.Text = Markup.Escape(profile.clubName);
        _emblem.Show(profile.clubColor, profile.clubIcon);
        _helpCountLabel.Text = Notation.SpacedNumber(profile.clubMembersHelped);
        if (!HasClub)
            _clubButton.SetToHiddenState();
        else if (_animatedParts[0].IsShown)
            _clubButton.Show(true);
    }

    /// <summary>Shows or hides the parts of the header one by one.</summary>
    public IEnumerator<Wait> C_AnimateParts(bool show)
    {
        foreach (var part in _animatedParts)
        {
            part.Show(show && (part != _clubButton || HasClub));
            yield return Wait.Seconds(0.015f);
        }
    }
}
