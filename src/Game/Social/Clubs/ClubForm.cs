using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Form for a club's emblem, name, description and rules.</summary>
/// <param name="hasAutoLeaveChoice">Whether the player can change the number of days after which inactive members are removed. The default is seven.</param>
public sealed class ClubForm(float width, bool hasAutoLeaveChoice) : Behaviour
{
    /// <summary>Background colour of the fields between the arrow buttons.</summary>
    private static readonly Color ValueBackgroundColor = Color.White.WithAlpha(0.6f);

    /// <summary>The rules that the player can change with arrow buttons.</summary>
    private readonly List<(Label ValueLabel, Func<ClubData, string> FormatValue)> _choices = [];

    /// <summary>Copy of the edited club. Contains all choices, but not the entered texts.</summary>
    private ClubData _club = new();
    private UIRect _emblemCard = null!;
    private Image _emblemGlow = null!;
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
        AddEmblem();
        _nameInput = AddTextField("club_name_label", 144, ClubChoices.MaxNameLength, isMultiline: false);
        _nameInput.TextChanged += _ => UpdateSubmitButton();
        _descriptionInput = AddTextField("club_description_label", 250, ClubChoices.MaxDescriptionLength, isMultiline: true);
        AddRules();
        var description = (UIRect)_descriptionInput.Object.Parent!;
        description.Add(new ShortWindowLayout(compactness =>
        {
            description.Sized(width, 406 - 100 * compactness);
            // This has changed the height of the emblem's card, which fills the remaining space.
            FitEmblemToCard();
        }));
    }

    private void AddRules()
    {
        var card = Rect.AddPicture(Picture.card_sand).Sized(width, hasAutoLeaveChoice ? 482 : 326).Rect;
        card.Add(new Column { Stretch = true, Padding = new Edges(0, 4, 0, 10) });
        AddChoice(card, "club_required_wisdom_label",
            static club => Notation.SpacedNumber(club.wisdomRequired),
            static (club, step) => club.wisdomRequired = GetNextChoice(ClubChoices.WisdomRequirements, club.wisdomRequired, step));
        AddChoice(card, "club_join_type_label",
            static club => LocalizationManager.GetClubsJoinTypeTranslation(club.joinType, uppercase: false),
            static (club, _) => club.joinType = club.joinType == E_ClubJoinType.anyone ? E_ClubJoinType.by_request : E_ClubJoinType.anyone);
        if (hasAutoLeaveChoice)
            AddChoice(card, "club_auto_leave_label",
                static club => ClubDataSO.GetAutoLeaveTranslation(club.autoLeaveDays),
                static (club, step) => club.autoLeaveDays = GetNextAutoLeaveDays(club.autoLeaveDays, step));
    }

    /// <summary>
    /// Returns the next or previous number of days after which inactive members are removed. If the current number isn't one of the choices, returns the
    /// default.
    /// </summary>
    private static int GetNextAutoLeaveDays(int current, int step)
    {
        const int defaultDays = 7;
        var choices = ClubChoices.InactiveDaysBeforeRemoval;
        return choices.Contains(current) ? GetNextChoice(choices, current, step) : defaultDays;
    }

    /// <summary>Returns the next or previous choice, wrapping around. An unknown value is treated like the first choice.</summary>
    private static int GetNextChoice(IReadOnlyList<int> choices, int current, int step)
    {
        var index = Math.Max(choices.ToList().IndexOf(current), 0);
        return choices[(index + step + choices.Count) % choices.Count];
    }

    /// <summary>Adds a large emblem. Below it are buttons for its colour at the left, and for its symbol at the right.</summary>
    private void AddEmblem()
    {
        const float colorX = 0.25f, iconX = 0.75f;
        _emblemCard = Rect.AddPicture(Picture.card_lavender).Sized(width, 430).SetLayoutWeight().Rect;
        _emblemGlow = _emblemCard.AddPicture(Picture.glow).Sized(1000, 1000);
        _emblem = _emblemCard.AddEmblem(420);
        var choices = _emblemCard.AddRect("Choices").At(0, 290, width, 140).Pin(Side.Bottom);
        AddStepButtons(choices, colorX * width, SelectColor, "Color");
        AddStepButtons(choices, iconX * width, SelectIcon, "Sign");
        _colorPreview = choices.AddEmblem(112).Centred(colorX * width, 62);
        choices.AddBox(Color.FromHex("#8A6BBE"), 56).Centred(iconX * width, 62, 112, 112);
        _iconPreview = choices.AddPicture(Picture.emblem_1).Centred(iconX * width, 62, 92, 92);
    }

    /// <summary>Makes the emblem as large as its card allows.</summary>
    private void FitEmblemToCard()
    {
        var availableHeight = _emblemCard.Height - 150;
        var scale = Math.Clamp((availableHeight - 24) / 420, 0.3f, 1.5f);
        var centreY = availableHeight / 2 + 12;
        _emblem.Centred(width / 2, centreY).Object.LocalScale = new(scale);
        _emblemGlow.Centred(width / 2, centreY).Object.LocalScale = new(scale);
    }

    private void SelectColor(int step) => _club.emblemColor = (_club.emblemColor + step + ClubChoices.EmblemColorCount) % ClubChoices.EmblemColorCount;
    private void SelectIcon(int step) => _club.emblemIcon = (_club.emblemIcon + step + ClubChoices.EmblemIconCount) % ClubChoices.EmblemIconCount;

    /// <summary>Adds an arrow button at each side of <paramref name="x"/>.</summary>
    /// <param name="select">Selects the choice that is a number of steps after the current one.</param>
    private void AddStepButtons(UIRect choices, float x, Action<int> select, string nameSuffix)
    {
        choices.AddBox(ValueBackgroundColor, 50).Centred(x, 58, 276, 100);
        choices.AddRoundButton(Picture.arrow_left, () => SelectAdjacentChoice(select, -1), 58).Centred(x - 138, 58).Named($"Former{nameSuffix}");
        choices.AddRoundButton(Picture.arrow_right, () => SelectAdjacentChoice(select, 1), 58).Centred(x + 138, 58).Named($"Next{nameSuffix}");
    }

    /// <param name="step">1 for the next choice, -1 for the previous one.</param>
    private void SelectAdjacentChoice(Action<int> select, int step)
    {
        select(step);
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

    /// <summary>Adds a row with a caption, and the current value between two arrow buttons.</summary>
    /// <param name="key">Key of the caption.</param>
    /// <param name="select">Changes the club to the choice that is a number of steps after the current one.</param>
    private void AddChoice(UIRect card, string key, Func<ClubData, string> formatValue, Action<ClubData, int> select)
    {
        var row = card.AddRect(key).Sized(width, 156).SetLayoutWeight();
        var caption = row.AddLabel(Text(key), Theme.StyleText).AutoFit(36, 48).Fill(new Edges(40, 0, 640, 0));
        caption.Align = Align.Left;
        var isFirstRow = _choices.Count == 0;
        if (!isFirstRow)
            row.AddBox(Color.FromHex("#E6CFA6"), 1.5f).At(40, -1, width - 80, 3);
        row.AddBox(ValueBackgroundColor, 50).Fill(new Edges(width - 550, 28, 82, 28));
        var value = row.AddLabel("", Theme.StyleText).AutoFit(30, 50).Fill(new Edges(width - 476, 0, 156, 0));
        value.Weight = FontWeight.Black;
        value.WordWrap = false;
        _choices.Add((value, formatValue));

        void SelectInClub(int step) => select(_club, step);
        var previousButton = row.AddRoundButton(Picture.arrow_left, () => SelectAdjacentChoice(SelectInClub, -1), 56).Named($"Former_{key}");
        var nextButton = row.AddRoundButton(Picture.arrow_right, () => SelectAdjacentChoice(SelectInClub, 1), 56).Named($"Next_{key}");
        PinToRight(previousButton, 550);
        PinToRight(nextButton, 82);

        static void PinToRight(Button button, float distance)
        {
            var rect = button.Rect;
            rect.AnchorMin = new(1, 0.5f);
            rect.AnchorMax = new(1, 0.5f);
            rect.AnchoredPosition = new(-distance, 0);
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
