using static Morvane.Game.E_BgMusicBehaviourType;

namespace Morvane.Game;

/// <summary>
/// Base class of the screens with the result of a level: an emblem in front of light rays, a title on a ribbon, and a sheet of paper with the
/// results. Each screen is built once, and reset after each level.
/// </summary>
public abstract class ResultScreen : Behaviour
{
    /// <summary>Animation curve for elements that appear. They grow a little beyond their final size, and then shrink to it.</summary>
    protected static readonly Curve animationCurve = new((0, 0), (0.55f, 1.1f), (0.8f, 0.98f), (1, 1));

    private CanvasGroup _canvasGroup = null!;
    private UIRect _lightRays = null!, _ribbon = null!, _paper = null!;
    private Particles _confetti = null!;

    /// <summary>Whether <see cref="ShowHeader"/> was called for the current result.</summary>
    private bool _isHeaderShown;

    /// <summary>Time at which the screen became visible, in seconds since the start of the game.</summary>
    private double _shownAtSeconds;

    /// <summary>Invisible element that determines the vertical position and scale of the button columns on both sides. Not used in wide windows.</summary>
    public UIRect SideColumnAnchor { get; private set; } = null!;

    /// <summary>Parent of all elements, which are positioned in design units.</summary>
    protected UIRect ContentRect { get; private set; } = null!;
    protected WisdomCounter Wisdom { get; private set; } = null!;
    protected Label TitleLabel { get; private set; } = null!;

    private static bool IsTutorialPending => PopUpsManager.Instance is { ATutorialWillBeShown: true };

    /// <summary>Whether the button below the result has begun to appear. It appears last, so nothing is left to skip.</summary>
    public bool IsButtonShown { get; protected set; }

    /// <summary>Whether the player had completed the level before. Replayed levels give no rewards.</summary>
    protected abstract bool DidReplayLevel { get; }

    /// <summary>Builds everything behind the title. Must be called first, because the other elements are added to <see cref="ContentRect"/>.</summary>
    /// <param name="raysY">Vertical centre of the light rays.</param>
    /// <param name="paperY">Upper edge of the paper, which the ribbon covers.</param>
    /// <param name="paperHeight">Height of the paper.</param>
    protected void BuildBackground(float raysY, float paperY, float paperHeight)
    {
        _canvasGroup = Object.Add<CanvasGroup>();
        Object.Active = false;
        ContentRect = Rect.AddRect("Sheet").At(0, 0, 1242, 2688).Pin(Side.Middle);
        ContentRect.Add<PageScaler>();
        // Shrink the button columns on both sides, and move them up, so that they end above the ribbon.
        SideColumnAnchor = ContentRect.AddRect("Sun").Centred(621, raysY - 15);
        SideColumnAnchor.LocalScale = new(0.93f);
        BuildLightRays(raysY);
        _confetti = ContentRect.AddRect("Confetti").Add<Particles>();
        ContentRect.AddWindowLayout(FitConfetti);
        _paper = ContentRect.AddPanel().At(96, paperY, 1050, paperHeight).Rect;
        // The paper unrolls from its upper edge.
        _paper.Pivot = new(0.5f, 1);
        _paper.At(96, paperY);
    }

    private void BuildLightRays(float y)
    {
        _lightRays = ContentRect.AddRect("Glory").Centred(621, y, 2400, 2400);
        _lightRays.AddPicture(Picture.glow).Sized(1700, 1700).Centred().Color = Theme.Paper;
        var rays = _lightRays.AddPicture(Picture.glory_rays).Sized(2600, 2600).Centred();
        rays.Color = Color.White.WithAlpha(0.7f);
        rays.Object.Add<SlowRotation>();
    }

    /// <summary>Spreads the confetti over the whole width of the window.</summary>
    private void FitConfetti()
    {
        var width = MathF.Max(1642, App.Camera.CanvasSize.X);
        _confetti.Rect.Centred(621, WideLayout.IsActive(App) ? 0 : -290, width, 20);
        _confetti.Settings = Emissions.CreateConfetti(width) with { PlaySeconds = 2 };
    }

    protected void BuildTitle(float y, float width, float height)
    {
        _ribbon = ContentRect.AddPicture(Picture.ribbon_result).At(621 - width / 2, y, width, height).Rect;
        TitleLabel = _ribbon.AddLabel("").StyleForColor(Theme.Violet, 100).Fill(new Edges(45, 0, 45, 48));
        TitleLabel.WordWrap = false;
    }

