namespace Morvane.Game;

/// <summary>Calendar of the daily challenges. Won days show a medal, and any day up to today can be played.</summary>
public sealed partial class DailyChallengeScreenController : ScreenBase
{
    private const int DaysPerWeek = 7, MaxDaysPerMonth = 31;
    private const string ShineAnimationId = "DailyChallengeCalendarShineRotation";

    private UIRect _trophyPanel = null!;
    private Image _shine = null!;
    private Image _monthTrophy = null!;

    /// <summary>Opens the trophies in the profile. Null if there is no screen for profiles.</summary>
    private Button? _awardMedalButton;

    /// <summary>The displayed month, with its name, the arrows and the days.</summary>
    private UIRect _monthPage = null!;
    private Label _monthLabel = null!;
    private Button _leftArrow = null!, _rightArrow = null!;
    private UIRect _grid = null!;
    private readonly List<DailyChallengeDayElement> _days = [];

    private Button _playButton = null!;

    /// <summary>Loading animation.</summary>
    private LoaderController _loader = null!;
    private TaskSlot _initialisationTask = null!;

    /// <summary>The displayed month. Only the year and month of this date are used.</summary>
    private DateTime _currentDisplayingMonth;

    /// <summary>Day whose challenge the play button starts. Null while the medal of a won day is flying.</summary>
    private DateTime? _currentSelectedDay;

    /// <summary>Date on which the month was last drawn.</summary>
    private DateTime _lastRedrawDate;

    private static bool IsProfileScreenAvailable => ScreensManager.Instance?.FindOrCreate(E_ScreenName.PlayerProfile) is not null;

    protected override Gradient BackgroundTint => Backdrop.Mist;

    protected override void Build(UIRect page)
    {
        _initialisationTask = new TaskSlot(App);
        _medalTask = new TaskSlot(App);
        AddTrophy(page);
        page.AddRibbon(Text("daily_challenge_upper")).At(261, 46);
        if (IsProfileScreenAvailable)
            _awardMedalButton = page.AddRoundButton(Picture.trophy, AwardButtonClicked).Centred(1134, 112).Named("AwardButton");
        AddMonth(page);
        _playButton = page.AddButton(Theme.Jade with { ButtonPicture = Picture.button_play }, Text("play_upper"), PlayButtonClicked, fontSize: 124)
            .Named("PlayButton");
        // The buttons are disabled while a medal flies, but shouldn't look disabled.
        foreach (var control in page.GetBehavioursInTree<Control>())
            control.ControlFeedback = control.ControlFeedback with { DisabledColor = Color.White };
        AddMedal(page);
        _loader = page.AddLoader();
        page.Add(new ShortWindowLayout(FitToWindow));
    }

    private void AddTrophy(UIRect page)
    {
        _trophyPanel = page.AddRect("Trophy").Sized(940, 940);
        _shine = _trophyPanel.AddPicture(Picture.sun_rays).Fill();
        _shine.Color = Color.White.WithAlpha(0.6f);
        _monthTrophy = _trophyPanel.AddPicture(Picture.trophy_1).Sized(392, 490).Centred();
    }

    private void AddMonth(UIRect page)
    {
        _monthPage = page.AddRect("Month").At(0, 0, 1242, 2200);
        _monthLabel = _monthPage.AddLabel("", Theme.StyleTitle);
        _monthLabel.FontSize = 100;
        _monthLabel.Outline = new Outline(Theme.Paper, 11);
        _monthLabel.AutoFit(60, 100).Centred(621, 812, 776, 140);
        _leftArrow = _monthPage.AddRoundButton(Picture.arrow_left, PreviousMonthbuttonClicked, 66).Centred(130, 812).Named("LeftArrow");
        _rightArrow = _monthPage.AddRoundButton(Picture.arrow_right, NextMonthButtonClicked, 66).Centred(1112, 812).Named("RightArrow");
        _grid = _monthPage.AddPicture(Picture.plate).At(36, 906, 1170, 1012).Rect;
        for (var i = 0; i < MaxDaysPerMonth; i++)
            _days.Add(_grid.AddRect("Day").Sized(146, 161).Add<DailyChallengeDayElement>());
    }

