using static Morvane.Game.E_BgMusicBehaviourType;

namespace Morvane.Game;

/// <summary>
/// Base class of the screens after a completed level: an emblem in front of light rays, a title on a ribbon, and a sheet of paper with the results.
/// Built once, and reset after each level.
/// </summary>
public abstract class ResultScreen : Behaviour
{
    /// <summary>Animation curve of appearing elements, which grow a little beyond their final size.</summary>
    protected static readonly Curve animationCurve = new((0, 0), (0.55f, 1.1f), (0.8f, 0.98f), (1, 1));

    private CanvasGroup _fade = null!;
    private UIRect _glory = null!, _title = null!, _paper = null!;
    private Particles _confetti = null!;
    private bool _headCame;
    private double _shownSince;

    /// <summary>Reference for the columns of buttons on both sides, which use its vertical position and scale.</summary>
    public UIRect Sun { get; private set; } = null!;

    /// <summary>Parent of all elements, which are positioned in design units.</summary>
    protected UIRect Sheet { get; private set; } = null!;
    protected WisdomCount Wisdom { get; private set; } = null!;
    protected Label Title { get; private set; } = null!;

    private static bool TutorialFollows => PopUpsManager.Instance is { ATutorialWillBeShown: true };

    /// <summary>Whether the level had already been completed before. Such levels give no rewards.</summary>
    protected abstract bool DidReplayLevel { get; }

    /// <param name="sun">Vertical centre of the light rays.</param>
    /// <param name="paper">Upper edge of the paper. The ribbon covers it.</param>
    /// <param name="height">Height of the paper.</param>
    protected void BuildGround(float sun, float paper, float height)
    {
        _fade = Object.Add<CanvasGroup>();
        Object.Active = false;
        Sheet = Rect.AddRect("Sheet").At(0, 0, 1242, 2688).Pin(Side.Middle);
        Sheet.Add<ShrinksToWindow>();
        // The columns of buttons on both sides use this position and scale. They are smaller and higher than on the dashboard, so that they end
        // above the ribbon.
        Sun = Sheet.AddRect("Sun").Centred(621, sun - 15);
        Sun.LocalScale = new(0.93f);
        _glory = Sheet.AddRect("Glory").Centred(621, sun, 2400, 2400);
        _glory.AddPicture(Picture.glow).Sized(1700, 1700).Centred().Color = Look.Paper;
        _glory.AddPicture(Picture.glory_rays).Sized(2600, 2600).Centred().With(rays => rays.Color = Color.White.WithAlpha(0.7f)).Object.Add<SlowTurn>();
        _confetti = Sheet.AddRect("Confetti").At(-200, -300, 1642, 20).AddEffect(Emissions.Confetti);
        Sheet.FitBy(FitConfetti);
        _paper = Sheet.AddPanel().At(96, paper, 1050, height).Rect;
        _paper.Pivot = new(0.5f, 1);
        _paper.At(96, paper);
    }

    /// <summary>Spreads the confetti over the whole window.</summary>
    private void FitConfetti()
    {
        var width = MathF.Max(1642, App.Camera.CanvasSize.X);
        _confetti.Rect.Centred(621, Wide.Is(App) ? 0 : -290, width);
        _confetti.Emission = Emissions.Confetti with { Rate = Emissions.Confetti.Rate * width / 1642 };
    }

    protected void BuildTitle(float y, float width, float height)
    {
        _title = Sheet.AddPicture(Picture.ribbon_result).At(621 - width / 2, y, width, height).Rect;
        Title = _title.AddLabel("").On(Look.Violet, 100).Fill(new Edges(45, 0, 45, 48)).With(label => label.Wrap = false);
    }

    protected void BuildWisdom(float y, float size) => Wisdom = Sheet.AddRect("Wisdom").Add(new WisdomCount { Size = size }).At(96, y);

