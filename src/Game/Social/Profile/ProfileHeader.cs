/*
 * Builds the top of a profile once, fills it with a player's data and lets its parts pop up in
 * turn. OnCreated creates the parts and wraps each in an animation. Show only changes the
 * contents, except that it also hides or reveals the club when needed. C_ShowParts then plays the
 * animations, and must run after Show because it relies on _hasClub to decide whether the club
 * appears.
 */
namespace Morvane.Game;

/// <summary>Top of a profile: portrait, name, country, online status and club.</summary>
/// <param name="editProfile">Called when the player's own portrait is tapped.</param>
/// <param name="openClub">Called when the club is tapped.</param>
public sealed class ProfileHeader(Action editProfile, Action openClub) : Behaviour
{
    private Button _portraitButton = null!;
    private ProfileAvatarSetter _portrait = null!;
    private Label _nameLabel = null!;

    private Flag _countryFlag = null!;
    private Label _countryLabel = null!;
    private Image _statusIcon = null!;
    private Label _statusLabel = null!;

    private Emblem _clubEmblem = null!;
    private Label _clubLabel = null!;
    private Label _helpCountLabel = null!;
    /// <summary>
    /// Set by Show and read by C_ShowParts, which has no access to the profile itself.
    /// </summary>
    private bool _hasClub;

    private UIElementAnimation _playerAnimation = null!;
    private UIElementAnimation _clubAnimation = null!;

    /// <summary>Animations of all parts of the header, in the order in which they appear.</summary>
    private UIElementAnimation[] _partAnimations = null!;

    protected override void OnCreated()
    {
        var player = AddPortraitAndName();
        // The row is centred on 621, the middle of a header 1242 wide, and so spans 41 to 1201.
        var pills = Rect.AddRow(spacing: 24).Centred(621, 683, 1160, 86);
        var country = AddCountry(pills);
        var status = AddOnlineStatus(pills);
        var club = AddClubButton();

        _playerAnimation = player.AddAnimation(E_ElementAppearAnimationType.popUp);
        _clubAnimation = club.AddAnimation(E_ElementAppearAnimationType.popUp);
        var countryAnimation = country.AddAnimation(E_ElementAppearAnimationType.popUp);
        var statusAnimation = status.AddAnimation(E_ElementAppearAnimationType.popUp);
        // The club comes second although it lies below the pills. C_ShowParts follows this order,
        // not the layout.
        _partAnimations = [_playerAnimation, _clubAnimation, countryAnimation, statusAnimation];
    }

    private UIRect AddPortraitAndName()
    {
        var player = Rect.AddRect("Player").Fill();
        player.AddPicture(Picture.glow).Sized(900, 900).Centred(621, 328).Color = Color.FromHex("#FFF3D6");
        _portraitButton = player.AddPicture(Picture.round_stone).Centred(621, 330, 344, 344).MakeButton(editProfile).Named("Portrait");
        // Other players' portraits can't be tapped, but mustn't look disabled.
        _portraitButton.ControlFeedback = _portraitButton.ControlFeedback with { DisabledColor = Color.White };
        // The stone is 344 wide, so 172 is its middle. The portrait sits 2 units above the
        // vertical middle.
        _portrait = _portraitButton.AddPortrait(290, makesRoomForCrown: false).Centred(172, 170);
        _nameLabel = player.AddRibbon("").At(241, 450, 760).Label;
        return player;
    }

    private Image AddCountry(Row pills)
    {
        var pill = pills.AddPicture(Picture.pill);
        var row = pill.AddRow(spacing: 16).Fill(new Edges(32, 8, 32, 15));
        _countryFlag = row.AddFlag(84);
        // Shrink long names, otherwise they would push the flag and the online status over the edges of the window.
        _countryLabel = row.AddLabel("", Theme.StyleText).AutoFit(18, 44).SizeToContent(maxWidth: 570);
        _countryLabel.Weight = FontWeight.Black;
        // Without wrapping, a long name has to become smaller instead of taking a second line, for
        // which the pill has no height.
        _countryLabel.WordWrap = false;
        // The minimum equals the height of the row, so a small, shrunken name doesn't make the
        // pill lower.
        pill.SizeToContent(minHeight: 86);
        return pill;
    }

