using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Form for a club's emblem, name, description and rules.</summary>
/// <param name="hasAutoLeaveChoice">Whether the player can change the number of days after which inactive members are removed. The default is seven.</param>
public sealed class ClubForm(float width, bool hasAutoLeaveChoice) : Behaviour
{
    /// <summary>Background colour of the fields between the arrow buttons.</summary>
    private static readonly Color ValueBackgroundColor = Color.White.WithAlpha(0.6f);

    private readonly List<(Label ValueLabel, Func<ClubData, string> FormatValue)> _choices = [];
    private ClubData _club = new();
    private Emblem _emblem = null!, _colorPreview = null!;
    private Image _iconPreview = null!;
    private InputField _nameInput = null!, _descriptionInput = null!;

    /// <summary>Button that submits the form. Locked while the name is empty.</summary>
    public Button? SubmitButton
    {
        get;
        set
        {
            field = value;
            UpdateSubmitButton();
        }
    }

    protected override void OnCreated()
    {
        Rect.Add(new Column { Spacing = 24, Stretch = true });
        AddEmblem(Rect.AddPicture(Picture.card_lavender).Sized(width, 430).SetLayoutWeight());
        _nameInput = AddTextField("club_name_label", 144, ClubChoices.MaxNameLength, isMultiline: false);
        _nameInput.TextChanged += _ => UpdateSubmitButton();
        _descriptionInput = AddTextField("club_description_label", 250, ClubChoices.MaxDescriptionLength, isMultiline: true);
        var description = (UIRect)_descriptionInput.Object.Parent!;
        description.Add(new ShortWindowLayout(compactness => description.Sized(width, 406 - 100 * compactness)));
        var card = Rect.AddPicture(Picture.card_sand).Sized(width, hasAutoLeaveChoice ? 482 : 326);
        card.Object.Add(new Column { Stretch = true, Padding = new Edges(0, 4, 0, 10) });
        AddChoice(card.Rect, "club_required_wisdom_label", static club => Notation.SpacedNumber(club.wisdomRequired),
            static (club, step) => club.wisdomRequired = GetNextChoice(ClubChoices.WisdomRequirements, club.wisdomRequired, step));
        AddChoice(card.Rect, "club_join_type_label", static club => LocalizationManager.GetClubsJoinTypeTranslation(club.joinType, uppercase: false),
            static (club, _) => club.joinType = 1 - club.joinType);
        if (hasAutoLeaveChoice)
            AddChoice(card.Rect, "club_auto_leave_label", static club => ClubDataSO.GetAutoLeaveTranslation(club.autoLeaveDays),
                static (club, step) => club.autoLeaveDays = ClubChoices.InactiveDaysBeforeRemoval.Contains(club.autoLeaveDays)
                    ? GetNextChoice(ClubChoices.InactiveDaysBeforeRemoval, club.autoLeaveDays, step) : 7);
    }

    /// <summary>Returns the next or previous choice, wrapping around. An unknown value is treated like the first choice.</summary>
    private static int GetNextChoice(IReadOnlyList<int> choices, int current, int step)
    {
        var index = Math.Max(choices.ToList().IndexOf(current), 0);
        return choices[(index + step + choices.Count) % choices.Count];
    }

    private void AddEmblem(Image card)
    {
        var glow = card.AddPicture(Picture.glow).Sized(1000, 1000);
        _emblem = card.AddEmblem(420);
        var choices = card.Rect.AddRect("Choices").At(0, 290, width, 140).Pin(Side.Bottom);
        AddStepButtons(choices, width / 4,
            step => _club.emblemColor = (_club.emblemColor + step + ClubChoices.EmblemColorCount) % ClubChoices.EmblemColorCount, "Color");
        AddStepButtons(choices, width * 3 / 4,
            step => _club.emblemIcon = (_club.emblemIcon + step + ClubChoices.EmblemIconCount) % ClubChoices.EmblemIconCount, "Sign");
        _colorPreview = choices.AddEmblem(112).Centred(width / 4, 62);
        choices.AddBox(Color.FromHex("#8A6BBE"), 56).Centred(width * 3 / 4, 62, 112, 112);
        _iconPreview = choices.AddPicture(Picture.emblem_1).Centred(width * 3 / 4, 62, 92, 92);
        card.Rect.AddWindowLayout(() =>
        {
            // Make the emblem as large as the window allows.
            var availableHeight = card.Rect.Height - 150;
            _emblem.Centred(width / 2, availableHeight / 2 + 12).Object.LocalScale = new(Math.Clamp((availableHeight - 24) / 420, 0.3f, 1.5f));
            glow.Centred(width / 2, availableHeight / 2 + 12).Object.LocalScale = _emblem.Object.LocalScale;
        });
    }

