namespace Morvane.Game;

/// <summary>Row for a club in a list. A tap opens the club's profile. If the player has asked to join, a button cancels that request.</summary>
public sealed class JoinClubInfoCellview : ListRow<ClubDataOnJoinTab>
{
    private Emblem _emblem = null!;
    private Label _name = null!, _members = null!;
    private Button _join = null!, _cancel = null!;
    private UIRect _needed = null!;
    private Label _wisdom = null!;
    private ClubDataOnJoinTab _club = new();

    protected override void OnCreated()
    {
        var card = Rect.AddPicture(Picture.card_white).Fill();
        ((MultiTargetButton)card.OnTap(OpenClub)).targetConfigs.pressEffect = E_ButtonEffects.None;
        _emblem = card.AddEmblem(176).Centred(118, 103);
        _name = card.AddLabel("", Look.Text).AutoFit(36, 54).At(232, 26, 538, 86);
        (_name.Align, _name.Weight) = (Align.Left, Weight.Black);
        card.AddPicture(Picture.profile).Centred(258, 145, 58, 58).KeepAspect = true;
        _members = card.AddLabel("", Look.Text).AutoFit(30, 42).At(298, 114, 470, 62);
        (_members.Align, _members.Color) = (Align.Left, Look.SoftInk);
        _join = card.AddSlab(Look.Jade, Text("join_upper"), OpenClub).At(800, 36, 330, 134).Named("JoinClubButton");
        _cancel = card.AddSlab(Look.Stone, Text("cancel_upper"), CancelButton, size: 52).At(800, 38, 330, 130).Named("CancelRequestButton");
        var needed = card.AddBox(Color.Hex("#F0E6FA"), 40).At(800, 41, 330, 124);
        (needed.Border, needed.BorderColor) = (4, Color.Hex("#CDB8E6"));
        var row = needed.AddRow(spacing: 14).Fill();
        row.AddPicture(Picture.wisdom).Sized(74, 74).KeepAspect = true;
        _wisdom = row.AddLabel("", Look.Text).With(static label => (label.Size, label.Weight, label.Color) = (50, Weight.Black, Color.Hex("#6B3F86")));
        _needed = needed.Rect;
    }

    public override void Show(ClubDataOnJoinTab club)
    {
        _club = club;
        _emblem.Show(club.clubColor, club.clubIcon);
        _name.Text = Markup.Escape(club.clubName);
        _members.Text = ClubCard.MembersOf(club.membersCount);
        _cancel.Object.Active = club.pending;
        _needed.Active = !club.pending && Inventory.Wisdom < club.wisdomRequired;
        _join.Object.Active = !club.pending && !_needed.Active;
        _wisdom.Text = Notation.SpacedNumber(Math.Max(club.wisdomRequired, 0));
    }

    private void OpenClub()
    {
        var club = _club.clubId;
        APIManager.InternetChecker(_ => ClubWays.OpenProfile(club));
    }

    public void CancelButton() => APIManager.ClubsAPI.ClubCancel(_club.clubId);
}
