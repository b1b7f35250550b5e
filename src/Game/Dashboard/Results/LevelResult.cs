using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Result of a regular level, with the button that starts the next one.</summary>
public sealed class LevelResult : ResultScreen
{
    /// <summary>Emblem above the title. Levels that award stars show the stars instead.</summary>
    private UIRect _crest = null!;
    private UIRect _starContainer = null!;

    /// <summary>Filled stars in front of the empty ones. Only the stars that the player has won become visible.</summary>
    private readonly List<UIRect> _resultStarsFillList = [];
    private SubchapterProgressBar _progressBar = null!;
    private SubchapterGift _gift = null!;
    private SubchapterCompletion _subchapterCompletion = null!;

    /// <summary>Whether the completed level was the last one of its subchapter.</summary>
    private bool _finishedSubchapter;

    /// <summary>Reward for the completed subchapter. Null if the subchapter isn't complete, or has no reward.</summary>
    private SubchapterRewardData? _cachedSubchapterReward;

    /// <summary>Button that collects the gift for a completed subchapter, if there is one, and starts the next level.</summary>
    public GeneralLevelButton resultScreenLevelButton { get; private set; } = null!;

    protected override bool DidReplayLevel => Progress.DidReplayLevel;

    private static bool DoesLevelAwardStars => LevelLoader.AwardsStars(Progress.JustCompletedLevel);
    private static int WonStarCount => Math.Clamp(Gameplay.currentLevel.currentStarsWon, 0, 3);

