namespace Morvane.Game;

/// <summary>Calendar of the daily challenges. Won days show a medal, and any day up to today can be played.</summary>
public sealed class DailyChallengeScreenController : ScreenBase
{
    private const string ShineAnimationId = "DailyChallengeCalendarShineRotation", TrophyAnimationId = "CurrentMonthTrophyEarnedAnimation";

    private UIRect _trophyPanel = null!;
    private Image _shine = null!;
    private Image _monthTrophy = null!;

    /// <summary>Opens the trophies in the profile. Null if there is no screen for profiles.</summary>
    private Button? _awardMedalButton;

    /// <summary>The displayed month, with its name, the arrows and the days.</summary>
    private UIRect _monthPage = null!;
    private Label _monthLabel = null!;
    private Button _leftArrow = null!, _rightArrow = null!;
    private MonthGrid _grid = null!;

    private Button _playButton = null!;
    private FlyingMedal _medal = null!;
    private TaskSlot _medalTask = null!;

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
        _medal = new FlyingMedal(page);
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
        _grid = new MonthGrid(_monthPage, DayClicked);
    }

    /// <param name="compactness">0 if the window is tall enough, 1 if it has the minimum height.</param>
    private void FitToWindow(float compactness)
    {
        _trophyPanel.Centred(621, 492 - 142 * compactness).LocalScale = new(1 - 0.38f * compactness);
        _monthPage.At(0, -264 * compactness);
        _playButton.At(229, 2184 + 168 * compactness, 784, 278).Pin(Side.Bottom);
        _medal.StartY = 2062 + 168 * compactness;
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
        _medal.StopAnimation();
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
        if (DailyChallenges.justEarnedMedal)
            _medal.Show();
        else
            _medal.Hide();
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

    /// <summary>Shows how the medal of a won challenge flies to its day. If this completes the month, the player also wins a trophy.</summary>
    private IEnumerator<Wait> C_ShowMedalEarnedAnimation(bool triggerTrophyPopup)
    {
        yield return Wait.For(_medal.C_FlyToDay(_grid.NewlyWonDay!));
        SelectMonth(DailyChallenges.medalEarnedDate);
        DailyChallenges.justEarnedMedal = false;
        // Draw the month while the flag below is still set. This keeps the new trophy grey until its own animation.
        InitScreen();
        DailyChallenges.shouldTriggerMonthTrophyAwardPopup = false;
        if (triggerTrophyPopup)
        {
            yield return Wait.Seconds(0.3f);
            TriggerCompletedMonTrophy();
        }
        UnlockButtons();
    }

    /// <summary>Shows the completed month, and opens the window that presents its trophy.</summary>
    public void TriggerCompletedMonTrophy()
    {
        // The calendar shows the month of the last medal. If the player has won challenges of two months since their last visit, the other one may be
        // complete.
        SelectMonth(DailyChallenges.CompletedMonth);
        DisplaySelectedMonth();
        SetMonthLabel(forceTrophyGray: true);
        Listen(DailyChallengeTrophyWonScreen.OnTrophyAnimationEarned, CurrentMonthTrophyEarnedAnimation);
        ScreensManager.Instance?.ShowScreen(E_ScreenName.DailyChallengeTrophyWon);
    }

    /// <summary>Replaces the month's grey trophy with the coloured one, behind the window that presents the won trophy.</summary>
    public void CurrentMonthTrophyEarnedAnimation()
    {
        DailyChallengeTrophyWonScreen.OnTrophyAnimationEarned.Remove(CurrentMonthTrophyEarnedAnimation);
        App.Tweens.CreateSequence().SetId(TrophyAnimationId)
            .Insert(0.3f, _monthTrophy.Object.ScaleTo(0, 0.3f))
            .InsertCallback(0.6f, () => SetTrophyWon(true))
            .Insert(0.6f, _monthTrophy.Object.ScaleTo(1, 0.5f).SetEase(Ease.OutBack));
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
        _grid.Show(firstDay, _currentSelectedDay, now);
        _rightArrow.Object.Active = firstDay < new DateTime(now.Year, now.Month, 1);
        _leftArrow.Object.Active = firstDay > DailyChallenges.FirstDailyChallengeDate;
        _loader.StopLoader();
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