    protected void BuildWisdomCounter(float y, float scale) => Wisdom = ContentRect.AddRect("Wisdom").Add(new WisdomCounter { BaseScale = scale }).At(96, y);

    /// <summary>
    /// Shows all elements one after another, and then changes the game state to game_result_final. Paused while the player is in the shop.
    /// </summary>
    public abstract IEnumerator<Wait> C_RunResultScreenAnimations();

    /// <summary>Shows all elements immediately, for players who skip the animation.</summary>
    public abstract void InstantShowResultScreen();

    /// <summary>Fills in the results, and hides all elements until their animation begins.</summary>
    protected abstract void InitResultScreenElements();

    /// <summary>Begins the transition to the result: light rays appear on the empty board, behind the words that praise the player.</summary>
    public void ShowLightRays()
    {
        InitResultScreenElements();
        SetVisible(true);
        App.Tweens.Kill(_lightRays);
        _lightRays.ScaleTo(1, 1.5f).From(0).SetDelay(0.3f).SetEase(Ease.InOutQuad);
    }

    /// <summary>Hides the ribbon, the paper and the wisdom points until their animations begin.</summary>
    /// <param name="showsWisdomIcon">Whether to show an icon beside the wisdom points. Not needed below the crest, which contains the same icon.</param>
    protected void InitHeader(bool showsWisdomIcon)
    {
        App.Tweens.Kill(this, complete: true);
        _isHeaderShown = false;
        _ribbon.LocalScale = default;
        _paper.LocalScale = new(1, 0);
        Wisdom.Init(DidReplayLevel, showsWisdomIcon);
    }

    /// <summary>
    /// Shows the result immediately, or fades it out. A result that was first shown in the current frame is hidden without fading, so that it never
    /// becomes visible.
    /// </summary>
    public void SetVisible(bool isVisible)
    {
        App.Tweens.Kill(_canvasGroup);
        _canvasGroup.ReceivesInput = isVisible;
        if (isVisible)
        {
            if (!Object.Active)
                _shownAtSeconds = App.Clock.ElapsedSeconds;
            Object.Active = true;
            _canvasGroup.Alpha = 1;
        }
        else if (_shownAtSeconds == App.Clock.ElapsedSeconds)
            Object.Active = false;
        else if (Object.Active)
            _canvasGroup.FadeTo(0, 0.25f).OnComplete(() => Object.Active = false);
    }

    protected static void PlayMusic() => AudioManager.Instance?.PlayBGMusicFadingBehaviour(MoveToResultScreen);

    /// <summary>
    /// Shows the ribbon, and unrolls the paper for the results. Also shows the light rays at full size, in case a tap or an ad has interrupted their
    /// animation.
    /// </summary>
    protected void ShowHeader(float delay = 0)
    {
        _isHeaderShown = true;
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_result_level_completed);
        App.Tweens.Kill(_lightRays);
        _lightRays.ScaleTo(1, 0.6f).SetEase(Ease.OutCubic);
        _ribbon.ScaleTo(1, 0.5f).SetDelay(delay).SetEase(animationCurve).SetTarget(this);
        _paper.ScaleYTo(1, 0.5f).SetDelay(delay + 0.2f).SetEase(Ease.OutCubic).SetTarget(this);
        _confetti.Play();
    }

    protected void ShowHeaderImmediately()
    {
        // Start the music and sounds, unless the skipped animation has already done so.
        if (!_isHeaderShown)
        {
            PlayMusic();
            ShowHeader();
        }
        App.Tweens.Kill(this, complete: true);
        App.Tweens.Kill(_lightRays, complete: true);
        Wisdom.ShowFinalState(animationCurve);
    }

    /// <summary>Shows the piggy bank and, unless the level was replayed, the coins of this level falling into it.</summary>
    /// <returns>Whether the player has a piggy bank. If not, nothing is shown.</returns>
    protected bool TryShowPiggyBank()
    {
        if (!Progress.IsPiggyBankReady || SidebarsManager.Instance is not { } bars)
            return false;
        bars.sidebarMiddleRightController.ShowPiggyBankForCoinsAfterLevel(showFlyingCoins: !DidReplayLevel);
        return true;
    }

    /// <summary>Unlocks the buttons, unless a tutorial follows.</summary>
    protected static void UnlockButtons()
    {
        if (!IsTutorialPending)
            TransitionLock.Release();
    }

    /// <summary>Changes the game state to game_result_final, and unlocks the buttons. Called when all results are visible.</summary>
    protected static void EnterFinalResultState()
    {
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game_result_final);
        TransitionLock.Release();
    }
}
