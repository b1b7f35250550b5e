namespace Morvane.Game;

/// <summary>A month, and whether the player has won its trophy.</summary>
public readonly record struct ShelfTrophyData(DateOnly Month, bool completed);

/// <summary>
/// Shows a year's daily challenge trophies on shelves. In the player's own profile, a tap on a trophy opens the calendar of its month.
/// </summary>
public sealed class PlayerProfileAwardsController : Behaviour
{
    internal const int TrophiesPerShelf = 3;

    private readonly List<ShelfTrophyData[]> _trophyShelves = [];
    private DailyChallengeData _challengeData = new();
    private Label _yearLabel = null!;
    private Button _previousYearButton = null!, _nextYearButton = null!;
    private ListView _shelfList = null!;

    public int DisplayedYear { get; set; } = LocalTime.Now.Year;

    /// <summary>Whether these are the player's own trophies, not those of another player.</summary>
    internal bool IsOwnProfile { get; private set; }

    private static DateTime FirstChallengeMonth => DailyChallenges.FirstDailyChallengeDate;

    protected override void OnCreated()
    {
        _yearLabel = Rect.AddLabel("", Theme.StyleTitle).With(static label => label.LetterSpacing = 0.02f).Centred(621, 92);
        _previousYearButton = Rect.AddRoundButton(Picture.arrow_left, () => DisplayYear(DisplayedYear - 1), 56).Centred(413, 92).Named("EarlierYear");
        _nextYearButton = Rect.AddRoundButton(Picture.arrow_right, () => DisplayYear(DisplayedYear + 1), 56).Centred(829, 92).Named("LaterYear");
        _shelfList = Rect.AddList<ShelfTrophyData[], PlayerProfileDailyChallengeCupsShelfCellView>(_trophyShelves, 334).Fill(new Edges(71, 158, 71, 0));
        _shelfList.SpaceAfter = 30;
        _shelfList.FadeLength = 30;
    }

    public void SetDisplayedProfileData(DailyChallengeData challengeData, bool isOwnProfile)
    {
        _challengeData = challengeData;
        IsOwnProfile = isOwnProfile;
    }

    public void DisplayYear(int year)
    {
        DisplayedYear = year;
        var now = LocalTime.Now;
        _yearLabel.Text = $"{year}";
        _previousYearButton.Object.Active = year > FirstChallengeMonth.Year;
        _nextYearButton.Object.Active = year < now.Year;

        var firstMonth = year == FirstChallengeMonth.Year ? FirstChallengeMonth.Month : 1;
        var lastMonth = year < now.Year ? 12 : now.Month;
        var trophies = new List<ShelfTrophyData>();
        // The newest trophy comes first.
        for (var month = lastMonth; month >= firstMonth; month--)
            trophies.Add(new ShelfTrophyData(new DateOnly(year, month, 1), _challengeData.MonthIsCompleted(year, (E_Month)month)));
        _trophyShelves.Clear();
        _trophyShelves.AddRange(trophies.Chunk(TrophiesPerShelf));
        _trophyShelves.UpdateEmptyShelves(_shelfList);
        _shelfList.Reload(0);
    }

    /// <summary>Updates the number of empty shelves after the page has changed its height.</summary>
    internal void FitToHeight() => _trophyShelves.FitToHeight(_shelfList);

    /// <summary>Scrolls to the trophy of a month, and returns its picture. Null if the month isn't on a shelf.</summary>
    public Image? ScrollToTrophy(DateTime month)
    {
        var shelfIndex = _trophyShelves.FindIndex(months => months.Any(entry => entry.Month.Month == month.Month));
        if (shelfIndex < 0)
            return null;
        _shelfList.ScrollToCell(shelfIndex, align: 0.5f);
        var shelf = _shelfList.VisibleCells.OfType<PlayerProfileDailyChallengeCupsShelfCellView>().First(cell => cell.CellIndex == shelfIndex);
        return shelf.GetTrophyImage(month.Month);
    }

    internal void MoveToCalendar(ShelfTrophyData trophy)
    {
        DailyChallenges.openSelectedMonthFromProfile = true;
        DailyChallenges.selectedMonthFromProfileDate = trophy.Month.ToDateTime(default);
        Places.Enter(E_CurrentGameState.daily_challenge_calendar);
    }
}

/// <summary>Shelf with the trophies of up to three months. Trophies that the player hasn't won are grey.</summary>
public sealed class PlayerProfileDailyChallengeCupsShelfCellView : ListRow<ShelfTrophyData[]>
{
    /// <summary>Space for one trophy, with a plate for the name of its month.</summary>
    private sealed record Slot(UIRect Container, Image Trophy, Button Button, Label MonthLabel);

    private readonly List<Slot> _slots = [];
    private ShelfTrophyData[] _trophies = [];

    private PlayerProfileAwardsController Owner => Object.GetBehaviourInParents<PlayerProfileAwardsController>()!;

    protected override void OnCreated()
    {
        Rect.AddPicture(Picture.shelf).At(0, 244);
        for (var i = 0; i < PlayerProfileAwardsController.TrophiesPerShelf; i++)
            _slots.Add(AddSlot(i));
    }

    private Slot AddSlot(int index)
    {
        var container = Rect.AddRect("Month").At(116 + 316 * index, 12, 236, 316);
        var trophy = container.AddPicture(Picture.trophy_1).Centred(118, 125, 200, 250).Named($"Trophy{index + 1}Button");
        trophy.KeepsAspectRatio = true;
        var button = trophy.MakeButton(() => Owner.MoveToCalendar(_trophies[index])).ExtendTapArea(container);
        // Other players' trophies can't be tapped, but mustn't look disabled.
        button.ControlFeedback = button.ControlFeedback with { DisabledColor = Color.White };
        var plate = container.AddBox(Theme.Paper, 18).At(0, 260, 236, 56);
        plate.Shadow = new Shadow(Color.FromHex("#A8713F"), new(0, -5));
        var monthLabel = plate.AddLabel("", Theme.StyleText).AutoFit(24, 38).Fill(new Edges(14, 0));
        monthLabel.Weight = FontWeight.Black;
        monthLabel.WordWrap = false;
        return new Slot(container, trophy, button, monthLabel);
    }

    public override void Show(ShelfTrophyData[] trophies)
    {
        _trophies = trophies;
        for (var i = 0; i < _slots.Count; i++)
        {
            var hasTrophy = i < trophies.Length;
            _slots[i].Container.Active = hasTrophy;
            if (hasTrophy)
                ShowTrophy(_slots[i], trophies[i]);
        }
    }

    private void ShowTrophy(Slot slot, ShelfTrophyData data)
    {
        var month = data.Month.Month;
        slot.Button.Interactable = Owner.IsOwnProfile;
        slot.Trophy.Show(DailyChallengeScreenController.GetTrophyPicture(month));
        slot.Trophy.IsGrey = !data.completed;
        slot.MonthLabel.Text = LocalizationManager.GetMonthTranslation(month, uppercase: false);
    }

    internal Image GetTrophyImage(int monthNumber)
    {
        var index = Array.FindIndex(_trophies, trophy => trophy.Month.Month == monthNumber);
        return _slots[index].Trophy;
    }
}