    /// <summary>
    /// Shows all elements one after another, and then changes the game state to game_result_final. Paused while the player is in the shop.
    /// </summary>
    public abstract IEnumerator<Wait> C_RunResultScreenAnimations();

    /// <summary>Shows all elements immediately, for players who skip the animation.</summary>
    public abstract void InstantShowResultScreen();

    /// <summary>Fills in the results, and hides all elements until their animation begins.</summary>
    protected abstract void InitResultScreenElements();

    /// <summary>Begins the transition to the result: light rays appear on the empty board, behind the words that praise the player.</summary>
    public void Dawn()
    {
        InitResultScreenElements();
        Show(true);
        App.Tweens.Kill(_glory);
        _glory.ScaleTo(1, 1.5f).From(0).Delay(0.3f).Ease(Ease.InOutQuad);
    }

    /// <param name="signOfWisdom">Whether to show the wisdom icon. The crest already contains it, so the icon isn't needed beside a crest.</param>
    protected void InitHead(bool signOfWisdom)
    {
        App.Tweens.Kill(this, complete: true);
        _headCame = false;
        _title.LocalScale = default;
        _paper.LocalScale = new(1, 0);
        Wisdom.Init(DidReplayLevel, signOfWisdom);
    }

    /// <summary>
    /// Shows the result immediately, or fades it out. If it was shown in the same frame, hides it without fading, so that it never becomes visible.
    /// </summary>
    public virtual void Show(bool shown)
    {
        App.Tweens.Kill(_fade);
        _fade.TakesTouch = shown;
        if (shown)
        {
            _shownSince = Object.Active ? _shownSince : App.Clock.Seconds;
            (Object.Active, _fade.Alpha) = (true, 1);
        }
        else if (_shownSince == App.Clock.Seconds)
            Object.Active = false;
        else if (Object.Active)
            _fade.FadeTo(0, 0.25f).OnComplete(() => Object.Active = false);
    }

    protected static void PlayMusic() => AudioManager.Instance?.PlayBGMusicFadingBehaviour(MoveToResultScreen);

    /// <summary>
    /// Shows the ribbon, and unrolls the paper before anything appears on it. Also shows the light rays, whose animation may have been cut short by
    /// a tap or an ad.
    /// </summary>
    protected void ShowHead(float delay = 0)
    {
        _headCame = true;
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_result_level_completed);
        App.Tweens.Kill(_glory);
        _glory.ScaleTo(1, 0.6f).Ease(Ease.OutCubic);
        _title.ScaleTo(1, 0.5f).Delay(delay).Ease(animationCurve).On(this);
        _paper.ScaleYTo(1, 0.5f).Delay(delay + 0.2f).Ease(Ease.OutCubic).On(this);
        _confetti.Play();
        App.Tasks.Call(2, _confetti.Stop, Object);
    }

    protected void ShowHeadAtOnce()
    {
        // Start the music and sounds, unless the skipped animation has already done so.
        if (!_headCame)
        {
            PlayMusic();
            ShowHead();
        }
        App.Tweens.Kill(this, complete: true);
        App.Tweens.Kill(_glory, complete: true);
        Wisdom.ShowAtOnce(animationCurve);
    }

    /// <summary>Shows how the coins of this level fall into the piggy bank.</summary>
    /// <returns>Whether the player has a piggy bank.</returns>
    protected bool FillPiggyBank()
    {
        if (!Progress.IsPiggyBankReady || SidebarsManager.Instance is not { } bars)
            return false;
        bars.sidebarMiddleRightController.ShowPiggyBankForCoinsAfterLevel(showFlyingCoins: !DidReplayLevel);
        return true;
    }

    /// <summary>Unblocks the buttons, unless a tutorial follows.</summary>
    protected static void OpenGate()
    {
        if (!TutorialFollows)
            Passage.End();
    }

    protected static void Finish()
    {
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game_result_final);
        Passage.End();
    }
}
