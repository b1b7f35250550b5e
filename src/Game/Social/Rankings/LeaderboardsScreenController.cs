namespace Morvane.Game;

/// <summary>Rankings of players by wisdom (points earned in levels), for this month or all time, worldwide or in the player's country.</summary>
public sealed class LeaderboardsScreenController : ScreenBase
{
    private Label _titleLabel = null!, _wisdomLabel = null!, _timeLeftLabel = null!;
    private UIRect _timeLeftPill = null!, _content = null!, _offlineMessage = null!;
    private Tabs _timeFrameTabs = null!;
    private ToggleButton _worldButton = null!, _regionButton = null!;
    private Flag _countryFlag = null!;

    /// <summary>Loading animation.</summary>
    private LoaderController _loader = null!;
    private RankingList<RankingsItem, RankingsCellView> _rankings = null!;

    protected override Gradient BackgroundTint => Backdrop.Mist;

    protected override void Build(UIRect page)
    {
        page.AddRibbon(Text("leaderboards_upper")).At(241, 104, 760);
        _content = page.AddRect("Content").Fill();
        AddOwnScore();
        var sheet = _content.AddTabbedPage(596, [Text("this_month_upper"), Text("all_time_upper")], tab => SelectTimeFrame((E_TimeFrameType)tab));
        _timeFrameTabs = sheet.Tabs;
        _worldButton = AddChoice(sheet.Rect, 40, Text("world_upper"), E_RankingsSelection.World, icon => icon.AddPicture(Picture.world).Sized(88, 88));
        _regionButton = AddChoice(sheet.Rect, 631, Text("region_upper"), E_RankingsSelection.Region, icon => _countryFlag = icon.AddFlag(92));
        _rankings = sheet.Rect.AddRankingList<RankingsItem, RankingsCellView>(186);
        // Place the offline message low enough to leave room for the tutorial about the player's own row.
        _offlineMessage = sheet.Rect.AddOfflineMessage(1040, InitScreen);
        _loader = page.AddLoader();
    }

    /// <summary>Adds the player's own wisdom in the selected time frame, and the time left in the current month.</summary>
    private void AddOwnScore()
    {
        _titleLabel = _content.AddLabel("", Theme.StyleHeading);
        _titleLabel.FontSize = 48;
        _titleLabel.LetterSpacing = 0.1f;
        _titleLabel.Centred(621, 308);
        var score = _content.AddRow(spacing: 20).Centred(621, 396, 1000, 140);
        score.AddPicture(Picture.wisdom, 116);
        _wisdomLabel = score.AddLabel("", Theme.StyleTitle);
        _wisdomLabel.FontSize = 118;
        var timeLeft = _content.AddPill("", Picture.clock).Centred(621, 526);
        _timeLeftPill = timeLeft.Rect;
        _timeLeftLabel = timeLeft.Label;
    }

    /// <summary>Adds a button that selects the worldwide or the regional ranking. The selected button is blue and has a check mark.</summary>
    private ToggleButton AddChoice(UIRect page, float x, string text, E_RankingsSelection selection, Action<Row> addIcon)
    {
        const float fontSize = 54, maxLabelWidth = 300;
        var face = page.AddPicture(Picture.card_sand).At(x, 32, 571, 132);
        var button = face.MakeButton(() => SelectRankingsSelection(selection));
        // The selected button is disabled, but must not look disabled.
        button.ControlFeedback = button.ControlFeedback with { DisabledColor = Color.White };
        var row = face.AddRow(spacing: 22).Fill(new Edges(20, 0, 84, 14));
        addIcon(row);
        var label = row.AddLabel(text, Theme.StyleText);
        label.Weight = FontWeight.Black;
        label.WordWrap = false;
        label.FontSize = fontSize;
        // Shrink a text that is too wide.
        label.FontSize = fontSize * MathF.Min(1, maxLabelWidth / label.Measure().X);
        var check = face.AddPicture(Picture.check).Centred(513, 60, 64, 64);
        var toggle = face.Object.Add(new ToggleButton { activeSprite = Picture.slab_blue, inactiveSprite = Picture.card_sand });
        toggle.Switched += isSelected =>
        {
            check.Object.Active = isSelected;
            label.Color = isSelected ? Color.White : Theme.Ink;
            var spaceForCheck = isSelected ? 64 : 0;
            row.Fill(new Edges(20, 0, 20 + spaceForCheck, 14));
        };
        return toggle;
    }

