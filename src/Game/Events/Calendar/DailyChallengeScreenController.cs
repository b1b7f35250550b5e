namespace Morvane.Game;

/// <summary>Calendar of the daily challenges. Won days have a star, and any day up to today can be played.</summary>
public sealed partial class DailyChallengeScreenController : ScreenBase
{
    private const int DaysOfWeek = 7, LongestMonth = 31;

    private readonly List<DailyChallengeDayElement> _days = [];
    private Label _monthLabel = null!;
    private Image _monthTrophy = null!, _shine = null!;
    private UIRect _head = null!, _grid = null!, _page = null!;
    private Button _leftArrow = null!, _rightArrow = null!, _play = null!;
    private Button? _awardMedalButton;
    private LoaderController _loader = null!;
    private TaskSlot _initialisation = null!;

    /// <summary>Month on display. Only the year and the month of this date are used.</summary>
    private DateTime _currentDisplayingMonth;

    /// <summary>Day that the play button starts. Null while the star of a won day is flying.</summary>
    private DateTime? _currentSelectedDay;

    /// <summary>Date on which the month was last drawn.</summary>
    private DateTime _today;

    private static bool HasProfile => ScreensManager.Instance?.Find(E_ScreenName.PlayerProfile) is not null;

    protected override Gradient Ground => Backdrop.Mist;

    protected override void Build(UIRect page)
    {
        (_initialisation, _medalAnimation) = (new TaskSlot(App), new TaskSlot(App));
        _head = page.AddRect("Trophy").Sized(940, 940);
        _shine = _head.AddPicture(Picture.sun_rays).Fill().With(rays => rays.Color = Color.White.WithAlpha(0.6f));
        _monthTrophy = _head.AddPicture(Picture.trophy_1).Sized(392, 490).Centred();
        page.AddRibbon(Text("daily_challenge_upper")).At(261, 46);
        if (HasProfile)
            _awardMedalButton = page.AddRoundButton(Picture.trophy, AwardButtonClicked).Centred(1134, 112).Named("AwardButton");

        _page = page.AddRect("Month").At(0, 0, 1242, 2200);
        _monthLabel = _page.AddLabel("", Look.Title).With(label => (label.Size, label.Outline) = (100, new Outline(Look.Paper, 11)))
            .AutoFit(60, 100).Centred(621, 812, 776, 140);
        _leftArrow = _page.AddRoundButton(Picture.arrow_left, PreviousMonthbuttonClicked, 66).Centred(130, 812).Named("LeftArrow");
        _rightArrow = _page.AddRoundButton(Picture.arrow_right, NextMonthButtonClicked, 66).Centred(1112, 812).Named("RightArrow");
        _grid = _page.AddPicture(Picture.plate).At(36, 906, 1170, 1012).Rect;
        for (var day = 0; day < LongestMonth; day++)
            _days.Add(_grid.AddRect("Day").Sized(146, 161).Add<DailyChallengeDayElement>());

        _play = page.AddPebble(Look.Jade with { Pebble = Picture.button_play }, Text("play_upper"), PlayButtonClicked, size: 124).Named("PlayButton");
        // The buttons are disabled while a star flies, but shouldn't look disabled.
        page.GetAll<Control>().ForEach(static control => control.Feel = control.Feel with { Disabled = Color.White });
        AddMedal(page);
        _loader = page.AddLoader();
        page.Add(new GivesWay(Arrange));
    }

    private void Arrange(float missing)
    {
        _head.Centred(621, 492 - 142 * missing).LocalScale = new(1 - 0.38f * missing);
        _page.At(0, -264 * missing);
        _play.At(229, 2184 + 168 * missing, 784, 278).Pin(Side.Bottom);
    }

    protected override void OnEnabled() => Hear(GameManager.TimerTicked, LookForNewDay);

    /// <summary>
    /// Redraws the month when a new day begins, because the game may run overnight. If a star is flying, its animation redraws the month at its end.
    /// </summary>
    private void LookForNewDay()
    {
        if (isScreenOpen && _today != LocalTime.Now.Date && !DailyChallenges.justEarnedMedal)
            DisplaySelectedMonth();
    }

    protected override void OnShown(bool open)
    {
        if (!open)
        {
            Stop();
            return;
        }
        _currentDisplayingMonth = LocalTime.Now;
        Select(DailyChallenges.GetDefaultMonthSelection());
        _loader.StartLoader();
        InitScreen();
        _shine.Object.LocalRotation = 0;
        _shine.Object.RotateTo(-70, 10).Relative().Ease(Ease.Linear).Loops(-1, Loop.Increment).Id("DailyChallengeCalendarShineRotation");
    }

    private void Stop()
    {
        App.Tweens.Kill("DailyChallengeCalendarShineRotation");
        App.Tweens.Kill("EarnedMedalAnimation");
        App.Tweens.Kill("CurrentMonthTrophyEarnedAnimation");
        _initialisation.Kill();
        _loader.StopLoader();
        // If the star was still flying, its animation starts again the next time the screen opens.
        _medalAnimation.Kill();
    }