    /// <param name="compactness">0 if the window is tall enough, 1 if it has the minimum height.</param>
    private void FitToWindow(float compactness)
    {
        _trophyPanel.Centred(621, 492 - 142 * compactness).LocalScale = new(1 - 0.38f * compactness);
        _monthPage.At(0, -264 * compactness);
        _playButton.At(229, 2184 + 168 * compactness, 784, 278).Pin(Side.Bottom);
    }

    protected override void OnEnabled() => Listen(GameManager.TimerTicked, CheckForNewDay);

    /// <summary>
    /// Redraws the month when a new day begins while the screen is open. If a medal is flying, its animation redraws the month at the end.
    /// </summary>
    private void CheckForNewDay()
    {
        var hasNewDayBegun = _lastRedrawDate != LocalTime.Now.Date;
        if (isScreenOpen && hasNewDayBegun && !DailyChallenges.justEarnedMedal)
            DisplaySelectedMonth();
    }

    protected override void OnVisibilityChanged(bool open)
    {
        if (!open)
        {
            StopAnimations();
            return;
        }
        _currentDisplayingMonth = LocalTime.Now;
        SelectDay(DailyChallenges.GetDefaultMonthSelection());
        _loader.StartLoader();
        InitScreen();
        _shine.Object.LocalRotation = 0;
        _shine.Object.RotateTo(-70, 10).SetRelative().SetEase(Ease.Linear).SetLoops(-1, LoopMode.Increment).SetId(ShineAnimationId);
    }

    private void StopAnimations()
    {
        App.Tweens.Kill(ShineAnimationId);
        App.Tweens.Kill(MedalAnimationId);
        App.Tweens.Kill(TrophyAnimationId);
        _initialisationTask.Kill();
        _loader.StopLoader();
        // If the medal was still flying, its animation starts again the next time the screen opens.
        _medalTask.Kill();
    }

    public void InitScreen()
    {
        var hasTrophy = Profile.selfPlayerProfileData.dailyChallengeCompletedMonthsData is { HasWonAtLeastOneTrophy: true };
        _awardMedalButton?.Object.Active = hasTrophy;
        _initialisationTask.Run(C_InitScreen, owner: Object);
        ShowMedal();
    }

    private IEnumerator<Wait> C_InitScreen()
    {
        if (DailyChallenges.justEarnedMedal)
        {
            LockButtons();
            _currentDisplayingMonth = DailyChallenges.medalEarnedDate;
            _currentSelectedDay = null;
        }
        else if (DailyChallenges.openSelectedMonthFromProfile)
            SelectMonth(DailyChallenges.selectedMonthFromProfileDate);
        DailyChallenges.openSelectedMonthFromProfile = false;
        DisplaySelectedMonth();
        if (!DailyChallenges.justEarnedMedal)
            yield break;
        yield return Wait.NextFrame;
        _medalTask.Run(() => C_ShowMedalEarnedAnimation(DailyChallenges.shouldTriggerMonthTrophyAwardPopup), owner: Object);
    }

    private void SelectDay(int day) => _currentSelectedDay = new DateTime(_currentDisplayingMonth.Year, _currentDisplayingMonth.Month, day);

    private void SelectMonth(DateTime month)
    {
        _currentDisplayingMonth = month;
        SelectDay(DailyChallenges.GetSelectedDayWhenChangingMonths(month));
    }

    /// <summary>Shows the name of the month and its trophy.</summary>
    /// <param name="forceTrophyGray">Shows the trophy in grey even if the player has won it. Otherwise, only a trophy that isn't won is grey.</param>
    public void SetMonthLabel(bool forceTrophyGray)
    {
        var month = _currentDisplayingMonth;
        _monthLabel.Text = DateTexts.FormatMonthAndYear(month);
        _monthTrophy.Show(GetTrophyPicture(month.Month));
        SetTrophyWon(!forceTrophyGray && DailyChallenges.IsMonthCompleted(month.Year, (E_Month)month.Month));
    }

