namespace Morvane.Game;

/// <summary>A club member and their rank within the club.</summary>
public readonly record struct RankedMember(int Place, ClubMember Member)
{
    /// <param name="members">Members in the order of their ranks.</param>
    public static List<RankedMember> AssignPlaces(IEnumerable<ClubMember> members) =>
        [.. members.Select(static (member, i) => new RankedMember(i + 1, member))];
}

public sealed class ClubMemberCellview : RankedPlayerRow<RankedMember>
{
    private WisdomBadge _wisdomBadge = null!;
    private Image _leaderBadge = null!;
    private Label _helpCountLabel = null!;

    protected override void Build()
    {
        _wisdomBadge = Card.AddWisdomBadge(115, 42, 62).At(NameX - 4, 74);
        _leaderBadge = Card.AddBox(Color.FromHex("#FDD26E"), 25).At(600, 18, 200, 50);
        _leaderBadge.Shadow = new Shadow(Color.FromHex("#D98A1C"), new(0, -3));
        var row = _leaderBadge.AddRow(spacing: 8).Fill(new Edges(14, 0, 20, 0));
        row.AddPicture(Picture.crown_plain).Sized(40, 36).KeepsAspectRatio = true;
        row.AddLabel(Text("club_leader"), Theme.StyleText).With(static label =>
            (label.FontSize, label.Weight, label.Color, label.WordWrap) = (34, FontWeight.Black, Color.FromHex("#7A4A0A"), false));
        _leaderBadge.SizeToContent();
        Card.AddBox(Theme.Ink.WithAlpha(0.12f), 2).At(878, 31, 4, 80);
        Card.AddPicture(Picture.help_clubmate).Centred(948, 71, 82, 82).KeepsAspectRatio = true;
        _helpCountLabel = Card.AddLabel("", Theme.StyleText).AutoFit(30, 46).At(1000, 0, 130, 142);
        _helpCountLabel.Align = Align.Left;
        _helpCountLabel.Weight = FontWeight.Black;
        _helpCountLabel.WordWrap = false;
    }

    public override void Show(RankedMember ranked)
    {
        var member = ranked.Member;
        ShowPlayer(ranked.Place, member.isPlayersProfile == 1, member.username, member.avatar, $"{member.userId}", member.crown_level);
        _wisdomBadge.Show(member.wisdom, IsSelf);
        _helpCountLabel.Text = Notation.SpacedNumber(member.helps);
        _leaderBadge.Object.Active = member.role == E_ClubPlayerRoleType.leader;
        NameLabel.At(NameX, 8, 570, 66);
        // If a long name leaves no room for the leader's badge, put the badge below the name.
        var nameWidth = NameLabel.Measure().X;
        if (nameWidth + 16 + _leaderBadge.Rect.Width <= 570)
            _leaderBadge.At(NameX + nameWidth + 16, 18);
        else
            _leaderBadge.At(NameX + _wisdomBadge.Rect.Width + 12, 80);
    }

    /// <summary>Opens the member's profile. When the player returns, the list of members is open again.</summary>
    protected override void OpenProfile()
    {
        Club.InitialOverviewTabIndex = 1;
        base.OpenProfile();
    }
}
