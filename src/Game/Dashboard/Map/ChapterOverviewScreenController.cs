namespace Morvane.Game;

/// <summary>The map: all chapters in one long list. Players can replay every level that they have won.</summary>
public sealed class ChapterOverviewScreenController : ScreenBase
{
    /// <summary>Loading animation.</summary>
    private LoaderController _loader = null!;
    private ChapterOverviewScroller _chapterOverviewScroller = null!;
    private TaskSlot _initScreenHandle = null!;

    protected override Gradient BackgroundTint => Backdrop.Mist;

    protected override void Build(UIRect page)
    {
        _initScreenHandle = new TaskSlot(App);
        _chapterOverviewScroller = page.AddRect("Chapters").Fill().Add<ChapterOverviewScroller>();
        _loader = page.AddLoader();
    }

    protected override void OnVisibilityChanged(bool open)
    {
        if (open)
        {
            _chapterOverviewScroller.Object.Active = false;
            _loader.StartLoader();
            LockButtons(1);
            _initScreenHandle.Run(C_InitScreen, owner: Object);
        }
        else
        {
            _chapterOverviewScroller.SaveScrollPosition();
            _loader.StopLoader();
            _initScreenHandle.Kill();
        }
    }

    protected override void OnClosed() => _chapterOverviewScroller.Object.Active = false;

    /// <summary>
    /// Fills the map after the screen has opened, otherwise the opening animation would stutter. Then scrolls to the player's current chapter, even if the
    /// player returns from another one.
    /// </summary>
    private IEnumerator<Wait> C_InitScreen()
    {
        yield return Wait.Seconds(0.4f);
        _chapterOverviewScroller.UpdateData();
        yield return Wait.Seconds(0.2f);
        _chapterOverviewScroller.Object.Active = true;
        _chapterOverviewScroller.ScrollToChapter(Progress.CurrentChapter);
        _loader.StopLoader();
        UnlockButtons();
    }
}
