using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Result of a regular level, with the button that starts the next one.</summary>
public sealed partial class LevelResult : ResultScreen
{
    private UIRect _crest = null!, _starContainer = null!;

    /// <summary>Filled stars in front of the empty ones. Only the stars that the player has won become visible.</summary>
    private readonly List<UIRect> _resultStarsFillList = [];
    private SubchapterProgressBar _progressBar = null!;
    private SubchapterGift _gift = null!;

    /// <summary>Whether the completed level was the last one of its subchapter.</summary>
    private bool _finishedSubchapter;
    private SubchapterRewardData? _cachedSubchapterReward;

    /// <summary>Button that collects the gift for a completed subchapter, if there is one, and starts the next level.</summary>
    public GeneralLevelButton resultScreenLevelButton { get; private set; } = null!;

    protected override bool DidReplayLevel => Progress.DidReplayLevel;

    private static bool DoesLevelAwardStars => LevelLoader.AwardsStars(Progress.JustCompletedLevel);

    /// <summary>Whether the player gets a gift for completing a subchapter for the first time.</summary>
    private bool ShouldOpenGift => _finishedSubchapter && !DidReplayLevel && _cachedSubchapterReward is not null;

    private static string GetLevelText(int level) =>
        Text("level_value_upper", ("level_value", Notation.SpacedNumber(level)));

    /// <summary>Text that the level button shows once the animation of the result is complete.</summary>
    private string LevelButtonText => ShouldOpenGift ? Text("collect_upper") : GetLevelText(Progress.CurrentlyPlayingLevel);

    protected override void OnCreated()
    {
        BuildBackground(raysY: 478, paperY: 900, paperHeight: 1150);
        _crest = ContentRect.AddPicture(Picture.crest).Centred(621, 478).Rect;
        BuildStars();
        BuildTitle(752, 940, 230);
        _progressBar = ContentRect.AddRect("Bar").Add(new SubchapterProgressBar()).At(0, 1530);
        _gift = ContentRect.AddRect("Gift").Add(new SubchapterGift()).At(0, 0);
        BuildWisdomCounter(1038, scale: 1);
        resultScreenLevelButton = ContentRect.AddLevelButton(E_LevelButtonLocation.ResultScreen, LoadLevelButton).At(221, 2128, 800, 218);
        resultScreenLevelButton.Button.Named("LevelButton");
    }

    private void BuildStars()
    {
        _starContainer = ContentRect.AddRect("Stars").Centred(621, 500, 1000, 420);
        foreach (var (x, y, size, rotation) in ((float, float, float, float)[])[(228, 260, 270, 14), (500, 162, 400, 0), (772, 260, 270, -14)])
        {
            var place = _starContainer.AddPicture(Picture.big_star_empty).Centred(x, y, size, size);
            place.Rect.LocalRotation = rotation;
            _resultStarsFillList.Add(place.AddPicture(Picture.big_star).Fill().Rect);
        }
    }

    public override IEnumerator<Wait> C_RunResultScreenAnimations()
    {
        InitResultScreenElements();
        yield return Wait.NextFrame;
        PlayMusic();
        yield return Wait.Until(() => !TimerChallenge.TimerScreenWinActive);

        var wasReplayed = DidReplayLevel;
        ShowHeader();
        if (DoesLevelAwardStars)
        {
            _starContainer.ScaleTo(1, 0.4f).SetEase(Ease.Linear).SetTarget(this);
            yield return Wait.Seconds(0.4f);
            for (var i = 0; i < WonStarCount; i++)
            {
                yield return Wait.Seconds(0.2f * i);
                _resultStarsFillList[i].ScaleTo(1, 0.1f).SetEase(Ease.OutBack).SetTarget(this);
            }
        }
        else
            _crest.ScaleTo(1, 0.4f).SetEase(animationCurve).SetTarget(this);
        yield return Wait.Seconds(0.5f);

        Wisdom.AnimateIn(animationCurve);
        if (!wasReplayed)
        {
            _progressBar.AnimateIn(animationCurve);
            _gift.AnimateIn(animationCurve);
            yield return Wait.Seconds(0.25f);
            AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_result_progressbar_appears);
            _gift.PlaySparkles();
        }
        yield return Wait.Seconds(1);
        Wisdom.AnimateGain(animationCurve);
        if (!wasReplayed)
        {
            yield return Wait.Seconds(0.85f);
            _progressBar.AnimateProgress();
        }
        yield return Wait.For(GoldenTilesAnimation.C_TriggerGoldenTilesAnimation());
        yield return Wait.Seconds(0.4f);
        if (TryShowPiggyBank())
            yield return Wait.Seconds(1);

