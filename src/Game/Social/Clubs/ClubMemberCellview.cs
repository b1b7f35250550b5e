namespace Morvane.Game;

/// <summary>A club member and their rank within the club.</summary>
public readonly record struct RankedMember(int Place, ClubMember Member)
{
    /// <param name="members">Members in the order of their ranks.</param>
    public static List<RankedMember> AssignPlaces(IEnumerable<ClubMember> members) =>
        [.. members.Select(static (member, i) => new RankedMember(i + 1, member))];
}

/// <summary>Row for a club member, with their wisdom and the number of their helps. The leader has a badge.</summary>
public sealed class ClubMemberCellview : RankedPlayerRow<RankedMember>
{
    private WisdomBadge _wisdomBadge = null!;
    private Image _leaderBadge = null!;
    private Label _helpCountLabel = null!;

    protected override void Build()
    {
        _wisdomBadge = Card.AddWisdomBadge(115, 42, 62).At(NameX - 4, 74);
        AddLeaderBadge();
        Card.AddBox(Theme.Ink.WithAlpha(0.12f), 2).At(878, 31, 4, 80);
        Card.AddPicture(Picture.help_clubmate).Centred(948, 71, 82, 82).KeepsAspectRatio = true;
        _helpCountLabel = Card.AddLabel("", Theme.StyleText).AutoFit(30, 46).At(1000, 0, 130, 142);
        _helpCountLabel.Align = Align.Left;
        _helpCountLabel.Weight = FontWeight.Black;
        _helpCountLabel.WordWrap = false;
    }

    private void AddLeaderBadge()
    {
        _leaderBadge = Card.AddBox(Color.FromHex("#FDD26E"), 25).Sized(200, 50);
        _leaderBadge.Shadow = new Shadow(Color.FromHex("#D98A1C"), new(0, -3));
        var row = _leaderBadge.AddRow(spacing: 8).Fill(new Edges(14, 0, 20, 0));
        row.AddPicture(Picture.crown_plain).Sized(40, 36).KeepsAspectRatio = true;
        var text = row.AddLabel(Text("club_leader"), Theme.StyleText);
        text.FontSize = 34;
        text.Weight = FontWeight.Black;
        text.Color = Color.FromHex("#7A4A0A");
        text.WordWrap = false;
        _leaderBadge.SizeToContent();
    }

    public override void Show(RankedMember ranked)
    {
        var member = ranked.Member;
        ShowPlayer(ranked.Place, member.isPlayersProfile == 1, member.username, member.avatar, $"{member.userId}", member.crown_level);
        _wisdomBadge.Show(member.wisdom, IsSelf);
        _helpCountLabel.Text = Notation.SpacedNumber(member.helps);
        _leaderBadge.Object.Active = member.role == E_ClubPlayerRoleType.leader;
        PlaceNameAndLeaderBadge();
    }

    /// <summary>Places the leader's badge beside the name. If a long name leaves no room for it, places the badge below the name.</summary>
    private void PlaceNameAndLeaderBadge()
    {
        const float availableWidth = 570, spacing = 16;
        NameLabel.At(NameX, 8, availableWidth, 66);
        var nameWidth = NameLabel.Measure().X;
        if (nameWidth + spacing + _leaderBadge.Rect.Width <= availableWidth)
            _leaderBadge.At(NameX + nameWidth + spacing, 18);
        else
            _leaderBadge.At(NameX + _wisdomBadge.Rect.Width + 12, 80);
    }

    /// <summary>Opens the member's profile. When the player returns, the list of members is open again.</summary>
    protected override void OpenProfile()
    {
        Club.InitialOverviewTabIndex = ClubOverviewScreenController.MyClubTab;
        base.OpenProfile();
    }
}
