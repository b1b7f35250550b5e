using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// The list of levels in a subchapter: a header with its name, then rows of two levels. All master levels count as one subchapter.
/// </summary>
public sealed class LevelsOverviewScroller : Behaviour, IListSource
{
    private List<LevelStatus> _dataList = [];

    /// <summary>List view with the header and the rows of levels.</summary>
    private ListView _levelsOverviewGridScroller = null!;

    protected override void OnCreated()
    {
        _levelsOverviewGridScroller = Rect.AddList(this);
        _levelsOverviewGridScroller.SpaceAfter = 60;
        _levelsOverviewGridScroller.FadeLength = 40;
        Rect.AddScrollBar(_levelsOverviewGridScroller).At(1214, 240, 12, 2388).Pin(Side.Right | Side.TopAndBottom);
        Rect.AddWindowLayout(KeepListClearOfBackButton);
    }

    /// <summary>Places the list below the back button or, in a wide window, beside it.</summary>
    private void KeepListClearOfBackButton()
    {
        _levelsOverviewGridScroller.Fill(new Edges(0, WideLayout.IsActive(App) ? 0 : 176, 0, 0));
        _levelsOverviewGridScroller.SpaceBefore = WideLayout.IsActive(App) ? 60 : 0;
    }

    public void UpdateData()
    {
        if (SubchapterOverview is not { selectedChapter: { } chapter, selectedSubchapter: { } subchapter })
            return;
        if (chapter.chapterIndex <= DataManager.MAX_GAME_CHAPTERS)
        {
            _dataList = [.. GetLevelsOfSubchapter(chapter, subchapter)];
            _levelsOverviewGridScroller.Reload(0);
            return;
        }
        var masterChapters = Progress.chaptersStatus.FindAll(status => status.chapterIndex > DataManager.MAX_GAME_CHAPTERS);
        var lastChapter = masterChapters[^1];
        var lastSubchapter = masterChapters[^1].subchapters[^1];
        _dataList = [.. masterChapters.SelectMany(status => status.subchapters).SkipLast(1).SelectMany(status => status.levels),
            .. GetLevelsOfSubchapter(lastChapter, lastSubchapter)];
        _levelsOverviewGridScroller.Reload(0);
        // Scroll so that the player's current level is in the second visible row.
        _levelsOverviewGridScroller.ScrollToCell(Math.Max(_dataList.FindLastIndex(level => !level.isLocked), 0) / 2);
    }

    /// <summary>Returns all levels of a subchapter. Levels that the player hasn't reached are locked.</summary>
    private static IEnumerable<LevelStatus> GetLevelsOfSubchapter(ChapterStatus chapter, SubchapterStatus subchapter)
    {
        var levels = subchapter.levels;
        var missingCount = LevelNumbering.GetNumberOfLevels(chapter.chapterIndex, subchapter.subchapterIndex) - levels.Count;
        var nextLevel = levels.Count > 0 ? levels[^1].levelIndex + 1
            : LevelNumbering.GetInitialSubchapterLevel(chapter.chapterIndex, subchapter.subchapterIndex);
        return levels.Concat(Enumerable.Range(nextLevel, Math.Max(0, missingCount)).Select(level => new LevelStatus { levelIndex = level, isLocked = true }));
    }

    int IListSource.CellCount => _dataList.Count == 0 ? 0 : 1 + (_dataList.Count + 1) / 2;

    float IListSource.GetCellSize(int index) => index == 0 ? 310 : 862;

    ListCell IListSource.GetCell(int index, ListView list)
    {
        if (index == 0)
        {
            var info = list.GetCell<SubchapterOverviewInfoCellview>();
            info.SetData();
            return info;
        }
        var row = list.GetCell<LevelsOverviewGridCellview>();
        row.SetData(_dataList, 2 * (index - 1));
        return row;
    }
}