    /// <summary>Whether the player gets a gift for completing a subchapter for the first time.</summary>
    private bool ShouldOpenGift => _finishedSubchapter && !DidReplayLevel && _cachedSubchapterReward is not null;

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
        _subchapterCompletion = new SubchapterCompletion(resultScreenLevelButton, _gift.BoxRect);
    }

    private void BuildStars()
    {
        _starContainer = ContentRect.AddRect("Stars").Centred(621, 500, 1000, 420);
        AddStar(228, 260, size: 270, rotation: 14);
        AddStar(500, 162, size: 400, rotation: 0);
        AddStar(772, 260, size: 270, rotation: -14);

        void AddStar(float x, float y, float size, float rotation)
        {
            var emptyStar = _starContainer.AddPicture(Picture.big_star_empty).Centred(x, y, size, size);
            emptyStar.Rect.LocalRotation = rotation;
            _resultStarsFillList.Add(emptyStar.AddPicture(Picture.big_star).Fill().Rect);
        }
    }

    protected override void InitResultScreenElements()
    {
        var levelProgress = Gameplay.GetLevelProgress();
        _finishedSubchapter = levelProgress.WinCount == levelProgress.LevelCount;
        _cachedSubchapterReward = _finishedSubchapter ? FindSubchapterReward() : null;

        // After a replayed level, the paper shows only the wisdom points, so make them larger.
        Wisdom.BaseScale = DidReplayLevel ? 1.5f : 1;
        Wisdom.At(96, DidReplayLevel ? 1250 : 1038);
        InitHeader(showsWisdomIcon: DoesLevelAwardStars || DidReplayLevel);
        TitleLabel.Text = Text("level_complete_upper", ("level_value", Notation.SpacedNumber(Progress.JustCompletedLevel)));
        InitCrestAndStars();
        _progressBar.Init(levelProgress);
        _gift.Init(_cachedSubchapterReward);
        InitLevelButton();
    }

    private static SubchapterRewardData? FindSubchapterReward()
    {
        var completedLevel = Progress.CurrentlyPlayingLevel - 1;
        var chapter = LevelNumbering.GetChapterOfLevel(completedLevel);
        var subchapter = LevelNumbering.GetSubchapterOfLevel(completedLevel);
        return LevelsDatabase.GetSubchapterReward(chapter, subchapter);
    }

    private void InitCrestAndStars()
    {
        _crest.Active = !DoesLevelAwardStars;
        _starContainer.Active = DoesLevelAwardStars;
        _crest.LocalScale = default;
        _starContainer.LocalScale = default;
        foreach (var star in _resultStarsFillList)
            star.LocalScale = default;
    }

    /// <summary>Hides the level button, which appears last, and ignores taps until then.</summary>
    private void InitLevelButton()
    {
        IsButtonShown = false;
        var button = resultScreenLevelButton;
        button.ShowButton(true);
        // Undo the beginning of this animation. The button appears later, with an animation of its own.
        App.Tweens.Kill(button.Button.Object.GetBehaviour<UIElementAnimation>()!);
        button.RectTransform.LocalScale = default;
        button.SetLevelButtonBorder();
        button.Tapped = null;
        // The button appears with the number of the completed level, and then changes to the next one.
        var completedLevel = Math.Max(Progress.CurrentlyPlayingLevel - 1, 1);
        button.SetLabel(ShouldOpenGift ? LevelButtonText : GetLevelText(completedLevel));
    }

    private static string GetLevelText(int level) => Text("level_value_upper", ("level_value", Notation.SpacedNumber(level)));

    public override IEnumerator<Wait> C_RunResultScreenAnimations()
    {
        InitResultScreenElements();
        yield return Wait.NextFrame;
        PlayMusic();
        yield return Wait.Until(() => !TimerChallenge.TimerScreenWinActive);

        ShowHeader();
        yield return Wait.For(C_ShowCrestOrStars());
        yield return Wait.For(C_ShowWisdomAndProgress());
        yield return Wait.For(GoldenTilesAnimation.C_TriggerGoldenTilesAnimation());
        yield return Wait.Seconds(0.4f);
        if (TryShowPiggyBank())
            yield return Wait.Seconds(1);

        UnlockButtons();
        SetLevelButtonAction();
        if (ShouldOpenGift)
        {
            MakeRoomForGift();
            yield return Wait.For(_gift.C_OpenBox());
        }
        yield return Wait.For(C_ShowLevelButton());
        EnterFinalResultState();
    }

    private IEnumerator<Wait> C_ShowCrestOrStars()
    {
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
    }

    /// <summary>Shows the wisdom points and, unless the level was replayed, the progress in the subchapter. Then updates both.</summary>
    private IEnumerator<Wait> C_ShowWisdomAndProgress()
    {
        Wisdom.AnimateIn(animationCurve);
        if (!DidReplayLevel)
        {
            _progressBar.AnimateIn(animationCurve);
            _gift.AnimateIn(animationCurve);
            yield return Wait.Seconds(0.25f);
            AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_result_progressbar_appears);
            _gift.PlaySparkles();
        }
        yield return Wait.Seconds(1);

        Wisdom.AnimateGain(animationCurve);
        if (!DidReplayLevel)
        {
            yield return Wait.Seconds(0.85f);
            _progressBar.AnimateProgress();
        }
    }

    private void MakeRoomForGift()
    {
        Wisdom.Shrink();
        _progressBar.FadeOut();
    }

    private void SetLevelButtonAction()
    {
        var reward = ShouldOpenGift ? _cachedSubchapterReward : null;
        Action loadNextLevel = _finishedSubchapter ? () => _subchapterCompletion.CollectRewardShubchapterButton(reward) : LoadLevelButton;
        resultScreenLevelButton.Tapped = () => ContentPacksManager.Instance.CheckSelectedTilesetExistsandDownloadIfNot(loadNextLevel);
    }

    /// <summary>Starts the next level. Called when the player taps the level button, unless a subchapter is complete.</summary>
    private static void LoadLevelButton() => SidebarCenterController.Instance!.LoadLevelButton();

    private IEnumerator<Wait> C_ShowLevelButton()
    {
        IsButtonShown = true;
        return resultScreenLevelButton.C_ShowLevelButtonAnimation(LevelButtonText, withParticles: !ShouldOpenGift);
    }

    public override void InstantShowResultScreen()
    {
        ShowHeaderImmediately();
        _crest.LocalScale = new(1);
        _starContainer.LocalScale = new(1);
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
            MakeRoomForGift();
        Run(C_ShowLevelButton());
        EnterFinalResultState();
    }

    /// <inheritdoc cref="SubchapterCompletion.CreditUncollectedCoins"/>
    public void CreditUncollectedCoins() => _subchapterCompletion.CreditUncollectedCoins();
}
