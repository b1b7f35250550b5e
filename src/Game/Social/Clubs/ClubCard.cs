namespace Morvane.Game;

/// <summary>Shows a club's description, statistics and rules.</summary>
public sealed class ClubCard : Behaviour
{
    private static readonly (Picture Icon, string? LabelKey, Func<ClubData, string> FormatValue)[] Facts =
    [
        (Picture.profile, null, static club => FormatMemberCount(club.membersCount)),
        (Picture.wisdom, "club_wisdom_label", static club => Notation.SpacedNumber(club.clubWisdom)),
        (Picture.help_clubmate, "club_weekly_helps_label", static club => Notation.SpacedNumber(club.helps)),
        (Picture.key, "club_required_wisdom_label", static club => Notation.SpacedNumber(club.wisdomRequired)),
        (Picture.join_club, "club_join_type_label", static club => LocalizationManager.GetClubsJoinTypeTranslation(club.joinType, uppercase: false)),
        (Picture.hourglass, "club_auto_leave_label", static club => ClubDataSO.GetAutoLeaveTranslation(club.autoLeaveDays)),
    ];

    private readonly List<Label> _valueLabels = [];
    private Label _descriptionLabel = null!;
    private Image _divider = null!;
    private UIRect _factsArea = null!;

    /// <summary>Returns a text such as "38/50 members".</summary>
    public static string FormatMemberCount(int count) =>
        Text("value_members", ("num_of_members", $"{count}/{Morvane.Rules.ClubChoices.MaxMembers}"));

    protected override void OnCreated()
    {
        _descriptionLabel = Rect.AddLabel("", Theme.StyleText).BalanceLines().AutoFit(32, 46).At(65, 24, 1032, 140);
        _divider = Rect.AddBox(Theme.Ink.WithAlpha(0.14f), 2).At(50, 176, 1062, 4);
        _factsArea = Rect.AddRect("Facts");
        for (var i = 0; i < Facts.Length; i++)
        {
            var column = i % 2;
            var row = i / 2;
            var area = _factsArea.AddRect("Fact").At(44 + 546 * column, 121 * row, 530, 121);
            AddFact(area, Facts[i].Icon, Facts[i].LabelKey);
        }
    }

    /// <param name="labelKey">Key of the text above the value. Null if the value needs no explanation.</param>
    private void AddFact(UIRect area, Picture icon, string? labelKey)
    {
        area.AddRoundIcon(icon, 46).Centred(50, 60);
        if (labelKey is not null)
            area.AddLabel(Text(labelKey), Theme.StyleFootnote).AutoFit(26, 38).At(114, 8, 412, 54).Align = Align.Left;
        var value = area.AddLabel("", Theme.StyleText).AutoFit(32, 50).At(114, labelKey is null ? 28 : 56, 412, 62);
        value.Align = Align.Left;
        value.Weight = FontWeight.Black;
        value.WordWrap = false;
        _valueLabels.Add(value);
    }

    public void Show(ClubData club)
    {
        var hasDescription = club.description.Length > 0;
        _descriptionLabel.Text = Markup.Escape(club.description);
        _divider.Object.Active = hasDescription;
        _factsArea.At(0, hasDescription ? 187 : 114, 1162, 363);
        // Until the server has sent the profile of the player's club, only the club's name and emblem are known, and its member count is 0. For other
        // clubs, a member count of 0 can be correct.
        var isOwnClub = club.clubId == Club.PlayersClubData.clubId;
        var isKnown = !isOwnClub || club.membersCount > 0;
        for (var i = 0; i < Facts.Length; i++)
            _valueLabels[i].Text = isKnown ? Facts[i].FormatValue(club) : "–";
    }
}