    public void InitScreen()
    {
        _awardMedalButton?.Object.Active =
            Profile.selfPlayerProfileData.dailyChallengeCompletedMonthsData is { HasWonAtLeastOneTrophy: true };
        _initialisation.Run(C_InitScreen, bound: Object);
        ShowMedal();
    }

    private IEnumerator<Wait> C_InitScreen()
    {
        if (DailyChallenges.justEarnedMedal)
        {
            TakeButtons();
            (_currentDisplayingMonth, _currentSelectedDay) = (DailyChallenges.medalEarnedDate, null);
        }
        else if (DailyChallenges.openSelectedMonthFromProfile)
            Turn(DailyChallenges.selectedMonthFromProfileDate);
        DailyChallenges.openSelectedMonthFromProfile = false;
        DisplaySelectedMonth();
        if (!DailyChallenges.justEarnedMedal)
            yield break;
        yield return Wait.Frame;
        _medalAnimation.Run(() => C_ShowMedalEarnedAnimation(DailyChallenges.shouldTriggerMonthTrophyAwardPopup), bound: Object);
    }

    private void Select(int day) => _currentSelectedDay = new DateTime(_currentDisplayingMonth.Year, _currentDisplayingMonth.Month, day);

    private void Turn(DateTime month)
    {
        _currentDisplayingMonth = month;
        Select(DailyChallenges.GetSelectedDayWhenChangingMonths(month));
    }

    public void SetMonthLabel(bool forceTrophyGray)
    {
        var (year, month) = (_currentDisplayingMonth.Year, _currentDisplayingMonth.Month);
        _monthLabel.Text = LocalizationManager.GetMonthOfYear(_currentDisplayingMonth);
        _monthTrophy.Show(TrophyOf(month));
        ShowAsWon(!forceTrophyGray && DailyChallenges.IsMonthCompleted(year, (E_Month)month));
    }

    private void ShowAsWon(bool won) => (_monthTrophy.Grey, _monthTrophy.Color) = (!won, Color.White.WithAlpha(won ? 1 : 0.7f));

    internal static Picture? TrophyOf(int month) => Picture.Find($"trophy_{month}");

    public void DisplaySelectedMonth()
    {
        SetMonthLabel(DailyChallenges.shouldTriggerMonthTrophyAwardPopup);
        var (now, first) = (LocalTime.Now, new DateTime(_currentDisplayingMonth.Year, _currentDisplayingMonth.Month, 1));
        _today = now.Date;
        var (blanks, length) = (((int)first.DayOfWeek + DaysOfWeek - 1) % DaysOfWeek, DateTime.DaysInMonth(first.Year, first.Month));
        for (var day = 0; day < LongestMonth; day++)
        {
            _days[day].Object.Active = day < length;
            if (day >= length)
                continue;
            var place = blanks + day;
            _days[day].Centred(105 + 160 * (place % DaysOfWeek), 127 + 187 * (place / DaysOfWeek));
            Show(_days[day], first.AddDays(day), now);
        }
        var rows = (blanks + length + DaysOfWeek - 1) / DaysOfWeek;
        _grid.Sized(0, 264 + 187 * (rows - 1));
        _rightArrow.Object.Active = first < new DateTime(now.Year, now.Month, 1);
        _leftArrow.Object.Active = first > DailyChallenges.FirstDailyChallengeDate;
        _loader.StopLoader();
    }

    private void Show(DailyChallengeDayElement element, DateTime date, DateTime now)
    {
        if (DailyChallenges.justEarnedMedal && date == DailyChallenges.medalEarnedDate)
        {
            // Show the day as not won yet, because its star is still flying.
            _targetEarnedDay = element.Rect;
            element.SetDayStatus(date, false, false, 0, false, null);
            return;
        }
        var day = DailyChallenges.GetChallgendeDayData(date);
        var progress = day is { total_stones: > 0 } ? (day.total_stones - day.remaining_stones) / (float)day.total_stones : 0;
        element.SetDayStatus(date, date == _currentSelectedDay, day is { completed: true }, progress, date > now, DayClicked);
    }

    public void DayClicked(DateTime date)
    {
        _currentSelectedDay = date;
        DisplaySelectedMonth();
    }

    public void NextMonthButtonClicked() => TurnBy(1);
    public void PreviousMonthbuttonClicked() => TurnBy(-1);

    private void TurnBy(int months)
    {
        Turn(_currentDisplayingMonth.AddMonths(months));
        DisplaySelectedMonth();
    }

    public void PlayButtonClicked()
    {
        if (_currentSelectedDay is { } day)
            ContentPacksManager.Instance.CheckSelectedTilesetExistsandDownloadIfNot(
                () => DailyChallengeManager.Instance?.LoadDailyChallengeLevel(day.Year, (E_Month)day.Month, day.Day));
    }

    public void AwardButtonClicked()
    {
        (Profile.openingSelfPlayerProfile, Profile.SelectedTab) = (true, E_PlayerProfileTab.Awards);
        Places.Enter(E_CurrentGameState.profile);
    }
}
