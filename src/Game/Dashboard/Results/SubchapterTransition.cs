using Morvane.Rules;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>Presents the next subchapter. Its background slides in, then its name and range of levels appear for a moment.</summary>
public sealed class SubchapterTransition : Behaviour
{
    private const string Lines = "Result_screen_NewSubchapterTransitionSequence";

    private double _begun;
    private bool _hurries;
    private UIRect _page = null!;
    private CanvasGroup _fade = null!;
    private Line _chapter = null!, _subchapter = null!, _levels = null!;

    /// <summary>A line of text that fades in while it moves to its place from a little above or below.</summary>
    private sealed class Line(Label label, float comesFrom)
    {
        private readonly float _rest = label.Rect.AnchoredPosition.Y;
        private readonly CanvasGroup _group = label.Object.Add<CanvasGroup>();

        public string Text { set => label.Text = value; }

        public void AddTo(Sequence sequence, float at, float seconds)
        {
            label.Rect.AnchoredPosition = label.Rect.AnchoredPosition with { Y = _rest + comesFrom };
            _group.Alpha = 0;
            sequence.Insert(at, label.Rect.MoveAnchoredYTo(_rest, seconds).Ease(Ease.Linear))
                .Insert(at, _group.FadeTo(1, seconds).Ease(Ease.Linear));
        }
    }

    protected override void OnCreated()
    {
        _page = Rect.AddRect("Transition").Fill();
        _fade = _page.Add<CanvasGroup>();
        var sheet = _page.AddRect("Lines").At(0, 0, 1242, 2688).Pin(Side.Middle);
        foreach (var size in (float[])[1, 0.85f])
            sheet.AddPicture(Picture.glow).Sized(2000 * size, 1360 * size).Centred(621, 1240).Color = Look.Paper;
        sheet.AddPicture(Picture.lotus).Sized(192, 192).Centred(621, 910);
        sheet.AddBox(Color.Hex("#C9A36E"), 2.5f).At(321, 1238, 260, 5);
        sheet.AddBox(Color.Hex("#C9A36E"), 2.5f).At(661, 1238, 260, 5);
        sheet.AddBox(Color.Hex("#C9A36E"), 2).Centred(621, 1240, 20, 20).Rect.LocalRotation = 45;
        _chapter = AddLine(1118, 150, Look.Ink, 100);
        _subchapter = AddLine(1315, 84, Color.Hex("#6B4E92"), -50);
        _levels = AddLine(1422, 54, Look.SoftInk, -10);
        _page.Active = false;

        Line AddLine(float y, float size, Color color, float comesFrom) => new(sheet.AddLabel("", Look.Title)
            .With(label => (label.Color, label.Wrap) = (color, false)).AutoFit(size / 2, size).Centred(621, y, 1120, 1.3f * size), comesFrom);
    }

    public void TransitionToNewSubchapter() => Run(C_TransitionToNewSubchapter());

    private IEnumerator<Wait> C_TransitionToNewSubchapter()
    {
        Passage.Begin();
        GameManager.Instance.MoveToGameState(subchapterChange);
        AudioManager.Instance?.PlayBGMusicFadingBehaviour(E_BgMusicBehaviourType.MoveToNextSubchapter);
        (_begun, _hurries) = (App.Clock.Seconds, false);
        yield return Rest(0.75f);

        BackgroundsController.Instance?.SetChapterBackground(Progress.CurrentlyPlayingLevelChapter, Progress.CurrentlyPlayingLevelSubchapter,
            _hurries ? E_BackgroundAnimation.Fade : E_BackgroundAnimation.FloatingSwitch);
        Write(Progress.CurrentlyPlayingLevel);
        yield return Rest(2.75f);

        if (!_hurries)
            Play();
        yield return Rest(3.25f);
        App.Tweens.Kill(Lines);
        BackgroundsController.Instance?.FinishSwitch();
        _page.Active = false;
        GameSceneManager.Instance.MoveToScene(E_GameScenes.MainGame);
        GameManager.Instance.MoveToGameState(game);
    }

    /// <summary>Waits for some seconds. In some A/B test groups, a tap ends this wait and all later ones of the transition.</summary>
    private Wait Rest(float seconds)
    {
        var end = App.Clock.Seconds + seconds;
        return Wait.Until(() => App.Clock.Seconds >= end || (_hurries |= ABTests.ShouldSkipAnimationsOnResultScreenByTapping
            && App.Pointer.Down && App.Clock.Seconds > _begun + Pointer.DoubleClick));
    }

    public void Write(int level)
    {
        var (chapter, subchapter) = (LevelNumbering.GetChapterOfLevel(level), LevelNumbering.GetSubchapterOfLevel(level));
        var master = level > LevelNumbering.LastBuiltLevel;
        _chapter.Text = Text(master ? "master_levels_upper" : $"chapter_name_{chapter}");
        _subchapter.Text = master ? "" : Text($"subchapter_name_{chapter}_{subchapter}");
        var last = level + LevelNumbering.GetNumberOfLevels(chapter, subchapter) - 1;
        _levels.Text = Text("subchapter_levels_range", ("range_vale", $"{Notation.SpacedNumber(level)} - {Notation.SpacedNumber(last)}"));
    }

    private void Play()
    {
        (_page.Active, _fade.Alpha) = (true, 0);
        var sequence = App.Tweens.Sequence().On(this).Id(Lines)
            .Insert(0, _fade.FadeTo(1, 1).Ease(Ease.Linear));
        _chapter.AddTo(sequence, 0, 1);
        _subchapter.AddTo(sequence, 0.75f, 0.5f);
        _levels.AddTo(sequence, 0.75f, 0.5f);
        sequence.Insert(3, _fade.FadeTo(0, 0.25f).Ease(Ease.Linear));
    }
}
