/*
 * Draws one club as a row of a list and lets the player open the club's profile or withdraw a
 * request to join. Show fills the widgets that OnCreated has built and remembers the club, from
 * which the tap handlers take the id. Withdrawing only calls the server; the row changes when Show
 * runs again with new data.
 */
namespace Morvane.Game;

/// <summary>List row for a club. A tap opens the club's profile. If the player has requested to join, a button cancels the request.</summary>
public sealed class JoinClubInfoCellview : ListRow<ClubDataOnJoinTab>
{
    private Emblem _emblem = null!;
    private Label _nameLabel = null!, _memberCountLabel = null!;
    private Button _joinButton = null!, _cancelButton = null!;
    private UIRect _requiredWisdomBadge = null!;
    private Label _requiredWisdomLabel = null!;
    private ClubDataOnJoinTab _club = new();

    protected override void OnCreated()
    {
        var card = Rect.AddPicture(Picture.card_white).Fill();
        ((MultiTargetButton)card.MakeButton(OpenClub)).targetConfigs.pressEffect = E_ButtonEffects.None;
        _emblem = card.AddEmblem(176).Centred(118, 103);
        _nameLabel = card.AddLabel("", Theme.StyleText).AutoFit(36, 54).At(232, 26, 538, 86);
        _nameLabel.Align = Align.Left;
        _nameLabel.Weight = FontWeight.Black;
        card.AddPicture(Picture.profile).Centred(258, 145, 58, 58).KeepsAspectRatio = true;
        _memberCountLabel = card.AddLabel("", Theme.StyleText).AutoFit(30, 42).At(298, 114, 470, 62);
        _memberCountLabel.Align = Align.Left;
        _memberCountLabel.Color = Theme.SoftInk;
        // Opens the profile, just as a tap on the card does; the request to join is sent from
        // there.
        _joinButton = card.AddRowButton(Theme.Jade, Text("join_upper"), OpenClub).At(800, 36, 330, 134).Named("JoinClubButton");
        _cancelButton = card.AddRowButton(Theme.Stone, Text("cancel_upper"), CancelButton, fontSize: 52).At(800, 38, 330, 130).Named("CancelRequestButton");
        AddRequiredWisdomBadge(card);
    }

    /// <summary>Adds the number that appears instead of the button if the player doesn't have enough wisdom to join.</summary>
    private void AddRequiredWisdomBadge(Image card)
    {
        // Shares its place with the two buttons. The centres are at the same height, 41 + 62 = 36
        // + 67 = 38 + 65 = 103, so nothing jumps when one replaces another.
        var badge = card.AddBox(Color.FromHex("#F0E6FA"), 40).At(800, 41, 330, 124);
        badge.BorderWidth = 4;
        badge.BorderColor = Color.FromHex("#CDB8E6");
        var row = badge.AddRow(spacing: 14).Fill();
        row.AddPicture(Picture.wisdom).Sized(74, 74).KeepsAspectRatio = true;
        _requiredWisdomLabel = row.AddLabel("", Theme.StyleText);
        _requiredWisdomLabel.FontSize = 50;
        _requiredWisdomLabel.Weight = FontWeight.Black;
        _requiredWisdomLabel.Color = Color.FromHex("#6B3F86");
        _requiredWisdomBadge = badge.Rect;
    }

    public override void Show(ClubDataOnJoinTab club)
    {
        _club = club;
        _emblem.Show(club.clubColor, club.clubIcon);
        _nameLabel.Text = Markup.Escape(club.clubName);
        _memberCountLabel.Text = ClubCard.FormatMemberCount(club.membersCount);
        var hasEnoughWisdom = Inventory.Wisdom >= club.wisdomRequired;
        // Exactly one of the three is visible. A pending request comes first, so it can be
        // cancelled even if the player's wisdom is too low. Without one, a player with 420 wisdom
        // sees the badge for a club that requires 500, and the join button from 500 on.
        _cancelButton.Object.Active = club.pending;
        _joinButton.Object.Active = !club.pending && hasEnoughWisdom;
        _requiredWisdomBadge.Active = !club.pending && !hasEnoughWisdom;
        _requiredWisdomLabel.Text = Notation.SpacedNumber(Math.Max(club.wisdomRequired, 0));
    }

    private void OpenClub()
    {
        // Copied before the connection check, as Show could give this row another club before the
        // callback runs.
        var clubId = _club.clubId;
        APIManager.InternetChecker(_ => ClubNavigation.OpenProfile(clubId));
    }

    public void CancelButton() => APIManager.ClubsAPI.ClubCancel(_club.clubId);
}
