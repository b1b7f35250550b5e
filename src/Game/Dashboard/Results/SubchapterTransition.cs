using Morvane.Rules;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>Presents the next subchapter: its background slides in, and then its name and range of levels appear for a moment.</summary>
public sealed class SubchapterTransition : Behaviour
{
    private const string TextTweenId = "Result_screen_NewSubchapterTransitionSequence";

    private const float TextDuration = 3.25f, TextFadeOutDuration = 0.25f;

    /// <summary>The glowing sheet with the texts.</summary>
    private UIRect _page = null!;
    private CanvasGroup _canvasGroup = null!;
    private AnimatedLine _chapterLine = null!, _subchapterLine = null!, _levelRangeLine = null!;

    private double _startTimeSeconds;
    private bool _isSkipped;

    /// <summary>
    /// Whether the player is skipping the transition by a tap, which is only possible in some A/B test groups. The second click of a double click on the
    /// level button doesn't count.
    /// </summary>
    private bool IsTappedToSkip => ABTests.ShouldSkipAnimationsOnResultScreenByTapping && App.Pointer.IsDown
        && App.Clock.ElapsedSeconds > _startTimeSeconds + Pointer.DoubleClickSeconds;

    /// <summary>Line of text that fades in while it moves a short distance up or down to its final position.</summary>
    private sealed class AnimatedLine(Label label, float startOffset)
    {
        private readonly float _finalY = label.Rect.AnchoredPosition.Y;
        private readonly CanvasGroup _group = label.Object.Add<CanvasGroup>();

        public string Text { set => label.Text = value; }

        public void AddAnimationTo(Sequence sequence, float startTime, float duration)
        {
            label.Rect.AnchoredPosition = label.Rect.AnchoredPosition with { Y = _finalY + startOffset };
            _group.Alpha = 0;
            sequence.Insert(startTime, label.Rect.MoveAnchoredYTo(_finalY, duration).SetEase(Ease.Linear))
                .Insert(startTime, _group.FadeTo(1, duration).SetEase(Ease.Linear));
        }
    }

    protected override void OnCreated()
    {
        _page = Rect.AddRect("Transition").Fill();
        _canvasGroup = _page.Add<CanvasGroup>();
        var sheet = _page.AddRect("Lines").At(0, 0, 1242, 2688).Pin(Side.Middle);
        foreach (var scale in (float[])[1, 0.85f])
            sheet.AddPicture(Picture.glow).Sized(2000 * scale, 1360 * scale).Centred(621, 1240).Color = Theme.Paper;
        sheet.AddPicture(Picture.lotus).Sized(192, 192).Centred(621, 910);
        sheet.AddBox(Color.FromHex("#C9A36E"), 2.5f).At(321, 1238, 260, 5);
        sheet.AddBox(Color.FromHex("#C9A36E"), 2.5f).At(661, 1238, 260, 5);
        sheet.AddBox(Color.FromHex("#C9A36E"), 2).Centred(621, 1240, 20, 20).Rect.LocalRotation = 45;
        _chapterLine = AddLine(1118, 150, Theme.Ink, 100);
        _subchapterLine = AddLine(1315, 84, Color.FromHex("#6B4E92"), -50);
        _levelRangeLine = AddLine(1422, 54, Theme.SoftInk, -10);
        _page.Active = false;

        AnimatedLine AddLine(float y, float fontSize, Color color, float startOffset)
        {
            var label = sheet.AddLabel("", Theme.StyleTitle);
            label.Color = color;
            label.WordWrap = false;
            label.AutoFit(fontSize / 2, fontSize).Centred(621, y, 1120, 1.3f * fontSize);
            return new AnimatedLine(label, startOffset);
        }
    }

    public void TransitionToNewSubchapter() => Run(C_TransitionToNewSubchapter());

    private IEnumerator<Wait> C_TransitionToNewSubchapter()
    {
        TransitionLock.Acquire();
        GameManager.Instance.MoveToGameState(subchapterChange);
        AudioManager.Instance?.PlayBGMusicFadingBehaviour(E_BgMusicBehaviourType.MoveToNextSubchapter);
        _startTimeSeconds = App.Clock.ElapsedSeconds;
        _isSkipped = false;
        yield return WaitUnlessSkipped(0.75f);

        var animation = _isSkipped ? E_BackgroundAnimation.Fade : E_BackgroundAnimation.FloatingSwitch;
        BackgroundsController.Instance?.SetChapterBackground(
            Progress.CurrentlyPlayingLevelChapter, Progress.CurrentlyPlayingLevelSubchapter, animation);
        UpdateTexts(Progress.CurrentlyPlayingLevel);
        // The texts begin to appear shortly before the new background has its full size.
        yield return WaitUnlessSkipped(2.75f);

        if (!_isSkipped)
            PlayTextAnimation();
        yield return WaitUnlessSkipped(TextDuration);
        App.Tweens.Kill(TextTweenId);
        BackgroundsController.Instance?.SkipTransition();
        _page.Active = false;
        GameSceneManager.Instance.MoveToScene(E_GameScenes.MainGame);
        GameManager.Instance.MoveToGameState(game);
    }

    /// <summary>Waits for some seconds. A tap skips this wait and the rest of the transition.</summary>
    private Wait WaitUnlessSkipped(float seconds)
    {
        var endSeconds = App.Clock.ElapsedSeconds + seconds;
        return Wait.Until(() =>
        {
            if (App.Clock.ElapsedSeconds >= endSeconds)
                return true;
            if (IsTappedToSkip)
                _isSkipped = true;
            return _isSkipped;
        });
    }

    /// <param name="level">First level of the new subchapter.</param>
    private void UpdateTexts(int level)
    {
        var chapter = LevelNumbering.GetChapterOfLevel(level);
        var subchapter = LevelNumbering.GetSubchapterOfLevel(level);
        var isMaster = level > LevelNumbering.LastLevelWithOwnBoard;
        _chapterLine.Text = Text(isMaster ? "master_levels_upper" : $"chapter_name_{chapter}");
        _subchapterLine.Text = isMaster ? "" : Text($"subchapter_name_{chapter}_{subchapter}");
        var lastLevel = level + LevelNumbering.GetNumberOfLevels(chapter, subchapter) - 1;
        _levelRangeLine.Text = ChapterCellview.FormatLevelRange(level, lastLevel);
    }

    private void PlayTextAnimation()
    {
        _page.Active = true;
        _canvasGroup.Alpha = 0;
        var sequence = App.Tweens.CreateSequence().SetTarget(this).SetId(TextTweenId)
            .Insert(0, _canvasGroup.FadeTo(1, 1).SetEase(Ease.Linear));
        _chapterLine.AddAnimationTo(sequence, startTime: 0, duration: 1);
        _subchapterLine.AddAnimationTo(sequence, startTime: 0.75f, duration: 0.5f);
        _levelRangeLine.AddAnimationTo(sequence, startTime: 0.75f, duration: 0.5f);
        sequence.Insert(TextDuration - TextFadeOutDuration, _canvasGroup.FadeTo(0, TextFadeOutDuration).SetEase(Ease.Linear));
    }
}
