using static Morvane.Game.E_BgMusicBehaviourType;

namespace Morvane.Game;

/// <summary>
/// What the player sees after a won level: a sign of glory, a title on a ribbon, and below it a sheet on which things count in. It is
/// built once, and counts in anew after each level.
/// </summary>
public abstract class ResultScreen : Behaviour
{
    /// <summary>How things come in: a little too large at first.</summary>
    protected static readonly Curve animationCurve = new((0, 0), (0.55f, 1.1f), (0.8f, 0.98f), (1, 1));

    private CanvasGroup _fade = null!;
    private UIRect _glory = null!, _title = null!, _paper = null!;
    private Particles _confetti = null!;
    private bool _headCame;
    private double _shownSince;

    /// <summary>The columns of side buttons stand beside it.</summary>
    public UIRect Sun { get; private set; } = null!;

    /// <summary>All is placed on it, in the units of the design.</summary>
    protected UIRect Sheet { get; private set; } = null!;
    protected WisdomCount Wisdom { get; private set; } = null!;
    protected Label Title { get; private set; } = null!;

    private static bool TutorialFollows => PopUpsManager.Instance is { ATutorialWillBeShown: true };

    /// <summary>The level had been won before, and brings nothing.</summary>
    protected abstract bool DidReplayLevel { get; }

    /// <param name="sun">The middle of the glory.</param>
    /// <param name="paper">The upper edge of the sheet; the ribbon lies over it.</param>
    /// <param name="height">Of the sheet.</param>
    protected void BuildGround(float sun, float paper, float height)
    {
        _fade = Object.Add<CanvasGroup>();
        Object.Active = false;
        Sheet = Rect.AddRect("Sheet").At(0, 0, 1242, 2688).Pin(Side.Middle);
        Sheet.Add<ShrinksToWindow>();
        // A little smaller and higher than at home, so that they end above the ribbon.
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

    /// <summary>It falls over all of a wide window.</summary>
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

    /// <summary>Lets everything come in turn; at its end it moves the game to game_result_final. It may be paused for the shop.</summary>
    public abstract IEnumerator<Wait> C_RunResultScreenAnimations();

    /// <summary>Everything at once, for players who don't want to wait.</summary>
    public abstract void InstantShowResultScreen();

    /// <summary>Hides what is to come.</summary>
    protected abstract void InitResultScreenElements();

    /// <summary>Its light rises behind the praise over the empty board, so that one goes over into the other.</summary>
    public void Dawn()
    {
        InitResultScreenElements();
        Show(true);
        App.Tweens.Kill(_glory);
        _glory.ScaleTo(1, 1.5f).From(0).Delay(0.3f).Ease(Ease.InOutQuad);
    }

    /// <param name="signOfWisdom">Nothing else on the screen shows it.</param>
    protected void InitHead(bool signOfWisdom)
    {
        App.Tweens.Kill(this, complete: true);
        _headCame = false;
        _title.LocalScale = default;
        _paper.LocalScale = new(1, 0);
        Wisdom.Init(DidReplayLevel, signOfWisdom);
    }

    /// <summary>It is there at once, but goes softly. Who only passes it on the way home doesn't see it at all.</summary>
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

    /// <summary>The ribbon, and the sheet that unrolls below it until something stands on it. After a tap or an ad the light has yet to come.</summary>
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
        // It sounds once.
        if (!_headCame)
        {
            PlayMusic();
            ShowHead();
        }
        App.Tweens.Kill(this, complete: true);
        App.Tweens.Kill(_glory, complete: true);
        Wisdom.ShowAtOnce(animationCurve);
    }

    /// <summary>The level has put coins into it, which are seen to fall.</summary>
    /// <returns>Whether the player has one.</returns>
    protected bool FillPiggyBank()
    {
        if (!Progress.IsPiggyBankReady || SidebarsManager.Instance is not { } bars)
            return false;
        bars.sidebarMiddleRightController.ShowPiggyBankForCoinsAfterLevel(showFlyingCoins: !DidReplayLevel);
        return true;
    }

    /// <summary>The player can go on, unless a tutorial has the first word.</summary>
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
