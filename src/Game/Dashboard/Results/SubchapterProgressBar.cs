using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Shows the progress in the subchapter of the completed level, as text and as a bar with a step for each level.</summary>
public sealed class SubchapterProgressBar : Behaviour
{
    private const float BarX = 192, BarY = 212, BarWidth = 712, BarHeight = 64;

    /// <summary>Width of the bar without its right end, which the gift covers. Only the last level fills that end.</summary>
    private const float VisibleBarWidth = 648;

    /// <summary>Number of completed levels or, in some A/B test groups, of remaining levels.</summary>
    private Label _subChapterProgressLabel = null!;

    /// <summary>Name of the subchapter. Empty in some A/B test groups.</summary>
    private Label _chapterNameLabel = null!;
    private ProgressBar _plainBar = null!;
    private UIRect _stepMarks = null!;

    /// <summary>Replaces the plain bar in some A/B test groups.</summary>
    private SegmentedProgressBar _segmentedProgressBar = null!;
    private CanvasGroup _subchapterBarCanvasGroup = null!;
    private int _previousCompletedCount, _currentCompletedCount, _levelCount;

    protected override void OnCreated()
    {
        Rect.Sized(1242, 360);
        _subchapterBarCanvasGroup = Object.Add<CanvasGroup>();
        Rect.AddBox(Color.FromHex("#EBD6B4"), 2).At(186, -64, 870, 4);
        _chapterNameLabel = Rect.AddLabel("", Theme.StyleFootnote).With(StyleLabel).AutoFit(28, 44).At(186, 30, 800, 60);
        _subChapterProgressLabel = Rect.AddLabel("", Theme.StyleHeading).With(StyleLabel).AutoFit(34, 58).At(186, 86, 580, 90);
        var groove = Rect.AddPicture(Picture.bar).At(BarX, BarY, BarWidth, BarHeight);
        _plainBar = groove.Object.Add(new ProgressBar(groove.AddPicture(Picture.filling_jade).Rect));
        _stepMarks = groove.Rect.AddRect("Steps").Fill();
        _segmentedProgressBar = groove.Rect.AddRect("Segments").Fill().Add<SegmentedProgressBar>();
    }

    private static void StyleLabel(Label label)
    {
        label.Align = Align.Left;
        label.WordWrap = false;
    }

    /// <summary>Resets the bar, and shows the progress before this level.</summary>
    /// <param name="progress">Completed levels before and after this level, and number of levels in the subchapter.</param>
    public void Init((int PreviousCount, int CurrentCount, int LevelCount) progress)
    {
        (_previousCompletedCount, _currentCompletedCount, _levelCount) = progress;
        App.Tweens.Kill(this);
        _subchapterBarCanvasGroup.Alpha = 1;
        Rect.LocalScale = default;
        UpdateLabels(_previousCompletedCount);
        var isSegmented = ABTests.ShouldUsseSegmentedProgressBar;
        _segmentedProgressBar.Object.Active = isSegmented;
        _stepMarks.Active = !isSegmented;
        App.Tweens.Kill(_plainBar);
        _plainBar.Progress = isSegmented ? 0 : GetFillFraction(_previousCompletedCount);
        if (isSegmented)
            _segmentedProgressBar.InitializeBar(_previousCompletedCount, _levelCount);
        else
            AddStepMarks();
    }

    /// <summary>Adds a mark between each two steps of the plain bar, unless it already has the right number of marks.</summary>
    private void AddStepMarks()
    {
        if (_stepMarks.Children.Count == _levelCount - 1)
            return;
        foreach (var step in _stepMarks.Children.ToArray())
            step.Destroy();
        for (var i = 1; i < _levelCount; i++)
            _stepMarks.AddBox(Color.White.WithAlpha(0.35f), 2).At(VisibleBarWidth * i / _levelCount - 2, 16, 4, BarHeight - 32);
    }

    public void AnimateIn(Curve ease) => Rect.ScaleTo(1, 0.3f).SetDelay(0.35f).SetEase(ease).SetTarget(this);

    /// <summary>Animates the bar to the progress after this level.</summary>
    public void AnimateProgress()
    {
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_progress_bar_fill);
        UpdateLabels(_currentCompletedCount);
        if (_segmentedProgressBar.Object.Active)
            _segmentedProgressBar.AnimateBarSize(_currentCompletedCount, _levelCount);
        else
            _plainBar.AnimateTo(GetFillFraction(_currentCompletedCount), 0.3f).SetEase(Ease.Linear);
    }

    public void ShowFinalState()
    {
        App.Tweens.Kill(this);
        Rect.LocalScale = new(1);
        UpdateLabels(_currentCompletedCount);
        App.Tweens.Kill(_plainBar);
        if (_segmentedProgressBar.Object.Active)
            _segmentedProgressBar.AnimateBarSize(_currentCompletedCount, _levelCount, instant: true);
        else
            _plainBar.Progress = GetFillFraction(_currentCompletedCount);
    }

    /// <summary>Returns the fraction of the plain bar to fill.</summary>
    private float GetFillFraction(int completedCount)
    {
        var isComplete = completedCount == _levelCount;
        return isComplete ? 1 : VisibleBarWidth * completedCount / _levelCount / BarWidth;
    }

    /// <summary>Fades out the bar to make room for the gift.</summary>
    public void FadeOut() => _subchapterBarCanvasGroup.FadeTo(0, 0.2f).SetTarget(this);

    private void UpdateLabels(int completedCount)
    {
        var isMaster = Progress.JustCompletedLevel > LevelNumbering.LastLevelWithOwnBoard;
        var subchapterName = Text($"subchapter_name_{Progress.previousChapter}_{Progress.previousSubchapter}");
        _subChapterProgressLabel.Text = GetProgressText(completedCount, _levelCount, subchapterName, isMaster, ABTests.ShouldShowLevelsToGoLabel);

        _chapterNameLabel.Text = "";
        if (ABTests.ShouldShowSubchapterNameOnLevelsToGo)
            _chapterNameLabel.Text = isMaster ? Text("master_levels_upper") : subchapterName;
    }

    /// <param name="showsRemaining">Whether to show the number of remaining levels instead of the completed ones.</param>
    public static string GetProgressText(int completedCount, int levelCount, string subchapterName, bool isMaster, bool showsRemaining)
    {
        if (showsRemaining)
            return GetRemainingLevelsText(levelCount - completedCount);
        var textKey = isMaster ? "master_levels_subchapter_title" : "subchapter_progress_value";
        return Text(textKey, ("subchapter_name", subchapterName), ("subchapter_progress", $"{completedCount}/{levelCount}"));
    }

    private static string GetRemainingLevelsText(int remainingCount) => remainingCount switch
    {
        <= 0 => "",
        1 => Text("only_1_level_to_go"),
        _ => Text("only_levels_to_go", ("remaining_levels", remainingCount)),
    };
}
