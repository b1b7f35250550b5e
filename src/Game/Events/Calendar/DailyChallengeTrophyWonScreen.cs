namespace Morvane.Game;

/// <summary>Window for the trophy of a month in which the player has won every daily challenge.</summary>
public sealed class DailyChallengeTrophyWonScreen : ScreenBase
{
    private const float TextWidth = 900;
    private const string SunRaysAnimationId = "daily_challenge_trophy_won_sunrays";

    private UIRect _trophy = null!;
    private Image _trophySunRays = null!;
    private Image _trophyIcon = null!;
    private Particles _cupSparks = null!;

    private UIRect _textPanel = null!;
    private Label _mainContentText = null!;
    private UIRect _claimButton = null!;

    /// <summary>Raised when the trophy is about to appear.</summary>
    public static Signal OnTrophyAnimationEarned { get; } = new();

    protected override void Build(UIRect page)
    {
        _trophy = page.AddRect("Trophy").Sized(860, 1075);
        _trophySunRays = _trophy.AddPicture(Picture.glory_rays).Sized(2600, 2600).Centred();
        _trophySunRays.Color = Color.White.WithAlpha(0.65f);
        _trophyIcon = _trophy.AddPicture(Picture.trophy_1).Fill();
        _cupSparks = _trophy.AddEffect(Emissions.Twinkle);
        page.AddRibbon(Text("trophy_won_upper")).At(261, 46);
        _textPanel = page.AddPicture(Picture.plate).Sized(1040, 350).Rect;
        var well = _textPanel.AddPicture(Picture.well).Fill(new Edges(34, 34, 34, 50));
        _mainContentText = well.AddLabel("", Theme.StyleText);
        _mainContentText.Color = Color.White;
        _claimButton = page.AddButton(Theme.Jade with { ButtonPicture = Picture.button_play }, Text("claim_upper"), ClaimTrophy, fontSize: 116).Rect;
        page.Add(new ShortWindowLayout(FitToWindow));
    }

    /// <param name="compactness">0 if the window is tall enough, 1 if it has the minimum height.</param>
    private void FitToWindow(float compactness)
    {
        _trophy.Centred(621, 800 - 90 * compactness).LocalScale = new(1 - 0.1f * compactness);
        _textPanel.At(101, 1560 + 168 * compactness).Pin(Side.Bottom);
        _claimButton.At(229, 2184 + 168 * compactness, 784, 278).Pin(Side.Bottom);
    }

    public override void ShowScreen(bool open)
    {
        if (open == isScreenOpen)
            return;
        if (open)
            ShowMonth(DailyChallenges.CompletedMonth);
        base.ShowScreen(open);
        if (open)
            ShowAnimation();
        else
        {
            App.Tweens.Kill(SunRaysAnimationId);
            _cupSparks.Stop();
        }
    }

    /// <summary>Sets the text and the trophy of a month. Both are invisible until their animation.</summary>
    private void ShowMonth(DateTime month)
    {
        // Keep the month and its year on the same line.
        var monthAndYear = DateTexts.FormatMonthAndYear(month).Replace(' ', '\u00A0');
        _mainContentText.Text = Text("daily_challenge_trophy_won_content",
            ("color_tag_open", Theme.HighlightStartTag),
            ("color_tag_close", Theme.HighlightEndTag),
            ("month_year_date", monthAndYear));
        SelectFontSize();
        _mainContentText.WrapEvenly(TextWidth).Centred(486, 133);

        _trophyIcon.Show(DailyChallengeScreenController.GetTrophyPicture(month.Month));
        _trophyIcon.Color = Color.White.WithAlpha(0);
        _textPanel.LocalScale = default;
        _claimButton.LocalScale = default;
        _trophySunRays.Object.LocalScale = default;
        _trophySunRays.Object.LocalRotation = 0;
    }

    /// <summary>Selects the largest font size at which the text fits on two lines. If the text needs three lines, selects a size for those.</summary>
    private void SelectFontSize()
    {
        foreach (var fontSize in (float[])[58, 52, 46])
        {
            _mainContentText.FontSize = fontSize;
            var maxHeightOfTwoLines = 2.9f * fontSize;
            if (_mainContentText.Measure(TextWidth).Y < maxHeightOfTwoLines)
                return;
        }
        _mainContentText.FontSize = 50;
    }

    private void ShowAnimation()
    {
        _trophySunRays.Object.RotateTo(-50, 1).SetRelative().SetEase(Ease.Linear).SetLoops(-1, LoopMode.Increment).SetId(SunRaysAnimationId);
        _cupSparks.Play();
        const float start = 0.3f;
        // Let this sequence end even if the window is closed early, because the calendar behind it waits for the signal to colour its trophy.
        App.Tweens.CreateSequence().SetId("daily_challenge_trophy_won_sequence")
            .InsertCallback(start, () => OnTrophyAnimationEarned.Raise())
            .Insert(start, _trophySunRays.Object.ScaleTo(1, 0.5f))
            .Insert(start, _trophyIcon.Object.ScaleTo(1, 1).From(2).SetEase(Ease.OutBounce))
            .Insert(start, _trophyIcon.FadeTo(1, 0.5f))
            .Insert(start + 0.7f, _textPanel.ScaleTo(1, 0.5f).SetEase(Ease.OutBack))
            .Insert(start + 1.1f, _claimButton.ScaleTo(1, 0.3f).SetEase(Ease.OutBack));
    }

    /// <summary>Closes the window, and opens the player's own profile, which shows all trophies.</summary>
    public void ClaimTrophy()
    {
        var screens = ScreensManager.Instance!;
        var isProfileAvailable = screens.FindOrCreate(E_ScreenName.PlayerProfile) is not null;
        screens.CloseCurrentScreen();
        if (!isProfileAvailable)
            return;
        Profile.showTrophyearnedOnPlayerProfileScreen = true;
        Profile.openingSelfPlayerProfile = true;
        Places.Enter(E_CurrentGameState.profile);
    }
}
