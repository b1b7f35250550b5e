namespace Morvane.Game;

/// <summary>A club member, and their place in the ranking of the members.</summary>
public readonly record struct RankedMember(int Place, ClubMember Member)
{
    public static List<RankedMember> Rank(IEnumerable<ClubMember> members) => [.. members.Select(static (member, i) => new RankedMember(i + 1, member))];
}

public sealed class ClubMemberCellview : RankingRow<RankedMember>
{
    private WisdomBadge _wisdom = null!;
    private Image _leader = null!;
    private Label _helps = null!;

    protected override void Build()
    {
        _wisdom = Card.AddWisdomBadge(115, 42, 62).At(NameX - 4, 74);
        _leader = Card.AddBox(Color.Hex("#FDD26E"), 25).At(600, 18, 200, 50);
        _leader.Shadow = new Shadow(Color.Hex("#D98A1C"), new(0, -3));
        var row = _leader.AddRow(spacing: 8).Fill(new Edges(14, 0, 20, 0));
        row.AddPicture(Picture.crown_plain).Sized(40, 36).KeepAspect = true;
        row.AddLabel(Text("club_leader"), Look.Text).With(static label =>
            (label.Size, label.Weight, label.Color, label.Wrap) = (34, Weight.Black, Color.Hex("#7A4A0A"), false));
        _leader.Fitted();
        Card.AddBox(Look.Ink.WithAlpha(0.12f), 2).At(878, 31, 4, 80);
        Card.AddPicture(Picture.help_clubmate).Centred(948, 71, 82, 82).KeepAspect = true;
        _helps = Card.AddLabel("", Look.Text).AutoFit(30, 46).At(1000, 0, 130, 142);
        (_helps.Align, _helps.Weight, _helps.Wrap) = (Align.Left, Weight.Black, false);
    }

    public override void Show(RankedMember ranked)
    {
        var member = ranked.Member;
        ShowPlayer(ranked.Place, member.isPlayersProfile == 1, member.username, member.avatar, $"{member.userId}", member.crown_level);
        _wisdom.Show(member.wisdom, IsSelf);
        _helps.Text = Notation.SpacedNumber(member.helps);
        _leader.Object.Active = member.role == E_ClubPlayerRoleType.leader;
        Name.At(NameX, 8, 570, 66);
        // If a long name leaves no room for the leader's badge, put the badge below the name.
        var afterName = Name.Measure().X;
        if (afterName + 16 + _leader.Rect.Width <= 570)
            _leader.At(NameX + afterName + 16, 18);
        else
            _leader.At(NameX + _wisdom.Rect.Width + 12, 80);
    }

    /// <summary>Opens the member's profile. When the player returns from there, the club shows its members again.</summary>
    protected override void Open()
    {
        Club.OpenedOverviewTab = 1;
        base.Open();
    }
}