    private LabelPanel AddOnlineStatus(Row pills)
    {
        var pill = pills.AddPill("", Picture.dot_online);
        _statusIcon = pill.Icon!;
        _statusLabel = pill.Label;
        return pill;
    }

    private Image AddClubButton()
    {
        // Centred like the rest of the header: 156 + 930 / 2 = 621.
        var club = Rect.AddPicture(Picture.slab_stone).At(156, 762, 930, 166);
        club.MakeButton(openClub);
        _clubEmblem = club.AddEmblem(136).Centred(98, 77);
        _clubLabel = club.AddLabel("", Theme.StyleText).AutoFit(34, 54).At(182, 10, 440, 134);
        _clubLabel.Weight = FontWeight.Black;
        _clubLabel.Align = Align.Left;
        // Aligned to the right, so the count grows towards the club's name. The row ends at 620 +
        // 236 = 856, just before the chevron centred at 884.
        var helps = club.AddRow(spacing: 10, Align.Right).At(620, 0, 236, 154);
        helps.AddPicture(Picture.help_clubmate, 84);
        _helpCountLabel = helps.AddLabel("", Theme.StyleText);
        _helpCountLabel.FontSize = 48;
        _helpCountLabel.Weight = FontWeight.Black;
        club.AddPicture(Picture.chevron).Centred(884, 77);
        return club.Named("ClubButton");
    }

    public void Show(PlayerProfileData profile, bool isSelf)
    {
        // The portrait leads to the editor, which only makes sense for the player's own profile.
        _portraitButton.Interactable = isSelf;
        _portrait.SetAvatar(isSelf, profile.PlayerAvatarIndex, profile.crownLevel);
        _nameLabel.Text = Profiles.GetDisplayName(isSelf, profile.playerName);

        _countryFlag.Show(profile.playerCountryCode);
        _countryLabel.Text = LocalizationManager.GetCountryName(profile.playerCountryCode);
        _statusIcon.Show(profile.onlineStatus ? Picture.dot_online : Picture.dot_offline);
        _statusLabel.Text = Text(profile.onlineStatus ? "status_online" : "status_offline");

        // Escaped so that characters in a club's name appear as they are and aren't read as
        // markup.
        _clubLabel.Text = Markup.Escape(profile.clubName);
        _clubEmblem.Show(profile.clubColor, profile.clubIcon);
        _helpCountLabel.Text = Notation.SpacedNumber(profile.clubMembersHelped);
        // An empty name stands for no club. The name mustn't be null here.
        _hasClub = profile.clubName.Length > 0;

        // Usually, C_ShowParts shows the club together with the rest of the header. If that is already visible, show the club now.
        var isHeaderVisible = _playerAnimation.IsShown;
        // There are three cases. Without a club, the button is hidden at once, for example after a
        // member was kicked. With a club and a visible header, it pops up now, because an update
        // of the player's own profile calls Show without C_ShowParts. With a club and a hidden
        // header, nothing happens here and C_ShowParts does the rest.
        if (!_hasClub)
            _clubAnimation.SetToHiddenState();
        else if (isHeaderVisible)
            _clubAnimation.Show(true);
    }

    /// <summary>Lets the parts of the header appear one by one.</summary>
    public IEnumerator<Wait> C_ShowParts()
    {
        foreach (var part in _partAnimations)
        {
            // Only the club can be missing. For a player without one, Show receives false and the
            // other parts still appear.
            var isNeeded = part != _clubAnimation || _hasClub;
            part.Show(isNeeded);
            // The pause follows each part, even a missing club, so the fourth part starts at least
            // 3 * 0.015 = 0.045 s after the first.
            yield return Wait.Seconds(0.015f);
        }
    }
}
