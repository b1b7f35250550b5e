using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The list on the map: the logo, all chapters, and the master levels.</summary>
public sealed class ChapterOverviewScroller : Behaviour, IListSource
{
    private const float TopMargin = 78, LogoHeight = 276;

    /// <summary>
    /// All chapters in the list. Cell 0 shows the logo, so the index of a chapter's cell is the number of the chapter. The cell after the last chapter
    /// leads to the master levels.
    /// </summary>
    private List<ChapterStatus> _chapters = [];

    /// <summary>List view with the logo, the chapters and the master levels.</summary>
    private ListView _chapterOverviewScroller = null!;
    private double _currentScrollPercentage;

    private int MasterLevelsCellIndex => _chapters.Count + 1;

    public int CellCount => _chapters.Count == 0 ? 0 : MasterLevelsCellIndex + 1;

    protected override void OnCreated()
    {
        _chapterOverviewScroller = Rect.AddList(this).Fill();
        Rect.AddScrollBar(_chapterOverviewScroller).At(1214, 240, 12, 2388).Pin(Side.Right | Side.TopAndBottom);
        _chapterOverviewScroller.SpaceBefore = TopMargin;
        _chapterOverviewScroller.SpaceAfter = 60;
    }

    /// <summary>Fills the list, and restores the saved scroll position. Chapters that the player hasn't reached have no subchapters.</summary>
    public void UpdateData()
    {
        var reachedChapters = Progress.chaptersStatus.ToLookup(status => status.chapterIndex);
        _chapters = [];
        for (var chapter = 1; chapter <= DataManager.MAX_GAME_CHAPTERS; chapter++)
            _chapters.Add(reachedChapters[chapter].FirstOrDefault() ?? new ChapterStatus { chapterIndex = chapter });
        _chapterOverviewScroller.Reload(_currentScrollPercentage);
    }

    /// <summary>Saves the scroll position for the next call of <see cref="UpdateData"/>.</summary>
    public void SaveScrollPosition() => _currentScrollPercentage = _chapterOverviewScroller.Progress;

    /// <summary>Scrolls to a chapter, and centres its cell. All chapters of master levels share the last cell.</summary>
    public void ScrollToChapter(int chapter)
    {
        _chapterOverviewScroller.ScrollToCell(Math.Min(chapter, MasterLevelsCellIndex), align: 0.5f);
        // If the chapter is near the top, show the whole logo instead of a part of it.
        if (_chapterOverviewScroller.Offset < TopMargin + LogoHeight)
            _chapterOverviewScroller.Offset = 0;
    }

    float IListSource.GetCellSize(int index)
    {
        if (index == 0)
            return LogoHeight;
        return index == MasterLevelsCellIndex ? 515 : 660;
    }

    ListCell IListSource.GetCell(int index, ListView list)
    {
        if (index == 0)
            return list.GetCell<LogoCellview>();
        if (index == MasterLevelsCellIndex)
        {
            var masterLevels = list.GetCell<MasterLevelsCellView>();
            masterLevels.SetMode(Progress.LastAvailableLevel > LevelNumbering.LastLevelWithOwnBoard);
            return masterLevels;
        }
        var cell = list.GetCell<ChapterCellview>();
        cell.SetData(_chapters[index - 1]);
        return cell;
    }

    private sealed class LogoCellview : ListCell
    {
        protected override void OnCreated() => Rect.AddPicture(Picture.logo).Centred(621, 150, 732, 198);
    }
}