    private void AddStepButtons(UIRect choices, float x, Action<int> setValue, string nameSuffix)
    {
        choices.AddBox(ValueBackgroundColor, 50).Centred(x, 58, 276, 100);
        choices.AddRoundButton(Picture.arrow_left, () => SelectAdjacentChoice(setValue, -1), 58).Centred(x - 138, 58).Named($"Former{nameSuffix}");
        choices.AddRoundButton(Picture.arrow_right, () => SelectAdjacentChoice(setValue, 1), 58).Centred(x + 138, 58).Named($"Next{nameSuffix}");
    }

    /// <param name="step">1 for the next choice, -1 for the previous one.</param>
    private void SelectAdjacentChoice(Action<int> setValue, int step)
    {
        setValue(step);
        ShowChoices();
        _emblem.PlayPopAnimation();
    }

    private InputField AddTextField(string key, float height, int maxLength, bool isMultiline)
    {
        var part = Rect.AddRect(key).Sized(width, height + 56);
        part.AddLabel(Text(key), Theme.StyleText).At(12, 0).Color = Color.FromHex("#6A5584");
        var field = part.AddInputField("", isMultiline: isMultiline).Fill(new Edges(0, 58, 0, 0));
        field.Label.FontSize = isMultiline ? 50 : 58;
        field.Padding = new Edges(42, isMultiline ? 30 : 20, 130, 20);
        field.Object.Add(new InputFieldHelper(maxLength));
        var pencil = field.AddPicture(Picture.edit_pencil, 72);
        pencil.Rect.AnchorMin = new(1, 0.5f);
        pencil.Rect.AnchorMax = new(1, 0.5f);
        pencil.Rect.AnchoredPosition = new(-78, 0);
        return field;
    }

    private void AddChoice(UIRect card, string key, Func<ClubData, string> formatValue, Action<ClubData, int> setValue)
    {
        var row = card.AddRect(key).Sized(width, 156).SetLayoutWeight();
        var caption = row.AddLabel(Text(key), Theme.StyleText).AutoFit(36, 48).Fill(new Edges(40, 0, 640, 0));
        caption.Align = Align.Left;
        if (_choices.Count > 0)
            row.AddBox(Color.FromHex("#E6CFA6"), 1.5f).At(40, -1, width - 80, 3);
        row.AddBox(ValueBackgroundColor, 50).Fill(new Edges(width - 606 + 56, 28, 82, 28));
        var value = row.AddLabel("", Theme.StyleText).AutoFit(30, 50).Fill(new Edges(width - 606 + 130, 0, 156, 0));
        value.Weight = FontWeight.Black;
        value.WordWrap = false;
        PinToRight(row.AddRoundButton(Picture.arrow_left, () => SelectAdjacentChoice(step => setValue(_club, step), -1), 56), 606 - 56).Named($"Former_{key}");
        PinToRight(row.AddRoundButton(Picture.arrow_right, () => SelectAdjacentChoice(step => setValue(_club, step), 1), 56), 26 + 56).Named($"Next_{key}");
        _choices.Add((value, formatValue));

        static Button PinToRight(Button button, float right)
        {
            var rect = button.Rect;
            rect.AnchorMin = new(1, 0.5f);
            rect.AnchorMax = new(1, 0.5f);
            rect.AnchoredPosition = new(-right, 0);
            return button;
        }
    }

    /// <summary>The club with all entered values. Null if the name is empty.</summary>
    public ClubData? EditedClub
    {
        get
        {
            var club = _club.Copy();
            club.name = EnteredName;
            club.description = _descriptionInput.Text.Trim();
            return club.name.Length > 0 ? club : null;
        }
    }

    /// <summary>Fills the form with the values of a club. The form edits a copy, and never changes the club itself.</summary>
    public void Show(ClubData club)
    {
        _club = club.Copy();
        _nameInput.Text = club.name;
        _descriptionInput.Text = club.description;
        UpdateSubmitButton();
        ShowChoices();
    }

    /// <summary>The entered name as other players will see it. Empty if all its characters are invisible.</summary>
    private string EnteredName => World.TextCleaner.Clean(_nameInput.Text, ClubChoices.MaxNameLength);

    private void UpdateSubmitButton() => SubmitButton?.SetLocked(EnteredName.Length == 0);

    private void ShowChoices()
    {
        _emblem.Show(_club.emblemColor, _club.emblemIcon);
        _colorPreview.Show(_club.emblemColor, -1);
        _iconPreview.Show(ClubEmblems.GetIcon(_club.emblemIcon));
        foreach (var (valueLabel, formatValue) in _choices)
            valueLabel.Text = formatValue(_club);
    }
}
