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
        var isWide = WideLayout.IsActive(App);
        _levelsOverviewGridScroller.Fill(new Edges(0, isWide ? 0 : 176, 0, 0));
        _levelsOverviewGridScroller.SpaceBefore = isWide ? 60 : 0;
    }

    /// <summary>Shows the subchapter that the player has selected on the map.</summary>
    public void UpdateData()
    {
        if (SubchapterOverview is not { selectedChapter: { } chapter, selectedSubchapter: { } subchapter })
            return;
        var isMaster = chapter.chapterIndex > DataManager.MAX_GAME_CHAPTERS;
        _dataList = isMaster ? GetMasterLevels() : GetLevelsOfSubchapter(chapter, subchapter);
        _levelsOverviewGridScroller.Reload(0);
        if (isMaster)
            ScrollToLastUnlockedLevel();
    }

    /// <summary>Returns the levels of all master chapters that the player has reached.</summary>
    private static List<LevelStatus> GetMasterLevels()
    {
        var chapters = Progress.chaptersStatus.FindAll(status => status.chapterIndex > DataManager.MAX_GAME_CHAPTERS);
        var lastChapter = chapters[^1];
        var lastSubchapter = lastChapter.subchapters[^1];
        // The player has reached all levels of the earlier subchapters, so only the last one has locked levels.
        var earlierSubchapters = chapters.SelectMany(chapter => chapter.subchapters).SkipLast(1);
        return [.. earlierSubchapters.SelectMany(subchapter => subchapter.levels), .. GetLevelsOfSubchapter(lastChapter, lastSubchapter)];
    }

    /// <summary>Returns all levels of a subchapter. Levels that the player hasn't reached are locked.</summary>
    private static List<LevelStatus> GetLevelsOfSubchapter(ChapterStatus chapter, SubchapterStatus subchapter)
    {
        List<LevelStatus> levels = [.. subchapter.levels];
        var levelCount = LevelNumbering.GetNumberOfLevels(chapter.chapterIndex, subchapter.subchapterIndex);
        var nextLevel = levels.Count > 0
            ? levels[^1].levelIndex + 1
            : LevelNumbering.GetInitialSubchapterLevel(chapter.chapterIndex, subchapter.subchapterIndex);
        while (levels.Count < levelCount)
        {
            levels.Add(new LevelStatus { levelIndex = nextLevel, isLocked = true });
            nextLevel++;
        }
        return levels;
    }

    /// <summary>Scrolls so that the player's current level is in the second visible row.</summary>
    private void ScrollToLastUnlockedLevel()
    {
        var levelIndex = Math.Max(_dataList.FindLastIndex(level => !level.isLocked), 0);
        // Cell 0 is the header, so this is the cell before the row of that level.
        _levelsOverviewGridScroller.ScrollToCell(levelIndex / 2);
    }

    /// <summary>One cell for the header, and one for each two levels.</summary>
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