    private void SetTrophyWon(bool isWon)
    {
        _monthTrophy.IsGrey = !isWon;
        _monthTrophy.Color = Color.White.WithAlpha(isWon ? 1 : 0.7f);
    }

    internal static Picture? GetTrophyPicture(int month) => Picture.Find($"trophy_{month}");

    public void DisplaySelectedMonth()
    {
        // A new trophy stays grey until its own animation.
        SetMonthLabel(forceTrophyGray: DailyChallenges.shouldTriggerMonthTrophyAwardPopup);
        var now = LocalTime.Now;
        _lastRedrawDate = now.Date;
        var firstDay = new DateTime(_currentDisplayingMonth.Year, _currentDisplayingMonth.Month, 1);
        ShowDays(firstDay, now);
        _rightArrow.Object.Active = firstDay < new DateTime(now.Year, now.Month, 1);
        _leftArrow.Object.Active = firstDay > DailyChallenges.FirstDailyChallengeDate;
        _loader.StopLoader();
    }

    private void ShowDays(DateTime firstDay, DateTime now)
    {
        var dayCount = DateTime.DaysInMonth(firstDay.Year, firstDay.Month);
        // A week begins with Monday, but DayOfWeek with Sunday.
        var daysBeforeFirst = ((int)firstDay.DayOfWeek + DaysPerWeek - 1) % DaysPerWeek;
        for (var i = 0; i < _days.Count; i++)
        {
            var element = _days[i];
            element.Object.Active = i < dayCount;
            if (i >= dayCount)
                continue;
            var (row, column) = Math.DivRem(daysBeforeFirst + i, DaysPerWeek);
            element.Centred(105 + 160 * column, 127 + 187 * row);
            ShowDay(element, firstDay.AddDays(i), now);
        }
        var rowCount = (daysBeforeFirst + dayCount + DaysPerWeek - 1) / DaysPerWeek;
        _grid.Sized(0, 264 + 187 * (rowCount - 1));
    }

    private void ShowDay(DailyChallengeDayElement element, DateTime date, DateTime now)
    {
        if (DailyChallenges.justEarnedMedal && date == DailyChallenges.medalEarnedDate)
        {
            // Show the day as not won yet, because its medal is still flying.
            _newlyWonDayCell = element.Rect;
            element.SetDayStatus(date, isSelected: false, isWon: false, progress: 0, isFuture: false, onClicked: null);
            return;
        }
        var result = DailyChallenges.GetChallgendeDayData(date);
        element.SetDayStatus(date, isSelected: date == _currentSelectedDay, isWon: result is { completed: true },
            progress: GetProgress(result), isFuture: date > now, DayClicked);
    }

    /// <summary>Returns which part of a day's board is cleared, from 0 to 1.</summary>
    private static float GetProgress(ChallengeDayData? result)
    {
        if (result is null || result.total_stones <= 0)
            return 0;
        return (result.total_stones - result.remaining_stones) / (float)result.total_stones;
    }

    public void DayClicked(DateTime date)
    {
        _currentSelectedDay = date;
        DisplaySelectedMonth();
    }

    public void NextMonthButtonClicked() => ChangeMonth(1);
    public void PreviousMonthbuttonClicked() => ChangeMonth(-1);

    private void ChangeMonth(int monthOffset)
    {
        SelectMonth(_currentDisplayingMonth.AddMonths(monthOffset));
        DisplaySelectedMonth();
    }

    public void PlayButtonClicked()
    {
        if (_currentSelectedDay is not { } day)
            return;
        ContentPacksManager.Instance.CheckSelectedTilesetExistsandDownloadIfNot(
            () => DailyChallengeManager.Instance?.LoadDailyChallengeLevel(day.Year, (E_Month)day.Month, day.Day));
    }

    public void AwardButtonClicked()
    {
        Profile.openingSelfPlayerProfile = true;
        Profile.SelectedTab = E_PlayerProfileTab.Awards;
        Places.Enter(E_CurrentGameState.profile);
    }
}