    protected override void OnEnabled() => Listen(LeaderboardsAPI.LeaderboardsDataReceived, AsyncUpdateScroller);

    protected override void OnVisibilityChanged(bool open)
    {
        if (open)
            InitScreen();
        else
            GameManager.TimerTicked.Remove(UpdatMonthTimer);
    }

    /// <summary>Requests the rankings. Locks the buttons first, as the response unlocks them and may arrive immediately.</summary>
    private void InitScreen()
    {
        _loader.StartLoader(0.3f);
        _content.Active = false;
        LockButtons();
        APIManager.LeaderboardsAPI.GetLeaderboards();
    }

    private void AsyncUpdateScroller()
    {
        if (!isScreenOpen)
            return;
        UnlockButtons();
        UpdateScroller();
    }

    public void UpdateScroller()
    {
        _loader.StopLoader();
        _content.Active = true;
        var isAllTime = Leaderboards.ActiveTimeFrame == E_TimeFrameType.AllTime;
        var isRegional = Leaderboards.ActiveRankingsSelection == E_RankingsSelection.Region;
        _timeFrameTabs.SelectedIndex = (int)Leaderboards.ActiveTimeFrame;
        _worldButton.Toggle(!isRegional);
        _regionButton.Toggle(isRegional);
        _countryFlag.Show(Leaderboards.CountryCode);
        var month = Leaderboards.CurrentMonthDateTime.Month;
        _titleLabel.Text = isAllTime ? Text("total_upper") : LocalizationManager.GetMonthTranslation(month, uppercase: true);
        _wisdomLabel.Text = Notation.SpacedNumber(isAllTime ? Inventory.Wisdom : Leaderboards.MonthWisdom);
        StartMonthTimer(isAllTime);
        _offlineMessage.Active = !Leaderboards.HasReceivedRankings;
        _rankings.Show(Leaderboards.GetRankingListToDisplay(), static row => row.is_self, Leaderboards.NormalizedScrollerPosition);
        if (!TutorialSO.IsSeen(TutorialSO.Leaderboard))
            Run(C_ShowOwnRowTutorial());
    }

    /// <summary>
    /// On the first visit, asks players without a name to choose one in their profile, which their own row opens. Afterwards, the profile is unlocked.
    /// </summary>
    private IEnumerator<Wait> C_ShowOwnRowTutorial()
    {
        yield return Wait.Seconds(SCREEN_ANIM_TIME + 0.1f);
        if (!isScreenOpen)
            yield break;
        Tutorials.Show(TutorialSO.Leaderboard, _rankings.OwnRow);
        // Do this even if the tutorial wasn't shown, otherwise the player's profile would stay locked.
        TutorialSO.MarkSeen(TutorialSO.Leaderboard);
    }

    private void StartMonthTimer(bool isAllTime)
    {
        GameManager.TimerTicked.Remove(UpdatMonthTimer);
        var secondsLeft = Leaderboards.ThisMonthTimeLeft;
        _timeLeftPill.Active = !isAllTime && secondsLeft > 0;
        if (!_timeLeftPill.Active)
            return;
        Listen(GameManager.TimerTicked, UpdatMonthTimer);
        ShowTimeLeft(secondsLeft);
    }

    private void ShowTimeLeft(int seconds) => _timeLeftLabel.Text = Text("time_value_left", ("time_value", Notation.LongDate(seconds)));

    private void UpdatMonthTimer()
    {
        var secondsLeft = Leaderboards.ThisMonthTimeLeft;
        if (secondsLeft > 0)
        {
            ShowTimeLeft(secondsLeft);
            return;
        }
        // A new month has begun: request its ranking.
        GameManager.TimerTicked.Remove(UpdatMonthTimer);
        APIManager.LeaderboardsAPI.GetLeaderboards();
    }

    private void SelectTimeFrame(E_TimeFrameType frame)
    {
        Leaderboards.ActiveTimeFrame = frame;
        Leaderboards.NormalizedScrollerPosition = 0;
        UpdateScroller();
        // A new month may have begun while the ranking of all time was displayed, which has no timer.
        if (frame == E_TimeFrameType.ThisMonth && Leaderboards.ThisMonthTimeLeft <= 0)
            APIManager.LeaderboardsAPI.GetLeaderboards();
    }

    private void SelectRankingsSelection(E_RankingsSelection selection)
    {
        Leaderboards.ActiveRankingsSelection = selection;
        Leaderboards.NormalizedScrollerPosition = 0;
        UpdateScroller();
    }
}
