namespace Morvane.Game;

/// <summary>
/// Button that starts a level: <c>page.AddLevelButton(location, Play).At(230, 1789, 782, 276)</c>. Its colour depends on the player's A/B test
/// group. Borders mark hard levels and levels with a time limit. While a missing chapter is downloaded, a progress display replaces the button.
/// </summary>
public sealed class GeneralLevelButton(E_LevelButtonLocation levelButtonLocation, Action tapped) : Behaviour
{
    private const float BorderWidth = 24;

    private UIElementAnimation _levelButtonUIAnimation = null!;
    private Image _buttonImage = null!, _hardLevelBorder = null!, _timerChallengeBorder = null!;
    private Particles _gatheringSparks = null!, _sparkExplosion = null!, _starExplosion = null!;
    private ParticlesRandomPlayer _confetti = null!;

    /// <summary>Whether to play confetti when the button appears.</summary>
    public bool playerSparklesOnShow { get; init; }

    /// <summary>Called when the button is tapped. Null while taps are ignored.</summary>
    public Action? Tapped { get; set; } = tapped;

    private bool IsOnDashboard => levelButtonLocation == E_LevelButtonLocation.Dashboard;

    public MultiTargetButton Button { get; private set; } = null!;

    /// <summary>Animated part of the button, without the download progress.</summary>
    public UIRect RectTransform => _buttonImage.Rect;

    public ChapterDownloadGroupController chapterDownloadGroupController { get; private set; } = null!;

    protected override void OnCreated()
    {
        var confetti = Rect.AddRect("Confetti").Fill(new Edges(-240, -700, -240, 0)).Add(new Particles { Settings = Emissions.Confetti });
        _confetti = confetti.Object.Add(new ParticlesRandomPlayer(confetti));
        AddButton();
        _hardLevelBorder = AddBorderWithIcon(Picture.rim_frame_coral, Picture.rim_pill_coral, Theme.Coral, Picture.warning_white, Side.TopLeft);
        _timerChallengeBorder = AddBorderWithIcon(Picture.rim_frame_blue, Picture.rim_pill_blue, Theme.Blue, Picture.clock, Side.TopRight);
        _levelButtonUIAnimation = Button.AddAnimation(E_ElementAppearAnimationType.popUp, startHidden: false);
        chapterDownloadGroupController = Rect.AddRect("Download").Fill().Add(new ChapterDownloadGroupController(Button, _levelButtonUIAnimation));
        _gatheringSparks = Rect.AddEffect(Emissions.GatheringSparks);
        _sparkExplosion = Rect.AddEffect(Emissions.SparkExplosion);
        _starExplosion = Rect.AddEffect(Emissions.Explosion);
        ForceHideBorders();
    }

    private void AddButton()
    {
        Button = (MultiTargetButton)Rect.AddButton(Theme.Jade, "", () => Tapped?.Invoke()).Fill().Named("Button");
        _buttonImage = Button.Object.GetBehaviour<Image>()!;
        // Keep long numbers away from the button's frame on the dashboard, and from its round ends on other screens.
        var caption = Button.Label!.Object.Parent!.GetBehaviour<Caption>()!;
        caption.Padding = new Edges(IsOnDashboard ? 80 : 70, 16);
    }

    /// <summary>Adds a border around the button, with an icon at one of the upper corners.</summary>
    private Image AddBorderWithIcon(Picture dashboardPicture, Picture defaultPicture, ThemeColor iconColor, Picture icon, Side corner)
    {
        const float iconRadius = 50;
        var border = _buttonImage.AddPicture(IsOnDashboard ? dashboardPicture : defaultPicture).Fill(-BorderWidth);
        var iconX = corner == Side.TopLeft ? iconRadius : border.Rect.Width - iconRadius;
        border.AddRoundIcon(icon, iconRadius, iconColor).Centred(iconX, iconRadius).Pin(corner);
        return border;
    }

    protected override void OnEnabled() => SetButtonSprite();

    public void SetButtonSprite()
    {
        var style = LevelButtonStyle.ForTestGroup(ABTests.LevelButtonColorStyleABTestGroup);
        _buttonImage.Show(style.GetPicture(levelButtonLocation));
        var fontSize = IsOnDashboard ? 110 : 100;
        // In some languages, the word for "level" is long and leaves little room for five digits. Shrink the text instead of wrapping it.
        Button.Label!.StyleForColor(style.ButtonColor, fontSize).AutoFit(0.4f * fontSize, fontSize).WordWrap = false;
    }

    /// <summary>Shows or hides the borders that mark a hard level and a time limit.</summary>
    /// <returns>Whether any border is visible.</returns>
    public bool SetLevelButtonBorder()
    {
        var isHard = HardLevels.IsThisLevelHard(Progress.CurrentlyPlayingLevel);
        var hasTimer = Progress.IsNextLevelTimerChallenge;
        _hardLevelBorder.Object.Active = isHard;
        _timerChallengeBorder.Object.Active = hasTimer;
        // If both borders are visible, the one for hard levels is the outer one.
        _hardLevelBorder.Fill(hasTimer ? -2 * BorderWidth : -BorderWidth);
        return isHard || hasTimer;
    }

    public void ForceHideBorders()
    {
        _hardLevelBorder.Object.Active = false;
        _timerChallengeBorder.Object.Active = false;
    }

    public void SetLabel(string text) => Button.Label!.Text = text;

    /// <summary>Shows the number of a level, with larger digits on the dashboard.</summary>
    public void SetLevel(int level)
    {
        var number = Notation.SpacedNumber(level);
        if (IsOnDashboard)
            number = $"<size=136%>{number}</size>";
        SetLabel(Text("level_value_upper").Replace("{level_value}", number));
    }

    public void ShowButton(bool show, float delay = 0)
    {
        if (show)
        {
            SetButtonSprite();
            chapterDownloadGroupController.ResetValues();
        }
        _levelButtonUIAnimation.Show(show, delay);
        if (show && playerSparklesOnShow)
            _confetti.TriggerParticles();
    }

    /// <summary>Shows the button with an animation.</summary>
    /// <param name="newLabel">Text that replaces the current one during the particle effects. Ignored without particles.</param>
    /// <param name="withParticles">Whether to play particle effects, and to change the text.</param>
    public IEnumerator<Wait> C_ShowLevelButtonAnimation(string newLabel, bool withParticles)
    {
        RectTransform.ScaleTo(1, 0.25f).SetEase(Ease.OutBack);
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_level_button_appears);
        if (!withParticles)
        {
            yield return Wait.Seconds(0.5f);
            yield break;
        }
        _gatheringSparks.Play();
        yield return Wait.Seconds(0.4f);
        _sparkExplosion.Play();
        _starExplosion.Play();
        yield return Wait.Seconds(0.1f);
        RectTransform.ScaleTo(1.2f, 0.125f);
        RectTransform.ScaleTo(1, 0.125f).SetDelay(0.15f);
        SetLabel(newLabel);
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_level_up_on_button);
        yield return Wait.Seconds(0.5f);
    }

    /// <summary>Shows a progress display in place of the button, downloads the missing chapter, and then starts the level.</summary>
    public void ShowChapterDownloadGroup() => chapterDownloadGroupController.ShowChapterDownloadGroup();
}

public static class LevelButtonExtensions
{
    public static GeneralLevelButton AddLevelButton(this IRect parent, E_LevelButtonLocation location, Action tapped) =>
        parent.Rect.AddRect("LevelButton").Sized(782, 276).Add(new GeneralLevelButton(location, tapped));
}
