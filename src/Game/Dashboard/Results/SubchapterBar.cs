using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Progress in the subchapter of the completed level, as a text and as a bar with a step for each level.</summary>
public sealed class SubchapterBar : Behaviour
{
    private const float BarX = 192, BarY = 212, BarWidth = 712, BarHeight = 64;

    private Label _subChapterProgressLabel = null!, _chapterNameLabel = null!;
    private UIRect _steps = null!;
    private Gauge _plainBar = null!;
    private SegmentedProgressBar _segmentedProgressBar = null!;
    private CanvasGroup _subchapterBarCanvasGroup = null!;
    private int _from, _to, _of;

    protected override void OnCreated()
    {
        Rect.Sized(1242, 360);
        _subchapterBarCanvasGroup = Object.Add<CanvasGroup>();
        Rect.AddBox(Color.Hex("#EBD6B4"), 2).At(186, -64, 870, 4);
        _chapterNameLabel = Rect.AddLabel("", Look.Note).With(Line).AutoFit(28, 44).At(186, 30, 800, 60);
        _subChapterProgressLabel = Rect.AddLabel("", Look.Heading).With(Line).AutoFit(34, 58).At(186, 86, 580, 90);
        var groove = Rect.AddPicture(Picture.bar).At(BarX, BarY, BarWidth, BarHeight);
        _plainBar = groove.Object.Add(new Gauge(groove.AddPicture(Picture.filling_jade).Rect));
        _steps = groove.Rect.AddRect("Steps").Fill();
        _segmentedProgressBar = groove.Rect.AddRect("Segments").Fill().Add<SegmentedProgressBar>();
    }

    private static void Line(Label label) => (label.Align, label.Wrap) = (Align.Left, false);

    /// <summary>Resets the bar, and shows the progress before this level.</summary>
    /// <param name="progress">Number of completed levels before and after this level, and total number of levels in the subchapter.</param>
    public void Init((int From, int To, int Of) progress)
    {
        (_from, _to, _of) = progress;
        App.Tweens.Kill(this);
        (_subchapterBarCanvasGroup.Alpha, Rect.LocalScale) = (1, default);
        Write(_from);
        var segmented = ABTests.ShouldUsseSegmentedProgressBar;
        (_segmentedProgressBar.Object.Active, _steps.Active) = (segmented, !segmented);
        App.Tweens.Kill(_plainBar);
        _plainBar.Part = segmented ? 0 : (float)_from / _of;
        if (segmented)
            _segmentedProgressBar.InitializeBar(_from, _of);
        else
            DrawSteps();
    }

    private void DrawSteps()
    {
        if (_steps.Children.Count == _of - 1)
            return;
        foreach (var step in _steps.Children.ToArray())
            step.Destroy();
        for (var i = 1; i < _of; i++)
            _steps.AddBox(Color.White.WithAlpha(0.35f), 2).At(BarWidth * i / _of - 2, 16, 4, BarHeight - 32);
    }

    public void Appear(Curve ease) => Rect.ScaleTo(1, 0.3f).Delay(0.35f).Ease(ease).On(this);

    /// <summary>Shows the progress after this level.</summary>
    public void Advance()
    {
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_progress_bar_fill);
        Write(_to);
        if (_segmentedProgressBar.Object.Active)
            _segmentedProgressBar.AnimateBarSize(_to, _of);
        else
            _plainBar.PartTo((float)_to / _of, 0.3f).Ease(Ease.Linear);
    }

    public void ShowAtOnce()
    {
        App.Tweens.Kill(this);
        Rect.LocalScale = new(1);
        Write(_to);
        App.Tweens.Kill(_plainBar);
        if (_segmentedProgressBar.Object.Active)
            _segmentedProgressBar.AnimateBarSize(_to, _of, instant: true);
        else
            _plainBar.Part = (float)_to / _of;
    }

    /// <summary>Fades out the bar to make room for the gift.</summary>
    public void Leave() => _subchapterBarCanvasGroup.FadeTo(0, 0.2f).On(this);

    private void Write(int done)
    {
        var master = Progress.JustCompletedLevel > LevelNumbering.LastBuiltLevel;
        var name = Text($"subchapter_name_{Progress.previousChapter}_{Progress.previousSubchapter}");
        _subChapterProgressLabel.Text = TextFor(done, _of, name, master, ABTests.ShouldShowLevelsToGoLabel);
        _chapterNameLabel.Text = !ABTests.ShouldShowSubchapterNameOnLevelsToGo ? ""
            : master ? Text("master_levels_upper") : name;
    }

    /// <param name="toGo">Whether to show the number of remaining levels instead of the completed ones.</param>
    public static string TextFor(int done, int of, string subchapter, bool master, bool toGo) => (toGo, of - done) switch
    {
        (true, <= 0) => "",
        (true, 1) => Text("only_1_level_to_go"),
        (true, var left) => Text("only_levels_to_go", ("remaining_levels", left)),
        _ => Text(master ? "master_levels_subchapter_title" : "subchapter_progress_value",
            ("subchapter_name", subchapter),
            ("subchapter_progress", $"{done}/{of}")),
    };
}