        UnlockButtons();
        SetLevelButtonAction();
        if (ShouldOpenGift)
        {
            Wisdom.Shrink();
            _progressBar.FadeOut();
            yield return Wait.For(_gift.C_OpenBox());
        }
        yield return Wait.For(resultScreenLevelButton.C_ShowLevelButtonAnimation(LevelButtonText, withParticles: !ShouldOpenGift));
        EnterFinalResultState();
    }

    private static int WonStarCount => Math.Clamp(Gameplay.currentLevel.currentStarsWon, 0, 3);

    protected override void InitResultScreenElements()
    {
        var progress = Progress;
        var levelProgress = Gameplay.GetLevelProgress();
        _finishedSubchapter = levelProgress.WinCount == levelProgress.LevelCount;
        var completedLevel = progress.CurrentlyPlayingLevel - 1;
        _cachedSubchapterReward = _finishedSubchapter
            ? LevelsDatabase.GetSubchapterReward(LevelNumbering.GetChapterOfLevel(completedLevel), LevelNumbering.GetSubchapterOfLevel(completedLevel))
            : null;

        // After a replayed level, the paper shows only the wisdom points, so make them larger.
        Wisdom.BaseScale = DidReplayLevel ? 1.5f : 1;
        Wisdom.At(96, DidReplayLevel ? 1250 : 1038);
        InitHeader(showsWisdomIcon: DoesLevelAwardStars || DidReplayLevel);
        TitleLabel.Text = Text("level_complete_upper", ("level_value", Notation.SpacedNumber(progress.JustCompletedLevel)));
        _crest.Active = !DoesLevelAwardStars;
        _starContainer.Active = DoesLevelAwardStars;
        _crest.LocalScale = _starContainer.LocalScale = default;
        foreach (var star in _resultStarsFillList)
            star.LocalScale = default;
        _progressBar.Init(levelProgress);
        _gift.Init(_cachedSubchapterReward);

        var button = resultScreenLevelButton;
        button.ShowButton(true);
        // The level button has to appear last, so hide it again until its animation begins.
        App.Tweens.Kill(button.Button.Object.GetBehaviour<UIElementAnimation>()!);
        button.RectTransform.LocalScale = default;
        button.SetLevelButtonBorder();
        button.Tapped = null;
        button.SetLabel(ShouldOpenGift ? LevelButtonText : GetLevelText(Math.Max(progress.CurrentlyPlayingLevel - 1, 1)));
    }

    private void SetLevelButtonAction() => resultScreenLevelButton.Tapped = () => ContentPacksManager.Instance.CheckSelectedTilesetExistsandDownloadIfNot(
        _finishedSubchapter ? CollectRewardShubchapterButton : LoadLevelButton);

    /// <summary>Starts the next level. Called when the player taps the level button, unless a subchapter is complete.</summary>
    private static void LoadLevelButton() => SidebarCenterController.Instance!.LoadLevelButton();

    public override void InstantShowResultScreen()
    {
        ShowHeaderImmediately();
        _crest.LocalScale = _starContainer.LocalScale = new(1);
        for (var i = 0; i < WonStarCount; i++)
            _resultStarsFillList[i].LocalScale = new(1);
        if (!DidReplayLevel)
        {
            _progressBar.ShowFinalState();
            _gift.ShowFinalState(ShouldOpenGift);
        }
        GoldenTilesAnimation.InstantTriggerGoldenTiles();
        UnlockButtons();
        SetLevelButtonAction();
        if (ShouldOpenGift)
        {
            Wisdom.Shrink();
            _progressBar.FadeOut();
        }
        Run(resultScreenLevelButton.C_ShowLevelButtonAnimation(LevelButtonText, withParticles: !ShouldOpenGift));
        EnterFinalResultState();
    }
}
