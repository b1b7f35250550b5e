using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Result of a regular level, with the button that starts the next one.</summary>
public sealed partial class LevelResult : ResultScreen
{
    private UIRect _crest = null!, _starsBackgrounds = null!;
    private readonly List<UIRect> _resultStarsFillList = [];
    private SubchapterBar _bar = null!;
    private SubchapterGift _gift = null!;

    private bool _finishedSubchapter;
    private SubchapterRewardData? _cachedSubchapterReward;

    public GeneralLevelButton resultScreenLevelButton { get; private set; } = null!;

    protected override bool DidReplayLevel => Progress.DidReplayLevel;

    private static bool CountsStars => LevelLoader.CountsStars(Progress.JustCompletedLevel);

    /// <summary>Whether the player gets a gift, because a subchapter was completed for the first time.</summary>
    private bool OpensGift => _finishedSubchapter && !DidReplayLevel && _cachedSubchapterReward is not null;

    private static string NameOf(int level) =>
        Text("level_value_upper", ("level_value", Notation.SpacedNumber(level)));

    /// <summary>Text of the level button after the animation.</summary>
    private string ButtonText => OpensGift ? Text("collect_upper") : NameOf(Progress.CurrentlyPlayingLevel);

    protected override void OnCreated()
    {
        BuildGround(sun: 478, paper: 900, height: 1150);
        _crest = Sheet.AddPicture(Picture.crest).Centred(621, 478).Rect;
        BuildStars();
        BuildTitle(752, 940, 230);
        _bar = Sheet.AddRect("Bar").Add(new SubchapterBar()).At(0, 1530);
        _gift = Sheet.AddRect("Gift").Add(new SubchapterGift()).At(0, 0);
        BuildWisdom(1038, size: 1);
        resultScreenLevelButton = Sheet.AddLevelButton(E_LevelButtonLocation.ResultScreen, LoadLevelButton).At(221, 2128, 800, 218);
        resultScreenLevelButton.Button.Named("LevelButton");
    }

    private void BuildStars()
    {
        _starsBackgrounds = Sheet.AddRect("Stars").Centred(621, 500, 1000, 420);
        foreach (var (x, y, size, turn) in ((float, float, float, float)[])[(228, 260, 270, 14), (500, 162, 400, 0), (772, 260, 270, -14)])
        {
            var place = _starsBackgrounds.AddPicture(Picture.big_star_empty).Centred(x, y, size, size);
            place.Rect.LocalRotation = turn;
            _resultStarsFillList.Add(place.AddPicture(Picture.big_star).Fill().Rect);
        }
    }

    public override IEnumerator<Wait> C_RunResultScreenAnimations()
    {
        InitResultScreenElements();
        yield return Wait.Frame;
        PlayMusic();
        yield return Wait.Until(() => !TimerChallenge.TimerScreenWinActive);

        var replayed = DidReplayLevel;
        ShowHead();
        if (CountsStars)
        {
            _starsBackgrounds.ScaleTo(1, 0.4f).Ease(Ease.Linear).On(this);
            yield return Wait.Seconds(0.4f);
            for (var i = 0; i < StarsWon; i++)
            {
                yield return Wait.Seconds(0.2f * i);
                _resultStarsFillList[i].ScaleTo(1, 0.1f).Ease(Ease.OutBack).On(this);
            }
        }
        else
            _crest.ScaleTo(1, 0.4f).Ease(animationCurve).On(this);
        yield return Wait.Seconds(0.5f);

        Wisdom.Appear(animationCurve);
        if (!replayed)
        {
            _bar.Appear(animationCurve);
            _gift.Appear(animationCurve);
            yield return Wait.Seconds(0.25f);
            AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_result_progressbar_appears);
            _gift.Sparkle();
        }
        yield return Wait.Seconds(1);
        Wisdom.Grow(animationCurve);
        if (!replayed)
        {
            yield return Wait.Seconds(0.85f);
            _bar.Advance();
        }
        yield return Wait.For(GoldenTiles.C_TriggerGoldenTilesAnimation());
        yield return Wait.Seconds(0.4f);
        if (FillPiggyBank())
            yield return Wait.Seconds(1);

        OpenGate();
        SetAction();
        if (OpensGift)
        {
            Wisdom.StepBack();
            _bar.Leave();
            yield return Wait.For(_gift.C_Open());
        }
        yield return Wait.For(resultScreenLevelButton.C_ShowLevelButtonAnimation(ButtonText, withParticles: !OpensGift));
        Finish();
    }

    private static int StarsWon => Math.Clamp(Gameplay.currentLevel.currentStarsWon, 0, 3);

    protected override void InitResultScreenElements()
    {
        var (progress, finished) = (Progress, Gameplay.GetLevelProgress());
        _finishedSubchapter = finished.To == finished.Of;
        var won = progress.CurrentlyPlayingLevel - 1;
        _cachedSubchapterReward = _finishedSubchapter
            ? LevelsDatabase.GetSubchapterReward(LevelNumbering.GetChapterOfLevel(won), LevelNumbering.GetSubchapterOfLevel(won))
            : null;

        // Show the wisdom points larger after a replayed level, which has no other results.
        Wisdom.Size = DidReplayLevel ? 1.5f : 1;
        Wisdom.At(96, DidReplayLevel ? 1250 : 1038);
        InitHead(signOfWisdom: CountsStars || DidReplayLevel);
        Title.Text = Text("level_complete_upper", ("level_value", Notation.SpacedNumber(progress.JustCompletedLevel)));
        (_crest.Active, _starsBackgrounds.Active) = (!CountsStars, CountsStars);
        _crest.LocalScale = _starsBackgrounds.LocalScale = default;
        foreach (var star in _resultStarsFillList)
            star.LocalScale = default;
        _bar.Init(finished);
        _gift.Init(_cachedSubchapterReward);

        var button = resultScreenLevelButton;
        button.ShowButton(true);
        // The button has to appear last. Hide it again until its animation begins.
        App.Tweens.Kill(button.Button.Object.Get<UIElementAnimation>()!);
        button.RectTransform.LocalScale = default;
        button.SetLevelButtonBorder();
        button.Tapped = null;
        button.SetLabel(OpensGift ? ButtonText : NameOf(Math.Max(progress.CurrentlyPlayingLevel - 1, 1)));
    }

    private void SetAction() => resultScreenLevelButton.Tapped = () => ContentPacksManager.Instance.CheckSelectedTilesetExistsandDownloadIfNot(
        _finishedSubchapter ? CollectRewardShubchapterButton : LoadLevelButton);

    private static void LoadLevelButton() => SidebarCenterController.Instance!.LoadLevelButton();

    public override void InstantShowResultScreen()
    {
        ShowHeadAtOnce();
        _crest.LocalScale = _starsBackgrounds.LocalScale = new(1);
        for (var i = 0; i < StarsWon; i++)
            _resultStarsFillList[i].LocalScale = new(1);
        if (!DidReplayLevel)
        {
            _bar.ShowAtOnce();
            _gift.ShowAtOnce(OpensGift);
        }
        GoldenTiles.InstantTriggerGoldenTiles();
        OpenGate();
        SetAction();
        if (OpensGift)
        {
            Wisdom.StepBack();
            _bar.Leave();
        }
        Run(resultScreenLevelButton.C_ShowLevelButtonAnimation(ButtonText, withParticles: !OpensGift));
        Finish();
    }
}
