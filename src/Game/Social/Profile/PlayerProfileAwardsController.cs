namespace Morvane.Game;

/// <summary>A month, and whether the player has won its trophy.</summary>
public readonly record struct ShelfTrophyData(DateOnly Month, bool completed);

/// <summary>
/// Shows a year's daily challenge trophies on shelves. In the player's own profile, a tap on a trophy opens the calendar of its month.
/// </summary>
public sealed class PlayerProfileAwardsController : Behaviour
{
    private const int TrophiesPerShelf = 3;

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
        _nextYearButton.Object.Active = year < now.Year;
        _previousYearButton.Object.Active = FirstChallengeMonth.Year < year;
        _trophyShelves.Clear();
        var lastMonth = year < now.Year ? 12 : now.Month;
        var firstMonth = year == FirstChallengeMonth.Year ? FirstChallengeMonth.Month : 1;
        _trophyShelves.AddRange(Enumerable.Range(firstMonth, lastMonth - firstMonth + 1).Reverse()
            .Select(month => new ShelfTrophyData(new DateOnly(year, month, 1), _challengeData.MonthIsCompleted(year, (E_Month)month))).Chunk(TrophiesPerShelf));
        _trophyShelves.AddEmptyShelves(_shelfList);
        _shelfList.Reload(0);
    }

    /// <summary>Scrolls to the trophy of a month, and returns its picture. Null if the month isn't on a shelf.</summary>
    public Image? ScrollToTrophy(DateTime month)
    {
        var shelfIndex = _trophyShelves.FindIndex(months => months.Any(entry => entry.Month.Month == month.Month));
        if (shelfIndex < 0)
            return null;
        _shelfList.ScrollToCell(shelfIndex, align: 0.5f);
        return _shelfList.VisibleCells.OfType<PlayerProfileDailyChallengeCupsShelfCellView>().First(cell => cell.CellIndex == shelfIndex)
            .GetTrophyImage(month.Month);
    }

    internal void MoveToCalendar(ShelfTrophyData trophy)
    {
        DailyChallenges.openSelectedMonthFromProfile = true;
        DailyChallenges.selectedMonthFromProfileDate = trophy.Month.ToDateTime(default);
        Places.Enter(E_CurrentGameState.daily_challenge_calendar);
    }
}

/// <summary>Shelf with the trophies of three months. Trophies that the player hasn't won are grey.</summary>
public sealed class PlayerProfileDailyChallengeCupsShelfCellView : ListRow<ShelfTrophyData[]>
{
    private readonly List<(Image Trophy, Button Button, Image Plate, Label Name)> _slots = [];
    private ShelfTrophyData[] _trophies = [];

    private PlayerProfileAwardsController Owner => Object.GetBehaviourInParents<PlayerProfileAwardsController>()!;

    protected override void OnCreated()
    {
        Rect.AddPicture(Picture.shelf).At(0, 244);
        for (var i = 0; i < 3; i++)
        {
            var x = 234 + 316 * i;
            var slotIndex = i;
            var month = Rect.AddRect("Month").At(x - 118, 12, 236, 316);
            var trophy = month.AddPicture(Picture.trophy_1).Centred(118, 125, 200, 250).Named($"Trophy{i + 1}Button");
            trophy.KeepsAspectRatio = true;
            var button = trophy.MakeButton(() => Owner.MoveToCalendar(_trophies[slotIndex])).ExtendTapArea(month);
            // Other players' trophies can't be tapped, but mustn't look disabled.
            button.ControlFeedback = button.ControlFeedback with { DisabledColor = Color.White };
            var plate = month.AddBox(Theme.Paper, 18).At(0, 260, 236, 56);
            plate.Shadow = new Shadow(Color.FromHex("#A8713F"), new(0, -5));
            var name = plate.AddLabel("", Theme.StyleText).AutoFit(24, 38).Fill(new Edges(14, 0));
            name.Weight = FontWeight.Black;
            name.WordWrap = false;
            _slots.Add((trophy, button, plate, name));
        }
    }

    public override void Show(ShelfTrophyData[] trophies)
    {
        _trophies = trophies;
        for (var i = 0; i < _slots.Count; i++)
        {
            var (trophy, button, plate, name) = _slots[i];
            trophy.Object.Active = plate.Object.Active = i < trophies.Length;
            if (i >= trophies.Length)
                continue;
            button.Interactable = Owner.IsOwnProfile;
            trophy.Show(DailyChallengeScreenController.GetTrophyPicture(trophies[i].Month.Month)).IsGrey = !trophies[i].completed;
            name.Text = LocalizationManager.GetMonthTranslation(trophies[i].Month.Month, uppercase: false);
        }
    }

    internal Image GetTrophyImage(int monthNumber) => _slots[Array.FindIndex(_trophies, trophy => trophy.Month.Month == monthNumber)].Trophy;
}
