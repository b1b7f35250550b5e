/*
 * Builds a lavender card for wisdom and a sand card with a row per entry of a static table, then
 * fills in one player's values. OnCreated creates the labels and animations, so it has to run
 * before Show writes the texts or C_AnimateIn reveals them. The table and the two lists share one
 * order, which links a formatter to its label by index. Enabling starts the endless motion of the
 * sun; disabling stops it together with any unfolding in progress.
 */
namespace Morvane.Game;

/// <summary>Shows a player's statistics: wisdom, which determines their place in the rankings, and five other numbers.</summary>
public sealed class ProfileStats : Behaviour
{
    /// <summary>
    /// The order here is the order of the rows from OnCreated, and Show relies on it: entry 2
    /// formats the text of _valueLabels[2]. A new entry needs no other change in this class, but
    /// shares the card's height with the other rows.
    /// </summary>
    private static readonly (string LabelKey, Picture Icon, Func<PlayerProfileData, string> FormatValue)[] Statistics =
    [
        ("stat_levels_completed", Picture.complete_levels, static player => Notation.SpacedNumber(player.levelsCompleted)),
        ("stat_games_played", Picture.play, static player => Notation.SpacedNumber(player.gamesPlayed)),
        ("stat_playing_since", Picture.hourglass, static player => Notation.HoursLongDate(player.totalTimePlayedInHours)),
        ("stat_members_helped", Picture.help_clubmate, static player => Notation.SpacedNumber(player.clubMembersHelped)),
        ("stat_daily_challenges", Picture.calendar, static player => Notation.SpacedNumber(player.dailyChallengesCompleted)),
    ];

    private readonly List<Label> _valueLabels = [];
    private readonly List<UIElementAnimation> _valueAnimations = [];
    private Label _wisdomLabel = null!;
    private UIRect _rotatingSun = null!;

    protected override void OnCreated()
    {
        Rect.Add(new Column { Spacing = 26, Stretch = true });
        AddWisdomDisplay(Rect.AddPicture(Picture.card_lavender).SetLayoutWeight(282));
        var card = Rect.AddPicture(Picture.card_sand).SetLayoutWeight(752);
        card.Object.Add(new Column { Stretch = true, Padding = new Edges(0, 6, 0, 12) });
        foreach (var row in Statistics)
            AddStat(card.Rect.AddRect(row.LabelKey).SetLayoutWeight(), row.LabelKey, row.Icon);
    }

    private void AddWisdomDisplay(Image card)
    {
        var row = card.AddRow(spacing: 36).Fill(new Edges(30, 0, 30, 8));
        var sign = row.Rect.AddRect("Sign").Sized(230, 230);
        _rotatingSun = sign.AddPicture(Picture.sun).Fill().Rect;
        sign.AddPicture(Picture.wisdom, 146).Centred(115, 115);
        var texts = row.AddColumn(align: Align.Left).Sized(600, 230);
        var caption = texts.AddLabel(Text("stat_wisdom"), Theme.StyleText);
        caption.FontSize = 50;
        caption.Color = Color.FromHex("#6B4E92");
        _wisdomLabel = texts.AddLabel("", Theme.StyleTitle);
        _wisdomLabel.FontSize = 140;
        texts.SizeToContent();
    }

    private void AddStat(UIRect row, string key, Picture icon)
    {
        // The list is still empty only for the first row, because the value label is added further
        // down. That row has nothing above it to be separated from.
        var isFirstRow = _valueLabels.Count == 0;
        if (!isFirstRow)
            AddLineAtTop(row);
        row.AddRoundIcon(icon, 54).Centred(82, 47).Pin(Side.Left);
        var label = row.AddLabel(Text(key), Theme.StyleText).AutoFit(34, 48).Fill(new Edges(166, 4, 420, 8));
        label.Align = Align.Left;
        label.Color = Color.FromHex("#6A5584");
        var value = row.AddLabel("", Theme.StyleText).AutoFit(34, 56).Fill(new Edges(640, 4, 40, 8));
        value.Align = Align.Right;
        value.Weight = FontWeight.Black;
        value.WordWrap = false;
        _valueLabels.Add(value);
        _valueAnimations.Add(value.AddAnimation(E_ElementAppearAnimationType.popUp));
    }

    /// <summary>Adds a thin line that separates a row from the one above. It is as wide as the row, except for margins of 166 and 34.</summary>
    private static void AddLineAtTop(UIRect row)
    {
        var line = row.AddBox(Color.FromHex("#E6CFA6"), 1.5f).Rect;
        line.AnchorMin = new(0, 1);
        line.AnchorMax = new(1, 1);
        // With the anchors at both sides, -200 leaves 100 free at each end. The shift by 66 turns
        // this into 166 at the left, where the label also starts, and 34 at the right.
        line.SizeDelta = new(-200, 3);
        line.AnchoredPosition = new(66, 0);
    }

    public void Show(PlayerProfileData player)
    {
        _wisdomLabel.Text = Notation.SpacedNumber(player.wisdom);
        for (var i = 0; i < Statistics.Length; i++)
            _valueLabels[i].Text = Statistics[i].FormatValue(player);
    }

    /// <summary>Unfolds the panel, then shows its numbers one by one.</summary>
    public IEnumerator<Wait> C_AnimateIn()
    {
        Object.ScaleYTo(1, 0.2f).From(0).SetEase(Ease.InSine).SetTarget(this);
        // The numbers start before the unfolding ends: with five rows, the last is due after 0.11
        // + 4 × 0.015 = 0.17 of the 0.2 seconds.
        yield return Wait.Seconds(0.11f);
        foreach (var animation in _valueAnimations)
        {
            animation.Show(true);
            yield return Wait.Seconds(0.015f);
        }
    }

    protected override void OnEnabled()
    {
        // Killing the pulse can leave the sun at any size up to 1.1, and the next pulse would
        // start from there.
        _rotatingSun.LocalScale = new(1);
        _rotatingSun.RotateTo(-40, 1).SetRelative().SetEase(Ease.Linear).SetLoops(-1, LoopMode.Increment).SetTarget(_rotatingSun);
        _rotatingSun.ScaleTo(1.1f, 1).SetEase(Ease.InOutSine).SetLoops(-1, LoopMode.YoYo).SetTarget(_rotatingSun);
    }

    protected override void OnDisabled()
    {
        App.Tweens.Kill(_rotatingSun);
        App.Tweens.Kill(this);
        // If the unfolding is cut off midway, the panel would otherwise stay flattened when it is
        // next enabled without C_AnimateIn.
        Object.LocalScale = new(1);
    }
}
